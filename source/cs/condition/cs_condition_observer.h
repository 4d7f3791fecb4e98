// Follows a condition and its value. The condition is found by its name in the object table, or given directly.
//
// Any thread may call. The observer works in a process of its own, so the condition and the value that it shows follow
// each change a moment later.
#pragma once
#include "cs/condition/cs_condition.h"

extern "C" {
PB_TYPE(CsConditionObserver, csConditionObserver, cs, CS_CONDITION_OBSERVER);
New<CsConditionObserver> csConditionObserverCreate(TrAnchor* optionalAnchor);
void csConditionObserverTraceCompleteAnchor(CsConditionObserver* obs, TrAnchor* anchor);

// One wake-up, the next time the found condition or its value changes.
void csConditionObserverUpdateAddSignalable(CsConditionObserver* obs, PbSignalable* signalable);
void csConditionObserverUpdateDelSignalable(CsConditionObserver* obs, PbSignalable* signalable);

// The name to look for, or null. Setting one that csObjectRecordNameOk refuses ends the process.
New<PbString> csConditionObserverObservedName(CsConditionObserver* obs);
int csConditionObserverHasObservedName(CsConditionObserver* obs);
void csConditionObserverSetObservedName(CsConditionObserver* obs, PbString* name);
void csConditionObserverDelObservedName(CsConditionObserver* obs);

// A condition that is given directly, or null. While there is one, the name is ignored.
New<CsCondition> csConditionObserverFixedCondition(CsConditionObserver* obs);
int csConditionObserverHasFixedCondition(CsConditionObserver* obs);
void csConditionObserverSetFixedCondition(CsConditionObserver* obs, CsCondition* cond);
void csConditionObserverDelFixedCondition(CsConditionObserver* obs);

// Whether a name or a fixed condition is set, found or not.
int csConditionObserverConfigured(CsConditionObserver* obs);

// Sets the name and the fixed condition in one step. Null deletes each.
void csConditionObserverConfigure(CsConditionObserver* obs, PbString* optionalName, CsCondition* optionalCondition);

// Null when no condition is found.
New<CsCondition> csConditionObserverCondition(CsConditionObserver* obs);
int csConditionObserverHasCondition(CsConditionObserver* obs);

// The value of the found condition. Without one, the first function returns false. The second returns valueIfMissing if
// the observer is configured, and valueIfNotConfigured if it is not.
int csConditionObserverConditionValue(CsConditionObserver* obs);
int csConditionObserverConditionValueWithFallback(CsConditionObserver* obs, int valueIfNotConfigured,
                                                  int valueIfMissing);

PB_TYPE(CsConditionObserverImp, cs___ConditionObserverImp, cs, CS___CONDITION_OBSERVER_IMP);
}
