// What may be set for a process domain. What is not set is up to who makes the domain.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(PbProcessDomainOptions, pbProcessDomainOptions, pb, PB_PROCESS_DOMAIN_OPTIONS);
New<PbProcessDomainOptions> pbProcessDomainOptionsCreate();
New<PbProcessDomainOptions> pbProcessDomainOptionsCreateFrom(PbProcessDomainOptions* source);
New<PbStore> pbProcessDomainOptionsStore(PbProcessDomainOptions* opt);
New<PbProcessDomainOptions> pbProcessDomainOptionsRestore(PbStore* store);

int64_t pbProcessDomainOptionsThreadCount(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasThreadCount(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetThreadCount(PbProcessDomainOptions** opt, int64_t count);
void pbProcessDomainOptionsDelThreadCount(PbProcessDomainOptions** opt);
int64_t pbProcessDomainOptionsThreadPriority(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasThreadPriority(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetThreadPriority(PbProcessDomainOptions** opt, int64_t priority);
void pbProcessDomainOptionsDelThreadPriority(PbProcessDomainOptions** opt);
// Whether a process that is scheduled by another one of its domain runs next on the same thread.
int pbProcessDomainOptionsTrailOptimization(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasTrailOptimization(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetTrailOptimization(PbProcessDomainOptions** opt, int trailOptimization);
void pbProcessDomainOptionsDelTrailOptimization(PbProcessDomainOptions** opt);
int pbProcessDomainOptionsMaintainStatistics(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasMaintainStatistics(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetMaintainStatistics(PbProcessDomainOptions** opt, int maintainStatistics);
void pbProcessDomainOptionsDelMaintainStatistics(PbProcessDomainOptions** opt);
}
