// A boolean that follows from the status of modules and configured objects. It is shown as the status item
// "csConditionValue". Followers register with the update signal, then read the value, and again at each change.
#pragma once
#include "cs/condition/cs_condition_options.h"

struct CsStatus;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(CsCondition, csCondition, cs, CS_CONDITION);
New<CsCondition> csConditionCreate(CsConditionOptions* opt, TrAnchor* optionalAnchor);
void csConditionTraceCompleteAnchor(CsCondition* cond, TrAnchor* anchor);
New<CsConditionOptions> csConditionOptions(CsCondition* cond);
void csConditionSetOptions(CsCondition* cond, CsConditionOptions* opt);
int csConditionValue(CsCondition* cond);
void csConditionUpdateAddSignalable(CsCondition* cond, PbSignalable* signalable);
void csConditionUpdateDelSignalable(CsCondition* cond, PbSignalable* signalable);
New<CsStatus> csConditionStatus(CsCondition* cond);

// The condition itself, which ends with its handle.
PB_TYPE(CsConditionImp, cs___ConditionImp, cs, CS___CONDITION_IMP);
New<CsConditionImp> cs___ConditionImpCreate(CsConditionOptions* opt, TrAnchor* optionalAnchor);
void cs___ConditionImpHalt(CsConditionImp* imp);
void cs___ConditionImpTraceCompleteAnchor(CsConditionImp* imp, TrAnchor* anchor);
New<CsConditionOptions> cs___ConditionImpOptions(CsConditionImp* imp);
void cs___ConditionImpSetOptions(CsConditionImp* imp, CsConditionOptions* opt);
int cs___ConditionImpValue(CsConditionImp* imp);
void cs___ConditionImpUpdateAddSignalable(CsConditionImp* imp, PbSignalable* signalable);
void cs___ConditionImpUpdateDelSignalable(CsConditionImp* imp, PbSignalable* signalable);
New<CsStatus> cs___ConditionImpStatus(CsConditionImp* imp);

void cs___ConditionCsStartup();
void cs___ConditionCsShutdown();
}
