// An alert is set only under its lock. Actions run inside it, as in a signal.
#include "pb/base/sync/pb_alert.h"
#include <mutex>
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_held_lock.h"
#include "pb/base/sync/pb_registrations.h"

struct PbAlert : pb::Object<PbAlert, pb___sort_PB_ALERT> {
    pb::HeldLock lock;
    std::atomic<bool> isSet = false;
    pb::Registrations registered PB_GUARDED_BY(lock);
};

PB_DEFINE_TYPE(PbAlert, pbAlert, pb, PB_ALERT);

New<PbAlert> pbAlertCreate() { return pb::make<PbAlert>(); }

int pbAlertIsSet(PbAlert* alert) {
    PB_CHECK( alert );
    return alert->isSet;
}

void pbAlertSet(PbAlert* alert) {
    PB_CHECK( alert );
    Ref<PbAlert> held = alert;  // an action may release the caller's reference
    pb::Registrations told;     // released after the lock
    std::lock_guard hold(alert->lock);
    if (alert->isSet.exchange(true)) return;
    std::swap(told, alert->registered);
    for (PbObj* obj : told.all())
        if (obj) pb___AlertableImpAlert(pb___AlertableImpFrom(obj));
}

void pbAlertUnset(PbAlert* alert) {
    PB_CHECK( alert );
    alert->isSet = false;
}

void pbAlertAddAlertable(PbAlert* alert, PbAlertable* alertable) {
    PB_CHECK( alert );
    PB_CHECK( alertable );
    Ref<PbAlertableImp> imp = pb___AlertableImp(alertable);
    std::lock_guard hold(alert->lock);
    if (alert->isSet) pb___AlertableImpAlert(imp);
    else alert->registered.add(pb___AlertableImpObj(imp));
}

void pbAlertDelAlertable(PbAlert* alert, PbAlertable* alertable) {
    PB_CHECK( alert );
    PB_CHECK( alertable );
    Ref<PbAlertableImp> imp = pb___AlertableImp(alertable);
    std::lock_guard hold(alert->lock);
    alert->registered.remove(pb___AlertableImpObj(imp));
}
