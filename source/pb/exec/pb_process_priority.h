// The priority of a process, which chooses one of the system's two process domains (see pb_process_system.h). Any
// thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t { PB_PROCESS_PRIORITY_LOW, PB_PROCESS_PRIORITY_HIGH };

constexpr bool PB_PROCESS_PRIORITY_OK(int64_t priority) {
    return priority == PB_PROCESS_PRIORITY_LOW || priority == PB_PROCESS_PRIORITY_HIGH;
}

extern "C" {
int64_t pbProcessPriorityFromString(PbString* pbs);         // -1 for an unknown name
New<PbString> pbProcessPriorityToString(int64_t priority);  // an invalid one aborts the program
void pb___ProcessPriorityStartup();
void pb___ProcessPriorityShutdown();
}
