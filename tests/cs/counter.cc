/*
 * Checks that a counter's value, its status item and its update signals agree. The counters are
 * made on a status reporter, so a change can be read back both from the counter and, under its
 * name, from the reporter. Tokens add to the value for as long as they live and keep the counter
 * alive. Limits are a separate value that is checked against a counter by way of a token.
 */
#include "cs/cs.h"
#include "support/probe.h"
#include "support/values.h"

// Gives -1 when the reporter has no such item, which tells a missing item from a counter at 0. A
// counter that stood at -1 would look the same.
static int64_t item(CsStatusReporter* reporter, const char* name) {
    Ref<CsStatusItem> item = csStatusReporterItemCstr(reporter, name, -1);
    return item ? csStatusItemIntValue(item) : -1;
}

TEST(Counter, ShowsItsValue) {
    Ref<CsStatusReporter> reporter = csStatusReporterCreate(nullptr);
    Ref<CsCounter> counter = csCounterCreateCstr(reporter, "calls", -1);
    EXPECT_EQ(item(reporter, "calls"), 0);
    Watch none, up, down;
    csCounterUpdateAddSignalable(counter, none);
    // A delta of 0 changes nothing, so it must not signal.
    csCounterModifyValue(counter, 0);
    EXPECT_FALSE(none.isTold());
    csCounterUpdateDelSignalable(counter, none);

    csCounterUpdateAddSignalable(counter, up);
    csCounterModifyValue(counter, 5);
    EXPECT_TRUE(up.isTold());
    EXPECT_EQ(item(reporter, "calls"), 5);
    EXPECT_EQ(csCounterValue(counter), 5);
    csCounterUpdateAddSignalable(counter, down);
    csCounterModifyValue(counter, -5);
    EXPECT_TRUE(down.isTold());
    EXPECT_FALSE(none.isTold());
    EXPECT_EQ(item(reporter, "calls"), 0);

    // The value is 0 here, so the tokens bring it to 1 + 3 = 4. Dropping the first leaves 3, and
    // dropping the last frees the counter, whose item then goes too.
    Ref<CsCounterToken> one = csCounterTokenCreate(counter), three = csCounterTokenCreateWithDelta(counter, 3);
    EXPECT_EQ(csCounterValue(counter), 4);
    one = nullptr;
    counter = nullptr;  // the token keeps it
    EXPECT_EQ(item(reporter, "calls"), 3);
    three = nullptr;
    EXPECT_EQ(item(reporter, "calls"), -1);
}

TEST(Counter, NeverOverflows) {
    Ref<CsCounter> counter = csCounterCreateCstr(Ref(csStatusReporterCreate(nullptr)), "calls", -1);
    csCounterModifyValue(counter, PB_INT_MAX);
    EXPECT_DEATH(csCounterModifyValue(counter, 1), "PB_INT_ADD_OK\\( imp->extValue, delta \\)");
    // A token takes its delta back when it goes, and PB_INT_MIN has no positive counterpart, so it
    // is refused at creation.
    EXPECT_DEATH(Ref(csCounterTokenCreateWithDelta(counter, PB_INT_MIN)), "pbIntMulOk\\( delta, -1 \\)");
}

// When all are done, the item shows the value, and whoever followed it knows.
TEST(Counter, Threads) {
    Ref<CsStatusReporter> reporter = csStatusReporterCreate(nullptr);
    Ref<CsCounter> counter = csCounterCreateCstr(reporter, "calls", -1);
    int64_t seen = 0;
    Watch watch;
    auto count = [&] {
        for (int i = 0; i < 5; ++i) csCounterModifyValue(counter, 1);
    };
    race(
        1000,
        [&] {
            // The counter runs on from round to round, so a round needs a fresh watch and its own
            // starting value.
            watch = {};
            csCounterUpdateAddSignalable(counter, watch);
            seen = csCounterValue(counter);
        },
        [&] {
            ASSERT_TRUE(watch.isTold());
            // Four threads add 5 each: 0 becomes 20, then 40.
            ASSERT_EQ(item(reporter, "calls"), seen + 20);
            ASSERT_EQ(csCounterValue(counter), seen + 20);
        },
        count, count, count, count);
}

TEST(CounterLimits, Check) {
    Ref<CsCounter> counter = csCounterCreateCstr(Ref(csStatusReporterCreate(nullptr)), "calls", -1);
    Ref<CsCounterToken> token = csCounterTokenCreate(counter);  // the value is 1

    // Checked against the value 1. Bounds are inclusive, a limit that is no number is dropped, and
    // so is an unknown key.
    const struct {
        const char *given, *restored;
        bool allows;
    } cases[] = {
        {"", "", true},
        {"minValue x; maxValue 10", "maxValue 10\n", true},
        {"minValue 1; maxValue 0", "maxValue 0\nminValue 1\n", false},
        {"minValue -1; maxValue 1; other 3", "maxValue 1\nminValue -1\n", true},
        {"minValue 2", "minValue 2\n", false},
        {"maxValue -1", "maxValue -1\n", false},
    };

    for (auto [given, restored, allows] : cases) {
        Ref<CsCounterLimits> limits = csCounterLimitsRestore(store(given));
        EXPECT_EQ(shown(Ref(csCounterLimitsStore(limits))), restored);
        EXPECT_EQ(csCounterLimitsCheckWithToken(limits, token), allows) << given;
    }
    Ref<CsCounterLimits> limits = csCounterLimitsCreate(), same = limits;
    // The setter gives limits a value of its own, so same stays without a minimum.
    csCounterLimitsSetMinValue(&limits, -1);
    EXPECT_TRUE(csCounterLimitsHasMinValue(limits));
    EXPECT_FALSE(csCounterLimitsHasMinValue(same));
    csCounterLimitsDelMinValue(&limits);
    EXPECT_EQ(csCounterLimitsMinValue(limits), 0);
    EXPECT_FALSE(csCounterLimitsEquals(limits, same));  // whatever they hold
}
