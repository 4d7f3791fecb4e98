#include <dlfcn.h>
#include <sched.h>
#include <algorithm>
#include <bit>
#include <climits>
#include <mutex>
#include <set>
#include "support/files.h"
#include "support/probe.h"
#include "support/stepper.h"

static void end(PbProcess* process) {
    pbProcessHalt(process);
    pb___ProcessEndWait(process);
}

struct Domain {
    struct Marker {
        std::atomic<int> asked = 0, seen = 0;
        Ref<PbProcess> process;
    };

    Ref<PbProcessDomain> dom;
    std::vector<Marker> markers;  // one on each worker

    Domain(int64_t threads, bool trail, bool statistics = false) : markers(size_t(threads)) {
        Ref<PbProcessDomainOptions> opt = pbProcessDomainOptionsCreate();
        pbProcessDomainOptionsSetThreadCount(&opt, threads);
        pbProcessDomainOptionsSetTrailOptimization(&opt, trail);
        pbProcessDomainOptionsSetMaintainStatistics(&opt, statistics);
        dom = pbProcessDomainTryCreate(opt, Ref(pb::string("TEST")));
        for (int64_t worker = 0; worker < threads; ++worker) {
            Marker& marker = markers[size_t(worker)];
            marker.process = create(worker, [&marker] { marker.seen = marker.asked.load(); });
        }
    }

    ~Domain() {
        for (Marker& marker : markers) end(marker.process);
    }

    Ref<PbProcess> create(int64_t worker, std::function<void()> func) {
        return pb___ProcessCreateOnThread(dom, worker, call, Ref(probe(std::move(func))), "test");
    }

    // Whether the worker has done all that it had to do so far, or does something else.
    bool settles(
        size_t worker, const std::function<bool()>& orElse = [] { return false; }) {
        Marker& marker = markers[worker];
        int asked = ++marker.asked;
        pbProcessSchedule(marker.process);
        return eventually([&] { return marker.seen >= asked || orElse(); });
    }
};

// While a worker ends a run of a process, a second worker runs it, and somebody schedules it during that run.
TEST(Process, NoScheduleIsLostBetweenWorkers) {
    Domain domain(2, true);
    std::atomic<int64_t> asked = 0, seen = 0;
    std::atomic<bool> isFirst, isOnOther, mayEnd;
    int onOther = 0;
    Ref<PbProcess> process = domain.create(0, [&] {
        seen = asked.load();
        if (isFirst.exchange(false)) {
            stepper::begin();
            return;
        }
        if (pb::text(Ref(pbThreadName(Ref(pbThreadThis())))) == "TEST_0") return;
        isOnOther = true;
        eventually([&] { return mayEnd.load(); });
    });
    Ref<PbProcess> scheduler = domain.create(1, [&] { pbProcessSchedule(process); });
    stepper::atEachStep(
        1,
        [&] {
            isOnOther = mayEnd = false;
            isFirst = true;
            ++asked;
            pbProcessSchedule(process);
        },
        [&] {
            ++asked;
            pbProcessSchedule(scheduler);
            EXPECT_TRUE(domain.settles(1, [&] { return isOnOther.load(); }));
            onOther += isOnOther;
            ++asked;
            pbProcessSchedule(process);
        },
        [&] {
            EXPECT_TRUE(domain.settles(0));
            mayEnd = true;
            EXPECT_TRUE(eventually([&] { return seen == asked; })) << "a schedule is lost";
            EXPECT_TRUE(domain.settles(0));
            EXPECT_TRUE(domain.settles(1));
        });
    EXPECT_GT(onOther, 0);
    end(process);
    end(scheduler);
}

TEST(Process, MakesItsFirstRunOnTheCallingThread) {
    std::atomic<int> runs = 0;
    Ref<PbProcess> process;
    std::vector<bool>
        wereOnWorker;  // without a lock: runs never overlap, and each sees what the one before has written
    auto func = [&] {
        wereOnWorker.push_back(pb___ProcessInProcess());
        if (wereOnWorker.size() == 1) {
            pbProcessSchedule(process);
            EXPECT_FALSE(eventually([&] { return runs > 0; }, std::chrono::milliseconds(20)));
        }
        ++runs;
    };
    process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, call, Ref(probe(func)), "test");
    pb___ProcessRunFirst(process);
    EXPECT_GE(runs, 1);
    EXPECT_TRUE(eventually([&] { return runs == 2; }));
    end(process);
    EXPECT_EQ(wereOnWorker, std::vector({false, true}));
}

// Whatever somebody does to a process between two steps of a run, or of somebody else who schedules or halts it: runs
// never overlap, one begins after each schedule, and a halted process ends once and lets go of its argument.
TEST(Process, TakesRequestsAtEachStep) {
    enum { RunStart, RunEnd, Schedule, Halt };

    for (int stepped : {RunStart, RunEnd, Schedule, Halt})
        for (int meanwhile : {Schedule, Halt}) {
            Domain domain(2, false);
            std::atomic<int> asked = 0, seen = 0, running = 0;
            std::atomic<bool> isFirst;
            std::weak_ptr<int> argument;
            Ref<PbProcess> process, held;
            Ref<PbProcess> leader = domain.create(0, [&] {
                pbProcessSchedule(held);
                held = nullptr;
                stepper::begin();
            });
            Ref<PbProcess> actor = domain.create(1, [&] {
                stepper::begin();
                if (stepped == Halt) pbProcessHalt(held);
                else pbProcessSchedule(held);
                stepper::end();
                held = nullptr;
            });
            stepper::atEachStep(
                5,
                [&] {
                    auto inArgument = std::make_shared<int>();
                    argument = inArgument;
                    isFirst = true;
                    process = domain.create(0, [&, inArgument] {
                        if (stepped == RunStart) stepper::end();
                        EXPECT_EQ(++running, 1);
                        seen = asked.load();
                        --running;
                        if (stepped == RunEnd && isFirst.exchange(false)) stepper::begin();
                    });
                    if (stepped != RunEnd) held = process;
                    pbProcessSchedule(stepped == RunEnd ? process : stepped == RunStart ? leader : actor);
                },
                [&] {
                    if (meanwhile == Schedule) {
                        ++asked;
                        pbProcessSchedule(process);
                    } else {
                        pbProcessHalt(process);
                        process = nullptr;
                    }
                },
                [&] {
                    if (meanwhile == Schedule && stepped != Halt) {
                        EXPECT_TRUE(eventually([&] { return seen == asked; })) << "a schedule is lost";
                    }
                    EXPECT_TRUE(domain.settles(0));
                    EXPECT_TRUE(domain.settles(1));
                    if (process) end(process);
                    process = nullptr;
                    EXPECT_TRUE(eventually([&] { return argument.expired(); }));
                });
            end(leader);
            end(actor);
        }
}

TEST(Process, SharesItsWorkerWithNewOnesWhileItAsksForThat) {
    constexpr int64_t workerCount = 4;
    Domain domain(workerCount, false);
    std::set<int64_t> workersMeanwhile, workersAfterwards;
    std::mutex mutex;
    std::vector<Ref<PbProcess>> created;
    auto createSome = [&](std::set<int64_t>& workers) {
        Ref<PbObj> noteWorker = probe([&] {
            std::lock_guard lock(mutex);
            workers.insert(pb___ProcessThisThreadIdx(domain.dom));
        });
        for (int i = 0; i < 32; ++i)
            created.emplace_back(pb___ProcessCreateWithDomain(domain.dom, call, noteWorker, "created"));
    };
    Ref<PbProcess> creator = domain.create(2, [&] {
        {
            pb::SameWorker sameWorker;
            createSome(workersMeanwhile);
        }
        createSome(workersAfterwards);
    });
    pbProcessSchedule(creator);
    ASSERT_TRUE(domain.settles(2));
    for (PbProcess* process : created) pbProcessSchedule(process);
    for (size_t worker = 0; worker < workerCount; ++worker) ASSERT_TRUE(domain.settles(worker));

    EXPECT_EQ(workersMeanwhile, std::set<int64_t>{2});
    EXPECT_GT(workersAfterwards.size(), 1u);
    end(creator);
    for (PbProcess* process : created) end(process);
}

TEST(Process, RunsOncePerRequest) {
    Domain domain(1, false);
    int runs = 0;
    std::function<void()> inRun;
    Ref<PbProcess> process = domain.create(0, [&] {
        ++runs;
        if (inRun) std::exchange(inRun, nullptr)();
    });
    auto runsAfter = [&](const std::function<void()>& request) {
        runs = 0;
        pbProcessSchedule(domain.create(0, [request] { request(); }));  // the worker is busy meanwhile
        for (int batches = 0; batches < 4; ++batches) EXPECT_TRUE(domain.settles(0));
        return runs;
    };
    auto scheduleTwice = [&] {
        pbProcessSchedule(process);
        pbProcessSchedule(process);
    };
    EXPECT_EQ(runsAfter(scheduleTwice), 1);
    inRun = scheduleTwice;
    EXPECT_EQ(runsAfter(scheduleTwice), 2);
    inRun = [&] {
        pbProcessHalt(process);
        pbProcessHalt(process);
    };
    EXPECT_EQ(runsAfter(scheduleTwice), 1);
    EXPECT_TRUE(pbProcessHalted(process));
    EXPECT_TRUE(pbProcessEnd(process));
    EXPECT_EQ(runsAfter(scheduleTwice), 0);
}

// Processes that never rest must leave their worker to others, too: some wake themselves, some each other.
TEST(Process, BusyOnesDoNotStarveTheirNeighbours) {
    for (bool trail : {false, true}) {
        Domain domain(1, trail);
        Ref<PbProcess> busy[4];
        for (int i = 0; i < 4; ++i) busy[i] = domain.create(0, [&, i] { pbProcessSchedule(busy[i < 2 ? i : 5 - i]); });
        for (PbProcess* process : busy) pbProcessSchedule(process);
        for (int i = 0; i < 100; ++i) EXPECT_TRUE(domain.settles(0));
        for (PbProcess* process : busy) end(process);
    }
}

static std::vector<std::string> threadNames() {
    std::vector<std::string> names;
    for (auto& task : std::filesystem::directory_iterator("/proc/self/task"))
        std::getline(std::ifstream(task.path() / "comm"), names.emplace_back());
    return names;
}

// The last reference to a domain may go on one of its own workers, while the others still run.
TEST(ProcessDomain, EndsWhereverItsLastProcessGoes) {
    int64_t before = pbSortObjects(pb___ProcessThreadSort());
    for (int i = 0; i < 50; ++i) {
        Domain domain(4, i % 2);
        std::vector<Ref<PbProcess>> ring(8);
        std::atomic<int> runsLeft = 1000;
        for (size_t at = 0; at < ring.size(); ++at)
            ring[at] = domain.create(int64_t(at % 4), [&, next = &ring[(at + 1) % ring.size()]] {
                if (--runsLeft > 0) pbProcessSchedule(*next);
            });
        for (PbProcess* process : ring) pbProcessSchedule(process);
        for (PbProcess* process : ring) pbProcessHalt(process);
        for (PbProcess* process : ring) pb___ProcessEndWait(process);
    }
    EXPECT_TRUE(eventually([&] { return pbSortObjects(pb___ProcessThreadSort()) <= before; }));
}

TEST(ProcessDomain, MayEndOnAThreadOfTheProgram) {
    int64_t before = pbSortObjects(pbProcessDomainSort());
    Ref<PbProcessDomain> domain = pbProcessDomainTryCreate(Ref(pbProcessDomainOptionsCreate()), Ref(pb::string("X")));
    std::thread([&] { domain = nullptr; }).join();
    EXPECT_EQ(pbSortObjects(pbProcessDomainSort()), before);
}

TEST(ProcessDomain, Options) {
    struct {
        int64_t asked, count;
        const char *first, *last;
    } cases[] = {
        {1, 1, "WORKER_0", "WORKER_0"}, {11, 11, "WORKER_00", "WORKER_10"}, {500, 128, "WORKER_000", "WORKER_127"}};

    for (auto& c : cases) {
        Ref<PbProcessDomainOptions> opt = pbProcessDomainOptionsCreate();
        EXPECT_FALSE(pbProcessDomainOptionsHasThreadCount(opt));
        EXPECT_FALSE(pbProcessDomainOptionsHasTrailOptimization(opt));
        pbProcessDomainOptionsSetThreadCount(&opt, c.asked);
        pbProcessDomainOptionsSetTrailOptimization(&opt, 0);
        EXPECT_TRUE(pbProcessDomainOptionsHasTrailOptimization(opt));
        Ref<PbProcessDomain> domain =
            pbProcessDomainTryCreateWithFallback(opt, Ref(pb::string("WORKER")), 3, PB_THREAD_PRIORITY_HIGH, 1, 0);
        EXPECT_EQ(pbProcessDomainThreadCount(domain), c.count);
        EXPECT_EQ(pbProcessDomainThreadPriority(domain), PB_THREAD_PRIORITY_HIGH);
        EXPECT_FALSE(pbProcessDomainTrailOptimization(domain));
        EXPECT_TRUE(eventually([&] {
            auto names = threadNames();
            std::erase_if(names, [](auto& name) { return !name.starts_with("WORKER_"); });
            std::ranges::sort(names);
            return names.size() == size_t(c.count) && names.front() == c.first && names.back() == c.last;
        }));
    }
}

TEST(Thread, Lifecycle) {
    Ref<PbString> name = pb::string("A_NAME_LONGER_THAN_THE_SYSTEM_KEEPS");
    Ref<PbObj> argument = probe([] {});
    auto func = [] {
        Ref<PbThread> thread = pbThreadThis();
        Ref<PbObj> argument = pbThreadUnlatchArgument(thread);
        EXPECT_FALSE(Ref(pbThreadArgument(thread)));
        EXPECT_FALSE(Ref(pbThreadUnlatchArgument(thread)));
        char systemsName[16];
        pthread_getname_np(pthread_self(), systemsName, sizeof(systemsName));
        EXPECT_STREQ(systemsName, "A_NAME_LONGER_T");
        call(argument);
    };
    EXPECT_FALSE(Ref(pbThreadThis()));
    for (int64_t prio = PB_THREAD_PRIORITY_IDLE; prio <= PB_THREAD_PRIORITY_CRITICAL; ++prio) {
        std::atomic<bool> hasRun = false;
        Ref<PbThread> thread = pbThreadTrySpawn(name, prio, func, Ref(probe([&] { hasRun = true; })));
        pbThreadJoin(thread);
        EXPECT_TRUE(hasRun);
        EXPECT_TRUE(pbThreadEnd(thread));
        EXPECT_EQ(pbThreadPriority(thread), prio);
        EXPECT_TRUE(pbStringEquals(Ref(pbThreadToString(thread)), name));
        EXPECT_EQ(pbThreadPriorityFromString(Ref(pbThreadPriorityToString(prio))), prio);
    }
}

#ifndef __SANITIZE_THREAD__  // it has a thread of its own, which is never real-time
// Stands in for the limit that a system may set to real-time priorities.
static int highestPermitted = INT_MAX;
static bool isShortOfThreads;

extern "C" int pthread_create(pthread_t* thread, const pthread_attr_t* attr, void* (*func)(void*),
                              void* argument) noexcept {
    if (isShortOfThreads) return EAGAIN;
    static auto systemsOwn = std::bit_cast<decltype(&pthread_create)>(dlsym(RTLD_NEXT, "pthread_create"));
    sched_param param = {};
    if (attr) pthread_attr_getschedparam(attr, &param);
    return param.sched_priority > highestPermitted ? EPERM : systemsOwn(thread, attr, func, argument);
}

TEST(Thread, AllOrNoneHaveRealTimeScheduling) {
    auto policiesWithLimit = [](int limit) {
        highestPermitted = limit;
        pbRuntimeShutdown();
        PB_CHECK( eventually([] { return threadNames().size() == 1; }) );  // the system lists the others a little longer
        pbRuntimeStartup(PB_RUNTIME_FLAG_SERVER, -1, nullptr, "test", nullptr, nullptr);
        std::set<int> policies;
        for (auto& task : std::filesystem::directory_iterator("/proc/self/task"))
            if (int id = std::stoi(task.path().filename()); id != getpid()) policies.insert(sched_getscheduler(id));
        return policies;
    };
    auto test = [&] {
        std::set<int> usual = policiesWithLimit(INT_MAX);
        PB_CHECK( usual.size() == 1 );
        auto spawn = [] {
            static int policy;
            auto func = [] { policy = sched_getscheduler(0); };
            Ref<PbThread> thread = pbThreadTrySpawn(Ref(pb::string("TEST")), PB_THREAD_PRIORITY_NORMAL, func, nullptr);
            if (thread) pbThreadJoin(thread);
            return thread ? policy : -1;
        };
        isShortOfThreads = true;
        PB_CHECK( spawn() == -1 );
        isShortOfThreads = false;
        PB_CHECK( usual.contains(spawn()) );
        PB_CHECK( policiesWithLimit(60) == std::set{SCHED_OTHER} );  // enough for a worker, but not for the timer thread
        _exit(0);
    };
    EXPECT_EXIT(test(), testing::ExitedWithCode(0), "");
}
#endif

// A library may still free what it kept for a thread.
TEST(Thread, IsGoneWhenTheRuntimeHasShutDown) {
    static std::atomic<int> goneCount = 0;

    struct Kept {
        ~Kept() {
            usleep(50'000);
            ++goneCount;
        }
    };

    auto test = [] {
        auto func = [] { static thread_local Kept kept; };
        for (int i = 0; i < 3; ++i) Ref(pbThreadTrySpawn(Ref(pb::string("TEST")), 0, func, nullptr));
        pbRuntimeShutdown();
        _exit(goneCount);
    };
    EXPECT_EXIT(test(), testing::ExitedWithCode(3), "");
}

// What has ended may still let go of its argument, and threads may do their last step, when the runtime shuts down.
TEST(Process, RuntimeStartsAgainAndAgain) {
    auto cycles = [] {
        for (int i = 0; i < 100; ++i) {
            bool isServer = i % 10 == 1;
            pbRuntimeShutdown();
            pbRuntimeStartup(isServer * PB_RUNTIME_FLAG_SERVER, -1, nullptr, "test", nullptr, nullptr);
            Ref<PbProcess> owned = pb___ProcessCreate(PB_PROCESS_PRIORITY_HIGH, call, Ref(probe([] {})), "owned");
            Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, call, Ref(probe([owned] {})), "test");
            Ref<PbProcessDomain> domain = pbProcessDomain(process);
            PB_CHECK( pb___ProcessSystemMode() == isServer );
            PB_CHECK( pb::text(Ref(pbProcessDomainName(domain))) == (isServer ? "PB_LOW" : "PB") );
            PB_CHECK( pbProcessDomainThreadCount(domain) == (isServer ? pb___ExecSystemProcessorCount() : 1) );
            pbProcessSchedule(process);
            end(process);
        }
    };
    for (bool isRealTime : {true, false})  // without the right to it, threads take turns in another order
        EXPECT_EXIT(
            {
                if (!isRealTime) (void)!setuid(65534);
                cycles();
                _exit(0);
            },
            testing::ExitedWithCode(0), "");
}

// Its last run takes until the runtime's own threads have gone.
TEST(ProcessDomain, MayStillEndAProcessWhileTheRuntimeShutsDown) {
    static std::atomic<bool> isRunning = false;
    auto waitForShutdown = [](PbObj*) {
        isRunning = true;
        auto isOfRuntime = [](const std::string& name) { return name.starts_with("PB_"); };
        while (std::ranges::any_of(threadNames(), isOfRuntime)) std::this_thread::yield();
    };
    auto shutDown = [&] {
        {
            Ref<PbProcessDomainOptions> opt = pbProcessDomainOptionsCreate();
            pbProcessDomainOptionsSetMaintainStatistics(&opt, true);
            Ref<PbProcessDomain> domain = pbProcessDomainTryCreate(opt, Ref(pb::string("X")));
            Ref<PbProcess> process = pb___ProcessCreateWithDomain(domain, waitForShutdown, nullptr, "test");
            pbProcessSchedule(process);
            while (!isRunning) std::this_thread::yield();
            pbProcessHalt(process);
        }
        pbRuntimeShutdown();
        _exit(0);
    };
    EXPECT_EXIT(shutDown(), testing::ExitedWithCode(0), "");
}

// The options of the system's domains come from a file, unless that is something else.
TEST(ProcessDomain, SystemOptionsFile) {
    Directory directory("process-options");
    Ref<PbPath> path = pbPathTryDecode(Ref(pb::string((directory / "pb_process.qjstore").string())));
    Ref<PbProcessDomainOptions> high = pbProcessDomainOptionsCreate();
    pbProcessDomainOptionsSetThreadCount(&high, 2);
    pbProcessDomainOptionsSetTrailOptimization(&high, 0);
    Ref<PbProcessSystemOptions> opt = pbProcessSystemOptionsCreate();
    pbProcessSystemOptionsServerSetHighPriorityDomainOptions(&opt, high);
    int64_t processors = pb___ExecSystemProcessorCount();

    struct {
        PbSort* sort;
        int64_t threads;
        int trail;
    } cases[] = {{pbProcessSystemOptionsSort(), 2, 0}, {pbProcessDomainOptionsSort(), processors, 1}};

    for (auto& c : cases) {
        Ref<PbStoreHeader> header = pbStoreHeaderCreateFromSort(c.sort, 0);
        ASSERT_TRUE(pbPathFileWriteStore(path, Ref(pbProcessSystemOptionsStore(opt)), header));
        EXPECT_EXIT(
            {
                pbRuntimeShutdown();
                setenv("QJ_MAROVEX_DATA_PATH", (directory / "").c_str(), 1);
                pbRuntimeStartup(PB_RUNTIME_FLAG_SERVER, -1, nullptr, "test", nullptr, nullptr);
                Ref<PbProcessDomain> highDomain = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_HIGH);
                PB_CHECK( pbProcessDomainThreadCount(highDomain) == c.threads );
                PB_CHECK( pbProcessDomainTrailOptimization(highDomain) == c.trail );
                Ref<PbProcessDomain> lowDomain = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
                PB_CHECK( pbProcessDomainThreadCount(lowDomain) == processors );
                _exit(0);
            },
            testing::ExitedWithCode(0), "");
    }
}

TEST(Process, Contracts) {
    EXPECT_DEATH(Ref(pbProcessPriorityToString(2)), "PB_PROCESS_PRIORITY_OK\\( priority \\)");
    EXPECT_DEATH(
        {
            Domain domain(1, false);
            Ref<PbProcess> process = domain.create(0, [&] { pb___ProcessEndWait(process); });
            domain.settles(0);
            pbProcessSchedule(process);
            domain.settles(0);
        },
        "pb___exec_block.processDomainToken == PB___UNIQUE_INVALID");
    EXPECT_DEATH(std::thread([] {
                     pbThreadJoin(Ref(pbThreadTrySpawn(
                         Ref(pb::string("X")), 0, [] {}, nullptr)));
                 }).join(),
                 "pb___ExecEncapsulated\\(\\)");
}
