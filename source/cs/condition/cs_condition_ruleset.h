// A list of rules that one operator joins. Without rules, AND and NOR are true and the others false.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "cs/condition/cs_condition_rule.h"

struct PbVector;

enum : int64_t {
    CS_CONDITION_RULESET_OPERATOR_AND,
    CS_CONDITION_RULESET_OPERATOR_OR,
    CS_CONDITION_RULESET_OPERATOR_XOR,  // exactly one rule is true
    CS_CONDITION_RULESET_OPERATOR_NAND,
    CS_CONDITION_RULESET_OPERATOR_NOR,
};

constexpr bool CS_CONDITION_RULESET_OPERATOR_OK(int64_t op) {
    return op >= 0 && op <= CS_CONDITION_RULESET_OPERATOR_NOR;
}

extern "C" {
PB_TYPE(CsConditionRuleset, csConditionRuleset, cs, CS_CONDITION_RULESET);

// A new ruleset has the operator AND and no rules. Restore keeps these defaults for members that are missing or
// invalid.
New<CsConditionRuleset> csConditionRulesetCreate();
New<CsConditionRuleset> csConditionRulesetCreateFrom(CsConditionRuleset* source);
New<PbStore> csConditionRulesetStore(CsConditionRuleset* rs);
New<CsConditionRuleset> csConditionRulesetRestore(PbStore* store);

// One of CS_CONDITION_RULESET_OPERATOR_*; setting another number ends the process.
int64_t csConditionRulesetOperator(CsConditionRuleset* rs);
void csConditionRulesetSetOperator(Ref<CsConditionRuleset>* rs, int64_t op);

// A vector that holds anything but rules ends the process.
int64_t csConditionRulesetRulesLength(CsConditionRuleset* rs);
New<PbVector> csConditionRulesetRulesVector(CsConditionRuleset* rs);
void csConditionRulesetSetRulesVector(Ref<CsConditionRuleset>* rs, PbVector* vec);
New<CsConditionRule> csConditionRulesetRuleAt(CsConditionRuleset* rs, int64_t idx);
void csConditionRulesetSetRuleAt(Ref<CsConditionRuleset>* rs, int64_t idx, CsConditionRule* rule);
void csConditionRulesetPrependRule(Ref<CsConditionRuleset>* rs, CsConditionRule* rule);
void csConditionRulesetAppendRule(Ref<CsConditionRuleset>* rs, CsConditionRule* rule);
void csConditionRulesetInsertRule(Ref<CsConditionRuleset>* rs, int64_t idx, CsConditionRule* rule);
void csConditionRulesetClearRules(Ref<CsConditionRuleset>* rs);

// FromString returns -1 for an unknown name. ToString ends the process for an unknown number.
int64_t csConditionRulesetOperatorFromString(PbString* pbs);
New<PbString> csConditionRulesetOperatorToString(int64_t op);
void cs___ConditionRulesetOperatorStartup();
void cs___ConditionRulesetOperatorShutdown();
}
