// Compares operand A with operand B, as booleans or as integers. A missing operand counts as false or 0.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "cs/condition/cs_condition_rule_operand.h"

enum : int64_t {
    CS_CONDITION_RULE_OPERATOR_BOOL_EQ,
    CS_CONDITION_RULE_OPERATOR_BOOL_NEQ,
    CS_CONDITION_RULE_OPERATOR_INT_LT,
    CS_CONDITION_RULE_OPERATOR_INT_LTEQ,
    CS_CONDITION_RULE_OPERATOR_INT_EQ,
    CS_CONDITION_RULE_OPERATOR_INT_NEQ,
    CS_CONDITION_RULE_OPERATOR_INT_GTEQ,
    CS_CONDITION_RULE_OPERATOR_INT_GT,
};

constexpr bool CS_CONDITION_RULE_OPERATOR_OK(int64_t op) { return op >= 0 && op <= CS_CONDITION_RULE_OPERATOR_INT_GT; }

extern "C" {
PB_TYPE(CsConditionRule, csConditionRule, cs, CS_CONDITION_RULE);

// A new rule has the operator BOOL_NEQ and no operands, so it is false. Restore keeps these defaults for members that
// are missing or invalid.
New<CsConditionRule> csConditionRuleCreate();
New<CsConditionRule> csConditionRuleCreateFrom(CsConditionRule* source);
New<PbStore> csConditionRuleStore(CsConditionRule* rule);
New<CsConditionRule> csConditionRuleRestore(PbStore* store);

// One of CS_CONDITION_RULE_OPERATOR_*; setting another number ends the process.
int64_t csConditionRuleOperator(CsConditionRule* rule);
void csConditionRuleSetOperator(Ref<CsConditionRule>* rule, int64_t op);

// A missing operand is null.
New<CsConditionRuleOperand> csConditionRuleOperandA(CsConditionRule* rule);
int csConditionRuleHasOperandA(CsConditionRule* rule);
void csConditionRuleSetOperandA(Ref<CsConditionRule>* rule, CsConditionRuleOperand* operand);
void csConditionRuleDelOperandA(Ref<CsConditionRule>* rule);
New<CsConditionRuleOperand> csConditionRuleOperandB(CsConditionRule* rule);
int csConditionRuleHasOperandB(CsConditionRule* rule);
void csConditionRuleSetOperandB(Ref<CsConditionRule>* rule, CsConditionRuleOperand* operand);
void csConditionRuleDelOperandB(Ref<CsConditionRule>* rule);

// FromString returns -1 for an unknown name. ToString ends the process for an unknown number.
int64_t csConditionRuleOperatorFromString(PbString* pbs);
New<PbString> csConditionRuleOperatorToString(int64_t op);
void cs___ConditionRuleOperatorStartup();
void cs___ConditionRuleOperatorShutdown();
}
