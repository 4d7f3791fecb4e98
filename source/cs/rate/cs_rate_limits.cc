/*
 * Holds six optional bounds and judges the figures of a rate by them. The figures arrive in two
 * ways: csRateLimitsCheck fetches them from a rate, while a rate that is about to take a
 * contribution passes its own, with the new amount included. Both ways end in the same comparison,
 * and the first bound that is broken settles the answer.
 */
#include "cs/rate/cs_rate_limits.h"
#include <algorithm>
#include "cs/counter/cs_limit.h"
#include "cs/rate/cs_rate_figures.h"
#include "pb/base/store/pb_store_fields.h"

struct CsRateLimits : pb::Object<CsRateLimits, cs___sort_CS_RATE_LIMITS> {
    cs::Limit minSecond, maxSecond, minMinute, maxMinute, minHour, maxHour;

    // Gives each limit its stored name and the test for its value. The accessors below repeat that
    // test, so a new rule has to go into both places.
    void eachField(auto with) {
        auto isValid = [](int64_t value) { return value >= 0; };
        with("minSecond", minSecond, isValid);
        with("maxSecond", maxSecond, isValid);
        with("minMinute", minMinute, isValid);
        with("maxMinute", maxMinute, isValid);
        with("minHour", minHour, isValid);
        with("maxHour", maxHour, isValid);
    }
};

PB_DEFINE_TYPE(CsRateLimits, csRateLimits, cs, CS_RATE_LIMITS);

New<CsRateLimits> csRateLimitsCreate() { return pb::make<CsRateLimits>(); }

New<CsRateLimits> csRateLimitsCreateFrom(CsRateLimits* source) {
    PB_CHECK( source );
    return pb::make<CsRateLimits>(*source);
}

New<PbStore> csRateLimitsStore(CsRateLimits* lim) {
    PB_CHECK( lim );
    return pb::storeFields(lim);
}

New<CsRateLimits> csRateLimitsRestore(PbStore* store) { return pb::restoreFields<CsRateLimits>(store); }

PB_OPTIONAL(csRateLimits, lim, MinSecond, minSecond, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MaxSecond, maxSecond, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MinMinute, minMinute, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MaxMinute, maxMinute, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MinHour, minHour, value, value >= 0);
PB_OPTIONAL(csRateLimits, lim, MaxHour, maxHour, value, value >= 0);

// With a maximum of 10, a shown figure of 12 refuses even if the running one is 3, until a lower
// figure is shown. A running figure of 11 refuses at once.
static bool allows(const cs::Limit& minimum, const cs::Limit& maximum, const cs::RateFigure& figure) {
    return minimum.allowsAsMinimum(figure.delayed) && maximum.allowsAsMaximum(std::max(figure.delayed, figure.current));
}

bool cs::allows(CsRateLimits* lim, const RateFigures& figures) {
    // Without the leading colons the name would be looked up in cs first, which hides the function
    // above.
    return ::allows(lim->minSecond, lim->maxSecond, figures.second) &&
           ::allows(lim->minMinute, lim->maxMinute, figures.minute) &&
           ::allows(lim->minHour, lim->maxHour, figures.hour);
}

int csRateLimitsCheck(CsRateLimits* lim, CsRate* rate) {
    PB_CHECK( lim );
    // Starts without values; the call fills in all six, as no pointer is null.
    cs::RateFigures figures;
    cs___RateValues(rate, &figures.second.delayed, &figures.second.current, &figures.minute.delayed,
                    &figures.minute.current, &figures.hour.delayed, &figures.hour.current);
    return cs::allows(lim, figures);
}

int csRateLimitsCheckWithToken(CsRateLimits* lim, CsRateToken* tok) {
    return csRateLimitsCheck(lim, Ref(csRateTokenRate(tok)));
}
