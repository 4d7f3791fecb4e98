#include "pb/exec/pb_process_domain_options.h"
#include "pb/base/store/pb_store.h"
#include "pb/exec/pb_thread_priority.h"
#include "pb/object/pb_record.h"

namespace pb {
// A switch that may be absent (-1), off (0) or on (1). An absent one reads as off.
struct Choice {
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

New<PbStore> pbProcessDomainOptionsStore(PbProcessDomainOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    if (pb::isPresent(opt->threadCount)) pb::put(&store, "threadCount", opt->threadCount);
    pb::put(&store, "threadPriority", opt->threadPriority, pbThreadPriorityToString);
    if (pb::isPresent(opt->trailOptimization)) pb::put(&store, "trailOptimization", opt->trailOptimization != 0);
    if (pb::isPresent(opt->maintainStatistics)) pb::put(&store, "maintainStatistics", opt->maintainStatistics != 0);
    return store;
}

New<PbProcessDomainOptions> pbProcessDomainOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbProcessDomainOptions> opt = pbProcessDomainOptionsCreate();
    bool choice = false;
    pb::take(store, "threadCount", opt->threadCount, [](int64_t count) { return count > 0; });
    pb::restore(store, "threadPriority", opt->threadPriority, pbThreadPriorityFromString);
    if (pb::read(store, "trailOptimization", choice)) opt->trailOptimization = choice;
    if (pb::read(store, "maintainStatistics", choice)) opt->maintainStatistics = choice;
    return opt;
}

PB_OPTIONAL(pbProcessDomainOptions, opt, ThreadCount, threadCount, count, count >= 1);
PB_OPTIONAL(pbProcessDomainOptions, opt, ThreadPriority, threadPriority, priority, PB_THREAD_PRIORITY_OK( priority ));
PB_OPTIONAL(pbProcessDomainOptions, opt, TrailOptimization, trailOptimization, trailOptimization);
PB_OPTIONAL(pbProcessDomainOptions, opt, MaintainStatistics, maintainStatistics, maintainStatistics);
