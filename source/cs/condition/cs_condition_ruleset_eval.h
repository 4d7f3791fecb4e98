// The value of a ruleset, live: it says when it may be out of date, and its owner decides when to update it. It takes
// no lock: the functions are for its owner alone, from one thread at a time, and outside of locks.
#pragma once
#include "cs/condition/cs_condition_ruleset.h"

struct PbAlertable;

extern "C" {
PB_TYPE(CsConditionRulesetEval, cs___ConditionRulesetEval, cs, CS___CONDITION_RULESET_EVAL);
New<CsConditionRulesetEval> cs___ConditionRulesetEvalCreate(CsConditionRuleset* rs);
New<CsConditionRuleset> cs___ConditionRulesetEvalRuleset(CsConditionRulesetEval* eval);
int cs___ConditionRulesetEvalOutOfDate(CsConditionRulesetEval* eval);
void cs___ConditionRulesetEvalOutOfDateAddAlertable(CsConditionRulesetEval* eval, PbAlertable* alertable);
void cs___ConditionRulesetEvalOutOfDateDelAlertable(CsConditionRulesetEval* eval, PbAlertable* alertable);
int cs___ConditionRulesetEvalUpdate(CsConditionRulesetEval* eval);  // the new value
int cs___ConditionRulesetEvalValue(CsConditionRulesetEval* eval);
}
