// Adds a delta to a counter when it is created, and takes it off again when it is freed. Whatever is counted keeps a
// token. Any thread may call.
#pragma once
#include "cs/counter/cs_counter.h"

extern "C" {
PB_TYPE(CsCounterToken, csCounterToken, cs, CS_COUNTER_TOKEN);

// The delta is 1 unless it is given. PB_INT_MIN ends the process.
New<CsCounterToken> csCounterTokenCreate(CsCounter* cnt);
New<CsCounterToken> csCounterTokenCreateWithDelta(CsCounter* cnt, int64_t delta);

New<CsCounter> csCounterTokenCounter(CsCounterToken* tok);
int64_t csCounterTokenDelta(CsCounterToken* tok);
}
