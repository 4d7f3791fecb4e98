#include "cs/condition/cs_condition_rule.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_enum.h"

struct CsConditionRule : pb::Object<CsConditionRule, cs___sort_CS_CONDITION_RULE> {
    int64_t op = CS_CONDITION_RULE_OPERATOR_BOOL_NEQ;
    Ref<CsConditionRuleOperand> operandA;
    Ref<CsConditionRuleOperand> operandB;
};

PB_DEFINE_TYPE(CsConditionRule, csConditionRule, cs, CS_CONDITION_RULE);

PB_DEFINE_ENUM(cs, ConditionRuleOperator, op, CS_CONDITION_RULE_OPERATOR_OK( op ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_BOOL_EQ), PB_NAME(CS_CONDITION_RULE_OPERATOR_BOOL_NEQ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_LT), PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_LTEQ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_EQ), PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_NEQ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_GTEQ), PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_GT));

New<CsConditionRule> csConditionRuleCreate() { return pb::make<CsConditionRule>(); }

New<CsConditionRule> csConditionRuleCreateFrom(CsConditionRule* source) {
    PB_CHECK( source );
    return pb::make<CsConditionRule>(*source);
}

New<PbStore> csConditionRuleStore(CsConditionRule* rule) {
    PB_CHECK( rule );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "operator", rule->op, csConditionRuleOperatorToString);
    pb::put(&store, "operandA", rule->operandA, csConditionRuleOperandStore);
    pb::put(&store, "operandB", rule->operandB, csConditionRuleOperandStore);
    return store;
}

New<CsConditionRule> csConditionRuleRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsConditionRule> rule = csConditionRuleCreate();
    pb::restore(store, "operator", rule->op, csConditionRuleOperatorFromString);
    pb::restore(store, "operandA", rule->operandA, csConditionRuleOperandRestore);
    pb::restore(store, "operandB", rule->operandB, csConditionRuleOperandRestore);
    return rule;
}

PB_FIELD(csConditionRule, rule, Operator, op, op, CS_CONDITION_RULE_OPERATOR_OK( op ));
PB_OPTIONAL(csConditionRule, rule, OperandA, operandA, operand, operand);
PB_OPTIONAL(csConditionRule, rule, OperandB, operandB, operand, operand);
