// A worker thread of a process domain, with the queue of processes that wait for it. Domains make and halt their
// workers; other code needs this header only to have a worker watch a descriptor.
//
// Any thread may call. A null worker aborts the program.
#pragma once
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_poller.h"

struct PbThread;

extern "C" {
PB_TYPE(PbProcessThread, pb___ProcessThread, pb, PB___PROCESS_THREAD);

// Returns null when the thread can't be made. A name that is not UPPER_CASE aborts the program.
New<PbProcessThread> pb___ProcessThreadTryCreate(PbString* name, int64_t threadPriority, int64_t domainToken);

// Lets the worker end when its queue is empty, and waits for that unless the worker itself calls. It must be called
// exactly once.
void pb___ProcessThreadHalt(PbProcessThread* thread);

// Appends a process to the queue, and wakes the worker if it sleeps.
void pb___ProcessThreadScheduleProcess(PbProcessThread* thread, PbExecListItem* item);

// Lets the worker watch descriptors from now on. That costs two descriptors; returns false when they can't be had.
int pb___ProcessThreadTryEnableWatching(PbProcessThread* thread);

// The calling thread's worker, lent, if it can watch descriptors. Otherwise null.
PbProcessThread* pb___ProcessThreadThisIfWatching();

// Has the worker watch a descriptor: it waits for it while it is idle, and looks at it every 16 runs while it is busy.
// Returns the ticket for Unwatch, or -1; see pb::Poller. Both abort the program unless watching was enabled.
int64_t pb___ProcessThreadTryWatch(PbProcessThread* thread, int descriptor, uint32_t events, PbPollFunc func,
                                   PbObj* obj);
void pb___ProcessThreadUnwatch(PbProcessThread* thread, int descriptor, int64_t ticket);
}
