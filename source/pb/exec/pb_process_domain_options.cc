#include "pb/exec/pb_process_domain_options.h"
#include "pb/exec/pb_thread_priority.h"
#include "pb/runtime/pb_record.h"

namespace pb {
struct Choice {  // absent, no or yes; absent reads as no
    int8_t value = -1;
    Choice() = default;
    Choice(int choice) : value(choice != 0) {}
    operator int() const { return value > 0; }
};
template <> struct Abi<Choice> : Abi<int> {};
static bool isPresent(Choice field) { return field.value >= 0; }
static void remove(Choice& field) { field = Choice(); }
}  // namespace pb

struct PbProcessDomainOptions : pb::Object<PbProcessDomainOptions, pb___sort_PB_PROCESS_DOMAIN_OPTIONS> {
    int64_t threadCount = -1;
    int64_t threadPriority = -1;
    pb::Choice trailOptimization;
    pb::Choice maintainStatistics;
};
PB_DEFINE_TYPE(PbProcessDomainOptions, pbProcessDomainOptions, pb, PB_PROCESS_DOMAIN_OPTIONS);

New<PbProcessDomainOptions> pbProcessDomainOptionsCreate() { return pb::make<PbProcessDomainOptions>(); }
New<PbProcessDomainOptions> pbProcessDomainOptionsCreateFrom(PbProcessDomainOptions* source) {
    PB_CHECK( source );
    return pb::make<PbProcessDomainOptions>(*source);
}

PB_OPTIONAL(pbProcessDomainOptions, opt, ThreadCount, threadCount, count, count >= 1);
PB_OPTIONAL(pbProcessDomainOptions, opt, ThreadPriority, threadPriority, priority, PB_THREAD_PRIORITY_OK( priority ));
PB_OPTIONAL(pbProcessDomainOptions, opt, TrailOptimization, trailOptimization, trailOptimization);
PB_OPTIONAL(pbProcessDomainOptions, opt, MaintainStatistics, maintainStatistics, maintainStatistics);
