/*
 * Checks how process statistics are selected, computed and reset, first on values made by hand and
 * then on two processes of a domain that keeps statistics. `ask` runs a fresh query and picks one
 * family out of the result by familyName, so the counting test changes that name before it creates
 * its processes. That test is one long sequence, in which the runs and queries so far decide what
 * each later query finds. The last test takes process options through their store.
 */
#include <gtest/gtest.h>
#include <unistd.h>
#include "pb/pb.h"

TEST(ProcessStatistics, Flags) {
    // Bit 1 carries the rest: 2046 lacks only that one and comes out as 0. Others need a partner
    // as well: 64 falls in 1 + 64 but stays in 1 + 32 + 64. An unknown bit is cut off, so 4096 + 3
    // leaves 3.
    struct {
        int64_t flags, normalized;
    } cases[] = {{2047, 2047},        {2046, 0},   {1 + 8, 1},        {1 + 128 + 1024, 1 + 128},
                 {1 + 512 + 1024, 1}, {1 + 64, 1}, {4096 + 3, 1 + 2}, {1 + 32 + 64, 1 + 32 + 64}};

    for (auto& [flags, normalized] : cases) EXPECT_EQ(pbProcessStatisticsFlagsNormalize(flags), normalized);

    Ref<PbProcessStatisticsQuery> query = pbProcessStatisticsQueryCreate();
    EXPECT_EQ(pbStoreLength(Ref(pbProcessStatisticsQueryStore(query, 0))), 0);
    pbProcessStatisticsQuerySetFlags(&query, 1 + 2 + 8);
    Ref<PbStore> store = pbProcessStatisticsQueryStore(query, 0);
    EXPECT_EQ(pb::text(Ref(pbStoreValueCstr(store, "flags", -1))),
              "PB_PROCESS_STATISTICS_FLAG_FAMILIES|PB_PROCESS_STATISTICS_FLAG_GROUP_PAST");
    EXPECT_EQ(pbProcessStatisticsQueryFlags(Ref(pbProcessStatisticsQueryRestore(store))), 1 + 2);
}

TEST(ProcessStatistics, Figures) {
    // A duration of 1000 is one second. Shorter and negative ones give the runs themselves, 5 for
    // 200 and 9 for -3000. Otherwise 3 * 1000 / 2000 = 1.5 is expected as 1 and 7 * 1000 / 1500 =
    // 4.67 as 5. The last row is what a product capped at PB_INT_MAX gives when divided by 2000.
    struct {
        int64_t runs, duration, perSecond;
    } cases[] = {{5, 200, 5},  {3, 2000, 1},  {1, 1000, 1},
                 {7, 1500, 5}, {9, -3000, 9}, {PB_INT_MAX, 2000, PB_INT_MAX / 2000}};

    for (auto& [runs, duration, perSecond] : cases) {
        Ref<PbProcessStatisticsInterval> interval =
            pb___ProcessStatisticsIntervalCreate(5000, 5000 + duration, runs, 0, 0, 0, 0);
        EXPECT_EQ(pbProcessStatisticsIntervalExecutionsPerSecond(interval), perSecond);
    }
    Ref<PbProcessStatisticsGroup> group = pb___ProcessStatisticsGroupCreate(1, 1, PB_INT_MAX, 3, 1, 1);
    // With a second reference the group is shared, so accumulating must change a copy and leave
    // `old` at 1.
    Ref<PbProcessStatisticsGroup> old = group;
    // Adds 2 executions with a latency total of 9 and a maximum of 8, and the same for the
    // runtime. The latency total is at PB_INT_MAX already and stays there, its maximum rises from
    // 3 to 8, and the runtime average is (1 + 9) / (1 + 2) = 3.
    pbProcessStatisticsGroupAccumulate(&group, Ref(pb___ProcessStatisticsIntervalCreate(0, 1, 2, 9, 8, 9, 8)));
    EXPECT_EQ(pbProcessStatisticsGroupCount(old), 1);
    EXPECT_EQ(pbProcessStatisticsGroupCount(group), 2);
    EXPECT_EQ(pbProcessStatisticsGroupLatencyTotal(group), PB_INT_MAX);
    EXPECT_EQ(pbProcessStatisticsGroupLatencyMax(group), 8);
    EXPECT_EQ(pbProcessStatisticsGroupRuntimeAverage(group), 10 / 3);
}

static std::string familyName = "counted";  // grows with each repetition: families stay

static Ref<PbProcessStatisticsFamily> ask(int64_t flags) {
    Ref<PbProcessStatisticsQuery> query = pbProcessStatisticsQueryCreate();
    pbProcessStatisticsQuerySetFlags(&query, flags);
    Ref<PbProcessStatisticsResult> result = pbProcessStatisticsQueryExecute(query);
    for (int64_t idx = 0; idx < pbProcessStatisticsResultFamiliesLength(result); ++idx)
        if (pb::text(Ref(pbProcessStatisticsResultFamilyNameAt(result, idx))) == familyName)
            return pbProcessStatisticsResultFamilyAt(result, idx);
    return nullptr;
}

TEST(ProcessStatistics, CountEachProcessOnce) {
    Ref<PbProcessDomainOptions> opt = pbProcessDomainOptionsCreate();
    pbProcessDomainOptionsSetMaintainStatistics(&opt, 1);
    Ref<PbProcessDomain> domain = pbProcessDomainTryCreate(opt, Ref(pb::string("COUNTED")));
    static std::atomic<int> runs;
    static std::atomic<bool> areScheduled;
    // Holds the first process until both are scheduled, so that the other has to wait through its
    // 10 msecs and shows a latency.
    auto run = [](PbObj*) {
        while (!areScheduled) usleep(100);
        usleep(10'000);
        ++runs;
    };
    familyName += "Again";
    Ref<PbProcess> processes[] = {pb___ProcessCreateWithDomain(domain, run, nullptr, familyName.c_str()),
                                  pb___ProcessCreateWithDomain(domain, run, nullptr, familyName.c_str())};
    auto runEach = [&] {
        runs = 0;
        areScheduled = false;
        for (PbProcess* process : processes) pbProcessSchedule(process);
        areScheduled = true;
        while (runs < 2) usleep(100);
        // `runs` rises inside the function, before the process has returned from it, so waiting
        // for 2 alone could ask too early.
        while (Ref<PbProcessStatistics> statistics = pbProcessTryGatherStatistics(processes[1], 0))
            if (!pbProcessStatisticsHasExecutingSinceTimestamp(statistics)) break;
    };
    auto executions = [](New<PbProcessStatisticsGroup> group) {
        return pbProcessStatisticsGroupExecutions(Ref(group));
    };
    // The three bits taken away are what restarts the since-reset figures. Without them a query
    // leaves the start where it was.
    constexpr int64_t everything = 2047, withoutResets = 2047 - 8 - 64 - 1024;

    runEach();
    Ref<PbProcessStatisticsFamily> family = ask(everything);
    EXPECT_EQ(executions(pbProcessStatisticsFamilyGroupPast(family)), 0);
    EXPECT_EQ(executions(pbProcessStatisticsFamilyGroupCurrentSinceReset(family)), 2);
    EXPECT_EQ(pbProcessStatisticsFamilyProcessesLength(family), 2);
    runEach();
    family = ask(withoutResets);
    Ref<PbProcessStatisticsGroup> current = pbProcessStatisticsFamilyGroupCurrentSinceCreation(family);
    EXPECT_EQ(pbProcessStatisticsGroupExecutions(current), 4);
    EXPECT_GE(pbProcessStatisticsGroupRuntimeTotal(current), 4 * 9);
    EXPECT_GE(pbProcessStatisticsGroupLatencyMax(current), 9);  // the second waits for the first
    EXPECT_EQ(executions(pbProcessStatisticsFamilyGroupCurrentSinceReset(family)), 2);

    // Through a store and back.
    Ref<PbStore> store = pbProcessStatisticsFamilyStore(family);
    Ref<PbProcessStatisticsFamily> restored = pbProcessStatisticsFamilyTryRestore(store);
    ASSERT_TRUE(restored);
    EXPECT_TRUE(pbStoreEquals(store, Ref(pbProcessStatisticsFamilyStore(restored))));
    Ref<PbStore> damaged = store;
    // Only the copy changes, `store` keeps its processes. A family with a wrong type inside is
    // refused as a whole, but a result drops just that family and keeps the other.
    pbStoreSetValueIntCstr(&damaged, "processes", -1, 1);
    EXPECT_FALSE(Ref(pbProcessStatisticsFamilyTryRestore(damaged)));
    Ref<PbStore> families = pbStoreCreateArray();
    Ref<PbStore> answer = pbStoreCreate();
    pbStoreAppendStore(&families, damaged);
    pbStoreAppendStore(&families, store);
    pbStoreSetStoreCstr(&answer, "families", -1, families);
    EXPECT_EQ(pbProcessStatisticsResultFamiliesLength(Ref(pbProcessStatisticsResultRestore(answer))), 1);

    // Ended processes take their executions from the current group to the past one. Scheduling
    // them again must not run them, or the 4 expected below would grow.
    for (PbProcess* process : processes) {
        pbProcessHalt(process);
        pb___ProcessEndWait(process);
        pbProcessSchedule(process);  // as a late timer does
    }
    family = ask(everything);
    Ref<PbProcessStatisticsGroup> past = pbProcessStatisticsFamilyGroupPast(family);
    EXPECT_EQ(pbProcessStatisticsGroupCount(past), 2);
    EXPECT_EQ(pbProcessStatisticsGroupExecutions(past), 4);
    EXPECT_EQ(pbProcessStatisticsFamilyProcessesLength(family), 0);
    // The query before has reset the past too: its total stays at 4 while the since-reset count is
    // back at 0.
    family = ask(everything);
    EXPECT_EQ(executions(pbProcessStatisticsFamilyGroupPast(family)), 4);
    EXPECT_EQ(executions(pbProcessStatisticsFamilyGroupPastSinceReset(family)), 0);
    EXPECT_FALSE(pbProcessStatisticsFamilyHasGroupPast(Ref(ask(0))));
}

TEST(ProcessOptions, ComeBackFromTheirStore) {
    Ref<PbProcessSystemOptions> opt = pbProcessSystemOptionsCreate();
    Ref<PbProcessDomainOptions> high = pbProcessDomainOptionsCreate();
    EXPECT_EQ(pbStoreLength(Ref(pbProcessDomainOptionsStore(high))), 0);
    pbProcessDomainOptionsSetThreadPriority(&high, PB_THREAD_PRIORITY_HIGHEST);
    pbProcessDomainOptionsSetTrailOptimization(&high, 0);
    pbProcessSystemOptionsServerSetHighPriorityDomainOptions(&opt, high);
    Ref<PbStore> store = pbProcessSystemOptionsStore(opt);
    EXPECT_EQ(pbStoreLength(store), 3);
    opt = pbProcessSystemOptionsRestore(store);
    EXPECT_TRUE(pbStoreEquals(store, Ref(pbProcessSystemOptionsStore(opt))));
    high = pbProcessSystemOptionsServerHighPriorityDomainOptions(opt);
    EXPECT_EQ(pbProcessDomainOptionsThreadPriority(high), PB_THREAD_PRIORITY_HIGHEST);
    EXPECT_TRUE(pbProcessDomainOptionsHasTrailOptimization(high));
    EXPECT_FALSE(pbProcessDomainOptionsHasThreadCount(high));

    // A count out of range, an unknown name and a word that is no boolean are ignored on
    // restoring, so nothing differs from the defaults and the store is empty.
    Ref<PbStore> odd = pbStoreCreate();
    pbStoreSetValueIntCstr(&odd, "threadCount", -1, -3);
    pbStoreSetValueCstr(&odd, "threadPriority", -1, Ref(pb::string("PB_THREAD_PRIORITY_MIDDLE")));
    pbStoreSetValueCstr(&odd, "trailOptimization", -1, Ref(pb::string("maybe")));
    EXPECT_EQ(pbStoreLength(Ref(pbProcessDomainOptionsStore(Ref(pbProcessDomainOptionsRestore(odd))))), 0);
}
