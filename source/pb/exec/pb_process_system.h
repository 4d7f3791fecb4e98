// The process domains that serve all modules: a server has one for each priority, a tool a single thread for both.
#pragma once
#include "pb/exec/pb_process_system_mode.h"
#include "pb/object/pb_object.h"

struct PbProcessDomain;

extern "C" {
New<PbProcessDomain> pb___ProcessSystemDomainForPriority(int64_t priority);
int64_t pb___ProcessSystemMode();
void pb___ProcessSystemStartup();
void pb___ProcessSystemShutdown();
}
