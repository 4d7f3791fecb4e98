// The least and the greatest figures that a rate may have for a second, a minute and an hour. Each limit may be absent,
// and then reads as 0 and allows everything. Setting a negative limit ends the process; Restore ignores one.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "cs/rate/cs_rate_token.h"

struct PbStore;

extern "C" {
PB_TYPE(CsRateLimits, csRateLimits, cs, CS_RATE_LIMITS);
New<CsRateLimits> csRateLimitsCreate();
New<CsRateLimits> csRateLimitsCreateFrom(CsRateLimits* source);
New<PbStore> csRateLimitsStore(CsRateLimits* lim);
New<CsRateLimits> csRateLimitsRestore(PbStore* store);

int64_t csRateLimitsMinSecond(CsRateLimits* lim);
int csRateLimitsHasMinSecond(CsRateLimits* lim);
void csRateLimitsSetMinSecond(Ref<CsRateLimits>* lim, int64_t value);
void csRateLimitsDelMinSecond(Ref<CsRateLimits>* lim);
int64_t csRateLimitsMaxSecond(CsRateLimits* lim);
int csRateLimitsHasMaxSecond(CsRateLimits* lim);
void csRateLimitsSetMaxSecond(Ref<CsRateLimits>* lim, int64_t value);
void csRateLimitsDelMaxSecond(Ref<CsRateLimits>* lim);
int64_t csRateLimitsMinMinute(CsRateLimits* lim);
int csRateLimitsHasMinMinute(CsRateLimits* lim);
void csRateLimitsSetMinMinute(Ref<CsRateLimits>* lim, int64_t value);
void csRateLimitsDelMinMinute(Ref<CsRateLimits>* lim);
int64_t csRateLimitsMaxMinute(CsRateLimits* lim);
int csRateLimitsHasMaxMinute(CsRateLimits* lim);
void csRateLimitsSetMaxMinute(Ref<CsRateLimits>* lim, int64_t value);
void csRateLimitsDelMaxMinute(Ref<CsRateLimits>* lim);
int64_t csRateLimitsMinHour(CsRateLimits* lim);
int csRateLimitsHasMinHour(CsRateLimits* lim);
void csRateLimitsSetMinHour(Ref<CsRateLimits>* lim, int64_t value);
void csRateLimitsDelMinHour(Ref<CsRateLimits>* lim);
int64_t csRateLimitsMaxHour(CsRateLimits* lim);
int csRateLimitsHasMaxHour(CsRateLimits* lim);
void csRateLimitsSetMaxHour(Ref<CsRateLimits>* lim, int64_t value);
void csRateLimitsDelMaxHour(Ref<CsRateLimits>* lim);

// Whether the rate is within all limits, which are inclusive. A minimum is compared with the figure that was shown
// last. A maximum is compared with that, and also with the figure that includes the running second. A token stands for
// its rate.
int csRateLimitsCheck(CsRateLimits* lim, CsRate* rate);
int csRateLimitsCheckWithToken(CsRateLimits* lim, CsRateToken* tok);
}
