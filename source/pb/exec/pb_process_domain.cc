#include "pb/exec/pb_process_domain.h"
#include <algorithm>
#include <vector>
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/exec/pb_process_thread.h"
#include "pb/exec/pb_thread_priority.h"
#include "pb/object/pb_record.h"

constexpr int64_t maxThreads = 128;

struct PbProcessDomain : pb::Object<PbProcessDomain, pb___sort_PB_PROCESS_DOMAIN> {
    Ref<PbProcessDomainOptions> options;
    Ref<PbString> name;
    int64_t threadCount = 1;
    int64_t threadPriority = PB_THREAD_PRIORITY_NORMAL;
    bool trailOptimization = false;
    bool maintainStatistics = false;
    int64_t token = pb___ObjUnique(this);
    Ref<PbSignal> end = pbSignalCreate();
    std::vector<Ref<PbProcessThread>> workers;

    // Waits for the workers to end. This may run on one of them, if that released the last process: then that one ends
    // later, when it is back in its loop.
    ~PbProcessDomain() {
        for (PbProcessThread* worker : workers) pb___ProcessThreadHalt(worker);
        workers.clear();
        pbSignalAssert(end);
    }
};

PB_DEFINE_TYPE(PbProcessDomain, pbProcessDomain, pb, PB_PROCESS_DOMAIN);

// The domain's name and the worker's index, padded with zeros so that all names have the same length.
static New<PbString> workerName(PbProcessDomain* dom, int64_t idx) {
    std::string last = std::to_string(dom->threadCount - 1);
    std::string number = std::to_string(idx);
    return pb::string(pb::text(dom->name) + '_' + std::string(last.size() - number.size(), '0') + number);
}

New<PbProcessDomain> pbProcessDomainTryCreateWithFallback(PbProcessDomainOptions* opt, PbString* name,
                                                          int64_t fallbackThreadCount, int64_t fallbackThreadPriority,
                                                          int fallbackTrailOptimization,
                                                          int fallbackMaintainStatistics) {
    PB_CHECK( opt );
    PB_CHECK( pbNameUpperCaseOk( name, PB_TRUE ) );
    PB_CHECK( fallbackThreadCount >= 1 );
    PB_CHECK( PB_THREAD_PRIORITY_OK( fallbackThreadPriority ) );
    Ref<PbProcessDomain> dom = pb::make<PbProcessDomain>();
    dom->options = opt;
    dom->name = name;
    int64_t threadCount =
        pbProcessDomainOptionsHasThreadCount(opt) ? pbProcessDomainOptionsThreadCount(opt) : fallbackThreadCount;
    dom->threadCount = std::clamp<int64_t>(threadCount, 1, maxThreads);
    dom->threadPriority = pbProcessDomainOptionsHasThreadPriority(opt) ? pbProcessDomainOptionsThreadPriority(opt)
                                                                       : fallbackThreadPriority;
    dom->trailOptimization = pbProcessDomainOptionsHasTrailOptimization(opt)
                                 ? pbProcessDomainOptionsTrailOptimization(opt)
                                 : fallbackTrailOptimization;
    dom->maintainStatistics = pbProcessDomainOptionsHasMaintainStatistics(opt)
                                  ? pbProcessDomainOptionsMaintainStatistics(opt)
                                  : fallbackMaintainStatistics;
    for (int64_t idx = 0; idx < dom->threadCount; ++idx) {
        Ref<PbProcessThread> worker =
            pb___ProcessThreadTryCreate(Ref(workerName(dom, idx)), dom->threadPriority, dom->token);
        if (!worker) return nullptr;
        dom->workers.push_back(worker);
    }
    return dom;
}

New<PbProcessDomain> pbProcessDomainTryCreate(PbProcessDomainOptions* opt, PbString* name) {
    return pbProcessDomainTryCreateWithFallback(opt, name, 1, PB_THREAD_PRIORITY_NORMAL, false, false);
}

PB_GET(pbProcessDomain, dom, Options, options);
PB_GET(pbProcessDomain, dom, Name, name);
PB_GET(pbProcessDomain, dom, ThreadCount, threadCount);
PB_GET(pbProcessDomain, dom, ThreadPriority, threadPriority);
PB_GET(pbProcessDomain, dom, TrailOptimization, trailOptimization);
PB_GET(pbProcessDomain, dom, MaintainStatistics, maintainStatistics);

int64_t pb___ProcessDomainToken(PbProcessDomain* dom) {
    PB_CHECK( dom );
    return dom->token;
}

New<PbSignal> pb::endOf(PbProcessDomain* dom) { return dom->end; }

void pb___ProcessDomainScheduleProcess(PbProcessDomain* dom, int64_t threadHint, PbExecListItem* item) {
    PB_CHECK( dom );
    PB_CHECK( threadHint >= 0 );
    pb___ProcessThreadScheduleProcess(dom->workers[size_t(threadHint % dom->threadCount)], item);
}

int pb___ProcessDomainTryEnableWatching(PbProcessDomain* dom) {
    PB_CHECK( dom );
    return std::ranges::all_of(dom->workers, pb___ProcessThreadTryEnableWatching);
}
