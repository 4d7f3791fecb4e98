#include "cs/rate/cs_rate_limits.h"
#include <algorithm>
#include "cs/counter/cs_limit.h"
#include "cs/rate/cs_rate_figures.h"

struct CsRateLimits : pb::Object<CsRateLimits, cs___sort_CS_RATE_LIMITS> {
    cs::Limit minSecond, maxSecond, minMinute, maxMinute, minHour, maxHour;
};

PB_DEFINE_TYPE(CsRateLimits, csRateLimits, cs, CS_RATE_LIMITS);

New<CsRateLimits> csRateLimitsCreate() { return pb::make<CsRateLimits>(); }

New<CsRateLimits> csRateLimitsCreateFrom(CsRateLimits* source) {
    PB_CHECK( source );
    return pb::make<CsRateLimits>(*source);
}

New<PbStore> csRateLimitsStore(CsRateLimits* lim) {
    PB_CHECK( lim );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "minSecond", lim->minSecond);
    pb::put(&store, "maxSecond", lim->maxSecond);
    pb::put(&store, "minMinute", lim->minMinute);
    pb::put(&store, "maxMinute", lim->maxMinute);
    pb::put(&store, "minHour", lim->minHour);
    pb::put(&store, "maxHour", lim->maxHour);
    return store;
}

New<CsRateLimits> csRateLimitsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsRateLimits> lim = csRateLimitsCreate();
    auto isValid = [](int64_t value) { return value >= 0; };
    pb::take(store, "minSecond", lim->minSecond, isValid);
    pb::take(store, "maxSecond", lim->maxSecond, isValid);
    pb::take(store, "minMinute", lim->minMinute, isValid);
    pb::take(store, "maxMinute", lim->maxMinute, isValid);
    pb::take(store, "minHour", lim->minHour, isValid);
    pb::take(store, "maxHour", lim->maxHour, isValid);
    return lim;
}

PB_OPTIONAL(csRateLimits, lim, MinSecond, minSecond, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MaxSecond, maxSecond, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MinMinute, minMinute, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MaxMinute, maxMinute, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MinHour, minHour, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MaxHour, maxHour, value, value >= 0);

static bool allows(const cs::Limit& minimum, const cs::Limit& maximum, const cs::RateFigure& figure) {
    return minimum.allowsAsMinimum(figure.delayed) && maximum.allowsAsMaximum(std::max(figure.delayed, figure.current));
}

bool cs::allows(CsRateLimits* lim, const RateFigures& figures) {
    return ::allows(lim->minSecond, lim->maxSecond, figures.second) &&
           ::allows(lim->minMinute, lim->maxMinute, figures.minute) &&
           ::allows(lim->minHour, lim->maxHour, figures.hour);
}

int csRateLimitsCheck(CsRateLimits* lim, CsRate* rate) {
    PB_CHECK( lim );
    cs::RateFigures figures;
    cs___RateValues(rate, &figures.second.delayed, &figures.second.current, &figures.minute.delayed,
                    &figures.minute.current, &figures.hour.delayed, &figures.hour.current);
    return cs::allows(lim, figures);
}

int csRateLimitsCheckWithToken(CsRateLimits* lim, CsRateToken* tok) {
    return csRateLimitsCheck(lim, Ref(csRateTokenRate(tok)));
}
