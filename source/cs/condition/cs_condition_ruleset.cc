#include "cs/condition/cs_condition_ruleset.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_enum.h"
#include "pb/base/value/pb_vector.h"

struct CsConditionRuleset : pb::Object<CsConditionRuleset, cs___sort_CS_CONDITION_RULESET> {
    int64_t op = CS_CONDITION_RULESET_OPERATOR_AND;
    Ref<PbVector> rules = pbVectorCreate();
};

PB_DEFINE_TYPE(CsConditionRuleset, csConditionRuleset, cs, CS_CONDITION_RULESET);

PB_DEFINE_ENUM(cs, ConditionRulesetOperator, op, CS_CONDITION_RULESET_OPERATOR_OK( op ),
               PB_NAME(CS_CONDITION_RULESET_OPERATOR_AND), PB_NAME(CS_CONDITION_RULESET_OPERATOR_OR),
               PB_NAME(CS_CONDITION_RULESET_OPERATOR_XOR), PB_NAME(CS_CONDITION_RULESET_OPERATOR_NAND),
               PB_NAME(CS_CONDITION_RULESET_OPERATOR_NOR));

New<CsConditionRuleset> csConditionRulesetCreate() { return pb::make<CsConditionRuleset>(); }

New<CsConditionRuleset> csConditionRulesetCreateFrom(CsConditionRuleset* source) {
    PB_CHECK( source );
    return pb::make<CsConditionRuleset>(*source);
}

New<PbStore> csConditionRulesetStore(CsConditionRuleset* rs) {
    PB_CHECK( rs );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "operator", rs->op, csConditionRulesetOperatorToString);
    pb::put(&store, "rules", Ref(pb::storeEach(rs->rules, csConditionRuleStore)));
    return store;
}

New<CsConditionRuleset> csConditionRulesetRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsConditionRuleset> rs = csConditionRulesetCreate();
    pb::restore(store, "operator", rs->op, csConditionRulesetOperatorFromString);
    rs->rules = pb::restoreEach(store, "rules", csConditionRuleRestore);
    return rs;
}

PB_FIELD(csConditionRuleset, rs, Operator, op, op, CS_CONDITION_RULESET_OPERATOR_OK( op ));
PB_GET(csConditionRuleset, rs, RulesVector, rules);

void csConditionRulesetSetRulesVector(Ref<CsConditionRuleset>* rs, PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, csConditionRuleSort() ) );
    PB_EDIT( rs ).rules = vec;
}

int64_t csConditionRulesetRulesLength(CsConditionRuleset* rs) {
    PB_CHECK( rs );
    return pbVectorLength(rs->rules);
}

New<CsConditionRule> csConditionRulesetRuleAt(CsConditionRuleset* rs, int64_t idx) {
    PB_CHECK( rs );
    return pb::from<CsConditionRule>(pbVectorObjAt(rs->rules, idx));
}

void csConditionRulesetSetRuleAt(Ref<CsConditionRuleset>* rs, int64_t idx, CsConditionRule* rule) {
    PB_CHECK( rule );
    pbVectorSetObjAt(&PB_EDIT( rs ).rules, idx, csConditionRuleObj(rule));
}

void csConditionRulesetPrependRule(Ref<CsConditionRuleset>* rs, CsConditionRule* rule) {
    csConditionRulesetInsertRule(rs, 0, rule);
}

void csConditionRulesetAppendRule(Ref<CsConditionRuleset>* rs, CsConditionRule* rule) {
    PB_CHECK( rule );
    pbVectorAppendObj(&PB_EDIT( rs ).rules, csConditionRuleObj(rule));
}

void csConditionRulesetInsertRule(Ref<CsConditionRuleset>* rs, int64_t idx, CsConditionRule* rule) {
    PB_CHECK( rule );
    pbVectorInsertObj(&PB_EDIT( rs ).rules, idx, csConditionRuleObj(rule));
}

void csConditionRulesetClearRules(Ref<CsConditionRuleset>* rs) { pbVectorClear(&PB_EDIT( rs ).rules); }
