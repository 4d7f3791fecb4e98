// Adds to a rate every second as long as it lives: held by what goes on steadily.
#pragma once
#include "cs/rate/cs_rate.h"

extern "C" {
PB_TYPE(CsRateToken, csRateToken, cs, CS_RATE_TOKEN);
New<CsRateToken> csRateTokenCreate(CsRate* rate);  // of nothing yet
New<CsRate> csRateTokenRate(CsRateToken* tok);
int64_t csRateTokenDeltaPerSecond(CsRateToken* tok);
void csRateTokenSetDeltaPerSecond(CsRateToken* tok, int64_t deltaPerSecond);
}
