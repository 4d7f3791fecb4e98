/*
 * Holds an optional least and greatest value, compares a counter with them, and converts them to a
 * store and back. Each limit has its own flag, so an absent one lets any value pass.
 */
#include "cs/counter/cs_counter_limits.h"
#include "cs/counter/cs_limit.h"
#include "pb/base/store/pb_store_fields.h"

struct CsCounterLimits : pb::Object<CsCounterLimits, cs___sort_CS_COUNTER_LIMITS> {
    cs::Limit minValue;
    cs::Limit maxValue;

    // Serves both storing and restoring, so the names here are the keys in stored data. An absent
    // limit writes no key.
    void eachField(auto with) {
        with("minValue", minValue);
        with("maxValue", maxValue);
    }
};

PB_DEFINE_TYPE(CsCounterLimits, csCounterLimits, cs, CS_COUNTER_LIMITS);

New<CsCounterLimits> csCounterLimitsCreate() { return pb::make<CsCounterLimits>(); }

New<CsCounterLimits> csCounterLimitsCreateFrom(CsCounterLimits* source) {
    PB_CHECK( source );
    return pb::make<CsCounterLimits>(*source);
}

New<PbStore> csCounterLimitsStore(CsCounterLimits* lim) {
    PB_CHECK( lim );
    return pb::storeFields(lim);
}

New<CsCounterLimits> csCounterLimitsRestore(PbStore* store) { return pb::restoreFields<CsCounterLimits>(store); }

PB_OPTIONAL(csCounterLimits, lim, MinValue, minValue, value);
PB_OPTIONAL(csCounterLimits, lim, MaxValue, maxValue, value);

int csCounterLimitsCheck(CsCounterLimits* lim, CsCounter* cnt) {
    PB_CHECK( lim );
    // Read once, so that both limits judge the same number while other threads change the counter.
    // With limits 2 and 5, 5 passes and 6 does not.
    int64_t value = csCounterValue(cnt);
    return lim->minValue.allowsAsMinimum(value) && lim->maxValue.allowsAsMaximum(value);
}

int csCounterLimitsCheckWithToken(CsCounterLimits* lim, CsCounterToken* tok) {
    return csCounterLimitsCheck(lim, Ref(csCounterTokenCounter(tok)));
}
