/*
 * Holds the rulesets and hold times of a condition as one value and moves them to and from a
 * store. eachField ties the store keys to the members and their checks, for storing and restoring
 * alike. The generated accessors apply the same limit to the times that callers set.
 */
#include "cs/condition/cs_condition_options.h"
#include "pb/base/store/pb_store_fields.h"

struct CsConditionOptions : pb::Object<CsConditionOptions, cs___sort_CS_CONDITION_OPTIONS> {
    Ref<CsConditionRuleset> ruleset = csConditionRulesetCreate();
    // While this is null, the ruleset decides for both values.
    Ref<CsConditionRuleset> hysteresisRuleset;
    // A setting also knows whether it still has its default, so that storing can leave it out.
    pb::Setting<int64_t> onHoldTime{100};
    pb::Setting<int64_t> offHoldTime{100};

    void eachField(auto with) {
        // Zero is allowed, and the condition turns it into its shortest hold time.
        auto isValid = [](int64_t msec) { return msec >= 0; };
        with("ruleset", ruleset, csConditionRulesetStore, csConditionRulesetRestore);
        with("hysteresisRuleset", hysteresisRuleset, csConditionRulesetStore, csConditionRulesetRestore);
        with("onHoldTime", onHoldTime, isValid);
        with("offHoldTime", offHoldTime, isValid);
    }
};

PB_DEFINE_TYPE(CsConditionOptions, csConditionOptions, cs, CS_CONDITION_OPTIONS);

New<CsConditionOptions> csConditionOptionsCreate() { return pb::make<CsConditionOptions>(); }

New<CsConditionOptions> csConditionOptionsCreateFrom(CsConditionOptions* source) {
    PB_CHECK( source );
    return pb::make<CsConditionOptions>(*source);
}

New<PbStore> csConditionOptionsStore(CsConditionOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    return pb::storeFields(opt, includeDefaults);
}

New<CsConditionOptions> csConditionOptionsRestore(PbStore* store) {
    return pb::restoreFields<CsConditionOptions>(store);
}

PB_FIELD(csConditionOptions, opt, Ruleset, ruleset, rs, rs);
PB_OPTIONAL(csConditionOptions, opt, HysteresisRuleset, hysteresisRuleset, rs, rs);
PB_SETTING(csConditionOptions, opt, OnHoldTime, onHoldTime, msec, msec >= 0);
PB_SETTING(csConditionOptions, opt, OffHoldTime, offHoldTime, msec, msec >= 0);
