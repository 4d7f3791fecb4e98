// Follows a configured condition by its name, or one that is given directly, and its value. A change of what is to be
// followed shows in the condition and the value a moment later.
#pragma once
#include "cs/condition/cs_condition.h"

extern "C" {
PB_TYPE(CsConditionObserver, csConditionObserver, cs, CS_CONDITION_OBSERVER);
New<CsConditionObserver> csConditionObserverCreate(TrAnchor* optionalAnchor);
void csConditionObserverTraceCompleteAnchor(CsConditionObserver* obs, TrAnchor* anchor);
void csConditionObserverUpdateAddSignalable(CsConditionObserver* obs, PbSignalable* signalable);
void csConditionObserverUpdateDelSignalable(CsConditionObserver* obs, PbSignalable* signalable);

New<PbString> csConditionObserverObservedName(CsConditionObserver* obs);
int csConditionObserverHasObservedName(CsConditionObserver* obs);
void csConditionObserverSetObservedName(CsConditionObserver* obs, PbString* name);
void csConditionObserverDelObservedName(CsConditionObserver* obs);
New<CsCondition> csConditionObserverFixedCondition(CsConditionObserver* obs);
int csConditionObserverHasFixedCondition(CsConditionObserver* obs);
void csConditionObserverSetFixedCondition(CsConditionObserver* obs, CsCondition* cond);
void csConditionObserverDelFixedCondition(CsConditionObserver* obs);
int csConditionObserverConfigured(CsConditionObserver* obs);  // whether a name or condition is given, found or not
void csConditionObserverConfigure(CsConditionObserver* obs, PbString* optionalName, CsCondition* optionalCondition);

New<CsCondition> csConditionObserverCondition(CsConditionObserver* obs);  // null when none is found
int csConditionObserverHasCondition(CsConditionObserver* obs);
int csConditionObserverConditionValue(CsConditionObserver* obs);  // false when none is found
int csConditionObserverConditionValueWithFallback(CsConditionObserver* obs, int valueIfNotConfigured,
                                                  int valueIfMissing);

PB_TYPE(CsConditionObserverImp, cs___ConditionObserverImp, cs, CS___CONDITION_OBSERVER_IMP);
}
