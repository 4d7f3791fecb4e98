// The region keeps requests apart, and the scheduler's region is taken inside it.
#include "cs/scheduler/cs_scheduler_client.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

// Turns a time granted by the scheduler into one wake-up. A request takes the region, asks the
// scheduler for a time and sets the timer to it. When the timer expires, its process runs and
// renews the signal to which waiters were added. The process works on this inner object and not on
// the client, whose destructor cancels the event and then halts the process.
struct CsSchedulerClientImp : pb::Object<CsSchedulerClientImp, cs___sort_CS___SCHEDULER_CLIENT_IMP> {
    Ref<TrStream> trace = tr::stream("CS_SCHEDULER_CLIENT");
    Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "cs___SchedulerClientImpProcessFunc");
    Ref<PbTimer> timer = pbTimerCreateWithProcess(process);
    Ref<PbRegion> region = pbRegionCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(region) = pbSignalCreate();

    static void run(PbObj* argument) {
        CsSchedulerClientImp* imp = cs___SchedulerClientImpFrom(argument);
        pb::Guard guard(imp->region);
        // A new event may be set between the expiry of the timer and this run. The timer is then
        // scheduled again, and the waiters stay for the later time.
        if (!pbTimerScheduled(imp->timer)) pb::renew(imp->updateSignal);
    }
};

PB_DEFINE_TYPE(CsSchedulerClientImp, cs___SchedulerClientImp, cs, CS___SCHEDULER_CLIENT_IMP);

struct CsSchedulerClient : pb::Object<CsSchedulerClient, cs___sort_CS_SCHEDULER_CLIENT> {
    Ref<CsScheduler> scheduler;
    Ref<CsSchedulerClientImp> imp = pb::make<CsSchedulerClientImp>();

    explicit CsSchedulerClient(CsScheduler* scheduler) : scheduler(scheduler) {}

    ~CsSchedulerClient() {
        // Comes first, while scheduler and imp are still held. The scheduler gives up the
        // reservation it knows by imp, and the timer is left without an event that could start the
        // process.
        csSchedulerClientUnschedule(this);
        pbProcessHalt(imp->process);
        tr::line(imp->trace, "[cs___SchedulerClientImpHalt()]");
    }
};

PB_DEFINE_TYPE(CsSchedulerClient, csSchedulerClient, cs, CS_SCHEDULER_CLIENT);

static CsSchedulerClientImp* impOf(CsSchedulerClient* client) {
    PB_CHECK( client );
    return client->imp;
}

New<CsSchedulerClient> csSchedulerClientCreate(CsScheduler* sched, TrAnchor* optionalAnchor) {
    PB_CHECK( sched );
    Ref<CsSchedulerClient> client = pb::make<CsSchedulerClient>(sched);
    trAnchorComplete(optionalAnchor, client->imp->trace);
    csSchedulerTraceCompleteAnchor(sched, tr::anchor(client->imp->trace, TR_ANCHOR_ON));
    return client;
}

void csSchedulerClientTraceCompleteAnchor(CsSchedulerClient* client, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(client)->trace);
}

New<CsScheduler> csSchedulerClientScheduler(CsSchedulerClient* client) {
    PB_CHECK( client );
    return client->scheduler;
}

int csSchedulerClientTrySchedule(CsSchedulerClient* client, int64_t flags, int64_t milliseconds,
                                 int64_t millisecondsEarlier, int64_t millisecondsLater) {
    CsSchedulerClientImp* imp = impOf(client);
    // Covers both the grant and the timer. Otherwise two requests could cross, and the timer would
    // keep the time of one while the scheduler keeps the slot of the other.
    pb::Guard guard(imp->region);
    int64_t time = cs___SchedulerSchedulerClientImpTrySchedule(client->scheduler, imp, flags, milliseconds,
                                                               millisecondsEarlier, millisecondsLater);
    // The timer is left alone, in step with the reservation that the scheduler has kept.
    if (time == -1) return false;
    pbTimerScheduleAt(imp->timer, time);
    return true;
}

void csSchedulerClientUnschedule(CsSchedulerClient* client) {
    CsSchedulerClientImp* imp = impOf(client);
    pb::Guard guard(imp->region);
    // Slot and timer are given up in one region. A request that came between the two would keep
    // its slot but lose its timer.
    cs___SchedulerSchedulerClientImpUnschedule(client->scheduler, imp);
    pbTimerUnschedule(imp->timer);
}

// Turns false when the timer expires, which may be a moment before the process wakes the waiters.
int csSchedulerClientScheduled(CsSchedulerClient* client) { return pbTimerScheduled(impOf(client)->timer); }

void csSchedulerClientUpdateAddSignalable(CsSchedulerClient* client, PbSignalable* signalable) {
    CsSchedulerClientImp* imp = impOf(client);
    // The process replaces the signal under this region. A signalable added after that waits for
    // the next event, so add it first and then ask whether the event is still scheduled.
    pb::Guard guard(imp->region);
    pbSignalAddSignalable(imp->updateSignal, signalable);
}

void csSchedulerclientUpdateDelSignalable(CsSchedulerClient* client, PbSignalable* signalable) {
    CsSchedulerClientImp* imp = impOf(client);
    pb::Guard guard(imp->region);
    pbSignalDelSignalable(imp->updateSignal, signalable);
}
