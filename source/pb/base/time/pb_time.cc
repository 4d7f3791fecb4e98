/*
 * Keeps a UTC date and time of day as six separate fields, and turns the date into a day number
 * where arithmetic needs one. Weekdays, differences and longer day shifts use that number, with
 * 128-bit steps in between so that extreme years don't overflow. Shifts of small units pass their
 * carry upward, from seconds to minutes, hours and days. The fields may together name a missing
 * day such as 30 February, so the code either tests for it or gives it a meaning. The time when
 * the runtime started is kept from start-up to shutdown.
 */
#include "pb/base/time/pb_time.h"
#include <iterator>
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_month.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

constexpr int64_t secondsPerDay = 24 * 60 * 60;
constexpr int64_t tmBaseYear = 1900;  // struct tm counts its years from here

// The calendar repeats itself after an era.
constexpr int64_t yearsPerEra = 400;
// 400 * 365 days and 97 leap days: 100 years divisible by 4, less 4 centuries, plus the one
// divisible by 400.
constexpr int64_t daysPerEra = 146097;

static constexpr bool PB_DAY_OK(int64_t day) { return day >= 1 && day <= 31; }

static constexpr bool PB_HOUR_OK(int64_t hour) { return hour >= 0 && hour <= 23; }

static constexpr bool PB_MINUTE_OK(int64_t minute) { return minute >= 0 && minute <= 59; }

static constexpr bool PB_SECOND_OK(int64_t second) { return second >= 0 && second <= 61; }  // with leap seconds

static constexpr bool PB_WEEKDAY_OK(int64_t wd) { return wd >= 0 && wd <= 6; }

static bool isLeapYear(int64_t year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

static int64_t daysInMonth(int64_t year, int64_t month) {
    if (month == 2) return isLeapYear(year) ? 29 : 28;
    // Any other number gets 31 too, so the month must have been checked before.
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

struct PbTime : pb::Object<PbTime, pb___sort_PB_TIME> {
    int64_t year = 0;
    int64_t month = 1;
    int64_t day = 1;
    int64_t hour = 0;
    int64_t minute = 0;
    int64_t second = 0;

    // Compares the fields in the order of their declaration, which must therefore run from the
    // largest unit to the smallest.
    auto operator<=>(const PbTime&) const = default;

    New<PbString> toString() const {
        Ref<PbString> pbs =
            pbStringCreateFromFormatCstr("UTC %i-%02i-%02i %02i:%02i:%02i", -1, year, month, day, hour, minute, second);
        // A missing day has no weekday, so the text then ends after the time.
        if (isValid()) pbStringAppendFormatCstr(&pbs, " (%~s)", -1, pbWeekdayToString(weekday()));
        return pbs;
    }

    bool isValid() const { return day <= daysInMonth(year, month); }

    // Days since the first of March of the year 0. Here years begin in March, so that the leap day is the last of its
    // year and the lengths of the months follow a pattern: every five of them have 153 days.
    __int128 dayNumber() const {
        // January and February belong to the March year before: January 2024 lies in 2023.
        __int128 marchYear = __int128(year) - (month <= 2);
        // Division rounds toward zero, so a negative year is first lowered by 399. Year -1 then
        // falls in era -1, and yearOfEra stays within 0 to 399.
        __int128 era = (marchYear >= 0 ? marchYear : marchYear - (yearsPerEra - 1)) / yearsPerEra;
        __int128 yearOfEra = marchYear - era * yearsPerEra;
        int64_t fromMarch = month > 2 ? month - 3 : month + 9;
        // The days before the month, such as (153 * 1 + 2) / 5 = 31 for April, and then the day. A
        // missing day runs on into the next month: 30 February counts as 1 March in a leap year
        // and as 2 March in others.
        int64_t dayOfYear = (153 * fromMarch + 2) / 5 + day - 1;
        // For 2024-01-01: era 5, year 23 of it and day 306 give 730485 + 8395 + 5 - 0 + 306 =
        // 739191.
        return era * daysPerEra + yearOfEra * 365 + yearOfEra / 4 - yearOfEra / 100 + dayOfYear;
    }

    // The inverse of dayNumber.
    void setDayNumber(__int128 number) {
        __int128 era = (number >= 0 ? number : number - (daysPerEra - 1)) / daysPerEra;
        int64_t dayOfEra = int64_t(number - era * daysPerEra);
        // Leap days are taken out so that dividing by 365 finds the year. The last term matters on
        // the final day of an era: 146096 gives 100 - 4 + 1 = 97 and (146096 - 97) / 365 = 399,
        // where 96 would lead to year 400.
        int64_t leapDays = dayOfEra / (4 * 365) - dayOfEra / (daysPerEra / 4) + dayOfEra / (daysPerEra - 1);
        int64_t yearOfEra = (dayOfEra - leapDays) / 365;
        int64_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
        // Inverts the month formula: day 30 gives 152 / 153 = 0, still March, and day 306 gives
        // 1532 / 153 = 10, January.
        int64_t fromMarch = (5 * dayOfYear + 2) / 153;
        day = dayOfYear - (153 * fromMarch + 2) / 5 + 1;
        month = fromMarch < 10 ? fromMarch + 3 : fromMarch - 9;
        __int128 newYear = yearOfEra + era * yearsPerEra + (month <= 2);
        // Has to come before the cast, which would drop the high bits.
        PB_CHECK( newYear >= PB_INT_MIN && newYear <= PB_INT_MAX );
        year = int64_t(newYear);
    }

    int64_t weekday() const {  // the first of March of the year 0 was a Wednesday
        // For 2024-01-01, 739191 + 2 is a multiple of 7, which gives 0 for Monday. Before the year
        // 0 the remainder can be negative, and the next line corrects that.
        int64_t sinceMonday = int64_t((dayNumber() + 2) % 7);
        return sinceMonday < 0 ? sinceMonday + 7 : sinceMonday;
    }

    // A leap second runs past the day: 23:59:60 gives 86400, the same as the next midnight.
    int64_t secondOfDay() const { return hour * 3600 + minute * 60 + second; }

    bool setSystemTime(time_t t) {
        struct tm fields;
        if (!gmtime_r(&t, &fields)) return false;
        year = int64_t(fields.tm_year) + tmBaseYear;
        month = fields.tm_mon + 1;
        day = fields.tm_mday;
        hour = fields.tm_hour;
        minute = fields.tm_min;
        second = fields.tm_sec;
        return true;
    }

    void skipMissingDay() {  // to the first of the next month
        if (isValid()) return;
        day = 1;
        if (++month <= 12) return;
        month = 1;
        shiftYear(1);
    }

    void shiftYear(int64_t years) {
        PB_CHECK( PB_INT_ADD_OK( year, years ) );
        year += years;
    }

    void shiftDays(int64_t days) {
        // From the 10th, -9 still reaches the 1st, but -10 leaves the month. A shift of 0 also
        // stays here and keeps even a missing day.
        bool staysInMonth = days <= 0 && days > -day;
        if (staysInMonth) {
            day += days;
            return;
        }
        // Going forward, a missing day counts as the last of its month, so 30 February 2023 plus 1
        // is 1 March and not 3 March.
        if (days > 0) day = std::min(day, daysInMonth(year, month));
        setDayNumber(dayNumber() + days);
    }
};

PB_DEFINE_TYPE(PbTime, pbTime, pb, PB_TIME);

New<PbTime> pbTimeCreate() { return pb::make<PbTime>(); }

New<PbTime> pbTimeCreateFrom(PbTime* from) {
    PB_CHECK( from );
    return pb::make<PbTime>(*from);
}

New<PbTime> pbTimeNow() {
    Ref<PbTime> tm = pbTimeCreate();
    pbTimeSetNow(&tm);
    return tm;
}

void pbTimeSetNow(Ref<PbTime>* tm) {
    time_t t = time(nullptr);
    // time returns -1 when it fails. A clock set before 1970 ends the process as well.
    PB_CHECK( t >= 0 );
    PB_CHECK( PB_EDIT( tm ).setSystemTime( t ) );
}

New<PbTime> pbTimeTryCreateFromSystemTime(int64_t year, int64_t month, int64_t day, int64_t hour, int64_t minute,
                                          int64_t second) {
    if (!PB_MONTH_OK(month) || !PB_DAY_OK(day) || !PB_HOUR_OK(hour) || !PB_MINUTE_OK(minute)) return nullptr;
    if (second < 0 || second > 59) return nullptr;  // no leap seconds here
    Ref<PbTime> tm = pbTimeCreate();
    tm->year = year;
    tm->month = month;
    tm->day = day;
    tm->hour = hour;
    tm->minute = minute;
    tm->second = second;
    return tm;
}

New<PbTime> pbTimeTryCreateFromTimeT(time_t t) {
    Ref<PbTime> tm = pbTimeCreate();
    return tm->setSystemTime(t) ? tm : Ref<PbTime>();
}

int pbTimeTryConvertFromTimeT(Ref<PbTime>* tm, const time_t* t) {
    PB_CHECK( tm );
    PB_CHECK( t );
    // The new object is complete before *tm is touched, so a failure changes nothing. After the
    // swap, converted holds the old value and releases it.
    Ref<PbTime> converted = pbTimeTryCreateFromTimeT(*t);
    if (!converted) return false;
    std::swap(*tm, converted);
    return true;
}

int pbTimeTryConvertToTimeT(PbTime* tm, time_t* out) {
    PB_CHECK( tm );
    time_t t = -1;
    // Exactly the years that fit tm_year, an int counted from 1900.
    if (tm->year >= INT32_MIN + tmBaseYear && tm->year <= INT32_MAX + tmBaseYear) {
        struct tm fields = {};
        fields.tm_year = int(tm->year - tmBaseYear);
        fields.tm_mon = int(tm->month - 1);
        fields.tm_mday = int(tm->day);
        fields.tm_hour = int(tm->hour);
        fields.tm_min = int(tm->minute);
        fields.tm_sec = int(tm->second);
        fields.tm_isdst = -1;
        // timegm reads the fields as UTC and carries any excess over, so 30 February 2023 becomes
        // 2 March.
        t = timegm(&fields);
    }
    if (out) *out = t == -1 ? 0 : t;
    return t != -1;
}

static bool parseDate(PbTime* tm, PbString* text) {
    Ref<PbVector> pieces = pbStringSplitChar(text, '-', 3);
    int64_t length = pbVectorLength(pieces);
    if (!pb::isInt(Ref(pb::stringAt(pieces, 0)), 10, &tm->year) || tm->year < 0) return false;
    // An unknown month gives -1, which the range check below rejects. Pieces left out keep the 1
    // that a new time starts with.
    if (length > 1) tm->month = pbMonthFromString(Ref(pb::stringAt(pieces, 1)));
    if (length > 2 && !pb::isInt(Ref(pb::stringAt(pieces, 2)), 10, &tm->day)) return false;
    // isValid tests no lower bound and relies on a real month, so the range checks go first.
    return PB_MONTH_OK(tm->month) && PB_DAY_OK(tm->day) && tm->isValid();
}

static bool parseTimeOfDay(PbTime* tm, PbString* text) {
    Ref<PbVector> pieces = pbStringSplitChar(text, ':', 3);
    int64_t* fields[] = {&tm->hour, &tm->minute, &tm->second};
    for (int64_t i = 0; i < pbVectorLength(pieces); ++i)
        if (!pb::isInt(Ref(pb::stringAt(pieces, i)), 10, fields[i])) return false;
    return PB_HOUR_OK(tm->hour) && PB_MINUTE_OK(tm->minute) && PB_SECOND_OK(tm->second);
}

// Whether the text is the time's weekday in parentheses.
static bool isWeekday(PbTime* tm, PbString* text) {
    // The date must have been parsed by now. An unknown name gives -1, which weekday never
    // returns, so it can't match.
    std::string name = pb::text(text);
    return name.size() > 2 && name.front() == '(' && name.back() == ')' &&
           pbWeekdayFromString(Ref(pb::string(name.substr(1, name.size() - 2)))) == tm->weekday();
}

New<PbTime> pbTimeTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    Ref<PbTime> tm = pbTimeCreate();
    Ref<PbVector> parts = pbStringSplitWhitespace(pbs, 4);
    int64_t length = pbVectorLength(parts);
    int64_t next = 0;
    // Captures next by reference, so each call reads the part that the parser has reached.
    auto part = [&] { return Ref(pb::stringAt(parts, next)); };

    if (pbStringEqualsCaseFoldCstr(part(), "UTC", -1)) ++next;
    if (next == length || !parseDate(tm, part())) return nullptr;
    ++next;
    // The time may be left out: in "2024-01-01 (Monday)" the parenthesis shows that the second
    // part is the weekday.
    if (next < length && !pbStringBeginsWithChar(part(), '(')) {
        if (!parseTimeOfDay(tm, part())) return nullptr;
        ++next;
    }
    if (next < length) {
        if (!isWeekday(tm, part())) return nullptr;
        ++next;
    }
    if (next < length) return nullptr;
    return tm;
}

PB_FIELD(pbTime, tm, Year, year, year);
PB_FIELD(pbTime, tm, Month, month, month, PB_MONTH_OK( month ));
PB_FIELD(pbTime, tm, Day, day, day, PB_DAY_OK( day ));
PB_FIELD(pbTime, tm, Hour, hour, hour, PB_HOUR_OK( hour ));
PB_FIELD(pbTime, tm, Minute, minute, minute, PB_MINUTE_OK( minute ));
PB_FIELD(pbTime, tm, Second, second, second, PB_SECOND_OK( second ));

int pbTimeLeapYear(PbTime* tm) {
    PB_CHECK( tm );
    return isLeapYear(tm->year);
}

int64_t pbTimeDaysInYear(PbTime* tm) { return pbTimeLeapYear(tm) ? 366 : 365; }

int64_t pbTimeDaysInMonth(PbTime* tm) {
    PB_CHECK( tm );
    return daysInMonth(tm->year, tm->month);
}

int pbTimeValid(PbTime* tm) {
    PB_CHECK( tm );
    return tm->isValid();
}

int64_t pbTimeDayOfYear(PbTime* tm) {
    PB_CHECK( tm );
    // For 1 March 2024 the sum is 1 + 31 + 29 = 61.
    int64_t days = tm->day;
    for (int64_t month = 1; month < tm->month; ++month) days += daysInMonth(tm->year, month);
    return days;
}

int64_t pbTimeWeekday(PbTime* tm) {
    PB_CHECK( tm );
    return tm->weekday();
}

// Adds the count to a value that runs from 0 to base - 1, and returns the carry into the next larger unit.
static int64_t shift(int64_t& value, int64_t count, int64_t base) {
    // The remainder is smaller than the base and has the sign of the count, so a single carry is
    // enough. Hour 22 plus 27: 22 + 3 = 25 becomes 1, and 27 / 24 + 1 = 2 days are returned. Hour
    // 0 minus 1 becomes 23 and returns -1.
    value += count % base;
    int64_t carry = 0;
    if (value >= base) carry = 1;
    if (value < 0) carry = -1;
    value -= base * carry;
    return count / base + carry;
}

void pbTimeShiftYears(Ref<PbTime>* tm, int64_t years) {
    PbTime& edited = PB_EDIT( tm );
    edited.shiftYear(years);
    edited.skipMissingDay();
}

void pbTimeShiftMonths(Ref<PbTime>* tm, int64_t months) {
    PbTime& edited = PB_EDIT( tm );
    int64_t fromJanuary = edited.month - 1;
    int64_t years = shift(fromJanuary, months, 12);
    edited.month = fromJanuary + 1;
    edited.shiftYear(years);
    // Needs the final month and year, as the year decides about 29 February. 31 January plus one
    // month becomes 1 March.
    edited.skipMissingDay();
}

void pbTimeShiftDays(Ref<PbTime>* tm, int64_t days) { PB_EDIT( tm ).shiftDays(days); }

void pbTimeShiftHours(Ref<PbTime>* tm, int64_t hours) {
    PbTime& edited = PB_EDIT( tm );
    edited.shiftDays(shift(edited.hour, hours, 24));
}

void pbTimeShiftMinutes(Ref<PbTime>* tm, int64_t minutes) {
    PbTime& edited = PB_EDIT( tm );
    // The minute is already changed when the hours are shifted. By then the object is no longer
    // shared, so the second edit reaches the same one.
    pbTimeShiftHours(tm, shift(edited.minute, minutes, 60));
}

void pbTimeShiftSeconds(Ref<PbTime>* tm, int64_t seconds) {
    PbTime& edited = PB_EDIT( tm );
    pbTimeShiftMinutes(tm, shift(edited.second, seconds, 60));
}

int pbTimeDeltaSeconds(PbTime* tmA, PbTime* tmB, int64_t* out) {
    PB_CHECK( tmA );
    PB_CHECK( tmB );
    // The difference between two distant years exceeds 64 bits, so it is tested before it is
    // narrowed.
    __int128 delta = (tmB->dayNumber() - tmA->dayNumber()) * secondsPerDay + tmB->secondOfDay() - tmA->secondOfDay();
    bool fits = delta >= PB_INT_MIN && delta <= PB_INT_MAX;
    if (out) *out = fits ? int64_t(delta) : 0;
    return fits;
}

static constexpr const char* weekdays[] = {"Monday", "Tuesday",  "Wednesday", "Thursday",
                                           "Friday", "Saturday", "Sunday"};

int64_t pbWeekdayFromString(PbString* pbs) {
    PB_CHECK( pbs );
    Ref<PbString> name = pbs;
    pbStringTrim(&name);
    for (size_t wd = 0; wd < std::size(weekdays); ++wd)
        if (pbStringEqualsCaseFoldCstr(name, weekdays[wd], -1)) return int64_t(wd);
    return -1;
}

New<PbString> pbWeekdayToString(int64_t wd) {
    PB_CHECK( PB_WEEKDAY_OK( wd ) );
    return pbStringCreateFromCstr(weekdays[wd], -1);
}

static PbTime* started;

// Takes over the reference from pbTimeNow, which pb___TimeShutdown releases.
void pb___TimeStartup() { started = pbTimeNow().obj; }

void pb___TimeShutdown() { pb::release(std::exchange(started, nullptr)); }

// The caller gets a reference of its own, so its time outlives the shutdown.
New<PbTime> pb___TimeStarted() { return New(pb::retain(started)); }
