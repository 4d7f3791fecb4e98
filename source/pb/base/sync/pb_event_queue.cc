// The alert is set outside the monitor, and unset inside.
#include "pb/base/sync/pb_event_queue.h"
#include <deque>
#include <set>
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signalable.h"

// The alert is set by the write that finds the queue empty and unset by the read that leaves it
// empty. Once halted, the record has no alert and no events, so each function looks at halted
// before it uses them.
struct PbEventQueueImp : pb::Object<PbEventQueueImp, pb___sort_PB___EVENT_QUEUE_IMP> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    bool halted PB_GUARDED_BY(monitor) = false;
    Ref<PbAlert> readable PB_GUARDED_BY(monitor) = pbAlertCreate();
    std::set<Ref<PbObj>> queued PB_GUARDED_BY(monitor);  // the same events as in the queue, to find duplicates
    std::deque<Ref<PbObj>> queue PB_GUARDED_BY(monitor);

    ~PbEventQueueImp() { PB_CHECK_AS("imp->halted", halted); }

    // Returns a reference of its own, so that the caller can use the alert outside the monitor
    // even if Halt drops the field meanwhile.
    New<PbAlert> alert() {
        pb::Guard guard(monitor);
        PB_CHECK_AS("!imp->halted", !halted);
        return readable;
    }
};

PB_DEFINE_TYPE(PbEventQueueImp, pb___EventQueueImp, pb, PB___EVENT_QUEUE_IMP);

struct PbEventQueue : pb::Object<PbEventQueue, pb___sort_PB_EVENT_QUEUE> {
    Ref<PbEventQueueImp> imp = pb___EventQueueImpCreate();

    ~PbEventQueue() { pb___EventQueueImpHalt(imp); }
};

PB_DEFINE_TYPE(PbEventQueue, pbEventQueue, pb, PB_EVENT_QUEUE);

New<PbEventQueueImp> pb___EventQueueImpCreate() { return pb::make<PbEventQueueImp>(); }

void pb___EventQueueImpWriteEvent(PbEventQueueImp* imp, PbObj* event) {
    PB_CHECK( imp );
    PB_CHECK( event );
    Ref<PbAlert> readable;
    {
        pb::Guard guard(imp->monitor);
        // The order matters: after a halt nothing may be inserted. An event equal to one that
        // waits is dropped here, without touching the alert.
        if (imp->halted || !imp->queued.insert(event).second) return;
        // Only the first event needs the alert. If A is waiting when B is written, the writer of A
        // has set it or is about to. The local reference keeps the alert alive if Halt comes
        // before it is set.
        if (imp->queue.empty()) readable = imp->readable;
        imp->queue.emplace_back(event);
    }
    // Setting the alert runs actions on this thread, and they may use this queue. Inside the
    // monitor, which is not recursive, that would end the process.
    if (readable) pbAlertSet(readable);
}

New<PbObj> pb___EventQueueImpReadEvent(PbEventQueueImp* imp) {
    PB_CHECK( imp );
    Ref<PbObj> event;
    pb::Guard guard(imp->monitor);
    PB_CHECK( !imp->halted );
    if (!imp->queue.empty()) {
        event = std::move(imp->queue.front());
        imp->queue.pop_front();
        // From here on an equal event can be written again. The local reference keeps the event
        // from being freed inside the monitor.
        imp->queued.erase(event);
    }
    // This also runs when nothing was read, which clears a late alert: a writer appends A, the
    // reader takes A, and only then does the writer set the alert. The next read finds nothing and
    // unsets it. Being inside the monitor, it cannot wipe out the alert of an event that is
    // appended after the check.
    if (imp->queue.empty()) pbAlertUnset(imp->readable);
    return event;
}

void pb___EventQueueImpReadEventAddAlertable(PbEventQueueImp* imp, PbAlertable* alertable) {
    PB_CHECK( imp );
    // The monitor is left before this call, because an alert that is set already acts at once, and
    // the action may use the queue.
    pbAlertAddAlertable(Ref(imp->alert()), alertable);
}

void pb___EventQueueImpReadEventDelAlertable(PbEventQueueImp* imp, PbAlertable* alertable) {
    PB_CHECK( imp );
    pbAlertDelAlertable(Ref(imp->alert()), alertable);
}

void pb___EventQueueImpHalt(PbEventQueueImp* imp) {
    PB_CHECK( imp );
    pb::Guard guard(imp->monitor);
    PB_CHECK( !imp->halted );
    imp->halted = true;
    pb::replace(imp->readable, nullptr);
    // The set goes first, while the queue still holds a reference to each event, so nothing is
    // freed here. The loop then hands the queue's references to pb::replace, which puts the
    // release off until the monitor is left; clear finds only nulls.
    imp->queued.clear();
    for (Ref<PbObj>& event : imp->queue) pb::replace(event, nullptr);
    imp->queue.clear();
}

New<PbEventQueue> pbEventQueueCreate() { return pb::make<PbEventQueue>(); }

New<PbEventQueueImp> pb___EventQueueImp(PbEventQueue* queue) {
    PB_CHECK( queue );
    return queue->imp;
}

void pbEventQueueWriteEvent(PbEventQueue* queue, PbObj* event) {
    PB_CHECK( queue );
    pb___EventQueueImpWriteEvent(queue->imp, event);
}

New<PbObj> pbEventQueueReadEvent(PbEventQueue* queue) {
    PB_CHECK( queue );
    return pb___EventQueueImpReadEvent(queue->imp);
}

void pbEventQueueReadEventAddAlertable(PbEventQueue* queue, PbAlertable* alertable) {
    PB_CHECK( queue );
    pb___EventQueueImpReadEventAddAlertable(queue->imp, alertable);
}

void pbEventQueueReadEventDelAlertable(PbEventQueue* queue, PbAlertable* alertable) {
    PB_CHECK( queue );
    pb___EventQueueImpReadEventDelAlertable(queue->imp, alertable);
}

New<PbAlertable> pbEventQueueCreateAlertable(PbEventQueue* queue, PbObj* event) {
    PB_CHECK( queue );
    return pbAlertableCreateWithEventQueue(queue, event);
}

New<PbSignalable> pbEventQueueCreateSignalable(PbEventQueue* queue, PbObj* event) {
    PB_CHECK( queue );
    return pbSignalableCreateWithEventQueue(queue, event);
}
