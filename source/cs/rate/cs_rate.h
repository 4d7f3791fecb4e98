// Measures how much of something happens in a second, a minute and an hour. A rate named "calls" shows its figures once
// a second, as the status items "callsSecond", "callsMinute" and "callsHour", and deletes them when it is freed.
//
// Any thread may call. A negative contribution and an overflow end the process.
#pragma once
#include "pb/object/pb_object.h"

struct CsRateLimits;
struct CsStatusReporter;

extern "C" {
PB_TYPE(CsRate, csRate, cs, CS_RATE);

// A base name that is not in camelCase ends the process.
New<CsRate> csRateCreate(CsStatusReporter* rep, PbString* baseName);
New<CsRate> csRateCreateCstr(CsStatusReporter* rep, const char* baseName, int64_t length);
New<CsRate> csRateCreateWcstr(CsStatusReporter* rep, const wchar_t* baseName, int64_t length);
New<PbString> csRateBaseName(CsRate* rate);

// The sums that were shown last: of the last complete second, of the last 60 seconds, and of the running minute with
// the 59 minutes before it.
int64_t csRateSecond(CsRate* rate);
int64_t csRateMinute(CsRate* rate);
int64_t csRateHour(CsRate* rate);

// Adds an amount to the running second, once.
void csRateContribute(CsRate* rate, int64_t deltaPerSecond);

// The same, if the figures with this amount would pass csRateLimitsCheck. Otherwise it adds nothing and returns false.
int csRateTryContributeWithLimits(CsRate* rate, CsRateLimits* lim, int64_t deltaPerSecond);

// For tokens: changes the amount that each second begins with, the running one too. A negative total ends the process.
void cs___RateModifyBaseValue(CsRate* rate, int64_t deltaPerSecond);

// The figures as they were shown last (delayed), and with the running second (current). Each pointer may be null.
void cs___RateValues(CsRate* rate, int64_t* secondDelayed, int64_t* secondCurrent, int64_t* minuteDelayed,
                     int64_t* minuteCurrent, int64_t* hourDelayed, int64_t* hourCurrent);

PB_TYPE(CsRateImp, cs___RateImp, cs, CS___RATE_IMP);
}
