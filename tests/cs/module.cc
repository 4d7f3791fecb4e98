/*
 * Covers the module's own options and status, the restoring of options from stores, and requests
 * to terminate. Option changes go through csModuleSetOptions, which signals those who wait, and
 * these read the new options back. The restore tests compare stores in their shown form. One test
 * unloads the modules and loads them again, so that later tests still find them.
 */
#include "cs/cs.h"
#include "support/probe.h"
#include "support/values.h"

TEST(ModuleCs, TellsOfNewOptions) {
    Ref<CsOptions> old = csModuleOptions(), opt = old;
    // The function handed to the signalable is a plain one and can't capture, so the result has to
    // be static.
    static int64_t seen;
    auto read = [](PbObj*) {
        // Packs two flags into one number: 1 means maintenance mode alone, 2 private data alone, 3
        // both.
        seen = csModuleMaintenanceModeActive() + 2 * csOptionsIncludePrivateData(Ref(csModuleOptions()));
    };
    Ref<PbSignalable> reader = pbSignalableCreateWithSignalFunc(read, nullptr);
    Watch same, next;
    csModuleUpdateAddSignalable(same);
    csModuleSetOptions(old);
    EXPECT_FALSE(same.isTold());
    // Added after the call that changed nothing, so the next change is the first to run it.
    csModuleUpdateAddSignalable(reader);
    csOptionsSetMaintenanceMode(&opt, 5);
    csModuleSetOptions(opt);
    EXPECT_TRUE(same.isTold());
    EXPECT_EQ(seen, 1) << "whoever is told may read the options at once";
    Ref<CsStatusItems> items = csStatusItems(Ref(csModuleCsStatus()));
    EXPECT_TRUE(csStatusItemBoolValue(Ref(csStatusItemsItem(items, text("csMaintenanceModeActive")))));
    // Puts the first options back for later tests. A signalable is told once and then has to be
    // added again, so seen stays 1 though maintenance mode has ended.
    csModuleSetOptions(old);
    EXPECT_EQ(seen, 1);
}

TEST(ModuleCs, MayBeAskedForItsStatusWhileItStops) {
    Ref<CsModuleRecord> rec = cs___ModuleTableRecordByModule(csModule());
    std::thread stopping(pbRuntimeUnloadAllModules);
    // Waits until the module has left the table, then gives the stop a little more time. The
    // record held here must still answer, with no status.
    EXPECT_TRUE(eventually([] { return !csModuleTableHasModule(csModule()); }));
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_TRUE(isNull(cs___ModuleRecordStatus(rec)));
    rec = nullptr;
    stopping.join();
    ASSERT_TRUE(pbRuntimeTryLoadModulesCstr("cs", -1));
}

TEST(Options, Restore) {
    // A valid identifier has 32 digits with capital letters. With 31 digits, with small letters or
    // without an identifier, nothing is restored, whereas a bad flag such as maybe just falls back
    // to false.
    const std::string id = "0123456789ABCDEF0123456789ABCDEF", valid = "systemIdentifier \"" + id + "\"";
    const std::pair<std::string, std::string> cases[] = {
        {valid, valid + "; includePrivateData false; maintenanceMode false"},
        {valid + "; maintenanceMode TRUE; includePrivateData maybe; comment c",
         valid + "; includePrivateData false; maintenanceMode true; comment \"c\""},
        {"systemIdentifier \"" + id.substr(1) + "\"; comment c", "none"},
        {"systemIdentifier \"0123456789abcdef0123456789abcdef\"", "none"},
        {"comment c", "none"},
    };
    for (const auto& [given, restored] : cases) {
        Ref<CsOptions> opt = csOptionsTryRestore(store(given));
        EXPECT_EQ(opt ? shown(Ref(csOptionsStore(opt))) : "none",
                  restored == "none" ? restored : shown(store(restored)))
            << given;
    }
}

TEST(WrappedOptions, Restore) {
    // Bad parts are replaced one by one: an invalid sort is left out, an unknown mode becomes the
    // fallback, and a config that is plain text becomes an empty store. A mode may also be given
    // by number.
    const std::pair<const char*, const char*> cases[] = {
        {"", "mode CS_WRAPPED_MODE_FALLBACK; config {}"},
        {"sort lower; mode nonsense; config text", "mode CS_WRAPPED_MODE_FALLBACK; config {}"},
        {"sort A; mode 2; config { a 1; }", "sort A; mode CS_WRAPPED_MODE_DISABLED_HERE; config { a 1; }"},
    };
    for (auto [given, restored] : cases)
        EXPECT_EQ(shown(Ref(csWrappedOptionsStore(Ref(csWrappedOptionsRestore(store(given)))))),
                  shown(store(restored)));
}

TEST(ControlTerminate, AsksByObjectOrIdentifier) {
    Ref<CsControlTerminateImp> imp = cs___ControlTerminateImpCreate(nullptr);
    Ref<PbIdentifier> identifier = pbIdentifierCreate();
    cs___ControlTerminateDbRegister(identifier, imp);
    Watch before, after;
    cs___ControlTerminateImpDesiredAddSignalable(imp, before);
    EXPECT_FALSE(cs___ControlTerminateDbTerminateSetDesired(Ref(pbIdentifierCreate())));
    EXPECT_FALSE(before.isTold());
    // Another object with the same text, which shows that the lookup goes by value.
    Ref<PbIdentifier> same = pbIdentifierTryCreateFromString(Ref(pbIdentifierString(identifier)));
    EXPECT_TRUE(cs___ControlTerminateDbTerminateSetDesired(same));
    EXPECT_TRUE(before.isTold());
    cs___ControlTerminateDbUnregister(identifier);
    EXPECT_FALSE(cs___ControlTerminateDbTerminateSetDesired(same));
    cs___ControlTerminateImpHalt(imp);

    Ref<CsControlTerminate> term = csControlTerminateCreate(nullptr);
    EXPECT_FALSE(csControlTerminateDesired(term));
    csControlTerminateSetDesired(term);
    // The request came before the signalable was added, so it has to be told at once, or a late
    // follower would wait for good.
    csControlTerminateDesiredAddSignalable(term, after);
    EXPECT_TRUE(csControlTerminateDesired(term));
    EXPECT_TRUE(after.isTold());
}
