#include "cs/cs.h"
#include "pb/exec/pb_exec_block.h"
#include "support/probe.h"
#include "support/values.h"

TEST(SchedulerOptions, Store) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "events   1\ninterval \"CS_SCHEDULER_INTERVAL_EVENTS_PER_MILLISECOND\"\n"},
        {"events 0; interval 7", "events   1\ninterval \"CS_SCHEDULER_INTERVAL_HOURS_PER_EVENT\"\n"},
        {"events 5; interval 8", "events   5\ninterval \"CS_SCHEDULER_INTERVAL_EVENTS_PER_MILLISECOND\"\n"},
    };
    for (auto [given, restored] : cases)
        EXPECT_EQ(shown(Ref(csSchedulerOptionsStore(Ref(csSchedulerOptionsRestore(store(given)))))), restored);
    EXPECT_EQ(csSchedulerScheduleFlagsNormalize(7), 1);
    EXPECT_EQ(csSchedulerScheduleFlagsFromString(text("OTHER|CS_SCHEDULER_SCHEDULE_FLAG_FORCE")), 1);
}

static New<CsScheduler> scheduler(const char* options) {
    return csSchedulerCreate(Ref(csSchedulerOptionsRestore(store(options))), nullptr);
}

// The time that a client is given, as if it asked at another time.
static int64_t ask(CsScheduler* scheduler, int64_t now, int client, int64_t milliseconds, int64_t earlier,
                   int64_t later, int64_t flags = 0) {
    pb___exec_block.executingSince = now;
    auto* imp = reinterpret_cast<CsSchedulerClientImp*>(uintptr_t(client));  // which nobody looks into
    int64_t time = cs___SchedulerSchedulerClientImpTrySchedule(scheduler, imp, flags, milliseconds, earlier, later);
    pb___exec_block.executingSince = 0;
    return time == -1 ? -1 : time - now;
}

static int64_t nextDay() { return (pb___Timestamp() / 1000 + 24 * 3600) * 1000; }

TEST(Scheduler, GivesTheNearestFreeSlot) {
    int64_t now = nextDay();
    Ref<CsScheduler> short_ = scheduler("");
    EXPECT_EQ(ask(short_, now, 1, 100, 0, 5), 100);
    EXPECT_EQ(ask(short_, now, 2, 100, 0, 5), 101);
    EXPECT_EQ(ask(short_, now, 3, 100, 3, 5), 99);
    EXPECT_EQ(ask(short_, now, 4, 100, 0, 0), -1);
    EXPECT_EQ(ask(short_, now, 1, 100, 0, 0), 100);  // its own
    cs___SchedulerSchedulerClientImpUnschedule(short_, reinterpret_cast<CsSchedulerClientImp*>(1));
    EXPECT_EQ(ask(short_, now, 4, 100, 0, 0), 100);
    EXPECT_EQ(ask(short_, now, 4, 101, 0, 0), -1);
    EXPECT_EQ(ask(short_, now, 1, 100, 0, 0), -1) << "4 keeps its event, and so the slot";

    Ref<CsScheduler> half = scheduler("events 2; interval CS_SCHEDULER_INTERVAL_EVENTS_PER_SECOND");
    for (int client = 0; client < 5; ++client)
        EXPECT_EQ(ask(half, now, client + 1, 1000, 0, 2000), 1000 + client * 500);
    EXPECT_EQ(ask(half, now, 6, 1200, 700, 1800), 999);
    EXPECT_EQ(ask(half, now, 7, 1000, 0, 2000), -1);
    int64_t forced = ask(half, now, 7, 1000, 0, 2000, CS_SCHEDULER_SCHEDULE_FLAG_FORCE);
    EXPECT_GE(forced, 1000);
    EXPECT_LE(forced, 3000);
    EXPECT_DEATH(ask(half, now, 7, 1000, 1001, 0), "millisecondsEarlier <= milliseconds");
}

TEST(Scheduler, DerivesTheLengthOfSlots) {
    const struct {
        int64_t events, interval, length;
    } cases[] = {
        {5, CS_SCHEDULER_INTERVAL_EVENTS_PER_MILLISECOND, 1},     {3, CS_SCHEDULER_INTERVAL_EVENTS_PER_SECOND, 334},
        {PB_INT_MAX, CS_SCHEDULER_INTERVAL_EVENTS_PER_SECOND, 1}, {7, CS_SCHEDULER_INTERVAL_EVENTS_PER_MINUTE, 8572},
        {60, CS_SCHEDULER_INTERVAL_EVENTS_PER_HOUR, 60'000},      {7, CS_SCHEDULER_INTERVAL_MILLISECONDS_PER_EVENT, 7},
        {5, CS_SCHEDULER_INTERVAL_SECONDS_PER_EVENT, 5000},       {2, CS_SCHEDULER_INTERVAL_MINUTES_PER_EVENT, 120'000},
        {2, CS_SCHEDULER_INTERVAL_HOURS_PER_EVENT, 7'200'000},
    };

    for (auto [events, interval, length] : cases) {
        Ref<CsSchedulerOptions> options = csSchedulerOptionsCreate();
        csSchedulerOptionsSetEvents(&options, events);
        csSchedulerOptionsSetInterval(&options, interval);
        Ref<CsScheduler> scheduler = csSchedulerCreate(options, nullptr);
        int64_t now = nextDay(), times[3];
        for (int client = 0; client < 3; ++client) times[client] = ask(scheduler, now, client + 1, 0, 0, 1'000'000'000);
        EXPECT_EQ(times[2] - times[1], length) << interval;
    }
}

// The clock counts from the start of the computer.
TEST(Scheduler, GivesEachSlotOnceEvenTheVeryFirst) {
    Ref<CsScheduler> hourly = scheduler("events 1; interval CS_SCHEDULER_INTERVAL_EVENTS_PER_HOUR");
    EXPECT_EQ(ask(hourly, 5, 1, 0, 0, 0), 0);
    EXPECT_TRUE(eventually([&] {  // its time has come long ago
        cs___SchedulerSchedulerClientImpUnschedule(hourly, reinterpret_cast<CsSchedulerClientImp*>(1));
        return ask(hourly, 5, 1, 0, 0, 0) == -1;
    }));
    EXPECT_EQ(ask(hourly, 5, 1, 10, 10, 3'600'000), 3'599'995);
}

TEST(Scheduler, DropsReservationsWhenTheSlotsChange) {
    Ref<CsScheduler> scheduler = ::scheduler("");
    Ref<CsSchedulerOptions> options = csSchedulerOptions(scheduler);
    int64_t now = nextDay();
    Watch watch;
    csSchedulerUpdateAddSignalable(scheduler, watch);
    EXPECT_EQ(ask(scheduler, now, 1, 0, 0, 0), 0);
    csSchedulerOptionsSetEvents(&options, 2);
    csSchedulerSetOptions(scheduler, options);  // slots stay as they are
    EXPECT_TRUE(watch.isTold());
    EXPECT_EQ(ask(scheduler, now, 2, 0, 0, 0), -1);
    csSchedulerOptionsSetInterval(&options, CS_SCHEDULER_INTERVAL_SECONDS_PER_EVENT);
    csSchedulerSetOptions(scheduler, options);
    EXPECT_TRUE(eventually([&] { return ask(scheduler, now, 2, 0, 0, 0) == 0; }));
}

TEST(Scheduler, IsConfigured) {
    Ref<PbObj> object = csObjectTryCreateBySort(csSchedulerSort(), nullptr, nullptr);
    std::string usual = shown(Ref(csSortNormalizeConfig(csSchedulerSort(), Ref(pbStoreCreate()), PB_FALSE, PB_FALSE)));
    EXPECT_EQ(usual, "events   1\ninterval \"CS_SCHEDULER_INTERVAL_EVENTS_PER_MILLISECOND\"\n");
    EXPECT_EQ(shown(Ref(csObjectConfig(object, PB_FALSE, PB_FALSE))), usual);
    csObjectSetConfig(object, store("events 7"));
    EXPECT_EQ(csSchedulerOptionsEvents(Ref(csSchedulerOptions(csSchedulerFrom(object)))), 7);
}

TEST(SchedulerClient, IsToldWhenItsTimeHasCome) {
    Ref<CsScheduler> daily = scheduler("events 24; interval CS_SCHEDULER_INTERVAL_HOURS_PER_EVENT");
    Ref<CsSchedulerClient> client = csSchedulerClientCreate(daily, nullptr),
                           other = csSchedulerClientCreate(daily, nullptr);
    Watch watch, unscheduled;
    csSchedulerClientUpdateAddSignalable(client, watch);
    csSchedulerClientUpdateAddSignalable(other, unscheduled);
    EXPECT_FALSE(csSchedulerClientScheduled(client));
    EXPECT_TRUE(csSchedulerClientTrySchedule(client, 0, 250, 0, 0));
    EXPECT_TRUE(csSchedulerClientScheduled(client));
    EXPECT_FALSE(csSchedulerClientTrySchedule(other, 0, 200, 0, 0));
    EXPECT_TRUE(csSchedulerClientTrySchedule(other, CS_SCHEDULER_SCHEDULE_FLAG_FORCE, 200, 0, 0));
    csSchedulerClientUnschedule(other);
    EXPECT_FALSE(csSchedulerClientScheduled(other));
    EXPECT_TRUE(eventually([&] { return watch.isTold(); }));
    EXPECT_FALSE(csSchedulerClientScheduled(client));
    EXPECT_FALSE(unscheduled.isTold());
}
