// The process domains that all modules share. A server has two, each with a thread for every processor: PB_LOW at
// normal thread priority, and PB_HIGH at PB_THREAD_PRIORITY_HIGHEST and with the trail optimization. A tool has one
// thread for both priorities. The file pb_process.qjstore in the data directory may change that (see
// pb_process_system_options.h).
//
// Any thread may call while the runtime is running.
#pragma once
#include "pb/exec/pb_process_system_mode.h"
#include "pb/object/pb_object.h"

struct PbProcessDomain;

extern "C" {
// Anything but a PB_PROCESS_PRIORITY_* aborts the program.
New<PbProcessDomain> pb___ProcessSystemDomainForPriority(int64_t priority);
int64_t pb___ProcessSystemMode();  // a PB_PROCESS_SYSTEM_MODE_*

// The workers are the threads of the domain for PB_PROCESS_PRIORITY_LOW. Their numbers begin at 0.
int64_t pb___ProcessSystemWorkerCount();
int64_t pb___ProcessSystemThisWorker();  // -1 on any other thread

// Shutdown waits until all processes of these domains have been freed.
void pb___ProcessSystemStartup();
void pb___ProcessSystemShutdown();
}
