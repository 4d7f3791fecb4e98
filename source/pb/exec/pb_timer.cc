// Scheduled timers are spread over many tables. Inside the lock of a table no other lock is taken and no foreign code
// runs.
#include "pb/exec/pb_timer.h"
#include <algorithm>
#include <vector>
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_target.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_time.h"
#include "pb/base/value/pb_random.h"
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_thread.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_small_mutex.h"
#include "pb/sys/pb_timestamp.h"

constexpr int64_t never = PB_INT_MAX;
constexpr int64_t atRandom = PB_INT_MAX - 18193;  // this delay stands for a random one between the next two
constexpr int64_t minRandomDelay = 20 * 60 * 1000;
constexpr int64_t maxRandomDelay = 60 * 60 * 1000;
constexpr size_t nowhere = SIZE_MAX;

struct PbTimer : pb::Object<PbTimer, pb___sort_PB_TIMER> {
    std::atomic<bool> isPending = false;  // unscheduling only clears this: the timer stays in its table

    // The lock of the timer's table guards the next three.
    bool lingers = false;    // then it holds a reference to itself while it is in a table
    size_t place = nowhere;  // its index in the heap of its table
    Ref<PbTime> at;          // the calendar time that it waits for, if any
    pb::Target target;

    explicit PbTimer(const pb::Target& target) : target(target) {}

    ~PbTimer();

    // Fails when the last reference has gone, and the destructor is waiting for the table's lock.
    bool tryRetain() {
        int64_t count = retainCount;
        while (count > 0 && !retainCount.compare_exchange_weak(count, count + 1)) {
        }
        return count > 0;
    }
};

PB_DEFINE_TYPE(PbTimer, pbTimer, pb, PB_TIMER);

New<PbTimer> pbTimerCreateWithProcess(PbProcess* process) { return pb::make<PbTimer>(pb::Target(process)); }

New<PbTimer> pbTimerCreateWithBarrier(PbBarrier* barrier) { return pb::make<PbTimer>(pb::Target(barrier)); }

New<PbTimer> pbTimerCreateWithEventQueue(PbEventQueue* eventQueue, PbObj* event) {
    return pb::make<PbTimer>(pb::Target(eventQueue, event));
}

New<PbTimer> pbTimerCreateWithSignal(PbSignal* signal) { return pb::make<PbTimer>(pb::Target(signal)); }

New<PbTimer> pbTimerCreateWithAlert(PbAlert* alert) { return pb::make<PbTimer>(pb::Target(alert)); }

New<PbTimer> pbTimerCreateWithSignalFunc(void (*signalFunc)(PbObj*), PbObj* argument) {
    return pb::make<PbTimer>(pb::Target(signalFunc, argument));
}

// Milliseconds until a calendar time is compared with the clock again; 0 when it has come, or is null.
static int64_t untilNextLook(PbTime* at) {
    if (!at) return 0;
    Ref<PbTime> now = pbTimeNow();
    if (pbTimeCompare(at, now) <= 0) return 0;
    int64_t seconds = 0;
    bool isNear = pbTimeDeltaSeconds(now, at, &seconds) && seconds < 10;
    return isNear ? 1000 : 10'000;
}

struct Due {
    int64_t time;
    PbTimer* timer;
};

// Timers by due time, in a heap where each entry has four children and none is due before its parent.
struct alignas(64) Table {
    static constexpr size_t arity = 4;

    pb::SmallMutex mutex;
    std::vector<Due> heap PB_GUARDED_BY(mutex);
    alignas(64) std::atomic<int64_t> earliest = never;  // read without the lock

    void set(size_t place, Due due) PB_REQUIRES(mutex) {
        heap[place] = due;
        due.timer->place = place;
    }

    // Puts an entry into the heap, given a free place. That moves up or down until the entry fits there.
    void settle(size_t place, Due due) PB_REQUIRES(mutex) {
        while (place > 0) {
            size_t parent = (place - 1) / arity;
            if (heap[parent].time <= due.time) break;
            set(place, heap[parent]);
            place = parent;
        }
        for (;;) {
            size_t child = arity * place + 1;
            if (child >= heap.size()) break;
            size_t childrenEnd = std::min(child + arity, heap.size());
            for (size_t other = child + 1; other < childrenEnd; ++other)
                if (heap[other].time < heap[child].time) child = other;
            if (due.time <= heap[child].time) break;
            set(place, heap[child]);
            place = child;
        }
        set(place, due);
        if (earliest != heap[0].time) earliest = heap[0].time;
    }

    void put(PbTimer* timer, int64_t time) PB_REQUIRES(mutex) {
        if (timer->place == nowhere) {
            if (timer->lingers) pb::retain(timer);
            timer->place = heap.size();
            heap.emplace_back();
        }
        settle(timer->place, {time, timer});
    }

    void remove(PbTimer* timer) PB_REQUIRES(mutex) {
        size_t place = std::exchange(timer->place, nowhere);
        if (place == nowhere) return;
        Due last = heap.back();
        heap.pop_back();
        if (place < heap.size()) settle(place, last);
        if (heap.empty()) earliest = never;
    }

    // Looks at the first timer only. Returns it if it is to act now, otherwise null.
    New<PbTimer> takeDue(int64_t now) PB_EXCLUDES(mutex) {
        Ref<PbTimer> held;  // released after the lock, which the destructor takes
        std::lock_guard lock(mutex);
        if (heap.empty() || heap[0].time > now) return nullptr;
        PbTimer* first = heap[0].timer;
        if (int64_t wait = untilNextLook(first->at)) {
            put(first, now + wait);
            return nullptr;
        }
        remove(first);
        if (first->lingers || first->tryRetain()) held = New(first);
        if (!held || !held->isPending.exchange(false)) return nullptr;
        return held;
    }
};

struct Service {
    static constexpr int tableBits = 5;

    Table tables[1 << tableBits];  // many, so that threads seldom meet
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    std::atomic<int64_t> sleepsUntil = 0;  // 0 while the thread is awake
    std::atomic<bool> isEnding = false;
    Ref<PbThread> thread;

    // Chosen by a multiplicative hash of the timer's address.
    Table& tableOf(PbTimer* timer) {
        constexpr uint64_t goldenRatio = 0x9E3779B97F4A7C15;
        uint64_t hash = reinterpret_cast<uintptr_t>(timer) * goldenRatio;
        return tables[hash >> (64 - tableBits)];
    }

    Table& earliest() {
        return *std::ranges::min_element(tables, {}, [](Table& table) -> int64_t { return table.earliest; });
    }

    // Reads each table once. Reading the table that earliest() has found a second time would not do: if its first timer
    // has gone meanwhile, the result could be later than the first timer of another table.
    int64_t earliestTime() {
        int64_t time = never;
        for (Table& table : tables) time = std::min<int64_t>(time, table.earliest);
        return time;
    }

    void schedule(PbTimer* timer, int64_t time, PbTime* at);
    void run();
};

static Service* service;

void Service::schedule(PbTimer* timer, int64_t time, PbTime* at) {
    Ref<PbTime> newAt = at;
    {
        Table& table = tableOf(timer);
        std::lock_guard lock(table.mutex);
        std::swap(timer->at, newAt);
        if (!timer->isPending) timer->isPending = true;
        table.put(timer, time);
    }

    // Wakes the timer thread if it would sleep too long.
    int64_t wakeTime = sleepsUntil;
    while (time < wakeTime) {
        if (sleepsUntil.compare_exchange_weak(wakeTime, time)) {
            pbBarrierUnblock(barrier);
            return;
        }
    }
}

void Service::run() {
    for (;;) {
        bool isLastRound = isEnding;
        for (int64_t now = pbTimestamp(); earliestTime() <= now;)
            if (Ref<PbTimer> timer = earliest().takeDue(now)) timer->target.act();
        if (isLastRound) return;

        // While the tables are being read, each timer that is scheduled must wake this thread. After that, only one
        // that is due before the time found.
        sleepsUntil = never;
        int64_t time = earliestTime();
        int64_t expected = never;
        sleepsUntil.compare_exchange_strong(expected, time);
        pbBarrierPassTimed(barrier, time == never ? -1 : pbTimestampDiff(time, pbTimestamp()));
        sleepsUntil = 0;
        pbBarrierBlock(barrier);
    }
}

void pb___TimerStartup() {
    service = new Service;
    service->thread = pbThreadTrySpawn(
        Ref(pbStringCreateFromCstr("PB_TIMER", -1)), PB_THREAD_PRIORITY_HIGHEST, [] { service->run(); }, nullptr);
    PB_CHECK_MESSAGE("timerThread", service->thread);
}

void pb___TimerShutdown() {
    service->isEnding = true;
    pbBarrierUnblock(service->barrier);
    pbThreadJoin(service->thread);
    for (Table& table : service->tables) {
        std::lock_guard lock(table.mutex);
        bool hasCalendarTimer = !table.heap.empty() && table.heap[0].timer->at;
        PB_CHECK_AS("!pbDictLength( timerAbsDict )", !hasCalendarTimer);
        PB_CHECK_AS("!pbPriorityMapLength( timerRelPrioMap )", table.heap.empty());
    }
    delete std::exchange(service, nullptr);
}

PbTimer::~PbTimer() {
    if (!service) return;  // the runtime has shut down, and left no timer in a table
    Table& table = service->tableOf(this);
    std::lock_guard lock(table.mutex);
    table.remove(this);
}

void pbTimerSchedule(PbTimer* timer, int64_t milliseconds) {
    PB_CHECK( timer );
    PB_CHECK( milliseconds >= 0 );
    if (milliseconds == atRandom) milliseconds = pbRandomNonNegativeIntRange(minRandomDelay, maxRandomDelay);
    service->schedule(timer, pbIntAddSaturating(pbTimestamp(), milliseconds), nullptr);
}

void pbTimerScheduleAt(PbTimer* timer, int64_t timestamp) {
    PB_CHECK( timer );
    PB_CHECK( timestamp >= 0 );
    PB_CHECK( timestamp < PB_INT_MAX );
    service->schedule(timer, timestamp, nullptr);
}

void pbTimerScheduleAtTime(PbTimer* timer, PbTime* at) {
    PB_CHECK( timer );
    PB_CHECK( at );
    service->schedule(timer, pbTimestamp() + untilNextLook(at), at);
}

void pbTimerScheduleInfinite(PbTimer* timer) {
    PB_CHECK( timer );
    service->schedule(timer, never, nullptr);
}

void pbTimerUnschedule(PbTimer* timer) {
    PB_CHECK( timer );
    timer->isPending = false;
}

int pbTimerScheduled(PbTimer* timer) {
    PB_CHECK( timer );
    return timer->isPending;
}

void pb___TimerSetLinger(PbTimer* timer, int linger) {
    PB_CHECK( timer );
    Table& table = service->tableOf(timer);
    std::lock_guard lock(table.mutex);
    // In a table, a timer that lingers holds a reference to itself. That is never the last one: the caller has another.
    bool isInTable = timer->place != nowhere;
    if (isInTable && linger && !timer->lingers) ++timer->retainCount;
    if (isInTable && !linger && timer->lingers) --timer->retainCount;
    timer->lingers = linger;
}

int64_t pbTimestamp() {
    int64_t runBegin = pb___exec_block.executingSince;
    return runBegin ? runBegin : pb___Timestamp();
}

int64_t pbTimestampDiff(int64_t a, int64_t b) { return b < a ? a - b : 0; }
