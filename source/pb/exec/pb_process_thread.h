// A worker thread of a process domain, and the processes that wait for it.
#pragma once
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_poller.h"

struct PbThread;

extern "C" {
PB_TYPE(PbProcessThread, pb___ProcessThread, pb, PB___PROCESS_THREAD);
New<PbProcessThread> pb___ProcessThreadTryCreate(PbString* name, int64_t threadPriority, int64_t domainToken);
void pb___ProcessThreadHalt(PbProcessThread* thread);  // and waits for its end, except on the thread itself
void pb___ProcessThreadScheduleProcess(PbProcessThread* thread, PbExecListItem* item);

// Lets the worker watch descriptors from now on, which costs two descriptors. False when there are none.
int pb___ProcessThreadTryEnableWatching(PbProcessThread* thread);
PbProcessThread* pb___ProcessThreadThisIfWatching();  // the calling thread if it is such a worker, else null

// Has the worker watch a descriptor: it waits for it when it has nothing to run, and looks every few runs when it has.
// See pb::Poller for the arguments and the ticket.
int64_t pb___ProcessThreadTryWatch(PbProcessThread* thread, int descriptor, uint32_t events, PbPollFunc func,
                                   PbObj* obj);
void pb___ProcessThreadUnwatch(PbProcessThread* thread, int descriptor, int64_t ticket);
}
