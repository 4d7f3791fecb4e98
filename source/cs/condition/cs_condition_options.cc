#include "cs/condition/cs_condition_options.h"
#include "pb/base/store/pb_store.h"

struct CsConditionOptions : pb::Object<CsConditionOptions, cs___sort_CS_CONDITION_OPTIONS> {
    Ref<CsConditionRuleset> ruleset = csConditionRulesetCreate();
    Ref<CsConditionRuleset> hysteresisRuleset;
    pb::Setting<int64_t> onHoldTime{100};
    pb::Setting<int64_t> offHoldTime{100};
};

PB_DEFINE_TYPE(CsConditionOptions, csConditionOptions, cs, CS_CONDITION_OPTIONS);

New<CsConditionOptions> csConditionOptionsCreate() { return pb::make<CsConditionOptions>(); }

New<CsConditionOptions> csConditionOptionsCreateFrom(CsConditionOptions* source) {
    PB_CHECK( source );
    return pb::make<CsConditionOptions>(*source);
}

New<PbStore> csConditionOptionsStore(CsConditionOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "ruleset", opt->ruleset, csConditionRulesetStore);
    pb::put(&store, "hysteresisRuleset", opt->hysteresisRuleset, csConditionRulesetStore);
    pb::put(&store, "onHoldTime", opt->onHoldTime, includeDefaults);
    pb::put(&store, "offHoldTime", opt->offHoldTime, includeDefaults);
    return store;
}

New<CsConditionOptions> csConditionOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsConditionOptions> opt = csConditionOptionsCreate();
    auto isValid = [](int64_t msec) { return msec >= 0; };
    pb::restore(store, "ruleset", opt->ruleset, csConditionRulesetRestore);
    pb::restore(store, "hysteresisRuleset", opt->hysteresisRuleset, csConditionRulesetRestore);
    pb::take(store, "onHoldTime", opt->onHoldTime, isValid);
    pb::take(store, "offHoldTime", opt->offHoldTime, isValid);
    return opt;
}

PB_FIELD(csConditionOptions, opt, Ruleset, ruleset, rs, rs);
PB_OPTIONAL(csConditionOptions, opt, HysteresisRuleset, hysteresisRuleset, rs, rs);
PB_SETTING(csConditionOptions, opt, OnHoldTime, onHoldTime, msec, msec >= 0);
PB_SETTING(csConditionOptions, opt, OffHoldTime, offHoldTime, msec, msec >= 0);
