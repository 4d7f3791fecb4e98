// How much of something happens in a second, a minute and an hour. A rate named "calls" shows its figures anew each
// second, as the status items "callsSecond", "callsMinute" and "callsHour". Many threads contribute.
#pragma once
#include "pb/object/pb_object.h"

struct CsRateLimits;
struct CsStatusReporter;

extern "C" {
PB_TYPE(CsRate, csRate, cs, CS_RATE);
New<CsRate> csRateCreate(CsStatusReporter* rep, PbString* baseName);
New<CsRate> csRateCreateCstr(CsStatusReporter* rep, const char* baseName, int64_t length);
New<CsRate> csRateCreateWcstr(CsStatusReporter* rep, const wchar_t* baseName, int64_t length);
New<PbString> csRateBaseName(CsRate* rate);
int64_t csRateSecond(CsRate* rate);  // these change once a second
int64_t csRateMinute(CsRate* rate);
int64_t csRateHour(CsRate* rate);
void csRateContribute(CsRate* rate, int64_t deltaPerSecond);
int csRateTryContributeWithLimits(CsRate* rate, CsRateLimits* lim,
                                  int64_t deltaPerSecond);  // false: they don't allow it

void cs___RateModifyBaseValue(CsRate* rate, int64_t deltaPerSecond);  // what is added every second
// Figures as they were shown last, and as they are now. Each pointer may be null.
void cs___RateValues(CsRate* rate, int64_t* secondDelayed, int64_t* secondCurrent, int64_t* minuteDelayed,
                     int64_t* minuteCurrent, int64_t* hourDelayed, int64_t* hourCurrent);

PB_TYPE(CsRateImp, cs___RateImp, cs, CS___RATE_IMP);
}
