// Adds an amount to a rate every second until it is freed. Whatever goes on steadily keeps a token. Any thread may
// call.
#pragma once
#include "cs/rate/cs_rate.h"

extern "C" {
PB_TYPE(CsRateToken, csRateToken, cs, CS_RATE_TOKEN);
New<CsRateToken> csRateTokenCreate(CsRate* rate);
New<CsRate> csRateTokenRate(CsRateToken* tok);

// The amount is 0 at first. A change counts for the running second already. A negative amount ends the process.
int64_t csRateTokenDeltaPerSecond(CsRateToken* tok);
void csRateTokenSetDeltaPerSecond(CsRateToken* tok, int64_t deltaPerSecond);
}
