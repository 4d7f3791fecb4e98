// Calendar time in UTC: a date of the Gregorian calendar and a time of day. Its text reads back to the same time:
// "UTC 2024-01-01 10:20:30 (Monday)". A time may hold a day that its month lacks.
#pragma once
#include <ctime>
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbTime, pbTime, pb, PB_TIME);
New<PbTime> pbTimeCreate();  // the first moment of the year 0
New<PbTime> pbTimeCreateFrom(PbTime* from);
New<PbTime> pbTimeNow();
void pbTimeSetNow(PbTime** tm);
New<PbTime> pbTimeTryCreateFromSystemTime(int64_t year, int64_t month, int64_t day, int64_t hour, int64_t minute,
                                          int64_t second);
New<PbTime> pbTimeTryCreateFromTimeT(time_t t);
int pbTimeTryConvertFromTimeT(PbTime** tm, const time_t* t);
int pbTimeTryConvertToTimeT(PbTime* tm, time_t* out);
New<PbTime> pbTimeTryCreateFromString(PbString* pbs);

int64_t pbTimeYear(PbTime* tm);
int64_t pbTimeMonth(PbTime* tm);
int64_t pbTimeDay(PbTime* tm);
int64_t pbTimeHour(PbTime* tm);
int64_t pbTimeMinute(PbTime* tm);
int64_t pbTimeSecond(PbTime* tm);
void pbTimeSetYear(PbTime** tm, int64_t year);
void pbTimeSetMonth(PbTime** tm, int64_t month);
void pbTimeSetDay(PbTime** tm, int64_t day);
void pbTimeSetHour(PbTime** tm, int64_t hour);
void pbTimeSetMinute(PbTime** tm, int64_t minute);
void pbTimeSetSecond(PbTime** tm, int64_t second);

int pbTimeLeapYear(PbTime* tm);
int64_t pbTimeDaysInYear(PbTime* tm);
int64_t pbTimeDaysInMonth(PbTime* tm);
int pbTimeValid(PbTime* tm);  // whether the month has the day
int64_t pbTimeDayOfYear(PbTime* tm);
int64_t pbTimeWeekday(PbTime* tm);  // 0 for Monday

void pbTimeShiftYears(PbTime** tm, int64_t years);
void pbTimeShiftMonths(PbTime** tm, int64_t months);
void pbTimeShiftDays(PbTime** tm, int64_t days);
void pbTimeShiftHours(PbTime** tm, int64_t hours);
void pbTimeShiftMinutes(PbTime** tm, int64_t minutes);
void pbTimeShiftSeconds(PbTime** tm, int64_t seconds);
int pbTimeDeltaSeconds(PbTime* tmA, PbTime* tmB, int64_t* out);  // from tmA to tmB; false when it does not fit

int64_t pbWeekdayFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbWeekdayToString(int64_t wd);

void pb___TimeStartup();
void pb___TimeShutdown();
New<PbTime> pb___TimeStarted();  // when the runtime was
}
