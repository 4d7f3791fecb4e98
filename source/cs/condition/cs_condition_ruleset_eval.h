// Evaluates a ruleset against the running system. It tells when its value may be out of date, and its owner decides
// when to update it.
//
// It has no lock. Only its owner may call, from one thread at a time, and outside of locks.
#pragma once
#include "cs/condition/cs_condition_ruleset.h"

struct PbAlertable;

extern "C" {
PB_TYPE(CsConditionRulesetEval, cs___ConditionRulesetEval, cs, CS___CONDITION_RULESET_EVAL);

// Evaluates the ruleset at once. Module names are looked up only now; object names are followed from now on.
New<CsConditionRulesetEval> cs___ConditionRulesetEvalCreate(CsConditionRuleset* rs);
New<CsConditionRuleset> cs___ConditionRulesetEvalRuleset(CsConditionRulesetEval* eval);

// Whether a status or object that the rules read has changed since the last update. Add asks for one wake-up when that
// happens, or at once if it has happened already.
int cs___ConditionRulesetEvalOutOfDate(CsConditionRulesetEval* eval);
void cs___ConditionRulesetEvalOutOfDateAddAlertable(CsConditionRulesetEval* eval, PbAlertable* alertable);
void cs___ConditionRulesetEvalOutOfDateDelAlertable(CsConditionRulesetEval* eval, PbAlertable* alertable);

// Update evaluates again and returns the new value. Value returns that of the last evaluation.
int cs___ConditionRulesetEvalUpdate(CsConditionRulesetEval* eval);
int cs___ConditionRulesetEvalValue(CsConditionRulesetEval* eval);
}
