// A worker thread of a process domain, and the processes that wait for it.
#pragma once
#include "pb/exec/pb_exec_block.h"

struct PbThread;

extern "C" {
PB_TYPE(PbProcessThread, pb___ProcessThread, pb, PB___PROCESS_THREAD);
New<PbProcessThread> pb___ProcessThreadTryCreate(PbString* name, int64_t threadPriority, int64_t domainToken);
void pb___ProcessThreadHalt(PbProcessThread* thread);  // and waits for its end, except on the thread itself
void pb___ProcessThreadScheduleProcess(PbProcessThread* thread, PbExecListItem* item);
}
