// Compares two values, as booleans or as integers. A missing operand is false or 0.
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
New<CsConditionRule> csConditionRuleCreate();
New<CsConditionRule> csConditionRuleCreateFrom(CsConditionRule* source);
New<PbStore> csConditionRuleStore(CsConditionRule* rule);
New<CsConditionRule> csConditionRuleRestore(PbStore* store);

int64_t csConditionRuleOperator(CsConditionRule* rule);
void csConditionRuleSetOperator(CsConditionRule** rule, int64_t op);
New<CsConditionRuleOperand> csConditionRuleOperandA(CsConditionRule* rule);
int csConditionRuleHasOperandA(CsConditionRule* rule);
void csConditionRuleSetOperandA(CsConditionRule** rule, CsConditionRuleOperand* operand);
void csConditionRuleDelOperandA(CsConditionRule** rule);
New<CsConditionRuleOperand> csConditionRuleOperandB(CsConditionRule* rule);
int csConditionRuleHasOperandB(CsConditionRule* rule);
void csConditionRuleSetOperandB(CsConditionRule** rule, CsConditionRuleOperand* operand);
void csConditionRuleDelOperandB(CsConditionRule** rule);

int64_t csConditionRuleOperatorFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> csConditionRuleOperatorToString(int64_t op);
void cs___ConditionRuleOperatorStartup();
void cs___ConditionRuleOperatorShutdown();
}
