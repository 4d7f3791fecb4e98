// No other lock is taken inside the monitor.
#include "cs/condition/cs_condition_observer.h"
#include "cs/object/cs_object_observer.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/exec/pb_process.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

// The working part of an observer. The object observer finds the condition, and the process copies
// what it finds, with the value, into condition and value. Both the object observer and the found
// condition wake the process through the same signalable.
struct CsConditionObserverImp : pb::Object<CsConditionObserverImp, cs___sort_CS___CONDITION_OBSERVER_IMP> {
    Ref<TrStream> trace = tr::stream("CS_CONDITION_OBSERVER");
    Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "cs___ConditionObserverImpProcessFunc");
    Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    Ref<CsObjectObserver> objectObserver = csObjectObserverCreateWithRequiredSort(csConditionSort());

    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();

    // The process changes these under the monitor, and others read them under it.
    Ref<CsCondition> condition;
    bool value = false;

    // The process is not scheduled here: with no name and no fixed condition, the initial null and
    // false are right already. The first change in the object observer wakes it.
    CsConditionObserverImp() { csObjectObserverUpdateAddSignalable(objectObserver, signalable); }

    static void run(PbObj* argument);
    void follow(CsCondition* found);
};

PB_DEFINE_TYPE(CsConditionObserverImp, cs___ConditionObserverImp, cs, CS___CONDITION_OBSERVER_IMP);

// Registers first, so that no change is missed.
void CsConditionObserverImp::run(PbObj* argument) {
    CsConditionObserverImp* imp = cs___ConditionObserverImpFrom(argument);
    csObjectObserverUpdateAddSignalable(imp->objectObserver, imp->signalable);
    Ref<CsCondition> found = New(csConditionFrom(csObjectObserverObject(imp->objectObserver).obj));
    // A registration is good for one wake-up, so each pass that finds a condition renews it.
    if (found) csConditionUpdateAddSignalable(found, imp->signalable);
    bool newValue = found && csConditionValue(found);
    // Callers are not woken when nothing differs for them, for example when the condition became
    // true and then false again before this pass.
    if (found == imp->condition && newValue == imp->value) return;
    // Must come before the replacement below, because follow() still needs the old condition, and
    // outside the guard, because it calls into conditions that lock their own monitors.
    if (found != imp->condition) imp->follow(found);
    // Condition, value and signal change together, so that no reader gets the new condition with
    // the value of the old one.
    pb::Guard guard(imp->monitor);
    pb::replace(imp->condition, found);
    imp->value = newValue;
    pb::renew(imp->updateSignal);
}

// Expects the old condition still in the member. The registration with the new one has already
// been made by run().
void CsConditionObserverImp::follow(CsCondition* found) {
    // Otherwise the next change of the old condition would wake the process for nothing.
    if (condition) csConditionUpdateDelSignalable(condition, signalable);
    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_IS, "csCondition");
    if (found) csConditionTraceCompleteAnchor(found, anchor);
}

// The handle that callers hold. Freeing it halts the process, after which the condition and the
// value are no longer brought up to date.
struct CsConditionObserver : pb::Object<CsConditionObserver, cs___sort_CS_CONDITION_OBSERVER> {
    Ref<CsConditionObserverImp> imp = pb::make<CsConditionObserverImp>();

    ~CsConditionObserver() { pbProcessHalt(imp->process); }
};

PB_DEFINE_TYPE(CsConditionObserver, csConditionObserver, cs, CS_CONDITION_OBSERVER);

static CsConditionObserverImp* impOf(CsConditionObserver* obs) {
    PB_CHECK( obs );
    return obs->imp;
}

New<CsConditionObserver> csConditionObserverCreate(TrAnchor* optionalAnchor) {
    Ref<CsConditionObserver> obs = pb::make<CsConditionObserver>();
    trAnchorComplete(optionalAnchor, obs->imp->trace);
    return obs;
}

void csConditionObserverTraceCompleteAnchor(CsConditionObserver* obs, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(obs)->trace);
}

PB_UPDATE(csConditionObserver, obs, Update, imp->updateSignal, imp->monitor);

// What is to be followed, as the object observer keeps it.
New<PbString> csConditionObserverObservedName(CsConditionObserver* obs) {
    return csObjectObserverObservedName(impOf(obs)->objectObserver);
}

int csConditionObserverHasObservedName(CsConditionObserver* obs) {
    return csObjectObserverHasObservedName(impOf(obs)->objectObserver);
}

void csConditionObserverSetObservedName(CsConditionObserver* obs, PbString* name) {
    // Just the object observer learns the name here. Its change wakes the process, and until that
    // pass is done, csConditionObserverCondition and the value functions still answer for the old
    // condition.
    csObjectObserverSetObservedName(impOf(obs)->objectObserver, name);
}

void csConditionObserverDelObservedName(CsConditionObserver* obs) {
    csObjectObserverDelObservedName(impOf(obs)->objectObserver);
}

New<CsCondition> csConditionObserverFixedCondition(CsConditionObserver* obs) {
    return New(csConditionFrom(csObjectObserverFixedObject(impOf(obs)->objectObserver).obj));
}

int csConditionObserverHasFixedCondition(CsConditionObserver* obs) {
    return csObjectObserverHasFixedObject(impOf(obs)->objectObserver);
}

void csConditionObserverSetFixedCondition(CsConditionObserver* obs, CsCondition* cond) {
    csObjectObserverSetFixedObject(impOf(obs)->objectObserver, csConditionObj(cond));
}

void csConditionObserverDelFixedCondition(CsConditionObserver* obs) {
    csObjectObserverDelFixedObject(impOf(obs)->objectObserver);
}

int csConditionObserverConfigured(CsConditionObserver* obs) {
    return csObjectObserverConfigured(impOf(obs)->objectObserver);
}

void csConditionObserverConfigure(CsConditionObserver* obs, PbString* optionalName, CsCondition* optionalCondition) {
    csObjectObserverConfigure(impOf(obs)->objectObserver, optionalName, csConditionObj(optionalCondition));
}

New<CsCondition> csConditionObserverCondition(CsConditionObserver* obs) {
    pb::Guard guard(impOf(obs)->monitor);
    // The returned reference is taken before the guard is released. Otherwise the process could
    // replace the condition in between and free it.
    return obs->imp->condition;
}

int csConditionObserverHasCondition(CsConditionObserver* obs) {
    // The Ref releases the reference that the getter returns.
    return Ref(csConditionObserverCondition(obs)) != nullptr;
}

int csConditionObserverConditionValue(CsConditionObserver* obs) {
    return csConditionObserverConditionValueWithFallback(obs, PB_FALSE, PB_FALSE);
}

int csConditionObserverConditionValueWithFallback(CsConditionObserver* obs, int valueIfNotConfigured,
                                                  int valueIfMissing) {
    CsConditionObserverImp* imp = impOf(obs);
    {
        pb::Guard guard(imp->monitor);
        // Condition and value are read under one guard, so they belong together.
        if (imp->condition) return imp->value;
    }
    // Asked after the guard has gone, to keep other locks out of the monitor. With the fallbacks 1
    // and 0, an observer without a name or fixed condition returns 1, and one whose named
    // condition is not found returns 0. A name that was set a moment ago also counts as missing
    // until the process has run.
    return csObjectObserverConfigured(imp->objectObserver) ? valueIfMissing : valueIfNotConfigured;
}
