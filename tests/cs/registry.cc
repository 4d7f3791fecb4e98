#include "thing.h"

PB_DEFINE_TYPE(TestThing, testThing, test, TEST_THING);

TEST(SortTable, HoldsSortsAsLongAsTheirBackends) {
    Ref<PbString> name = text("TEST_THING");
    EXPECT_FALSE(csSortTableHasSortName(name));
    EXPECT_EQ(shown(Ref(csSortNormalizeConfig(testThingSort(), store("a 1"), 0, 1))), "");
    {
        Ref<CsSortBackend> backend = registerThings();
        EXPECT_TRUE(csSortTableHasSort(testThingSort()));
        Ref<PbVector> names = csSortTableSortNamesVector(), sorts = csSortTableSortsVector();
        EXPECT_TRUE(pbStringEquals(Ref(pb::stringAt(names, pbVectorLength(names) - 1)), name));
        EXPECT_EQ(Ref(pbVectorObjAt(sorts, pbVectorLength(sorts) - 1)), pbSortObj(testThingSort()));
        EXPECT_EQ(shown(Ref(csSortNormalizeConfig(testThingSort(), store("a 1; secret 2"), 0, 0))), "a 1\n");
        EXPECT_DEATH(isNull(registerThings()), "!pbDictHasStringKey\\( cs___SortDict, sortName \\)");
        Ref<CsSortRecord> rec = cs___SortTableRecordBySortName(name);
        EXPECT_DEATH(isNull(cs___SortRecordStatus(rec, pbStringObj(name))), "pbObjSort\\( object \\) == rec->pbSort");
    }
    EXPECT_FALSE(csSortTableHasSortName(name));
    EXPECT_DEATH(csSortTableHasSortName(text("test")), "pbNameUpperCaseOk\\( sortName, PB_TRUE \\)");

    Ref<CsSortBackend> silent =
        csSortBackendCreate(testThingSort(), nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
    Ref<PbObj> object = thing("a 1");
    csObjectSetConfig(object, store("a 2"));
    EXPECT_TRUE(isNull(csObjectTryCreateBySort(testThingSort(), nullptr, nullptr)));
    EXPECT_TRUE(isNull(csObjectStatus(object)));
    EXPECT_EQ(shown(Ref(csObjectConfig(object, 1, 1))), "");
}

TEST(ModuleTable, HoldsModulesAsLongAsTheirBackends) {
    auto config = [](PbObj* userData, int includeDefaults, int includePrivate) -> New<PbStore> {
        Ref<PbStore> config = pbStoreCreate();
        pb::put(&config, "flags", includeDefaults * 10 + includePrivate);
        pb::put(&config, "userData", pbStringFrom(userData));
        return config;
    };
    auto create = [&] {
        return csModuleBackendCreate(&test___module, config, nullptr, nullptr, nullptr, pbStringObj(text("x")));
    };
    Ref<PbString> name = text("test");
    EXPECT_EQ(shown(Ref(csModuleConfigByModuleName(name, 1, 1))), "");
    {
        Ref<CsModuleBackend> backend = create();
        EXPECT_EQ(shown(Ref(csModuleConfigByModule(&test___module, 7, 7))), "flags    11\nuserData \"x\"\n");
        EXPECT_EQ(shown(Ref(csModuleInfoByModule(&test___module))), "");
        EXPECT_EQ(pb::text(Ref(pbVectorToString(Ref(csModuleTableModulesVector())))), "<cs, test>");
        EXPECT_EQ(pb::text(Ref(pbVectorToString(Ref(csModuleTableModuleNamesVector())))), "<cs, test>");
        EXPECT_DEATH(isNull(create()), "!pbDictHasStringKey\\( cs___ModulesDict, moduleName \\)");
    }
    EXPECT_FALSE(csModuleTableHasModule(&test___module));
    EXPECT_EQ(Ref(csModuleStatusByModule(csModule())), Ref(csModuleCsStatus()));
    EXPECT_DEATH(csModuleTableHasModuleName(text("Test")), "pbModuleNameOk\\( moduleName \\)");
    EXPECT_DEATH(csModuleSetConfigByModuleName(name, nullptr), "config");
}
