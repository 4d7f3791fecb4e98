// Inside the region the timer's lock and those of module tr are taken.
#include "cs/scheduler/cs_scheduler.h"
#include <map>
#include <unordered_map>
#include "cs/scheduler/cs_scheduler_schedule_flags.h"
#include "cs/sort/cs_configurable.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/value/pb_random.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "pb/sys/pb_int.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

// In milliseconds.
constexpr int64_t oneSecond = 1000;
constexpr int64_t oneMinute = 60 * oneSecond;
constexpr int64_t oneHour = 60 * oneMinute;

// The count of events means a number per interval in the first three cases and a duration in the
// next four. It has to be at least 1, since shareOf divides by it.
static int64_t slotLength(CsSchedulerOptions* opt) {
    int64_t events = csSchedulerOptionsEvents(opt);
    // Three events per second give slots of 334 ms; with 333 a fourth slot could begin within the
    // same second. More than 1000 per second still give 1 ms, so the length does not become 0.
    auto shareOf = [events](int64_t milliseconds) { return (milliseconds - 1) / events + 1; };  // rounded up
    switch (csSchedulerOptionsInterval(opt)) {
        case CS_SCHEDULER_INTERVAL_EVENTS_PER_SECOND: return shareOf(oneSecond);
        case CS_SCHEDULER_INTERVAL_EVENTS_PER_MINUTE: return shareOf(oneMinute);
        case CS_SCHEDULER_INTERVAL_EVENTS_PER_HOUR: return shareOf(oneHour);
        case CS_SCHEDULER_INTERVAL_MILLISECONDS_PER_EVENT: return events;
        case CS_SCHEDULER_INTERVAL_SECONDS_PER_EVENT: return pbIntMulSaturating(events, oneSecond);
        case CS_SCHEDULER_INTERVAL_MINUTES_PER_EVENT: return pbIntMulSaturating(events, oneMinute);
        case CS_SCHEDULER_INTERVAL_HOURS_PER_EVENT: return pbIntMulSaturating(events, oneHour);
        default: return 1;
    }
}

// Which client has which slot. A client has one at most. Clients are not held: each gives its slot back when it ends.
struct Reservations {
    // Ordered, so the first entry is the slot that falls due next. Both maps hold the same pairs
    // and change together.
    std::map<int64_t, CsSchedulerClientImp*> bySlot;
    std::unordered_map<CsSchedulerClientImp*, int64_t> byClient;

    // The client must have no slot and the slot no client. Otherwise the old partner would stay
    // behind in one of the maps.
    void add(int64_t slot, CsSchedulerClientImp* client) {
        bySlot[slot] = client;
        byClient[client] = slot;
    }

    void remove(CsSchedulerClientImp* client) {
        auto found = byClient.find(client);
        if (found == byClient.end()) return;
        bySlot.erase(found->second);
        byClient.erase(found);
    }
};

struct CsSchedulerImp : pb::Object<CsSchedulerImp, cs___sort_CS___SCHEDULER_IMP> {
    Ref<TrStream> trace = tr::stream("CS_SCHEDULER");
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "cs___SchedulerImpProcessFunc");
    Ref<PbTimer> timer = pbTimerCreateWithProcess(process);  // for the first reservation
    Ref<PbRegion> region = pbRegionCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(region) = pbSignalCreate();
    Ref<CsSchedulerOptions> options PB_GUARDED_BY(region);
    // What length and the trace were last set from. It differs from options between
    // csSchedulerSetOptions and the next run, and reservations go by the old length until then.
    Ref<CsSchedulerOptions> appliedOptions PB_GUARDED_BY(region);
    int64_t length PB_GUARDED_BY(region) = -1;  // of a slot, in milliseconds; slots begin at its multiples
    Reservations reservations PB_GUARDED_BY(region);
    int64_t lastSlot PB_GUARDED_BY(region) = -1;  // the latest reserved slot that has begun

    explicit CsSchedulerImp(CsSchedulerOptions* options) : options(options) {}

    static void run(PbObj* argument);
    void applyOptions() PB_REQUIRES(region);
    void letSlotsFallDue() PB_REQUIRES(region);

    int64_t slotOf(int64_t time) const PB_REQUIRES(region) { return time - time % length; }

    // lastSlot may come from an earlier slot length, so it is first mapped to the present one. If
    // 1336 was the last slot at a length of 334 and the length is now 1000, slot 1000 counts as
    // over and 2000 is the first that can be free.
    bool isOver(int64_t slot) const PB_REQUIRES(region) { return lastSlot != -1 && slot <= slotOf(lastSlot); }

    // The client's own slot is free for it, because a new time takes the place of the old one.
    bool isFreeFor(CsSchedulerClientImp* client, int64_t slot) const PB_REQUIRES(region) {
        auto reservation = reservations.bySlot.find(slot);
        return !isOver(slot) && (reservation == reservations.bySlot.end() || reservation->second == client);
    }

    int64_t findTime(CsSchedulerClientImp* client, int64_t target, int64_t earliest, int64_t latest) const
        PB_REQUIRES(region);
};

PB_DEFINE_TYPE(CsSchedulerImp, cs___SchedulerImp, cs, CS___SCHEDULER_IMP);

// Serves both reasons to wake up: new options and a slot that has begun. While the timer is still
// scheduled, the reservations are left to its run.
void CsSchedulerImp::run(PbObj* argument) {
    CsSchedulerImp* imp = cs___SchedulerImpFrom(argument);
    pb::Guard guard(imp->region);
    if (imp->options != imp->appliedOptions) imp->applyOptions();
    if (!pbTimerScheduled(imp->timer)) imp->letSlotsFallDue();
}

void CsSchedulerImp::applyOptions() {
    pb::replace(appliedOptions, options);
    trStreamSetConfiguration(trace, Ref(csSchedulerOptionsStore(options)));
    int64_t newLength = slotLength(options);
    // An unchanged length keeps the reservations. With a new one the old slots no longer lie at
    // its multiples, so all are dropped.
    if (newLength == length) return;
    length = newLength;
    reservations = {};
}

void CsSchedulerImp::letSlotsFallDue() {
    int64_t now = pbTimestamp();
    while (!reservations.bySlot.empty()) {
        // Copies the pair, so slot and client remain usable after the entry is removed.
        auto [slot, client] = *reservations.bySlot.begin();
        if (slot > now) {
            pbTimerScheduleAt(timer, slot);
            return;
        }
        // A slot that has begun leaves the reservations, and from then on only lastSlot keeps it
        // from being given out again. With slots 1000, 2000 and 3000 and the time at 2500,
        // lastSlot becomes 2000 and the timer is set for 3000.
        lastSlot = slot;
        reservations.remove(client);
    }
}

// The nearest free slot: that of the target, else an earlier one, else a later one. -1 when there is none.
int64_t CsSchedulerImp::findTime(CsSchedulerClientImp* client, int64_t target, int64_t earliest, int64_t latest) const {
    int64_t slot = slotOf(target);
    // Returns the wanted time itself, which may lie in the middle of its slot.
    if (isFreeFor(client, slot)) return target;
    // Tries the last millisecond of each earlier slot, the one closest to the target. With a
    // length of 100, a target of 250 and slot 200 taken, it tries 199 and then 99, as long as they
    // are not before earliest.
    for (int64_t time = slot - 1; time >= earliest && !isOver(slotOf(time)); time -= length)
        if (isFreeFor(client, slotOf(time))) return time;
    // Later slots are tried at their first millisecond, in the example 300 and then 400. The check
    // comes first because the addition could overflow.
    while (PB_INT_ADD_OK(slot, length) && slot + length <= latest) {
        slot += length;
        if (isFreeFor(client, slot)) return slot;
    }
    return -1;
}

struct CsScheduler : pb::Object<CsScheduler, cs___sort_CS_SCHEDULER> {
    Ref<CsSchedulerImp> imp;

    explicit CsScheduler(CsSchedulerOptions* options) : imp(pb::make<CsSchedulerImp>(options)) {}

    ~CsScheduler() {
        // After the halt nothing lets slots fall due.
        pbProcessHalt(imp->process);
        tr::line(imp->trace, "[cs___SchedulerImpHalt()]");
    }
};

PB_DEFINE_TYPE(CsScheduler, csScheduler, cs, CS_SCHEDULER);

static CsSchedulerImp* impOf(CsScheduler* sched) {
    PB_CHECK( sched );
    return sched->imp;
}

New<CsScheduler> csSchedulerCreate(CsSchedulerOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<CsScheduler> sched = pb::make<CsScheduler>(opt);
    trAnchorComplete(optionalAnchor, sched->imp->trace);
    // Runs once by hand so that length is set before a client can ask for a time; slotOf divides
    // by it.
    CsSchedulerImp::run(cs___SchedulerImpObj(sched->imp));
    return sched;
}

void csSchedulerTraceCompleteAnchor(CsScheduler* sched, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(sched)->trace);
}

New<CsSchedulerOptions> csSchedulerOptions(CsScheduler* sched) {
    CsSchedulerImp* imp = impOf(sched);
    pb::Guard guard(imp->region);
    return imp->options;
}

void csSchedulerSetOptions(CsScheduler* sched, CsSchedulerOptions* opt) {
    PB_CHECK( opt );
    CsSchedulerImp* imp = impOf(sched);
    {
        pb::Guard guard(imp->region);
        pb::replace(imp->options, opt);
        pb::renew(imp->updateSignal);
    }
    // The options take effect only in run, which needs the region, so it is scheduled after the
    // guard has ended.
    pbProcessSchedule(imp->process);
}

PB_UPDATE(csScheduler, sched, Update, imp->updateSignal, imp->region);

int64_t cs___SchedulerSchedulerClientImpTrySchedule(CsScheduler* sched, CsSchedulerClientImp* clientImp, int64_t flags,
                                                    int64_t milliseconds, int64_t millisecondsEarlier,
                                                    int64_t millisecondsLater) {
    PB_CHECK( clientImp );
    PB_CHECK( milliseconds >= 0 );
    PB_CHECK( millisecondsEarlier >= 0 );
    PB_CHECK( millisecondsEarlier <= milliseconds );
    PB_CHECK( millisecondsLater >= 0 );
    PB_CHECK( PB_INT_ADD_OK( milliseconds, millisecondsLater ) );
    CsSchedulerImp* imp = impOf(sched);
    // A delay of 500 with 200 earlier and 300 later allows 300 to 800 from now. The checks above
    // keep the least delay from being negative and the greatest from overflowing.
    int64_t leastDelay = milliseconds - millisecondsEarlier;
    int64_t greatestDelay = milliseconds + millisecondsLater;
    int64_t now = pbTimestamp();
    pb::Guard guard(imp->region);
    int64_t time = imp->findTime(clientImp, pbIntAddSaturating(now, milliseconds), pbIntAddSaturating(now, leastDelay),
                                 pbIntAddSaturating(now, greatestDelay));
    bool isForced = csSchedulerScheduleFlagsNormalize(flags) == CS_SCHEDULER_SCHEDULE_FLAG_FORCE;
    if (time == -1 && !isForced) return -1;  // an earlier event still happens, so it keeps its slot
    // The old slot has to go before the new one is added, or it would stay in bySlot with no way
    // back from the client.
    imp->reservations.remove(clientImp);
    // A forced event without a free slot gets a random time in the window and no reservation, so
    // it may share a slot with others.
    if (time == -1) return pbIntAddSaturating(now, pbRandomNonNegativeIntRange(leastDelay, greatestDelay));
    int64_t slot = imp->slotOf(time);
    imp->reservations.add(slot, clientImp);
    // The timer follows the first slot only. A later one gets its turn when letSlotsFallDue
    // reaches it.
    if (imp->reservations.bySlot.begin()->first == slot) pbTimerScheduleAt(imp->timer, slot);
    return time;
}

void cs___SchedulerSchedulerClientImpUnschedule(CsScheduler* sched, CsSchedulerClientImp* clientImp) {
    PB_CHECK( clientImp );
    CsSchedulerImp* imp = impOf(sched);
    pb::Guard guard(imp->region);
    // The timer is left as it is. If it was set for this slot, its run finds nothing due and sets
    // it for the next reservation, if there is one.
    imp->reservations.remove(clientImp);
}

// As objects of the configuration. Both settings are always stored.
static constexpr cs::Configurable<CsScheduler, CsSchedulerOptions> configurable = {
    .create = csSchedulerCreate,
    .options = csSchedulerOptions,
    .setOptions = csSchedulerSetOptions,
    .defaultOptions = csSchedulerOptionsCreate,
    .restore = csSchedulerOptionsRestore,
    .store = csSchedulerOptionsStore,
    .traceCompleteAnchor = csSchedulerTraceCompleteAnchor,
};
static CsSortBackend* backend;

// The backend is kept in the static variable until cs___SchedulerCsShutdown drops it, so the two
// calls belong together as a pair.
void cs___SchedulerCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void cs___SchedulerCsShutdown() { pb::drop(backend); }
