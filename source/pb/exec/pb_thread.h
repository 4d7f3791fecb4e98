// A thread of the runtime. It runs until its function returns; shutdown waits for all of them.
#pragma once
#include "pb/exec/pb_thread_priority.h"
#include "pb/object/pb_object.h"

struct PbSignalable;

extern "C" {
PB_TYPE(PbThread, pbThread, pb, PB_THREAD);
// The name is UPPER_CASE. Null when no thread could be made.
New<PbThread> pbThreadTrySpawn(PbString* name, int64_t prio, void (*threadFunc)(), PbObj* argument);
New<PbThread> pbThreadThis();  // null on a thread that was not spawned here
New<PbString> pbThreadName(PbThread* thread);
int64_t pbThreadPriority(PbThread* thread);
New<PbObj> pbThreadArgument(PbThread* thread);
New<PbObj> pbThreadUnlatchArgument(PbThread* thread);  // takes it out of the thread; then there is none
int pbThreadEnd(PbThread* thread);
void pbThreadEndAddSignalable(PbThread* thread, PbSignalable* signalable);
void pbThreadEndDelSignalable(PbThread* thread, PbSignalable* signalable);
void pbThreadJoin(PbThread* thread);
void pb___ThreadStartup();
void pb___ThreadShutdown();
}
