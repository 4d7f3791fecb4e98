// A fixed set of worker threads that run processes. Each process is bound to one of them. The domain ends with its last
// reference; every process holds one.
#pragma once
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_process_domain_options.h"

struct PbSignal;

extern "C" {
PB_TYPE(PbProcessDomain, pbProcessDomain, pb, PB_PROCESS_DOMAIN);
// Null when a worker thread can't be made. The name is UPPER_CASE.
New<PbProcessDomain> pbProcessDomainTryCreate(PbProcessDomainOptions* opt, PbString* name);
New<PbProcessDomain> pbProcessDomainTryCreateWithFallback(PbProcessDomainOptions* opt, PbString* name,
                                                          int64_t fallbackThreadCount, int64_t fallbackThreadPriority,
                                                          int fallbackTrailOptimization,
                                                          int fallbackMaintainStatistics);
New<PbProcessDomainOptions> pbProcessDomainOptions(PbProcessDomain* dom);
New<PbString> pbProcessDomainName(PbProcessDomain* dom);
int64_t pbProcessDomainThreadCount(PbProcessDomain* dom);
int64_t pbProcessDomainThreadPriority(PbProcessDomain* dom);
int pbProcessDomainTrailOptimization(PbProcessDomain* dom);
int pbProcessDomainMaintainStatistics(PbProcessDomain* dom);
int64_t pb___ProcessDomainToken(PbProcessDomain* dom);
void pb___ProcessDomainScheduleProcess(PbProcessDomain* dom, int64_t threadHint, PbExecListItem* item);

// Lets all workers watch descriptors (see pb_process_thread.h). The domain must outlive what they watch.
int pb___ProcessDomainTryEnableWatching(PbProcessDomain* dom);
}

namespace pb {
New<PbSignal> endOf(PbProcessDomain* dom);  // asserted when all its processes and their arguments are gone
}
