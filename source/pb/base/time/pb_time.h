// Calendar time in UTC, to the second: a date of the Gregorian calendar and a time of day. Its text looks like "UTC
// 2024-01-01 10:20:30 (Monday)", and earlier times compare as less. To measure durations, use pbTimestamp().
//
// The fields are set one by one, so a time may hold a day that its month lacks; pbTimeValid tells.
//
// A value: any thread may read it, and a function that takes Ref<PbTime>* first copies one that is shared. A null
// argument ends the process, except for out.
#pragma once
#include <ctime>
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbTime, pbTime, pb, PB_TIME);
New<PbTime> pbTimeCreate();  // the first moment of the year 0
New<PbTime> pbTimeCreateFrom(PbTime* from);
New<PbTime> pbTimeNow();
void pbTimeSetNow(Ref<PbTime>* tm);

// Returns null when a field is outside its range (see the setters), and for a second above 59. The day is not compared
// with the month.
New<PbTime> pbTimeTryCreateFromSystemTime(int64_t year, int64_t month, int64_t day, int64_t hour, int64_t minute,
                                          int64_t second);

// From seconds since 1970. They fail, with null or false, when the C library can't express the year; *tm is unchanged
// then. Otherwise Convert releases what *tm held, which may be null.
New<PbTime> pbTimeTryCreateFromTimeT(time_t t);
int pbTimeTryConvertFromTimeT(Ref<PbTime>* tm, const time_t* t);

// Returns false and stores 0 when the time does not fit, and for the last second of 1969, which time_t can't tell from
// an error.
int pbTimeTryConvertToTimeT(PbTime* tm, time_t* out);

// Reads "[UTC] year[-month[-day]] [hour[:minute[:second]]] [(weekday)]". The month may be a name. Returns null for any
// other text, a negative year, a day that the month lacks, and a weekday that is wrong.
New<PbTime> pbTimeTryCreateFromString(PbString* pbs);

int64_t pbTimeYear(PbTime* tm);
int64_t pbTimeMonth(PbTime* tm);
int64_t pbTimeDay(PbTime* tm);
int64_t pbTimeHour(PbTime* tm);
int64_t pbTimeMinute(PbTime* tm);
int64_t pbTimeSecond(PbTime* tm);

// Any year is allowed. The process ends unless the month is 1 to 12, the day 1 to 31, the hour 0 to 23, the minute 0 to
// 59 and the second 0 to 61 (for leap seconds).
void pbTimeSetYear(Ref<PbTime>* tm, int64_t year);
void pbTimeSetMonth(Ref<PbTime>* tm, int64_t month);
void pbTimeSetDay(Ref<PbTime>* tm, int64_t day);
void pbTimeSetHour(Ref<PbTime>* tm, int64_t hour);
void pbTimeSetMinute(Ref<PbTime>* tm, int64_t minute);
void pbTimeSetSecond(Ref<PbTime>* tm, int64_t second);

int pbTimeLeapYear(PbTime* tm);
int64_t pbTimeDaysInYear(PbTime* tm);
int64_t pbTimeDaysInMonth(PbTime* tm);
int pbTimeValid(PbTime* tm);          // whether the month has the day
int64_t pbTimeDayOfYear(PbTime* tm);  // 1 for the first of January
int64_t pbTimeWeekday(PbTime* tm);    // 0 for Monday, 6 for Sunday

// Move the time forward, or back for a negative count. When shifting by years or months leads to a day that the month
// lacks, the result is the first of the next month. A year that overflows ends the process.
void pbTimeShiftYears(Ref<PbTime>* tm, int64_t years);
void pbTimeShiftMonths(Ref<PbTime>* tm, int64_t months);
void pbTimeShiftDays(Ref<PbTime>* tm, int64_t days);
void pbTimeShiftHours(Ref<PbTime>* tm, int64_t hours);
void pbTimeShiftMinutes(Ref<PbTime>* tm, int64_t minutes);
void pbTimeShiftSeconds(Ref<PbTime>* tm, int64_t seconds);

// Stores tmB - tmA. Returns false and stores 0 when that does not fit.
int pbTimeDeltaSeconds(PbTime* tmA, PbTime* tmB, int64_t* out);

int64_t pbWeekdayFromString(PbString* pbs);   // the whole English name in any case; otherwise -1
New<PbString> pbWeekdayToString(int64_t wd);  // anything but 0 to 6 ends the process

void pb___TimeStartup();
void pb___TimeShutdown();
New<PbTime> pb___TimeStarted();  // when the runtime was started
}
