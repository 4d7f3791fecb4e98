// A fixed set of worker threads that run processes. Each process has one of them as its own, and runs there unless the
// trail optimization takes it elsewhere (see pb_process_domain_options.h). Most processes live in the system's domains;
// a module makes its own for work that blocks.
//
// Every process holds a reference to its domain. Freeing the domain stops its threads and waits for them.
//
// Any thread may call. A null argument aborts the program.
#pragma once
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_process_domain_options.h"

struct PbSignal;

extern "C" {
PB_TYPE(PbProcessDomain, pbProcessDomain, pb, PB_PROCESS_DOMAIN);

// Start the workers, which are named NAME_0, NAME_1 and so on; there are at most 128. Return null when a thread can't
// be made. A name that is not UPPER_CASE aborts the program.
//
// What the options leave open comes from the fallback arguments. Without those it is one thread of normal priority, no
// trail optimization and no statistics. A fallback count below 1 or an invalid priority aborts the program.
New<PbProcessDomain> pbProcessDomainTryCreate(PbProcessDomainOptions* opt, PbString* name);
New<PbProcessDomain> pbProcessDomainTryCreateWithFallback(PbProcessDomainOptions* opt, PbString* name,
                                                          int64_t fallbackThreadCount, int64_t fallbackThreadPriority,
                                                          int fallbackTrailOptimization,
                                                          int fallbackMaintainStatistics);

// The options as they were given. The getters below tell what is in force.
New<PbProcessDomainOptions> pbProcessDomainOptions(PbProcessDomain* dom);
New<PbString> pbProcessDomainName(PbProcessDomain* dom);
int64_t pbProcessDomainThreadCount(PbProcessDomain* dom);
int64_t pbProcessDomainThreadPriority(PbProcessDomain* dom);
int pbProcessDomainTrailOptimization(PbProcessDomain* dom);
int pbProcessDomainMaintainStatistics(PbProcessDomain* dom);

// A number that no other domain has. Its workers keep it in their execution blocks.
int64_t pb___ProcessDomainToken(PbProcessDomain* dom);

// Queues a process for the worker whose index is threadHint modulo the thread count.
void pb___ProcessDomainScheduleProcess(PbProcessDomain* dom, int64_t threadHint, PbExecListItem* item);

// Lets all workers watch descriptors (see pb_process_thread.h); false if one of them can't. The domain must outlive
// what they watch.
int pb___ProcessDomainTryEnableWatching(PbProcessDomain* dom);
}

namespace pb {
// A signal that is asserted when the domain is freed. By then all its processes and their arguments are gone.
New<PbSignal> endOf(PbProcessDomain* dom);
}  // namespace pb
