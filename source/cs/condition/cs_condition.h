// A boolean that rules compute from the status of modules and configured objects. It begins as false. A process of its
// own evaluates the rules, so the value follows a moment after the creation and after each change of a status or of the
// options. It looks for the modules that the rules name when it begins, after each change of its value, and whenever
// the configuration is applied. Any thread may call.
#pragma once
#include "cs/condition/cs_condition_options.h"

struct CsStatus;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(CsCondition, csCondition, cs, CS_CONDITION);
New<CsCondition> csConditionCreate(CsConditionOptions* opt, TrAnchor* optionalAnchor);
void csConditionTraceCompleteAnchor(CsCondition* cond, TrAnchor* anchor);

// Setting other options ends a hold time that is running.
New<CsConditionOptions> csConditionOptions(CsCondition* cond);
void csConditionSetOptions(CsCondition* cond, CsConditionOptions* opt);

int csConditionValue(CsCondition* cond);

// One wake-up, at the next change of the value. Register first, then read the value.
void csConditionUpdateAddSignalable(CsCondition* cond, PbSignalable* signalable);
void csConditionUpdateDelSignalable(CsCondition* cond, PbSignalable* signalable);

// Shows the value as the boolean item "csConditionValue".
New<CsStatus> csConditionStatus(CsCondition* cond);

// The condition behind the handle, with the same functions. Freeing the handle halts it. Halting it twice ends the
// process.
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

// These register the sort as configurable, and take that back.
void cs___ConditionCsStartup();
void cs___ConditionCsShutdown();
}
