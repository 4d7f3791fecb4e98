// No other lock is taken inside that of a process. Every connection has a process, so what the lock guards is made only
// when it is needed.
#include "pb/exec/pb_process.h"
#include <algorithm>
#include <atomic>
#include <memory>
#include <optional>
#include <utility>
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_latch.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_process_domain.h"
#include "pb/exec/pb_process_system.h"
#include "pb/exec/statistics/pb_process_statistics_db.h"
#include "pb/sys/pb_small_mutex.h"
#include "pb/sys/pb_timestamp.h"
#include "pb/sys/pb_unique.h"

// The whole state is one atomic word, so that no request is lost between two steps. The thread that turns Idle into
// Queued is the only one that puts the process into a queue. At the end of a run, Running becomes Idle and Again
// becomes Queued.
enum : uint32_t {
    Idle = 0,
    Queued = 1,
    Running = 2,
    Again = Running | Queued,  // running, and to run once more
    PhaseMask = 3,             // selects one of the four above
    Halted = 4,
    Ended = 8,
};

[[gnu::tls_model("initial-exec")]] static constinit thread_local PbProcess* running;  // on this thread
[[gnu::tls_model("initial-exec")]] static constinit thread_local bool keepsNewProcesses;

namespace {
struct Statistics {
    int64_t scheduledSince = -1;
    int64_t executingSince = -1;
    int64_t creation = pb___Timestamp();
    PbProcessStats sinceCreation = {};
    int64_t reset = creation;
    PbProcessStats sinceReset = {};
};
}  // namespace

struct PbProcess : pb::Object<PbProcess, pb___sort_PB_PROCESS> {
    Ref<PbProcessDomain> domain;  // first, so that it is released last: freeing it waits for threads
    int64_t domainToken = PB___UNIQUE_INVALID;
    bool trailOptimization = false;
    std::atomic<uint32_t> state = Idle;
    char* name = nullptr;  // owned; a seventh of the size of a string object
    int64_t threadHint = pb___ObjUnique(this);
    void (*func)(PbObj*) = nullptr;
    Ref<PbObj> argument;
    pb::Latch end;
    PbExecListItem listItem = {this, nullptr, nullptr};

    pb::SmallMutex lock;
    Ref<PbIdentifier> identifier PB_GUARDED_BY(lock);

    // Null unless the domain maintains them. The lock guards what it points to.
    std::unique_ptr<Statistics> statistics PB___LOCK_RULE(pt_guarded_by(lock));

    ~PbProcess() {
        pb___ExecListItemFinalize(&listItem);
        pbMemFree(name);
    }

    // Asks for a run: Idle becomes Queued, and Running becomes Again. The state is written even when it stays the same,
    // because the coming run must see what the caller has written before.
    void schedule(uint32_t extraFlags) {
        uint32_t before = state;
        do {
            if (before & Ended) return;
        } while (!state.compare_exchange_weak(before, before | Queued | extraFlags));
        if ((before & PhaseMask) != Idle) return;
        pb::retain(this);  // for the queue
        enqueue(statistics ? pb___Timestamp() : -1);
    }

    // The queue takes over one reference. When this returns, the process may be gone unless the caller holds another.
    void enqueue(int64_t now) {
        if (statistics) {
            std::lock_guard guard(lock);
            statistics->scheduledSince = now;
        }
        if (trailOptimization && pb___exec_block.processDomainToken == domainToken)
            pb___ExecListAppendItem(&pb___exec_block.processQueue, &listItem);
        else pb___ProcessDomainScheduleProcess(domain, threadHint, &listItem);
    }

    // Returns the time at which the function returned, or -1 if no statistics are kept.
    int64_t callFunction() {
        int64_t begin = pb___Timestamp();
        pb___exec_block.executingSince = begin;
        if (statistics) {
            std::lock_guard guard(lock);
            statistics->executingSince = begin;
        }
        running = this;
        func(argument);
        running = nullptr;
        pb___exec_block.executingSince = 0;
        if (!statistics) return -1;

        std::lock_guard guard(lock);
        int64_t now = pb___Timestamp();
        int64_t latency = std::max<int64_t>(begin - statistics->scheduledSince, 0);
        int64_t runtime = std::max<int64_t>(now - begin, 0);
        pb___ExecProcessStatsUpdate(&statistics->sinceCreation, latency, runtime);
        pb___ExecProcessStatsUpdate(&statistics->sinceReset, latency, runtime);
        statistics->scheduledSince = -1;
        statistics->executingSince = -1;
        return now;
    }

    // The time now, and the figures until then. Resetting begins the second interval anew.
    std::pair<int64_t, Statistics> readStatistics(bool isResetting) {
        std::lock_guard guard(lock);
        int64_t now = pb___Timestamp();
        Statistics kept = *statistics;
        if (isResetting) {
            statistics->reset = now;
            statistics->sinceReset = {};
        }
        return {now, kept};
    }

    // The last run of a halted process.
    void finish() {
        if (statistics) {
            {
                std::lock_guard guard(lock);
                statistics->scheduledSince = -1;
                statistics->executingSince = -1;
            }
            pb___ProcessStatisticsDbUnregisterProcess(this);
        }
        state |= Ended;
        end.set();
        func = nullptr;
        argument = nullptr;
    }
};

PB_DEFINE_TYPE(PbProcess, pbProcess, pb, PB_PROCESS);

static New<PbProcess> create(PbProcessDomain* dom, std::optional<int64_t> threadIdx, void (*pf)(PbObj*),
                             PbObj* argument, PbString* name) {
    PB_CHECK( dom );
    PB_CHECK( pf );
    PB_CHECK( pbNameOk( name, PB_TRUE ) );
    Ref<PbProcess> process = pb::make<PbProcess>();
    process->domain = dom;
    process->domainToken = pb___ProcessDomainToken(dom);
    process->trailOptimization = pbProcessDomainTrailOptimization(dom);
    if (pbProcessDomainMaintainStatistics(dom)) process->statistics = std::make_unique<Statistics>();
    process->name = pbMemDupCstr(pb::text(name).c_str(), -1);
    if (threadIdx) process->threadHint = *threadIdx;
    else if (keepsNewProcesses && running && running->domain == dom) process->threadHint = running->threadHint;
    process->func = pf;
    process->argument = argument;
    if (process->statistics) pb___ProcessStatisticsDbRegisterProcess(process);
    return process;
}

New<PbProcess> pbProcessCreateWithDomain(PbProcessDomain* dom, void (*pf)(PbObj*), PbObj* argument, PbString* name) {
    return create(dom, std::nullopt, pf, argument, name);
}

New<PbProcess> pb___ProcessCreateOnThread(PbProcessDomain* dom, int64_t threadIdx, void (*pf)(PbObj*), PbObj* argument,
                                          const char* name) {
    PB_CHECK( threadIdx >= 0 && threadIdx < pbProcessDomainThreadCount( dom ) );
    return create(dom, threadIdx, pf, argument, Ref(pbStringCreateFromCstr(name, -1)));
}

New<PbProcess> pbProcessCreate(int64_t priority, void (*pf)(PbObj*), PbObj* argument, PbString* name) {
    return pbProcessCreateWithDomain(Ref(pb___ProcessSystemDomainForPriority(priority)), pf, argument, name);
}

New<PbProcess> pb___ProcessCreateWithDomain(PbProcessDomain* dom, void (*pf)(PbObj*), PbObj* argument,
                                            const char* name) {
    return pbProcessCreateWithDomain(dom, pf, argument, Ref(pbStringCreateFromCstr(name, -1)));
}

New<PbProcess> pb___ProcessCreate(int64_t priority, void (*pf)(PbObj*), PbObj* argument, const char* name) {
    return pbProcessCreate(priority, pf, argument, Ref(pbStringCreateFromCstr(name, -1)));
}

void pb___ProcessRunFirst(PbProcess* process) {
    PB_CHECK( process );
    uint32_t before = process->state.exchange(Running);
    PB_CHECK( before == Idle );
    process->func(process->argument);
    uint32_t last = process->state.fetch_sub(Running);  // as at the end of a run on a worker
    if ((last & PhaseMask) != Again) return;
    pb::retain(process);  // for the queue
    process->enqueue(process->statistics ? pb___Timestamp() : -1);
}

int pb___ProcessKeepNewOnThisThread(int isKept) { return std::exchange(keepsNewProcesses, isKept); }

int64_t pb___ProcessThisThreadIdx(PbProcessDomain* dom) {
    PB_CHECK( dom );
    if (!running || running->domain != dom) return -1;
    return running->threadHint % pbProcessDomainThreadCount(dom);
}

void pbProcessSchedule(PbProcess* process) {
    PB_CHECK( process );
    process->schedule(0);
}

void pbProcessHalt(PbProcess* process) {
    if (!pbProcessHalted(process)) process->schedule(Halted);
}

int pbProcessHalted(PbProcess* process) {
    PB_CHECK( process );
    return (process->state & Halted) != 0;
}

void pb___ProcessExecute(PbProcess* process) {
    PB_CHECK( process );
    PB_CHECK_AS("pb___exec_block.processDomainToken == process->fixDomainToken",
                pb___exec_block.processDomainToken == process->domainToken);
    PB_CHECK_AS("pb___ExecListRemoveFirstItem( &pb___exec_block.processQueue ) == &process->intListItem",
                pb___ExecListRemoveFirstItem(&pb___exec_block.processQueue) == &process->listItem);

    uint32_t before = process->state.fetch_add(Running - Queued);  // Queued becomes Running
    int64_t now = -1;
    if (!(before & Halted)) now = process->callFunction();
    else if (!(before & Ended)) process->finish();

    uint32_t last = process->state.fetch_sub(Running);  // Running becomes Idle, Again becomes Queued
    if ((last & PhaseMask) == Again) process->enqueue(now);
    else pb::release(process);
}

PB_EVENT(pbProcess, process, End, end);

void pb___ProcessEndWait(PbProcess* process) {
    PB_CHECK( process );
    PB_CHECK( pb___exec_block.processDomainToken == PB___UNIQUE_INVALID );
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    Ref<PbSignalable> signalable = pbSignalableCreateWithBarrier(barrier);
    process->end.add(signalable);
    pbBarrierPass(barrier);
}

int pb___ProcessInProcess() { return pb___exec_block.processDomainToken != PB___UNIQUE_INVALID; }

New<PbProcessDomain> pbProcessDomain(PbProcess* process) {
    PB_CHECK( process );
    return process->domain;
}

New<PbString> pbProcessName(PbProcess* process) {
    PB_CHECK( process );
    return pb::string(process->name);
}

// The identifier is made on first use, because most processes are never asked for it.
New<PbIdentifier> pbProcessIdentifier(PbProcess* process) {
    PB_CHECK( process );
    {
        std::lock_guard guard(process->lock);
        if (process->identifier) return process->identifier;
    }
    Ref<PbIdentifier> fresh = pbIdentifierCreate();
    std::lock_guard guard(process->lock);
    if (!process->identifier) process->identifier = fresh;
    return process->identifier;
}

New<PbProcessStatistics> pbProcessTryGatherStatistics(PbProcess* process, int64_t flags) {
    PB_CHECK( process );
    if (!process->statistics) return nullptr;
    bool withReset = flags & PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET;
    bool isResetting = withReset && flags & PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET_RESET;
    auto [capture, kept] = process->readStatistics(isResetting);

    Ref<PbProcessStatisticsInterval> intervalSinceCreation;
    Ref<PbProcessStatisticsInterval> intervalSinceReset;
    if (flags & PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_CREATION)
        intervalSinceCreation =
            pb___ProcessStatisticsIntervalCreateWithStats(kept.creation, capture, &kept.sinceCreation);
    if (withReset)
        intervalSinceReset = pb___ProcessStatisticsIntervalCreateWithStats(kept.reset, capture, &kept.sinceReset);
    return pb___ProcessStatisticsCreate(Ref(pbProcessIdentifier(process)), Ref(pbProcessDomainName(process->domain)),
                                        process->threadHint % pbProcessDomainThreadCount(process->domain), capture,
                                        kept.creation, kept.scheduledSince, kept.executingSince, intervalSinceCreation,
                                        intervalSinceReset);
}
