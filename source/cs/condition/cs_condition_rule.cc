/*
 * Holds one comparison, an operator with two operands, as a value that can be stored and restored.
 * The comparison itself is not made here. eachField ties the store keys to the members, with the
 * operator written as a name and the operands as stores of their own. The generated accessors
 * check what callers set.
 */
#include "cs/condition/cs_condition_rule.h"
#include "pb/base/store/pb_store_fields.h"
#include "pb/base/value/pb_enum.h"

struct CsConditionRule : pb::Object<CsConditionRule, cs___sort_CS_CONDITION_RULE> {
    int64_t op = CS_CONDITION_RULE_OPERATOR_BOOL_NEQ;
    // Both operands are null until they are set, so whoever reads a rule must expect one or both
    // to be absent.
    Ref<CsConditionRuleOperand> operandA;
    Ref<CsConditionRuleOperand> operandB;

    void eachField(auto with) {
        with("operator", op, csConditionRuleOperatorToString, csConditionRuleOperatorFromString);
        with("operandA", operandA, csConditionRuleOperandStore, csConditionRuleOperandRestore);
        with("operandB", operandB, csConditionRuleOperandStore, csConditionRuleOperandRestore);
    }
};

PB_DEFINE_TYPE(CsConditionRule, csConditionRule, cs, CS_CONDITION_RULE);

// Storing and restoring a rule go through these names, so a new operator needs an entry here as
// well as a place in the range that CS_CONDITION_RULE_OPERATOR_OK accepts.
PB_DEFINE_ENUM(cs, ConditionRuleOperator, op, CS_CONDITION_RULE_OPERATOR_OK( op ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_BOOL_EQ), PB_NAME(CS_CONDITION_RULE_OPERATOR_BOOL_NEQ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_LT), PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_LTEQ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_EQ), PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_NEQ),
               PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_GTEQ), PB_NAME(CS_CONDITION_RULE_OPERATOR_INT_GT));

New<CsConditionRule> csConditionRuleCreate() { return pb::make<CsConditionRule>(); }

New<CsConditionRule> csConditionRuleCreateFrom(CsConditionRule* source) {
    PB_CHECK( source );
    // The copy refers to the same operands as the source until a setter replaces them.
    return pb::make<CsConditionRule>(*source);
}

New<PbStore> csConditionRuleStore(CsConditionRule* rule) {
    PB_CHECK( rule );
    return pb::storeFields(rule);
}

New<CsConditionRule> csConditionRuleRestore(PbStore* store) { return pb::restoreFields<CsConditionRule>(store); }

PB_FIELD(csConditionRule, rule, Operator, op, op, CS_CONDITION_RULE_OPERATOR_OK( op ));
PB_OPTIONAL(csConditionRule, rule, OperandA, operandA, operand, operand);
PB_OPTIONAL(csConditionRule, rule, OperandB, operandB, operand, operand);
