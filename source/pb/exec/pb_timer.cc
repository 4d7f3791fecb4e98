// Each table's lock guards its heap, and the place, the calendar time and the lingering of its timers. Inside it no
// other lock is taken and nothing foreign runs.
#include "pb/exec/pb_timer.h"
#include <algorithm>
#include <mutex>
#include <vector>
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_target.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_time.h"
#include "pb/base/value/pb_random.h"
#include "pb/exec/pb_exec_block.h"
#include "pb/exec/pb_thread.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_timestamp.h"

constexpr int64_t never = PB_INT_MAX;
constexpr int64_t atRandom = PB_INT_MAX - 18193;  // a delay of 20 to 60 minutes
constexpr size_t nowhere = SIZE_MAX;

struct PbTimer : pb::Object<PbTimer, pb___sort_PB_TIMER> {
    std::atomic<bool> isPending = false;  // whoever clears it decides whether the timer acts
    bool lingers = false;                 // then it holds a reference to itself while it is in a table
    size_t place = nowhere;               // in its table
    Ref<PbTime> at;                       // due at that calendar time, and looked at now and then until it has come
    pb::Target target;

    explicit PbTimer(const pb::Target& target) : target(target) {}

    ~PbTimer();

    // Not when its last reference has gone, and it waits for a lock to leave the table.
    bool tryRetain() {
        int64_t count = retainCount;
        while (count > 0 && !retainCount.compare_exchange_weak(count, count + 1)) {
        }
        return count > 0;
    }
};

PB_DEFINE_TYPE(PbTimer, pbTimer, pb, PB_TIMER);
PB_TARGET_CREATORS(PbTimer, pbTimer, pbEventQueueRetain);

// How long to wait before a calendar time is looked at again; 0 when it has come, or there is none.
static int64_t untilNextLook(PbTime* at) {
    if (!at) return 0;
    Ref<PbTime> now = pbTimeNow();
    if (pbTimeCompare(at, now) <= 0) return 0;
    int64_t seconds = 0;
    return pbTimeDeltaSeconds(now, at, &seconds) && seconds < 10 ? 1000 : 10000;
}

// Timers by due time: a heap, where none is due before its parent.
struct Due {
    int64_t time;
    PbTimer* timer;
};

struct alignas(64) Table {
    std::mutex mutex;
    std::vector<Due> heap;
    alignas(64) std::atomic<int64_t> earliest = never;  // read without the lock

    void set(size_t place, Due due) {
        heap[place] = due;
        due.timer->place = place;
    }

    // Moves others out of the way, from a free place to the one where this belongs.
    void settle(size_t place, Due due) {
        for (; place > 0 && due.time < heap[(place - 1) / 4].time; place = (place - 1) / 4)
            set(place, heap[(place - 1) / 4]);
        for (;;) {
            size_t child = 4 * place + 1;
            if (child >= heap.size()) break;
            for (size_t other = child + 1; other < std::min(4 * place + 5, heap.size()); ++other)
                if (heap[other].time < heap[child].time) child = other;
            if (due.time <= heap[child].time) break;
            set(place, heap[child]);
            place = child;
        }
        set(place, due);
        if (earliest != heap[0].time) earliest = heap[0].time;
    }

    void put(PbTimer* timer, int64_t time) {
        if (timer->place == nowhere) {
            if (timer->lingers) pb::retain(timer);
            timer->place = heap.size();
            heap.emplace_back();
        }
        settle(timer->place, {time, timer});
    }

    void remove(PbTimer* timer) {
        size_t place = std::exchange(timer->place, nowhere);
        if (place == nowhere) return;
        Due last = heap.back();
        heap.pop_back();
        if (place < heap.size()) settle(place, last);
        if (heap.empty()) earliest = never;
    }

    // The first timer, if it is to act now.
    New<PbTimer> takeDue(int64_t now) {
        Ref<PbTimer> held;
        std::lock_guard lock(mutex);
        if (heap.empty() || heap[0].time > now) return nullptr;
        PbTimer* first = heap[0].timer;
        if (int64_t wait = untilNextLook(first->at)) {
            put(first, now + wait);
            return nullptr;
        }
        remove(first);
        if (first->lingers || first->tryRetain()) held = New(first);
        return held && held->isPending.exchange(false) ? New<PbTimer>(held) : nullptr;
    }
};

struct Service {
    Table tables[32];  // many, so that threads seldom meet
    Ref<PbBarrier> barrier = pbBarrierCreate(true);
    std::atomic<int64_t> sleepsUntil = 0;  // 0 while the thread is awake
    std::atomic<bool> isEnding = false;
    Ref<PbThread> thread;

    Table& tableOf(PbTimer* timer) { return tables[reinterpret_cast<uintptr_t>(timer) * 0x9E3779B97F4A7C15 >> 59]; }

    Table& earliest() {
        return *std::ranges::min_element(tables, {}, [](Table& table) -> int64_t { return table.earliest; });
    }

    // No later than the first timer that stays: one that goes meanwhile hides no other.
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
    for (int64_t wakeTime = sleepsUntil; time < wakeTime;)
        if (sleepsUntil.compare_exchange_weak(wakeTime, time)) return pbBarrierUnblock(barrier);
}

void Service::run() {
    for (;;) {
        bool isLastRound = isEnding;
        for (int64_t now = pbTimestamp(); earliestTime() <= now;)
            if (Ref<PbTimer> timer = earliest().takeDue(now)) timer->target.act();
        if (isLastRound) return;

        int64_t wakeTime = sleepsUntil = never;  // whoever comes from here on wakes this thread
        int64_t time = earliestTime();
        sleepsUntil.compare_exchange_strong(wakeTime, time);  // from here on, only who is earlier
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
    for (Table& table : service->tables)
        for (Due& left : table.heap)
            pb___Abort(nullptr, __FILE__, __LINE__,
                       left.timer->at ? "!pbDictLength( timerAbsDict )" : "!pbPriorityMapLength( timerRelPrioMap )");
    delete service;
}

PbTimer::~PbTimer() {
    Table& table = service->tableOf(this);
    std::lock_guard lock(table.mutex);
    table.remove(this);
}

void pbTimerSchedule(PbTimer* timer, int64_t milliseconds) {
    PB_CHECK( timer );
    PB_CHECK( milliseconds >= 0 );
    if (milliseconds == atRandom) milliseconds = pbRandomNonNegativeIntRange(20 * 60 * 1000, 60 * 60 * 1000);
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
    if (timer->place != nowhere && timer->lingers != bool(linger)) timer->retainCount += linger ? 1 : -1;
    timer->lingers = linger;
}

int64_t pbTimestamp() {
    int64_t runBegin = pb___exec_block.executingSince;
    return runBegin ? runBegin : pb___Timestamp();
}

int64_t pbTimestampDiff(int64_t a, int64_t b) { return b < a ? a - b : 0; }
