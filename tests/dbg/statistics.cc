/*
 * Checks the statistics objects within the test's own process, without a server. One test creates
 * them from the running modules, the other restores them from a damaged store and writes them
 * back.
 */
#include <gtest/gtest.h>
#include "dbg/dbg.h"
#include "support/values.h"

TEST(Statistics, AreZeroWithoutTheObjectDatabase) {
    Ref<DbgStatistics> statistics = dbgStatisticsCreate();
    EXPECT_EQ(dbgStatisticsObjects(statistics), 0);
    EXPECT_EQ(dbgStatisticsModulesLength(statistics), pbVectorLength(Ref(pbRuntimeModulesVector())));
    Ref<DbgStatisticsModule> first = dbgStatisticsModuleAt(statistics, 0);
    EXPECT_EQ(printed(dbgStatisticsModuleName(first)), "pb");
    EXPECT_EQ(dbgStatisticsModuleSortsLength(first), 0);
    EXPECT_EQ(shown(Ref(dbgStatisticsSortStore(Ref(dbgStatisticsSortCreate(pbStringSort()))))),
              shown(store("name PB_STRING;objects 0;objectSize 0;allocationSize 0")));
}

TEST(Statistics, RestoringKeepsTheFirstValidRecordOfEachNameInTheOrderOfNames) {
    // Of the six modules only cs and the first tr remain: entry 1 repeats a name, 2 has an invalid
    // one, 3 has none and 4 is no store. A negative or unreadable total becomes 0.
    Ref<DbgStatistics> statistics = dbgStatisticsRestore(
        store("objects 7;objectSize -1;allocationSize many;modules {;"
              "0 {;name tr;objects 1;sorts {;0 {;name TR_B;};1 {;name lower;};2 {;name TR___A;objectSize 8;};3 {;name "
              "TR_B;objects 9;};};};"
              "1 {;name tr;objects 2;};2 {;name \"No Module\";};3 {;objects 3;};4 value;5 {;name cs;};}"));
    EXPECT_EQ(dbgStatisticsObjects(statistics), 7) << "totals are not added up again";
    EXPECT_EQ(dbgStatisticsObjectSize(statistics), 0);
    EXPECT_EQ(dbgStatisticsAllocationSize(statistics), 0);
    ASSERT_EQ(dbgStatisticsModulesLength(statistics), 2);
    EXPECT_EQ(printed(dbgStatisticsModuleName(Ref(dbgStatisticsModuleAt(statistics, 0)))), "cs");

    Ref<DbgStatisticsModule> module = dbgStatisticsModuleAt(statistics, 1);
    EXPECT_EQ(dbgStatisticsModuleObjects(module), 1);
    ASSERT_EQ(dbgStatisticsModuleSortsLength(module), 2);
    // TR_B comes before TR___A, as B is smaller than an underscore in ASCII. Its 0 objects show
    // that the first record was kept and not the later one with 9.
    EXPECT_EQ(dbgStatisticsSortObjects(Ref(dbgStatisticsModuleSortAt(module, 0))), 0);
    EXPECT_EQ(dbgStatisticsSortObjectSize(Ref(dbgStatisticsModuleSortAt(module, 1))), 8);

    Ref<PbStore> stored = dbgStatisticsStore(statistics);
    EXPECT_EQ(shown(Ref(dbgStatisticsStore(Ref(dbgStatisticsRestore(stored))))), shown(stored));
}
