#include "cs/counter/cs_counter_limits.h"
#include "cs/counter/cs_limit.h"

struct CsCounterLimits : pb::Object<CsCounterLimits, cs___sort_CS_COUNTER_LIMITS> {
    cs::Limit minValue;
    cs::Limit maxValue;
};

PB_DEFINE_TYPE(CsCounterLimits, csCounterLimits, cs, CS_COUNTER_LIMITS);

New<CsCounterLimits> csCounterLimitsCreate() { return pb::make<CsCounterLimits>(); }

New<CsCounterLimits> csCounterLimitsCreateFrom(CsCounterLimits* source) {
    PB_CHECK( source );
    return pb::make<CsCounterLimits>(*source);
}

New<PbStore> csCounterLimitsStore(CsCounterLimits* lim) {
    PB_CHECK( lim );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "minValue", lim->minValue);
    pb::put(&store, "maxValue", lim->maxValue);
    return store;
}

New<CsCounterLimits> csCounterLimitsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsCounterLimits> lim = csCounterLimitsCreate();
    pb::take(store, "minValue", lim->minValue);
    pb::take(store, "maxValue", lim->maxValue);
    return lim;
}

PB_OPTIONAL(csCounterLimits, lim, MinValue, minValue, value);
PB_OPTIONAL(csCounterLimits, lim, MaxValue, maxValue, value);

int csCounterLimitsCheck(CsCounterLimits* lim, CsCounter* cnt) {
    PB_CHECK( lim );
    int64_t value = csCounterValue(cnt);
    return lim->minValue.allowsAsMinimum(value) && lim->maxValue.allowsAsMaximum(value);
}

int csCounterLimitsCheckWithToken(CsCounterLimits* lim, CsCounterToken* tok) {
    return csCounterLimitsCheck(lim, Ref(csCounterTokenCounter(tok)));
}
