/*
 * Checks calendar times as values: text is parsed to a PbTime, shifted or converted, then printed
 * again and compared with a table. Nearly every time used here comes from timeOf, where null means
 * that the text is no time. Functions that change a time take the address of a reference, so the
 * shift test also looks at the time it started from. The last test translates time zone names
 * between the Windows and the IANA sets.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

// The inner Ref owns the string just for this call; the result is null when the text doesn't
// parse.
static Ref<PbTime> timeOf(const char* text) { return pbTimeTryCreateFromString(Ref(pb::string(text))); }

TEST(Time, ReadsAndWritesText) {
    struct {
        const char *text, *expected;  // null: is no time
    } cases[] = {
        {"2024", "UTC 2024-01-01 00:00:00 (Monday)"},
        {"2024-03", "UTC 2024-03-01 00:00:00 (Friday)"},
        {"utc 2024-mar-05 7", "UTC 2024-03-05 07:00:00 (Tuesday)"},
        {" 2024-03-05 07:08 ", "UTC 2024-03-05 07:08:00 (Tuesday)"},
        {"2024-03-05 07:08:09 (tuesday)", "UTC 2024-03-05 07:08:09 (Tuesday)"},
        {"2024-03-05 (Tuesday)", "UTC 2024-03-05 00:00:00 (Tuesday)"},
        {"2016-12-31 23:59:60", "UTC 2016-12-31 23:59:60 (Saturday)"},
        {"5", "UTC 5-01-01 00:00:00 (Saturday)"},
        {"UTC", nullptr},
        {"", nullptr},
        {"-5-01-01", nullptr},
        {"2023-02-29", nullptr},
        {"2024-13-01", nullptr},
        {"2024-01-32", nullptr},
        {"2024-01-01 24", nullptr},
        {"2024-01-01 1:60", nullptr},
        {"2024-01-01 1:1:62", nullptr},
        {"2024-03-05 (Monday)", nullptr},
        {"2024-03-05 Tuesday", nullptr},
        {"2024-03-05 1:1 (Tuesday) x", nullptr},
        {"2024-01-01-05", nullptr},
        {"2024-01-01 10:00:00:00", nullptr},
    };

    for (auto& row : cases) {
        Ref<PbTime> tm = timeOf(row.text);
        ASSERT_EQ(tm != nullptr, row.expected != nullptr) << row.text;
        if (!tm) continue;
        EXPECT_EQ(printed(tm), row.expected);
        // Output has to be valid input too, with its "UTC" prefix and the weekday in parentheses.
        EXPECT_TRUE(pbTimeEquals(timeOf(row.expected), tm)) << row.text;
    }
    // The setter takes day 30 although February lacks it. Such a date has no weekday, so the text
    // ends after the clock time.
    Ref<PbTime> impossible = timeOf("2023-02");
    pbTimeSetDay(&impossible, 30);
    EXPECT_EQ(printed(impossible), "UTC 2023-02-30 00:00:00");
}

TEST(Time, ShiftsByCalendarAndClock) {
    // A day that the target month lacks becomes the first of the next: January 31 plus a month is
    // March 1. 1461 days are four years with a leap day, so from 2098 they reach January 2, as
    // 2100 has none. 146097 days are 400 years, here a billion times over.
    struct {
        const char* from;
        void (*shift)(Ref<PbTime>*, int64_t);
        int64_t count;
        const char* to;
    } cases[] = {
        {"2023-01-31", pbTimeShiftMonths, 1, "2023-03-01"},
        {"2024-01-15", pbTimeShiftMonths, -13, "2022-12-15"},
        {"2024-02-29", pbTimeShiftYears, 1, "2025-03-01"},
        {"2023-02-28", pbTimeShiftDays, 1, "2023-03-01"},
        {"2024-03-01", pbTimeShiftDays, -1, "2024-02-29"},
        {"2024-01-01", pbTimeShiftDays, -1, "2023-12-31"},
        {"2098-01-01", pbTimeShiftDays, 1461, "2102-01-02"},
        {"2020-01-01", pbTimeShiftDays, 1461, "2024-01-01"},
        {"2020-01-01", pbTimeShiftDays, 146097000000000, "400000002020-01-01"},
        {"25252734927766554-07-28", pbTimeShiftDays, INT64_MIN, "0-01-01"},
        {"2023-12-31 23:59:59", pbTimeShiftSeconds, 1, "2024-01-01"},
        {"2024-01-01", pbTimeShiftSeconds, -1, "2023-12-31 23:59:59"},
        {"2024-01-01", pbTimeShiftMinutes, 1501, "2024-01-02 01:01"},
    };

    for (auto& row : cases) {
        Ref<PbTime> from = timeOf(row.from);
        // Shares its object with from. The last check of the loop fails if a shift writes into
        // that object instead of giving tm another.
        Ref<PbTime> tm = from;
        row.shift(&tm, row.count);
        EXPECT_EQ(printed(tm), printed(timeOf(row.to))) << row.from << " by " << row.count;
        EXPECT_EQ(printed(from), printed(timeOf(row.from)));
    }
}

TEST(Time, MeasuresAndConverts) {
    int64_t seconds;
    EXPECT_TRUE(pbTimeDeltaSeconds(timeOf("2025"), timeOf("2024"), &seconds));
    // 2024 has 366 days of 86400 seconds; the sign is negative as the first argument is the later
    // time.
    EXPECT_EQ(seconds, -31622400);
    EXPECT_FALSE(pbTimeDeltaSeconds(timeOf("2025"), timeOf("9223372036854775807"), &seconds));  // and at once
    EXPECT_EQ(seconds, 0);

    time_t t;
    EXPECT_TRUE(pbTimeTryConvertToTimeT(timeOf("2024-01-01"), &t));
    EXPECT_EQ(t, 1704067200);
    EXPECT_EQ(printed(Ref(pbTimeTryCreateFromTimeT(t))), "UTC 2024-01-01 00:00:00 (Monday)");
    EXPECT_FALSE(pbTimeTryConvertToTimeT(timeOf("9223372036854775807"), &t));
    // Second 60 is refused here, though text may contain it.
    EXPECT_FALSE(Ref(pbTimeTryCreateFromSystemTime(2024, 1, 1, 0, 0, 60)));
    EXPECT_EQ(pbTimeDayOfYear(timeOf("2024-12-31")), 366);
    EXPECT_DEATH((void)pbWeekdayToString(7), "PB_WEEKDAY_OK\\( wd \\)");
}

TEST(Timezone, KnowsWindowsAndIanaNames) {
    auto iana = [](const char* name) { return pb::text(Ref(pbTimezoneWindowsToIana(Ref(pb::string(name))))); };
    auto windows = [](const char* name) { return pb::text(Ref(pbTimezoneIanaToWindows(Ref(pb::string(name))))); };
    EXPECT_EQ(iana("UTC-11"), "Pacific/Pago_Pago");
    EXPECT_EQ(iana("GMT Standard Time"), "Europe/London");
    EXPECT_EQ(windows("Etc/UTC"), "UTC");
    EXPECT_EQ(windows("Pacific/Kosrae"), "Central Pacific Standard Time");
    EXPECT_FALSE(pbTimezoneIanaOk(Ref(pb::string("europe/berlin"))));
    EXPECT_EQ(pbVectorLength(Ref(pbTimezoneList())), 456);
    // The offset depends on the machine's zone, so just its range of one day can be checked.
    EXPECT_LE(std::abs(pbTimezoneUtcOffset()), 86400);
}
