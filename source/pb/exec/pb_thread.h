// A thread of the runtime. It runs until its function returns, whether or not somebody holds a reference to it, and the
// runtime's shutdown waits for it. Most work belongs in a process (pb_process.h) instead.
//
// Any thread may call. A null thread aborts the program.
#pragma once
#include "pb/exec/pb_thread_priority.h"
#include "pb/object/pb_object.h"

struct PbSignalable;

extern "C" {
PB_TYPE(PbThread, pbThread, pb, PB_THREAD);

// Starts a thread that calls threadFunc, which gets at the argument through pbThreadThis. The argument may be null. The
// thread has real-time scheduling at the PB_THREAD_PRIORITY_* if the system permits, and ordinary scheduling if not.
// Returns null when no thread can be made. A name that is not UPPER_CASE, an invalid priority or a null function aborts
// the program.
New<PbThread> pbThreadTrySpawn(PbString* name, int64_t prio, void (*threadFunc)(), PbObj* argument);

// The calling thread; null if it was not started by pbThreadTrySpawn, like the main thread.
New<PbThread> pbThreadThis();

New<PbString> pbThreadName(PbThread* thread);
int64_t pbThreadPriority(PbThread* thread);

// Return null when there is no argument. Unlatch takes it out of the thread, so that the caller decides when it is
// freed.
New<PbObj> pbThreadArgument(PbThread* thread);
New<PbObj> pbThreadUnlatchArgument(PbThread* thread);

// The end signal, which is asserted when the function has returned.
int pbThreadEnd(PbThread* thread);
void pbThreadEndAddSignalable(PbThread* thread, PbSignalable* signalable);
void pbThreadEndDelSignalable(PbThread* thread, PbSignalable* signalable);

// Waits for the end signal. The caller must be a thread of the runtime, the one that started the runtime, or inside
// pb___ExecEncapsulate; any other aborts the program.
void pbThreadJoin(PbThread* thread);

void pb___ThreadStartup();
void pb___ThreadShutdown();
}
