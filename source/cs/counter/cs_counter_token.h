// Adds its delta to a counter as long as it lives: held by what is counted.
#pragma once
#include "cs/counter/cs_counter.h"

extern "C" {
PB_TYPE(CsCounterToken, csCounterToken, cs, CS_COUNTER_TOKEN);
New<CsCounterToken> csCounterTokenCreate(CsCounter* cnt);  // of one
New<CsCounterToken> csCounterTokenCreateWithDelta(CsCounter* cnt, int64_t delta);
New<CsCounter> csCounterTokenCounter(CsCounterToken* tok);
int64_t csCounterTokenDelta(CsCounterToken* tok);
}
