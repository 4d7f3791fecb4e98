// When a condition is true, and how long it keeps a new value at least.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "cs/condition/cs_condition_ruleset.h"

extern "C" {
PB_TYPE(CsConditionOptions, csConditionOptions, cs, CS_CONDITION_OPTIONS);
New<CsConditionOptions> csConditionOptionsCreate();
New<CsConditionOptions> csConditionOptionsCreateFrom(CsConditionOptions* source);

// Restore keeps the default for members that are missing or invalid.
New<PbStore> csConditionOptionsStore(CsConditionOptions* opt, int includeDefaults);
New<CsConditionOptions> csConditionOptionsRestore(PbStore* store);

// Never null. The default has no rules and is true.
New<CsConditionRuleset> csConditionOptionsRuleset(CsConditionOptions* opt);
void csConditionOptionsSetRuleset(Ref<CsConditionOptions>* opt, CsConditionRuleset* rs);

// Decides in place of the ruleset while the condition is true. Null if there is none.
New<CsConditionRuleset> csConditionOptionsHysteresisRuleset(CsConditionOptions* opt);
int csConditionOptionsHasHysteresisRuleset(CsConditionOptions* opt);
void csConditionOptionsSetHysteresisRuleset(Ref<CsConditionOptions>* opt, CsConditionRuleset* rs);
void csConditionOptionsDelHysteresisRuleset(Ref<CsConditionOptions>* opt);

// For how many milliseconds a condition keeps its value after it has become true (on) or false (off). The default is
// 100, and 0 has the effect of 1. A negative time ends the process.
int64_t csConditionOptionsOnHoldTime(CsConditionOptions* opt);
int csConditionOptionsOnHoldTimeDefault(CsConditionOptions* opt);
void csConditionOptionsSetOnHoldTime(Ref<CsConditionOptions>* opt, int64_t msec);
void csConditionOptionsSetOnHoldTimeDefault(Ref<CsConditionOptions>* opt);
int64_t csConditionOptionsOffHoldTime(CsConditionOptions* opt);
int csConditionOptionsOffHoldTimeDefault(CsConditionOptions* opt);
void csConditionOptionsSetOffHoldTime(Ref<CsConditionOptions>* opt, int64_t msec);
void csConditionOptionsSetOffHoldTimeDefault(Ref<CsConditionOptions>* opt);
}
