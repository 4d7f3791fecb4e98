/*
 * Drives barriers, locks, counters, signals, alerts, event queues and generations, alone and from
 * several threads at once. Callbacks are made with probe(): its first argument is the action that
 * call runs, its second runs when the object is freed, and tests judge both by a log string or a
 * count. Contention goes through race(), which takes a number of rounds, a step that prepares a
 * round, a step that checks it, and then the bodies that run against each other. What must end the
 * process is tried in a death test, whose child process takes the damage.
 */
#include <sys/syscall.h>
#include <unistd.h>
#include "pb/base/sync/pb_options.h"
#include "support/probe.h"

// Reads the state letter of one thread from Linux's stat line, which runs "id (name) S ...". The
// closing bracket is part of the search because the name itself may contain " S ". If the thread
// is not there, the line stays empty and the answer is false.
static bool isAsleep(int thread) {
    std::ifstream stat("/proc/self/task/" + std::to_string(thread) + "/stat");
    std::string line;
    std::getline(stat, line);
    return line.find(") S ") != line.npos;
}

TEST(Barrier, OpeningLetsAllWaitersGoThoughItIsBlockedAgainAtOnce) {
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    std::atomic<int> ids[5] = {};
    std::vector<std::jthread> waiters;
    for (auto& id : ids)
        waiters.emplace_back([&] {
            // The kernel's thread id is the one that names the directory under /proc/self/task;
            // std::thread::id would not do.
            id = int(syscall(SYS_gettid));
            EXPECT_TRUE(pbBarrierPassTimed(barrier, patience.count()));
        });
    // A stored id alone proves too little, since it is written before the waiter reaches the
    // barrier. Unblocking has to wait until all five sleep: a late one would find the barrier
    // blocked again and run into its time limit.
    for (auto& id : ids) EXPECT_TRUE(eventually([&] { return id && isAsleep(id); }));
    pbBarrierUnblock(barrier);
    pbBarrierBlock(barrier);
    // Destroying a jthread joins it, so every waiter has reported before the barrier is looked at
    // again.
    waiters.clear();
    EXPECT_TRUE(pbBarrierIsBlocked(barrier));
}

TEST(Barrier, TimeLimits) {
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    EXPECT_FALSE(pbBarrierPassTimed(barrier, 0));
    auto begin = std::chrono::steady_clock::now();
    // The limit is in milliseconds and has both whole seconds and a remainder: a wait that lost
    // either part would end after 100 or 1000 and fail the check below.
    EXPECT_FALSE(pbBarrierPassTimed(barrier, 1100));
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(1100));
    std::jthread opener([&] { pbBarrierUnblock(barrier); });
    // The largest limit must not overflow when turned into a point in time, or the wait could give
    // up before the opener has run. The barrier stays open from here on, so the limits -1 and 0
    // pass as well.
    EXPECT_TRUE(pbBarrierPassTimed(barrier, PB_INT_MAX));
    EXPECT_TRUE(pbBarrierPassTimed(barrier, -1));
    EXPECT_TRUE(pbBarrierPassTimed(barrier, 0));
}

// Each case breaks one rule: entering a monitor twice on one thread, leaving one that was not
// entered, entering a region on top of a shared entry, and decrementing a counter that is at zero.
// The lambdas capture nothing, which lets them convert to plain function pointers.
TEST(Locks, MisuseEndsTheProcess) {
    struct {
        const char* expression;
        void (*misuse)();
    } cases[] = {
        {"!monitor->entered",
         [] {
             Ref<PbMonitor> monitor = pbMonitorCreate();
             pbMonitorEnter(monitor);
             pbMonitorEnter(monitor);
         }},
        {"monitor->entered", [] { pbMonitorLeave(Ref(pbMonitorCreate())); }},
        {"!region->entered",
         [] {
             Ref<PbRegion> region = pbRegionCreate();
             pbRegionEnterShared(region);
             pbRegionEnter(region, 7);
         }},
        {"ctr->value > 0", [] { pbCounterDecrement(Ref(pbCounterCreate())); }},
    };

    for (auto& c : cases) EXPECT_DEATH(c.misuse(), std::string("Expression: ") + c.expression + "\n");
}

TEST(Locks, SharedEntriesExcludeOneAnother) {
    Ref<PbRegion> region = pbRegionCreate();
    // Neither is atomic. Only the region keeps the three threads apart, so a failure to exclude
    // shows as inside above 1 or as lost increments: 2000 rounds of three bodies must give 6000.
    int inside = 0, entries = 0;
    auto enter = [&] {
        pbRegionEnterShared(region);
        EXPECT_EQ(++inside, 1);
        ++entries;
        --inside;
        pbRegionLeave(region);
    };
    race(
        2000, [] {}, [] {}, enter, enter, enter);
    EXPECT_EQ(entries, 6000);
}

// Freeing runs foreign code, and so do the observers of a change: both may come back to any lock that was held.
TEST(Locks, ForeignCodeRunsWhenTheLastIsLeft) {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbMonitor> other = pbMonitorCreate();
    Ref<PbRegion> region = pbRegionCreate();
    std::string log;
    // Enters both the region and the monitor. If the calling thread still held either, this would
    // end the process, as entering a lock twice does.
    auto comeBack = [&](char who) {
        pb::Guard outer(region), inner(monitor);
        log += who;
    };
    // Three ways to be inside something else while the change is made: a region, another monitor,
    // or the action of a signalable. In each, leaving the inner monitor is not yet the moment to
    // run foreign code.
    std::function<void(std::function<void()>)> holders[] = {
        [&](auto change) {
            pb::Guard guard(region);
            change();
        },
        [&](auto change) {
            pbMonitorEnter(other);
            change();
            pbMonitorLeave(other);
        },
        [&](auto change) {
            Ref<PbSignalable> target = pbSignalableCreateWithSignalFunc(call, Ref(probe(change)));
            pb___SignalableSignal(target);
        },
    };
    for (auto& holdAnotherLock : holders) {
        Ref<PbSignal> changed = pbSignalCreate();
        // Keeps the first signal reachable after renew has put a fresh one into changed, so that
        // both can be examined at the end.
        Ref<PbSignal> old = changed;
        Ref<PbObj> field = probe(nullptr, [&] { comeBack('f'); });
        // A second reference to the same object: clearing field frees nothing, and only clearing
        // shared drops the last one.
        Ref<PbObj> shared = field;
        Ref<PbSignalable> observer = pbSignalableCreateWithSignalFunc(call, Ref(probe([&] { comeBack('o'); })));
        pbSignalAddSignalable(changed, observer);
        holdAnotherLock([&] {
            {
                pb::Guard guard(monitor);
                pb::renew(changed);
                pb::replace(field, nullptr);
                pb::replace(shared, nullptr);
            }
            // The monitor has been left, but the lock of the holder has not, so neither the
            // observer nor the freeing may have run.
            EXPECT_EQ(log, "");
        });
        // Postponed work keeps its order: the observer of the renewed signal comes first, then the
        // freed object. The exchange empties the log for the next holder.
        EXPECT_EQ(std::exchange(log, ""), "of");
        EXPECT_TRUE(pbSignalAsserted(old));
        EXPECT_FALSE(pbSignalAsserted(changed));
    }
}

TEST(ActiveOptions, AreNewOnceAndFreedOutsideOfTheirLock) {
    int freedCount = 0;
    pb::Options<PbObj> options(nullptr);
    // Freeing such an object calls back into options. If set or takeNew let go of the old value
    // while holding the lock, get would meet that lock on the same thread.
    auto fresh = [&] {
        return Ref(probe(nullptr, [&] {
            options.get();
            ++freedCount;
        }));
    };
    Ref<PbObj> applied;
    options.set(fresh());
    EXPECT_TRUE(options.takeNew(applied));
    EXPECT_FALSE(options.takeNew(applied));
    // The first object is still held by applied and the second by options, so nothing is freed
    // yet. Setting null drops the second (count 1), and taking that null, which counts as new too,
    // drops the first (count 2).
    options.set(fresh());
    EXPECT_EQ(freedCount, 0);
    options.set(nullptr);
    EXPECT_EQ(freedCount, 1);
    EXPECT_TRUE(options.takeNew(applied));
    EXPECT_EQ(freedCount, 2);
}

// The last decrement is still inside the counter when the waiter wakes up.
TEST(Counter, MayBeFreedByWhoWaitedForZero) {
    Ref<PbCounter> counter;
    // A bare pointer, so the decrementing thread owns no reference and cannot keep the counter
    // alive by itself.
    PbCounter* lent = nullptr;
    race(
        20000,
        [&] {
            lent = counter = pbCounterCreate();
            // Two increments and one decrement leave the value at 1, so the decrement in the race
            // is the one that reaches zero. The wait with limit 0 sees 2 and returns false at
            // once.
            pbCounterIncrement(counter);
            pbCounterIncrement(counter);
            EXPECT_FALSE(pbCounterWaitZeroTimed(counter, 0));
            pbCounterDecrement(counter);
        },
        [] {}, [&] { pbCounterDecrement(lent); },
        [&] {
            pbCounterWaitZero(counter);
            // Drops the only reference, possibly while the other thread is still on its way out of
            // the decrement.
            counter = nullptr;
        });
}

TEST(Signal, TellsEachOnceInOrder) {
    std::string log;
    auto tells = [&](char who) { return probe([&log, who] { log += who; }); };
    Ref<PbSignal> signal = pbSignalCreate();
    Ref<PbSignal> chained = pbSignalCreate();
    Ref<PbAlert> alert = pbAlertCreate();
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    Ref<PbSignalable> a = pbSignalableCreateWithSignalFunc(call, Ref(tells('a'))),
                      b = pbSignalableCreateWithSignalFunc(call, Ref(tells('b'))),
                      c = pbSignalableCreateWithSignalFunc(call, Ref(tells('c'))),
                      d = pbSignalableCreateWithSignalFunc(call, Ref(tells('d')));
    // Logs 'e' only while the barrier is still blocked, which shows that the alert is set before
    // the barrier opens, although the barrier was added first.
    Ref<PbAlertable> e =
        pbAlertableCreateWithSignalFunc(call, Ref(probe([&] { log += pbBarrierIsBlocked(barrier) ? 'e' : '?'; })));
    pbSignalAddSignalable(chained, d);
    pbAlertAddAlertable(alert, e);

    EXPECT_FALSE(pbSignalHasSignalables(signal));
    pbSignalAddBarrier(signal, barrier);
    pbSignalAddAlert(signal, alert);
    pbSignalAddSignal(signal, chained);
    // Registers a, b and c twice over. Each may still be told only once, and a single removal of b
    // undoes both of its registrations; the second removal finds nothing to do.
    for (int i = 0; i < 2; ++i)
        for (PbSignalable* target : {a, b, c}) pbSignalAddSignalable(signal, target);
    pbSignalDelSignalable(signal, b);
    pbSignalDelSignalable(signal, b);
    EXPECT_TRUE(pbSignalHasSignalables(signal));
    EXPECT_FALSE(pbSignalAsserted(signal));
    pbSignalAssert(signal);
    pbSignalAssert(signal);
    // Signalables come first in order of registration (a, c), then the chained signal (d), then
    // the alert (e). The second assert adds nothing.
    EXPECT_EQ(std::exchange(log, ""), "acde");
    EXPECT_TRUE(pbSignalAsserted(chained));
    EXPECT_TRUE(pbAlertIsSet(alert));
    EXPECT_FALSE(pbBarrierIsBlocked(barrier));

    // The signal is already asserted, so what is added now is told at once and not kept: hence "b"
    // in the log and no signalables left.
    pbSignalAddSignalable(signal, b);
    Ref<PbSignal> late = pbSignalCreate();
    pbSignalAddSignal(signal, late);
    EXPECT_EQ(log, "b");
    EXPECT_TRUE(pbSignalAsserted(late));
    EXPECT_FALSE(pbSignalHasSignalables(signal));
}

TEST(Signal, WaitersAndSleepers) {
    Ref<PbSignal> signal = pbSignalCreate();
    EXPECT_FALSE(pbSignalWaitTimed(signal, 0));
    EXPECT_FALSE(pbSleepTimed(signal, 1));
    // With no signal to cut it short, the sleep runs its full time and reports false.
    EXPECT_FALSE(pbSleepTimed(nullptr, 1));
    {
        // The threads may arrive before or after the assert, and both must let them go. The end of
        // the block joins them.
        std::jthread waiter([&] { pbSignalWait(signal); });
        std::jthread sleeper([&] { pbSleep(signal); });
        std::jthread timed([&] { EXPECT_TRUE(pbSleepTimed(signal, patience.count())); });
        pbSignalAssert(signal);
    }
    EXPECT_TRUE(pbSignalWaitTimed(signal, 0));
    EXPECT_TRUE(pbSleepTimed(signal, 0));
}

TEST(Alert, SettingUsesUpRegistrations) {
    int calls = 0;
    Ref<PbAlert> alert = pbAlertCreate();
    Ref<PbAlertable> target = pbAlertableCreateWithSignalFunc(call, Ref(probe([&] { ++calls; })));
    // Applies one change and compares the total of calls so far, not the calls of that change.
    auto expect = [&](void (*change)(PbAlert*), int expected) {
        change(alert);
        EXPECT_EQ(calls, expected);
    };
    pbAlertAddAlertable(alert, target);
    expect(pbAlertSet, 1);
    expect(pbAlertSet, 1);
    expect(pbAlertUnset, 1);
    expect(pbAlertSet, 1);
    pbAlertAddAlertable(alert, target);
    // Registering with an alert that is already set acts at once and uses the registration up.
    // Unsetting never acts, so the next call needs a new registration and a new set.
    EXPECT_EQ(calls, 2);
    expect(pbAlertUnset, 2);
    pbAlertAddAlertable(alert, target);
    expect(pbAlertSet, 3);
    expect(pbAlertUnset, 3);
    pbAlertAddAlertable(alert, target);
    pbAlertDelAlertable(alert, target);
    expect(pbAlertSet, 3);
}

TEST(Latch, RegistrationThatMeetsTheEventIsActedOnOnce) {
    Ref<PbSignal> signal;
    Ref<PbAlert> alert;
    std::atomic<int> calls = 0;
    Ref<PbObj> counts = probe([&] { ++calls; });
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignalFunc(call, counts);
    Ref<PbAlertable> alertable = pbAlertableCreateWithSignalFunc(call, counts);
    // Each round has one event for the signal and one for the alert, and the registration may come
    // before, during or after it. The sum must be exactly 2: less means a registration was missed,
    // more that it was acted on twice.
    race(
        10000,
        [&] {
            signal = pbSignalCreate();
            alert = pbAlertCreate();
        },
        [&] { EXPECT_EQ(calls.exchange(0), 2); },
        [&] {
            pbSignalAssert(signal);
            pbAlertSet(alert);
        },
        [&] {
            pbSignalAddSignalable(signal, signalable);
            pbAlertAddAlertable(alert, alertable);
        });
}

// Two latches fire the same target while it is taken from one and then released.
TEST(Latch, NoActionAfterRemovalOrRelease) {
    Ref<PbSignal> first, second;
    std::atomic<int> calls = 0;
    std::atomic<bool> isGone = false;
    Ref<PbObj> argument = probe([&] {
        ++calls;
        // Stretches the action so that the release in the other thread often falls into the middle
        // of it. The check after it then fails if the release did not wait for the action to end.
        spin(300);
        EXPECT_FALSE(isGone);
    });
    Ref<PbSignalable> target;
    race(
        10000,
        [&] {
            first = pbSignalCreate();
            second = pbSignalCreate();
            target = pbSignalableCreateWithSignalFunc(call, argument);
            pbSignalAddSignalable(first, target);
            pbSignalAddSignalable(second, target);
            isGone = false;
        },
        [&] { EXPECT_LE(calls.exchange(0), 2); }, [&] { pbSignalAssert(first); }, [&] { pbSignalAssert(second); },
        [&] {
            pbSignalDelSignalable(first, target);
            // The removal covers first alone, so second may be firing at this very moment. Once
            // the release returns, no action may be running or start any more, and that is what
            // isGone stands for. A round can have 0, 1 or 2 calls, depending on who wins.
            target = nullptr;
            isGone = true;
        });
}

// Also when it is a target's own action that registers others.
TEST(Latch, ForgetsTargetsWhoseOwnersAreGone) {
    Ref<PbSignal> signal = pbSignalCreate();
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    Ref<PbObj> registersMany = probe([&] {
        for (int i = 0; i < 10000; ++i) {
            Ref<PbSignalable> passing = pbSignalableCreateWithBarrier(barrier);
            // The reference ends with each turn of the loop, while the signal is never asserted.
            // Only the latch itself can clear out these dead entries.
            pbSignalAddSignalable(signal, passing);
        }
    });
    Ref<PbSignalable> living = pbSignalableCreateWithSignalFunc(call, registersMany);
    pbSignalAddSignalable(signal, living);
    int64_t before = pbSortObjects(pb___SignalableImpSort());
    // Runs the action directly, not through the signal, so that it is the registering that must do
    // the forgetting. Of 10000 passing objects fewer than 100 may remain.
    pb___SignalableSignal(living);
    EXPECT_LT(pbSortObjects(pb___SignalableImpSort()) - before, 100);
}

// It holds the locks of both. Without a report it would wait for itself.
TEST(Latch, ActionThatComesBackToItsOwnEndsTheProcess) {
    Ref<PbSignal> signal = pbSignalCreate();
    Ref<PbAlert> alert = pbAlertCreate();
    // Filled in anew for each case. The action looks it up when it runs, so one pair of targets
    // serves all cases.
    std::function<void()> comeBack;
    Ref<PbObj> action = probe([&] { comeBack(); });
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignalFunc(call, action);
    Ref<PbAlertable> alertable = pbAlertableCreateWithSignalFunc(call, action);
    pbSignalAddSignalable(signal, signalable);
    pbAlertAddAlertable(alert, alertable);

    // begin starts the action from outside, and comeBack is what the action then does to the latch
    // or target that is running it.
    struct {
        const char* what;
        std::function<void()> begin, comeBack;
    } cases[] = {
        {"registers anew", [&] { pbSignalAssert(signal); }, [&] { pbSignalAddSignalable(signal, signalable); }},
        {"releases its signalable", [&] { pbSignalAssert(signal); }, [&] { signalable = nullptr; }},
        {"sets its alert", [&] { pbAlertSet(alert); }, [&] { pbAlertSet(alert); }},
        {"releases its alertable", [&] { pbAlertSet(alert); }, [&] { alertable = nullptr; }},
        {"acts again", [&] { pb___AlertableAlert(alertable); }, [&] { pb___AlertableAlert(alertable); }},
    };

    for (auto& c : cases) {
        comeBack = c.comeBack;
        auto beginInTime = [&] {
            // Set within the death test's statement, so it counts in the child process. Should the
            // action wait for itself, the alarm kills the child after ten seconds, the expected
            // message is missing and the test fails instead of hanging. As asserts and sets happen
            // in the child too, each case starts from an untouched signal and alert.
            alarm(10);
            c.begin();
        };
        EXPECT_DEATH(beginInTime(), "Expression: !isHeldByThisThread\\(\\)\n") << c.what;
    }
}

TEST(Latch, IsAsFastAsBeforeWhenACrowdHasGone) {
    Ref<PbSignal> signal = pbSignalCreate();
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    auto timeOfPassingObservers = [&] {
        clock_t begin = clock();  // of the processor, as the machine may be busy
        for (int i = 0; i < 20000; ++i) {
            Ref<PbSignalable> passing = pbSignalableCreateWithBarrier(barrier);
            pbSignalAddSignalable(signal, passing);
        }
        return clock() - begin;
    };
    clock_t before = timeOfPassingObservers();
    std::vector<Ref<PbSignalable>> crowd;
    for (int i = 0; i < 100000; ++i) {
        crowd.emplace_back(pbSignalableCreateWithBarrier(barrier));
        // These stay alive in the vector, so their registrations pile up until all are dropped
        // together.
        pbSignalAddSignalable(signal, crowd.back());
    }
    crowd.clear();
    for (int i = 0; i < 10; ++i) timeOfPassingObservers();  // until the crowd is forgotten
    // Leaves room for noise: ten times the first measurement plus a hundredth of a second of
    // processor time. A first run of 5 ms, for instance, allows 60 ms.
    EXPECT_LT(timeOfPassingObservers(), 10 * before + CLOCKS_PER_SEC / 100);
}

TEST(EventQueue, HoldsEachEventOnceInOrder) {
    Ref<PbEventQueue> queue = pbEventQueueCreate();
    Ref<PbBarrier> readable = pbBarrierCreate(true);
    Ref<PbAlertable> reader = pbAlertableCreateWithBarrier(readable);
    Ref<PbString> a = pbStringCreateFromCstr("a", -1);
    Ref<PbString> b = pbStringCreateFromCstr("b", -1);
    Ref<PbSignalable> writesB = pbEventQueueCreateSignalable(queue, pbStringObj(b));
    pbEventQueueReadEventAddAlertable(queue, reader);
    // Writes a, b, a and reads a, b, nothing: an event that is still queued is not queued again,
    // and keeps its first place. In round 0 the registration opens the barrier (blocked is 0); in
    // round 1 there is none left, so it stays blocked (1).
    for (int round = 0; round < 2; ++round) {
        pbEventQueueWriteEvent(queue, pbStringObj(a));
        pb___SignalableSignal(writesB);
        pbEventQueueWriteEvent(queue, pbStringObj(a));
        EXPECT_EQ(pbBarrierIsBlocked(readable), round);  // its registration is used up
        EXPECT_EQ(Ref(pbEventQueueReadEvent(queue)), pbStringObj(a));
        EXPECT_EQ(Ref(pbEventQueueReadEvent(queue)), pbStringObj(b));
        EXPECT_EQ(Ref(pbEventQueueReadEvent(queue)), nullptr);
        pbBarrierBlock(readable);
    }
    queue = nullptr;
    pb___SignalableSignal(writesB);  // which does not keep the queue alive
}

// Writers set the alert after they have left the queue, when the reader may have emptied it already.
TEST(EventQueue, ReaderMissesNothing) {
    Ref<PbEventQueue> queue = pbEventQueueCreate();
    Ref<PbBarrier> wake = pbBarrierCreate(true);
    Ref<PbAlertable> reader = pbAlertableCreateWithBarrier(wake);
    auto write = [&] {
        // A new object for each write. The queue holds an equal event only once, so a shared one
        // could be merged and the reader would never count to 2.
        Ref<PbObj> event = probe(nullptr);
        pbEventQueueWriteEvent(queue, event);
    };
    race(
        10000, [] {}, [&] { EXPECT_EQ(Ref(pbEventQueueReadEvent(queue)), nullptr); }, write, write,
        [&] {
            for (int read = 0;;) {
                while (Ref<PbObj> event = pbEventQueueReadEvent(queue)) ++read;
                if (read == 2) return;
                // Registration follows the emptying of the queue. A write that falls between the
                // two has set the alert, which makes the registration act at once.
                pbEventQueueReadEventAddAlertable(queue, reader);
                // On a lost wake-up this leaves the lambda after the time limit, instead of
                // looping forever.
                ASSERT_TRUE(pbBarrierPassTimed(wake, patience.count()));
                // Must come before the queue is read again. Blocking after the read could wipe out
                // the wake-up for an event that came in meanwhile. Waking for a queue already
                // emptied only costs another turn.
                pbBarrierBlock(wake);
            }
        });
}

TEST(Generation, DescentAndOrder) {
    Ref<PbGeneration> root = pbGenerationCreate();
    Ref<PbGeneration> nextRoot = pbGenerationCreate();
    Ref<PbGeneration> child = pbGenerationCreateWithParent(root);
    Ref<PbGeneration> sibling = pbGenerationCreateWithParent(root);
    Ref<PbGeneration> grandchild = pbGenerationCreateWithParent(sibling);
    // Children are numbered from 0 in order of creation: sibling is the second child of root (1),
    // and grandchild the first of sibling (0).
    EXPECT_EQ(pb::text(Ref(pbGenerationToString(grandchild))), pb::text(Ref(pbGenerationToString(root))) + ":1:0");

    // Oldest first. nextRoot comes last although it was created before child: all descendants of
    // root count as older than the next root. The loops compare every pair, each generation with
    // itself included.
    PbGeneration* byAge[] = {root, child, sibling, grandchild, nextRoot};
    for (int i = 0; i < 5; ++i)
        for (int k = 0; k < 5; ++k) {
            EXPECT_EQ(pbGenerationIsOlder(byAge[i], byAge[k]), i < k);
            EXPECT_EQ(pbGenerationIsYounger(byAge[i], byAge[k]), i > k);
            // Spelled out by index: root (0) is an ancestor of 1 to 3, sibling (2) only of
            // grandchild (3), and none is its own ancestor.
            EXPECT_EQ(pbGenerationIsAncestor(byAge[i], byAge[k]), (i == 0 && k > 0 && k < 4) || (i == 2 && k == 3));
            EXPECT_EQ(pbGenerationIsDescendant(byAge[k], byAge[i]), pbGenerationIsAncestor(byAge[i], byAge[k]));
            EXPECT_EQ(pbGenerationIsChild(byAge[k], byAge[i]), pbGenerationIsParent(byAge[i], byAge[k]));
        }
    EXPECT_TRUE(pbGenerationIsParent(root, sibling));
    EXPECT_FALSE(pbGenerationIsParent(root, grandchild));
    EXPECT_TRUE(pbGenerationHasParent(child));
    EXPECT_FALSE(pbGenerationHasParent(root));

    Ref<PbGenerationMutex> mutex = pbGenerationMutexCreate();
    // With sibling registered, the same generation and its descendant are refused, but the older
    // root gets in. Then child is refused until root is unregistered; unregistering a second time
    // does nothing.
    EXPECT_TRUE(pbGenerationMutexTryRegister(mutex, sibling));
    EXPECT_FALSE(pbGenerationMutexTryRegister(mutex, sibling));
    EXPECT_FALSE(pbGenerationMutexTryRegister(mutex, grandchild));
    EXPECT_TRUE(pbGenerationMutexTryRegister(mutex, root));
    EXPECT_FALSE(pbGenerationMutexTryRegister(mutex, child));
    pbGenerationMutexUnregister(mutex, root);
    pbGenerationMutexUnregister(mutex, root);
    EXPECT_TRUE(pbGenerationMutexTryRegister(mutex, child));
}
