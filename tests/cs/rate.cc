#include "cs/cs.h"
#include "pb/exec/pb_exec_block.h"
#include "support/probe.h"
#include "support/values.h"

// A rate that is made as if it were earlier or later. An earlier one closes all seconds since then in its first run, a
// later one none for that long.
static New<CsRate> rateMadeAt(int64_t offset, CsStatusReporter* reporter = Ref(csStatusReporterCreate(nullptr))) {
    pb___exec_block.executingSince = pb___Timestamp() + offset;
    New<CsRate> rate = csRateCreateCstr(reporter, "calls", -1);
    pb___exec_block.executingSince = 0;
    return rate;
}

constexpr int64_t anHour = 3'600'000;

TEST(Rate, ShowsItsFigures) {
    Ref<CsStatusReporter> reporter = csStatusReporterCreate(nullptr);
    auto items = [&] {
        std::string names;
        Ref<CsStatusItems> items = csStatusItems(Ref(csStatusReporterStatus(reporter)));
        for (int64_t i = 0; i < csStatusItemsLength(items); ++i)
            names += pb::text(Ref(csStatusItemsNameAt(items, i))) + '=' +
                     std::to_string(csStatusItemIntValue(Ref(csStatusItemsItemAt(items, i)))) + ' ';
        return names;
    };
    Ref<CsRate> rate = rateMadeAt(-900, reporter);
    EXPECT_EQ(items(), "callsHour=0 callsMinute=0 callsSecond=0 ");
    csRateContribute(rate, 7);
    EXPECT_TRUE(eventually([&] { return items() == "callsHour=7 callsMinute=7 callsSecond=7 "; }));
    EXPECT_TRUE(eventually([&] { return items() == "callsHour=7 callsMinute=7 callsSecond=0 "; }));
    rate = nullptr;
    EXPECT_TRUE(eventually([&] { return items().empty(); }));
}

TEST(Rate, AddsUpSecondsMinutesAndHours) {
    using Figures = std::array<int64_t, 3>;

    const struct {
        int64_t seconds;
        Figures shown;
    } cases[] = {
        {1, {6, 6, 6}},      {59, {1, 64, 64}},     {60, {1, 65, 65}},     {61, {1, 60, 66}},
        {119, {1, 60, 124}}, {3599, {1, 60, 3604}}, {3600, {1, 60, 3541}}, {3659, {1, 60, 3600}},
    };

    for (const auto& c : cases) {
        Figures shown;
        bool isRight = eventually([&] {
            Ref<CsRate> rate = rateMadeAt(-1000 * c.seconds - 500);
            Ref<CsRateToken> steady = csRateTokenCreate(rate);
            csRateTokenSetDeltaPerSecond(steady, 1);
            csRateContribute(rate, 5);
            eventually([&] { return csRateSecond(rate) > 0; });
            shown = {csRateSecond(rate), csRateMinute(rate), csRateHour(rate)};
            return shown == c.shown;  // unless the first run began too early
        });
        EXPECT_TRUE(isRight) << c.seconds << " seconds: " << shown[0] << ' ' << shown[1] << ' ' << shown[2];
    }
}

static int64_t openSecond(CsRate* rate) {
    int64_t current = 0;
    cs___RateValues(rate, nullptr, &current, nullptr, nullptr, nullptr, nullptr);
    return current;
}

TEST(Rate, TokensTakeBackWhatTheyAdd) {
    Ref<CsRate> rate = rateMadeAt(anHour);
    Ref<CsRateToken> token = csRateTokenCreate(rate), other = csRateTokenCreate(rate);
    for (int64_t value : {3, 5, 2}) {
        csRateTokenSetDeltaPerSecond(token, value);
        EXPECT_EQ(openSecond(rate), value);
    }
    csRateTokenSetDeltaPerSecond(other, 4);
    csRateContribute(rate, 10);
    token = nullptr;
    EXPECT_EQ(openSecond(rate), 14);
    EXPECT_DEATH(csRateContribute(rate, -1), "deltaPerSecond >= 0");
    EXPECT_DEATH(csRateContribute(rate, PB_INT_MAX), "PB_INT_ADD_OK\\( imp->intSecond\\[0\\], deltaPerSecond \\)");
    EXPECT_DEATH(cs___RateModifyBaseValue(rate, -5), "imp->extBaseValue \\+ deltaPerSecond >= 0");
}

TEST(RateLimits, Check) {
    Ref<CsRate> rate = rateMadeAt(anHour);
    Ref<CsRateToken> token = csRateTokenCreate(rate);
    csRateContribute(rate, 8);  // the figures that are shown are still 0

    const struct {
        const char *given, *restored;
        bool allows;
    } cases[] = {
        {"", "", true},
        {"maxHour -5; minSecond abc; maxSecond 8", "maxSecond 8\n", true},
        {"maxSecond 7", "maxSecond 7\n", false},
        {"maxMinute 7", "maxMinute 7\n", false},
        {"maxHour 7", "maxHour 7\n", false},
        {"minSecond 0; minMinute 0; minHour 0", "minHour   0\nminMinute 0\nminSecond 0\n", true},
        {"minSecond 1", "minSecond 1\n", false},
        {"minMinute 1", "minMinute 1\n", false},
        {"minHour 1", "minHour 1\n", false},
    };

    for (auto [given, restored, allows] : cases) {
        Ref<CsRateLimits> limits = csRateLimitsRestore(store(given));
        EXPECT_EQ(shown(Ref(csRateLimitsStore(limits))), restored);
        EXPECT_EQ(csRateLimitsCheckWithToken(limits, token), allows) << given;
    }
    Ref<CsRateLimits> limits = csRateLimitsRestore(store("maxSecond 10"));
    EXPECT_TRUE(csRateTryContributeWithLimits(rate, limits, 2));
    EXPECT_FALSE(csRateTryContributeWithLimits(rate, limits, 1));
    EXPECT_EQ(openSecond(rate), 10);
}

// Nothing is lost between seconds, and limits hold to the last one.
TEST(Rate, Threads) {
    Ref<CsRate> ticking = rateMadeAt(-900), still = rateMadeAt(anHour);
    Ref<CsRateLimits> limits = csRateLimitsRestore(store("maxSecond 5000"));
    std::atomic<int64_t> contributed = 0, allowed = 0;
    {
        std::vector<std::jthread> threads;
        for (int t = 0; t < 4; ++t)
            threads.emplace_back([&] {
                Ref<CsRateToken> token = csRateTokenCreate(still);
                auto end = pb___Timestamp() + 200;
                for (int i = 0; i < 5000 || pb___Timestamp() < end; ++i) {
                    csRateContribute(ticking, 1);
                    ++contributed;
                    allowed += csRateTryContributeWithLimits(still, limits, 1);
                }
            });
    }
    EXPECT_EQ(allowed, 5000);
    EXPECT_TRUE(eventually([&] { return csRateMinute(ticking) == contributed; }));
}
