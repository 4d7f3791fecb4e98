// What the figures of a rate must lie between. A limit that is not set reads as 0. Minima look at the figures that are
// shown, maxima at what has come since, too.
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
void csRateLimitsSetMinSecond(CsRateLimits** lim, int64_t value);
void csRateLimitsDelMinSecond(CsRateLimits** lim);
int64_t csRateLimitsMaxSecond(CsRateLimits* lim);
int csRateLimitsHasMaxSecond(CsRateLimits* lim);
void csRateLimitsSetMaxSecond(CsRateLimits** lim, int64_t value);
void csRateLimitsDelMaxSecond(CsRateLimits** lim);
int64_t csRateLimitsMinMinute(CsRateLimits* lim);
int csRateLimitsHasMinMinute(CsRateLimits* lim);
void csRateLimitsSetMinMinute(CsRateLimits** lim, int64_t value);
void csRateLimitsDelMinMinute(CsRateLimits** lim);
int64_t csRateLimitsMaxMinute(CsRateLimits* lim);
int csRateLimitsHasMaxMinute(CsRateLimits* lim);
void csRateLimitsSetMaxMinute(CsRateLimits** lim, int64_t value);
void csRateLimitsDelMaxMinute(CsRateLimits** lim);
int64_t csRateLimitsMinHour(CsRateLimits* lim);
int csRateLimitsHasMinHour(CsRateLimits* lim);
void csRateLimitsSetMinHour(CsRateLimits** lim, int64_t value);
void csRateLimitsDelMinHour(CsRateLimits** lim);
int64_t csRateLimitsMaxHour(CsRateLimits* lim);
int csRateLimitsHasMaxHour(CsRateLimits* lim);
void csRateLimitsSetMaxHour(CsRateLimits** lim, int64_t value);
void csRateLimitsDelMaxHour(CsRateLimits** lim);

int csRateLimitsCheck(CsRateLimits* lim, CsRate* rate);
int csRateLimitsCheckWithToken(CsRateLimits* lim, CsRateToken* tok);
}
