// What a counter's value must lie between. A limit that is not set reads as 0.
#pragma once
#include "cs/counter/cs_counter_token.h"

struct PbStore;

extern "C" {
PB_TYPE(CsCounterLimits, csCounterLimits, cs, CS_COUNTER_LIMITS);
New<CsCounterLimits> csCounterLimitsCreate();
New<CsCounterLimits> csCounterLimitsCreateFrom(CsCounterLimits* source);
New<PbStore> csCounterLimitsStore(CsCounterLimits* lim);
New<CsCounterLimits> csCounterLimitsRestore(PbStore* store);

int64_t csCounterLimitsMinValue(CsCounterLimits* lim);
int csCounterLimitsHasMinValue(CsCounterLimits* lim);
void csCounterLimitsSetMinValue(CsCounterLimits** lim, int64_t value);
void csCounterLimitsDelMinValue(CsCounterLimits** lim);
int64_t csCounterLimitsMaxValue(CsCounterLimits* lim);
int csCounterLimitsHasMaxValue(CsCounterLimits* lim);
void csCounterLimitsSetMaxValue(CsCounterLimits** lim, int64_t value);
void csCounterLimitsDelMaxValue(CsCounterLimits** lim);

int csCounterLimitsCheck(CsCounterLimits* lim, CsCounter* cnt);
int csCounterLimitsCheckWithToken(CsCounterLimits* lim, CsCounterToken* tok);
}
