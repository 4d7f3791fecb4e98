// The settings of a process domain. Each may be absent, as all are in new options; then the creator of the domain
// decides. An absent number reads as -1, an absent switch as false.
//
// A value: any thread may read it, and a setter first copies one that is shared. A null argument aborts the program.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(PbProcessDomainOptions, pbProcessDomainOptions, pb, PB_PROCESS_DOMAIN_OPTIONS);
New<PbProcessDomainOptions> pbProcessDomainOptionsCreate();
New<PbProcessDomainOptions> pbProcessDomainOptionsCreateFrom(PbProcessDomainOptions* source);
New<PbStore> pbProcessDomainOptionsStore(PbProcessDomainOptions* opt);
New<PbProcessDomainOptions> pbProcessDomainOptionsRestore(PbStore* store);  // invalid members are ignored

// Setting a count below 1 aborts the program.
int64_t pbProcessDomainOptionsThreadCount(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasThreadCount(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetThreadCount(Ref<PbProcessDomainOptions>* opt, int64_t count);
void pbProcessDomainOptionsDelThreadCount(Ref<PbProcessDomainOptions>* opt);

// A PB_THREAD_PRIORITY_*. Setting anything else aborts the program.
int64_t pbProcessDomainOptionsThreadPriority(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasThreadPriority(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetThreadPriority(Ref<PbProcessDomainOptions>* opt, int64_t priority);
void pbProcessDomainOptionsDelThreadPriority(Ref<PbProcessDomainOptions>* opt);

// Whether a process that a worker of its domain schedules runs next on that worker, and not on its own. That saves
// waking another thread.
int pbProcessDomainOptionsTrailOptimization(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasTrailOptimization(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetTrailOptimization(Ref<PbProcessDomainOptions>* opt, int trailOptimization);
void pbProcessDomainOptionsDelTrailOptimization(Ref<PbProcessDomainOptions>* opt);

// Whether the runs of each process are counted and timed (see statistics/pb_process_statistics_query.h).
int pbProcessDomainOptionsMaintainStatistics(PbProcessDomainOptions* opt);
int pbProcessDomainOptionsHasMaintainStatistics(PbProcessDomainOptions* opt);
void pbProcessDomainOptionsSetMaintainStatistics(Ref<PbProcessDomainOptions>* opt, int maintainStatistics);
void pbProcessDomainOptionsDelMaintainStatistics(Ref<PbProcessDomainOptions>* opt);
}
