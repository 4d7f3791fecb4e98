// When a condition is true, and how long it stays as it is at least.
#pragma once
#include "cs/condition/cs_condition_ruleset.h"

extern "C" {
PB_TYPE(CsConditionOptions, csConditionOptions, cs, CS_CONDITION_OPTIONS);
New<CsConditionOptions> csConditionOptionsCreate();
New<CsConditionOptions> csConditionOptionsCreateFrom(CsConditionOptions* source);
New<PbStore> csConditionOptionsStore(CsConditionOptions* opt, int includeDefaults);
New<CsConditionOptions> csConditionOptionsRestore(PbStore* store);

New<CsConditionRuleset> csConditionOptionsRuleset(CsConditionOptions* opt);
void csConditionOptionsSetRuleset(CsConditionOptions** opt, CsConditionRuleset* rs);
// Decides in place of the ruleset while the condition is true.
New<CsConditionRuleset> csConditionOptionsHysteresisRuleset(CsConditionOptions* opt);
int csConditionOptionsHasHysteresisRuleset(CsConditionOptions* opt);
void csConditionOptionsSetHysteresisRuleset(CsConditionOptions** opt, CsConditionRuleset* rs);
void csConditionOptionsDelHysteresisRuleset(CsConditionOptions** opt);

// The milliseconds for which the condition stays true or false.
int64_t csConditionOptionsOnHoldTime(CsConditionOptions* opt);
int csConditionOptionsOnHoldTimeDefault(CsConditionOptions* opt);
void csConditionOptionsSetOnHoldTime(CsConditionOptions** opt, int64_t msec);
void csConditionOptionsSetOnHoldTimeDefault(CsConditionOptions** opt);
int64_t csConditionOptionsOffHoldTime(CsConditionOptions* opt);
int csConditionOptionsOffHoldTimeDefault(CsConditionOptions* opt);
void csConditionOptionsSetOffHoldTime(CsConditionOptions** opt, int64_t msec);
void csConditionOptionsSetOffHoldTimeDefault(CsConditionOptions** opt);
}
