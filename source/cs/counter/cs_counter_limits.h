// The least and the greatest value that a counter may have. Either may be absent, and then reads as 0 and allows
// everything.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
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
void csCounterLimitsSetMinValue(Ref<CsCounterLimits>* lim, int64_t value);
void csCounterLimitsDelMinValue(Ref<CsCounterLimits>* lim);
int64_t csCounterLimitsMaxValue(CsCounterLimits* lim);
int csCounterLimitsHasMaxValue(CsCounterLimits* lim);
void csCounterLimitsSetMaxValue(Ref<CsCounterLimits>* lim, int64_t value);
void csCounterLimitsDelMaxValue(Ref<CsCounterLimits>* lim);

// Whether the counter's present value is within the limits, which are inclusive. A token stands for its counter.
int csCounterLimitsCheck(CsCounterLimits* lim, CsCounter* cnt);
int csCounterLimitsCheckWithToken(CsCounterLimits* lim, CsCounterToken* tok);
}
