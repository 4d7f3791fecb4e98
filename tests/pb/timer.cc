/*
 * Exercises timers and the other objects that trigger an action, mostly against real threads and
 * real time. A probe wraps a lambda in an object, and the function named call runs it, so the
 * tests count actions in atomics and poll for them with eventually. Timers act on a thread of
 * their own; several tests hold it up, race with it or count how often it wakes. Whatever a probe
 * captures by reference must outlive its last run, which is why processes are halted and awaited
 * before a test returns.
 */
#include <malloc.h>
#include <unistd.h>
#include <filesystem>
#include <random>
#include "support/probe.h"

// The tables in EveryKindActs fill these members by position, so their order must match. The
// function in fire sets off a finished target, whichever way it was created.
template <class T> struct Creators {
    New<T> (*process)(PbProcess*);
    New<T> (*barrier)(PbBarrier*);
    New<T> (*eventQueue)(PbEventQueue*, PbObj*);
    New<T> (*signal)(PbSignal*);
    New<T> (*alert)(PbAlert*);
    New<T> (*func)(void (*)(PbObj*), PbObj*);
    void (*fire)(T*);
};

// Builds one target for each kind of action, fires them all and looks for each effect. The process
// and the plain function both run the same probe, which makes two calls; the event queue must hand
// back that very object as its event.
template <class T> static void expectAllActions(const Creators<T>& create) {
    std::atomic<int> calls = 0;
    Ref<PbObj> counts = probe([&] { ++calls; });
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, call, counts, "test");
    // Created blocked: a pass succeeds only once a target has opened it.
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    Ref<PbEventQueue> queue = pbEventQueueCreate();
    Ref<PbSignal> signal = pbSignalCreate();
    Ref<PbAlert> alert = pbAlertCreate();
    Ref<T> targets[] = {create.process(process), create.barrier(barrier), create.eventQueue(queue, counts),
                        create.signal(signal),   create.alert(alert),     create.func(call, counts)};
    for (T* target : targets) create.fire(target);
    EXPECT_TRUE(eventually([&] { return calls == 2; }));
    EXPECT_TRUE(eventually([&] { return Ref(pbEventQueueReadEvent(queue)) == counts; }));
    EXPECT_TRUE(eventually([&] { return pbSignalAsserted(signal); }));
    EXPECT_TRUE(eventually([&] { return pbAlertIsSet(alert); }));
    EXPECT_TRUE(pbBarrierPassTimed(barrier, patience.count()));
    // The probe refers to the local counter, so the process has to be finished before this frame
    // goes away.
    pbProcessHalt(process);
    pb___ProcessEndWait(process);
}

TEST(Target, EveryKindActs) {
    expectAllActions<PbSignalable>({pbSignalableCreateWithProcess, pbSignalableCreateWithBarrier,
                                    pbSignalableCreateWithEventQueue, pbSignalableCreateWithSignal,
                                    pbSignalableCreateWithAlert, pbSignalableCreateWithSignalFunc,
                                    pb___SignalableSignal});
    expectAllActions<PbAlertable>({pbAlertableCreateWithProcess, pbAlertableCreateWithBarrier,
                                   pbAlertableCreateWithEventQueue, pbAlertableCreateWithSignal,
                                   pbAlertableCreateWithAlert, pbAlertableCreateWithSignalFunc, pb___AlertableAlert});
    // A timer is fired by scheduling it with no delay, so its actions come from the timer thread.
    expectAllActions<PbTimer>({pbTimerCreateWithProcess, pbTimerCreateWithBarrier, pbTimerCreateWithEventQueue,
                               pbTimerCreateWithSignal, pbTimerCreateWithAlert, pbTimerCreateWithSignalFunc,
                               [](PbTimer* timer) { pbTimerSchedule(timer, 0); }});
}

// Thousands of timers, most of them moved, some cancelled or released: the others act once, in order, and not too
// early.
TEST(Timer, ActsOnceAtItsLastTime) {
    struct Job {
        Ref<PbTimer> timer;
        int64_t due = 0;
        int calls = 0;
        bool isOff = false;
    };

    // Sized once and never grown, because each probe keeps a reference to its element.
    std::vector<Job> jobs(5000);
    std::atomic<int> calls = 0;
    int64_t last = 0;
    std::minstd_rand random;
    for (Job& job : jobs) {
        // When the action runs, its timer no longer counts as scheduled. Comparing with the
        // previous due time proves the order while allowing ties, which are certain with 5000
        // timers on 200 different milliseconds. The job's own count is raised before the atomic
        // one, so the main thread sees it once the total is right.
        Ref<PbObj> action = probe([&] {
            EXPECT_FALSE(job.isOff);
            EXPECT_FALSE(pbTimerScheduled(job.timer));
            EXPECT_GE(pbTimestamp(), job.due);
            EXPECT_GE(job.due, std::exchange(last, job.due));
            ++job.calls;
            ++calls;
        });
        job.timer = pbTimerCreateWithSignalFunc(call, action);
    }
    int expected = 0;
    int64_t begin = pbTimestamp() + 600;

    // Due before the others, it keeps the thread from them until all are scheduled, however slow this machine is.
    Ref<PbSignal> areScheduled = pbSignalCreate();
    Ref<PbTimer> first = pbTimerCreateWithSignalFunc(call, Ref(probe([&] { pbSignalWait(areScheduled); })));
    pbTimerScheduleAt(first, begin - 1);
    for (Job& job : jobs) {
        // Chosen before anything is scheduled, as the actions read it. About three in ten jobs are
        // to be called off; the generator has its default seed, so each run draws the same
        // numbers.
        job.isOff = random() % 10 < 3;
        if (!job.isOff) ++expected;
    }
    // The second and third pass move timers that are already scheduled, to an earlier or a later
    // time. Only the last due time may count.
    for (int pass = 0; pass < 3; ++pass)
        for (Job& job : jobs) {
            job.due = begin + int64_t(random() % 200);
            pbTimerScheduleAt(job.timer, job.due);
            EXPECT_TRUE(pbTimerScheduled(job.timer));
        }
    for (Job& job : jobs) {
        if (!job.isOff) continue;
        // Three ways to call a timer off: cancel it, put it off without end, or drop the last
        // reference to it.
        switch (random() % 3) {
            case 0: pbTimerUnschedule(job.timer); break;
            case 1: pbTimerScheduleInfinite(job.timer); break;
            default: job.timer = nullptr;
        }
    }
    pbSignalAssert(areScheduled);
    EXPECT_TRUE(eventually([&] { return calls == expected; }));
    // The flag compares as a number: one call for a job left on, none for one called off.
    for (Job& job : jobs) EXPECT_EQ(job.calls, !job.isOff);
}

// The thread has just looked for the next timer, and is about to sleep for an hour.
TEST(Timer, EarlierOneWakesTheThread) {
    std::atomic<int> acted = 0;
    // The length of the spin changes with each round, so the next schedule meets the thread at
    // ever different points on its way back to sleep. A wake-up lost there would leave it waiting
    // for the far timer, and the round would fail.
    Ref<PbObj> counts = probe([&] { spin(++acted * 37 % 4099); });
    Ref<PbTimer> timer = pbTimerCreateWithSignalFunc(call, counts);
    Ref<PbTimer> far = pbTimerCreateWithSignalFunc(call, counts);
    pbTimerSchedule(far, 3600000);
    for (int round = 1; round <= 20000; ++round) {
        pbTimerSchedule(timer, 0);
        // Watching closely at first keeps the gap to the next round short; eventually is there for
        // a slow machine.
        for (int i = 0; i < 100000 && acted != round; ++i) spin(1);
        ASSERT_TRUE(eventually([&] { return acted == round; }));
    }
}

TEST(Timer, ActsInTimeWhileOthersGo) {
    // Each timer is due in 1 or 2 ms but dropped after a short spin, often before it acts. The
    // test gives up its own reference to the barrier at once.
    auto comeAndGo = [] {
        for (int i = 0; i < 20; ++i) {
            Ref<PbTimer> timer = pbTimerCreateWithBarrier(Ref(pbBarrierCreate(true)));
            pbTimerSchedule(timer, 1 + i % 2);
            spin(i * 37 % 500);
        }
    };
    auto wait = [] {
        Ref<PbBarrier> due = pbBarrierCreate(true);
        Ref<PbTimer> timer = pbTimerCreateWithBarrier(due);
        pbTimerSchedule(timer, 2);
        ASSERT_TRUE(pbBarrierPassTimed(due, 5000));
    };
    race(
        1000, [] {}, [] {}, comeAndGo, comeAndGo, wait);
}

TEST(Timer, LaterOnesLetTheThreadSleep) {
    // Finds the thread by its name in /proc and reads its count of voluntary context switches,
    // which grows each time it goes to sleep. The leading newline keeps "nonvoluntary" from
    // matching, and 26 is the length of "\nvoluntary_ctxt_switches:" with the tab after it. The
    // result is -1 while no thread has the name.
    auto wakeUps = [] {
        for (auto& task : std::filesystem::directory_iterator("/proc/self/task")) {
            std::ifstream status(task.path() / "status");
            std::string text(std::istreambuf_iterator<char>(status), {});
            if (text.find("\tPB_TIMER\n") != text.npos) return std::stoll(text.substr(text.find("\nvoluntary") + 26));
        }
        return -1ll;
    };
    Ref<PbBarrier> due = pbBarrierCreate(true);
    std::vector<Ref<PbTimer>> timers;
    for (int i = 0; i < 1000; ++i) timers.emplace_back(pbTimerCreateWithBarrier(due));
    pbTimerSchedule(timers[0], 3600000);
    int64_t before = -1;
    ASSERT_TRUE(eventually([&] { return (before = wakeUps()) >= 0; }));  // the thread takes its name when it first runs
    // Index 0 is left out, so the timer due in an hour stays the earliest throughout. None of
    // these 100000 schedules gives the thread a reason to wake.
    for (int i = 0; i < 100000; ++i) pbTimerSchedule(timers[size_t(1 + i % 999)], 3600001 + i % 7);
    EXPECT_LT(wakeUps() - before, 20);
}

// Schedules, cancellations and releases meet the thread that takes one timer after the other.
TEST(Timer, ActsAtMostOnceForEachSchedule) {
    constexpr int count = 100;
    std::atomic<int> calls = 0, freed = 0;
    Ref<PbTimer> timers[count];
    // Two threads run this on the same timers, so a cancellation by one can hit a schedule of the
    // other.
    auto scheduleAll = [&] {
        for (PbTimer* timer : timers) {
            pbTimerUnschedule(timer);
            pbTimerSchedule(timer, 0);
        }
    };
    race(
        500,
        [&] {
            for (Ref<PbTimer>& timer : timers)
                timer = pbTimerCreateWithSignalFunc(call, Ref(probe([&] { ++calls; }, [&] { ++freed; })));
        },
        [&] {
            for (Ref<PbTimer>& timer : timers) timer = nullptr;
            // The thread may still hold a timer it has just taken, so the probes can go a little
            // later than the references. Once all are freed no action can follow, and the number
            // of calls is final.
            EXPECT_TRUE(eventually([&] { return freed == count; }));
            freed = 0;
            // Both threads schedule each timer once a round, which allows 2 calls for each, or 200
            // in all.
            EXPECT_LE(calls.exchange(0), 2 * count);
        },
        scheduleAll, scheduleAll);
}

TEST(Timer, ReachesBeyondTheEndOfTime) {
    Ref<PbBarrier> due = pbBarrierCreate(true);
    Ref<PbTimer> timer = pbTimerCreateWithBarrier(due);
    constexpr int64_t atRandom = 9223372036854757614;  // in 20 to 60 minutes
    // Added to the present time, the largest delays would overflow. The timer must neither act at
    // once nor drop out of the schedule.
    for (int64_t milliseconds : {PB_INT_MAX, PB_INT_MAX - 1, atRandom}) {
        pbTimerSchedule(timer, milliseconds);
        EXPECT_FALSE(pbBarrierPassTimed(due, 5));
        EXPECT_TRUE(pbTimerScheduled(timer));
    }
    EXPECT_DEATH(pbTimerSchedule(timer, -1), "Expression: milliseconds >= 0\n");
    EXPECT_DEATH(pbTimerScheduleAt(timer, PB_INT_MAX), "Expression: timestamp < PB_INT_MAX\n");
    // Needs the timer still scheduled by the loop above, as shutdown insists on an empty map. A
    // death test runs in a child process, so the runtime of this one stays up.
    EXPECT_DEATH(pbRuntimeShutdown(), "Expression: !pbPriorityMapLength\\( timerRelPrioMap \\)\n");
}

TEST(Timer, OwnerMayGoBeforeIt) {
    Ref<PbBarrier> due = pbBarrierCreate(true);
    Ref<PbTimer> cancelled = pbTimerCreateWithBarrier(due);
    Ref<PbTimer> lingering = pbTimerCreateWithBarrier(due);
    pbTimerSchedule(cancelled, 500);  // a busy machine may not run this thread for a while
    cancelled = nullptr;
    EXPECT_FALSE(pbBarrierPassTimed(due, 550));
    // With linger set, a scheduled timer survives the loss of its last outside reference until it
    // has acted; without it, the release cancels, as just shown.
    pb___TimerSetLinger(lingering, true);
    pbTimerSchedule(lingering, 20);
    lingering = nullptr;
    EXPECT_TRUE(pbBarrierPassTimed(due, patience.count()));
}

TEST(Timer, MayOutliveTheRuntimeWhenItHasActed) {
    // Runs in a child process. The alarm kills it if something hangs, and the exit code is then
    // not 0.
    auto outlive = [] {
        alarm(10);
        mallopt(M_PERTURB, 0x55);  // what is freed is overwritten
        Ref<PbBarrier> due = pbBarrierCreate(true);
        std::vector<Ref<PbTimer>> timers;
        for (int i = 0; i < 100; ++i) pbTimerSchedule(timers.emplace_back(pbTimerCreateWithBarrier(due)), 0);
        // Shutdown refuses to run while timers are scheduled, so all must have acted first. They
        // are released only after it, which is the point of the test.
        for (PbTimer* timer : timers) eventually([&] { return !pbTimerScheduled(timer); });
        pbRuntimeShutdown();
        timers.clear();
        _exit(0);
    };
    EXPECT_EXIT(outlive(), testing::ExitedWithCode(0), "");
}

TEST(Timer, SeveralForTheSameSecond) {
    std::atomic<int> calls = 0;
    Ref<PbObj> counts = probe([&] { ++calls; });
    Ref<PbTimer> timers[4];
    Ref<PbTime> at = pbTimeNow();
    pbTimeShiftSeconds(&at, 2);
    for (Ref<PbTimer>& timer : timers) {
        timer = pbTimerCreateWithSignalFunc(call, counts);
        pbTimerScheduleAtTime(timer, at);
    }
    // Released within the two seconds before it is due, so three of the four remain to act.
    timers[0] = nullptr;
    EXPECT_TRUE(eventually([&] { return calls > 0; }));
    EXPECT_GE(pbTimeCompare(Ref(pbTimeNow()), at), 0);
    EXPECT_TRUE(eventually([&] { return calls == 3; }));
}

TEST(Timestamp, StandsStillDuringAProcessRun) {
    // Within one run of a process the timestamp keeps its value even across a sleep; the thread of
    // the test, which is outside any run, sees it advance.
    Ref<PbObj> run = probe([] {
        int64_t begin = pbTimestamp();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_EQ(pbTimestamp(), begin);
    });
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, call, run, "test");
    int64_t before = pbTimestamp();
    pbProcessSchedule(process);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_GT(pbTimestamp(), before);
    pbProcessHalt(process);
    pb___ProcessEndWait(process);
    EXPECT_EQ(pbTimestampDiff(9, 5), 4);
    // The end comes first, and an end before the begin gives 0 rather than -4.
    EXPECT_EQ(pbTimestampDiff(5, 9), 0);
}
