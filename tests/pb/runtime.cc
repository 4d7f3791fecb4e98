/*
 * Starts, stops and breaks the runtime in many ways and checks what it prints or how it dies.
 * `Runtime::start` shuts the running one down, drops its output and starts another whose print
 * function appends to `lines`; `printed` hands these out once, so a check sees only what came
 * since the last. What must abort runs in a child process by way of EXPECT_DEATH, which leaves the
 * runtime of the test itself as it was. The tests without the fixture look at flags, paths, module
 * names and versions, and platform information.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <unistd.h>
#include <sstream>
#include "support/probe.h"

static std::vector<std::string> lines;

static void print(const uint32_t* chs, int64_t length) {
    lines.push_back(pb::text(Ref(pbStringCreateFromCharsCopy(chs, length))));
}

static std::string printed() {
    std::string text;
    for (const std::string& line : std::exchange(lines, {})) text += line + "\n";
    return text;
}

// Starts the runtime anew for each test, with a print function.
struct Runtime : testing::Test {
    void start(int64_t flags, int64_t timeout = -1) {
        pbRuntimeShutdown();
        printed();
        pbRuntimeStartup(flags | PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, timeout, print, "test", "Test", nullptr);
    }

    // Leaves a plain runtime behind for tests without this fixture, whatever the test did to its
    // own.
    ~Runtime() { start(0); }
};

TEST_F(Runtime, LoadsModulesWithAllTheyNeedAndUnloadsThem) {
    for (int round = 0; round < 3; ++round) {
        start(0);
        // This brings testlower, which starts first, and testextension, which comes last.
        // Unloading goes the other way: first all are halted, then each is shut down and waited
        // for before the next one. The rounds show that they can be loaded again afterwards.
        EXPECT_TRUE(pbRuntimeTryLoadModulesCstr("testupper", -1));
        EXPECT_TRUE(pbRuntimeTryLoadModulesCstr("testupper testlower", -1));  // are there already
        EXPECT_EQ(pb::text(Ref(pbVectorToString(Ref(pbRuntimeModulesVector())))),
                  "<pb, testlower, testupper, testextension>");
        EXPECT_TRUE(pbRuntimeModule(Ref(pb::string("testextension"))));
        pbRuntimeUnloadAllModules();
        EXPECT_EQ(pbVectorLength(Ref(pbRuntimeModulesVector())), 1);
        EXPECT_EQ(printed(),
                  "testlower startup\ntestupper startup\ntestextension startup\n"
                  "testextension halt\ntestupper halt\ntestlower halt\n"
                  "testextension shutdown\ntestextension shutdownWait\n"
                  "testupper shutdown\ntestupper shutdownWait\n"
                  "testlower shutdown\ntestlower shutdownWait\n");
    }
}

TEST_F(Runtime, RefusesModulesAndSaysWhy) {
    start(PB_RUNTIME_FLAG_MODULE_DEBUG | PB_RUNTIME_FLAG_NO_MODULE_EXTENSIONS);
    EXPECT_FALSE(pbRuntimeTryLoadModulesCstr("nowhere", -1));
    EXPECT_NE(printed().find("dlopen(): null, dlerror(): libmarovex-nowhere.so"), std::string::npos);
    // The exact match below works because the line above has emptied the output. testlower starts
    // before the module that needs it and stays loaded when that one fails.
    EXPECT_FALSE(pbRuntimeTryLoadModulesCstr("testfailing", -1));  // but what it needed stays
    EXPECT_EQ(printed(),
              "[pb___RuntimeTryLoadModule()] module: testfailing\n"
              "[pb___RuntimeTryLoadModule()] module: testlower\ntestlower startup\ntestfailing startup\n");
    EXPECT_TRUE(pbRuntimeModule(Ref(pb::string("testlower"))));
    for (const char* name : {"testforeign", "testolder"}) {
        EXPECT_FALSE(pbRuntimeTryLoadModulesCstr(name, -1)) << name;
        EXPECT_NE(printed().find("pb___ModuleCheckCompatibility(): false"), std::string::npos) << name;
    }
    // The name turns up again while it is still in the dictionary of modules being loaded. This
    // and a malformed name abort, where the failures above return false.
    EXPECT_DEATH(pbRuntimeTryLoadModulesCstr("testcircle", -1),
                 "!pbDictHasStringKey\\( pb___RuntimeLoadingDict, moduleName \\)");
    EXPECT_DEATH(pbRuntimeTryLoadModulesCstr("Bad", -1), "pbModuleNameOk\\( moduleName \\)");
}

TEST_F(Runtime, NamesAModuleThatFailsBecauseItIsNotLoaded) {
    start(0);
    void* library = dlopen("libmarovex-testlower.so", RTLD_NOW);  // as for a program that is linked with it
    // Gets at the module without the runtime, so its code can be called while the runtime does not
    // count it as loaded.
    auto* module = static_cast<PbModule*>(dlsym(library, "testlower___module"));
    auto fail = [&] { module->personalityFunc(nullptr, nullptr, nullptr); };
    EXPECT_DEATH(fail(), "failed\n\n  MODULE\n    testlower is not loaded\n\n  STACK");
    auto failInStartup = [] {  // which prints
        pbRuntimeShutdown();
        // Serves as print function, so the first line printed during the load aborts. At that
        // point the module already counts as loaded and the report has no MODULE part.
        auto abort = [](const uint32_t*, int64_t) { pb___Abort("failed", nullptr, 0, nullptr); };
        pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, abort, "test", nullptr, nullptr);
        pbRuntimeTryLoadModulesCstr("testlower", -1);
    };
    EXPECT_DEATH(failInStartup(), "failed\n\n  STACK");
    EXPECT_TRUE(pbRuntimeTryLoadModulesCstr("testlower", -1));
    EXPECT_DEATH(fail(), "failed\n\n  STACK");
}

TEST_F(Runtime, ReportsWhatIsNotReleased) {
    start(PB_RUNTIME_FLAG_OBJECT_DATABASE | PB_RUNTIME_FLAG_OBJECT_ORIGIN | PB_RUNTIME_FLAG_SNAPSHOT_SORT |
          PB_RUNTIME_FLAG_SNAPSHOT_OBJECT | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING |
          PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_LOG);
    Ref<PbString> leaked = pb::string("leaked");
    Ref<PbModuleVersion> version = pbModuleVersionCreate(2, 0, 1, 0);
    EXPECT_EQ(pbVectorLength(Ref(pbSortSnapshot(pbModuleVersionSort()))), 1);
    pb___ObjUnique(pbModuleVersionObj(version));
    Ref<PbVector> log = pb___ObjLog(pbModuleVersionObj(version));
    // The function that made it, this one and its callers, and an empty line.
    EXPECT_GE(pbVectorLength(log), pbStackTraceLength(Ref(pbStackTraceCreate(0, -1))) + 2);
    // Both objects are still held here, which is why the report must list them.
    pbRuntimeShutdown();
    std::string report = printed();
    EXPECT_NE(report.find("\nPB_STRING "), std::string::npos) << report;
    EXPECT_NE(report.find("\nPB_STRING (1) \"leaked\"\n"), std::string::npos) << report;
    EXPECT_NE(report.find("\nPB_MODULE_VERSION (1) \"2.1\"\n\t"), std::string::npos) << report;
    version = nullptr;  // when the runtime is gone
    // The destructor of the fixture begins with a shutdown, so it gets a runtime to shut down.
    pbRuntimeStartup(0, -1, nullptr, nullptr, nullptr, nullptr);
}

TEST_F(Runtime, TakesSnapshotsWhileObjectsDie) {
    start(PB_RUNTIME_FLAG_OBJECT_DATABASE);
    Ref<PbModuleVersion> version;
    // A snapshot is a vector itself and dies at once, so those of the vector sort also come upon
    // vectors that are just being released.
    auto snapshot = [](PbSort* sort) { return [sort] { Ref<PbVector> taken = pbSortSnapshot(sort); }; };
    // Releases the version while snapshots are taken. None may be left afterwards: a snapshot must
    // neither revive an object whose last reference is gone nor hold on to one it has found.
    race(
        2000, [&] { version = pbModuleVersionCreate(1, 0, 0, 0); },
        [] { ASSERT_EQ(pbSortObjects(pbModuleVersionSort()), 0); }, [&] { version = nullptr; },
        snapshot(pbModuleVersionSort()), snapshot(pbVectorSort()), snapshot(pbVectorSort()));
}

TEST_F(Runtime, EndsWhenAModuleKeepsObjects) {
    start(0, 100);
    static Ref<PbObj> kept;
    EXPECT_TRUE(pbRuntimeTryLoadModulesCstr("testlower", -1));
    auto keepAndUnload = [] {
        // Belongs to testlower, so its one object holds up the unloading of that module until the
        // 100 msecs are over and the runtime aborts.
        static PbSort sort = {{1}, pbRuntimeModule(Ref(pb::string("testlower"))), "TEST_KEPT", {}, {}, {}};
        kept = pb___ObjCreate(sizeof(PbObj), &sort);
        pbRuntimeUnloadAllModules();
    };
    EXPECT_DEATH(keepAndUnload(),
                 "Message   : testlower\n    Left      : 1 TEST_KEPT\n(.|\n)*msecs <= pb___RuntimeUnloadModuleTimeout");
    EXPECT_DEATH(pbRuntimeStartup(0, -2, nullptr, nullptr, nullptr, nullptr), "optionalUnloadModuleTimeout >= -1");
}

static void sleepForEver(PbObj*) {
    for (;;) pause();
}

TEST_F(Runtime, EndsWhenItsOwnThreadsCannot) {
    static Ref<PbObj> kept;

    // Each case leaves something behind that the shutdown waits for in vain. `kept` is static so
    // that the reference outlives `begin`.
    struct {
        const char* what;
        std::function<void()> begin;
    } cases[] = {
        {"a process is kept, though it has ended",
         [] {
             Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, sleepForEver, nullptr, "test");
             pbProcessHalt(process);
             pb___ProcessEndWait(process);
             kept = pbProcessObj(process);
         }},
        {"a process never returns",
         [] {
             Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, sleepForEver, nullptr, "test");
             pbProcessSchedule(process);
         }},
        {"a process domain is kept",
         [] {
             Ref<PbProcessDomainOptions> options = pbProcessDomainOptionsCreate();
             kept = pbProcessDomainObj(Ref(pbProcessDomainTryCreate(options, Ref(pb::string("TEST")))));
         }},
    };

    for (auto& c : cases) {
        auto shutDown = [&] {
            // Ends the child if the shutdown hangs. Such a death has none of the expected text, so
            // the test still fails.
            alarm(20);
            start(0, 100);
            c.begin();
            pbRuntimeShutdown();
        };
        EXPECT_DEATH(shutDown(), "Message   : pb\n(.|\n)*Left      : [0-9]+ PB_PROCESS") << c.what;
    }
}

// As when a container is paused, or a snapshot is taken of the machine.
TEST_F(Runtime, StopsThoughItIsPausedForLongerThanTheTimeOut) {
    static int resumed[2];
    // Blocks until a byte comes through the pipe. It is static, like the pipe, so that functions
    // without captures can use it.
    static auto waitUntilResumed = [] {
        char byte;
        (void)!read(resumed[0], &byte, 1);
    };

    struct {
        const char* what;
        std::function<void()> begin;
    } cases[] = {
        {"a module has an object",
         [] {
             pbRuntimeTryLoadModulesCstr("testlower", -1);
             static PbSort sort = {{1}, pbRuntimeModule(Ref(pb::string("testlower"))), "TEST_KEPT", {}, {}, {}};
             // The thread holds the only reference and drops it when it is resumed.
             std::thread([object = Ref(pb___ObjCreate(sizeof(PbObj), &sort))] { waitUntilResumed(); }).detach();
         }},
        {"a process runs",
         [] {
             auto run = [](PbObj*) { waitUntilResumed(); };
             pbProcessSchedule(Ref(pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, nullptr, "test")));
         }},
        {"a thread runs",
         [] {
             Ref<PbString> name = pb::string("TEST");
             Ref<PbThread> thread = pbThreadTrySpawn(name, PB_THREAD_PRIORITY_NORMAL, waitUntilResumed, nullptr);
         }},
    };

    for (auto& c : cases) {
        auto shutDown = [&] {
            // The stop lasts 700 msecs and exceeds the time-out of 500, but the process itself
            // runs for only about 100 before it and 50 after it until the byte arrives. A wait
            // that trusted the clock alone would give up.
            start(0, 500);
            PB_CHECK( pipe(resumed) == 0 );
            c.begin();
            pid_t stopping = getpid();
            // A stopped process cannot wake itself, so a child does it from outside. It leaves
            // with _exit and so runs none of the exit handlers it has inherited.
            if (fork() == 0) {
                usleep(100'000);
                kill(stopping, SIGSTOP);
                usleep(700'000);
                kill(stopping, SIGCONT);
                usleep(50'000);
                _exit(write(resumed[1], "", 1) != 1);
            }
            pbRuntimeShutdown();
            // Reached only when the shutdown has returned, which is what exit code 0 shows.
            _exit(0);
        };
        EXPECT_EXIT(shutDown(), testing::ExitedWithCode(0), "") << c.what;
    }
}

TEST_F(Runtime, EndsWhenThePrintFunctionPrints) {
    // The print function calls the very function that has called it. This must end in a report and
    // not in a thread waiting for a lock it holds itself; the alarm covers that case.
    auto print = [] {
        alarm(20);
        pbRuntimeShutdown();
        auto printAgain = [](const uint32_t* chs, int64_t length) { pb___RuntimePrintChars(chs, length); };
        pbRuntimeStartup(0, -1, printAgain, nullptr, nullptr, nullptr);
        pb___RuntimePrintCstr("line", -1);
    };
    EXPECT_DEATH(print(), "Expression: !isHeldByThisThread\\(\\)\n");
}

TEST(RuntimeFlags, DependOnOneAnother) {
    // Some flags shut others out and some need others: 1 removes 2 and 4096, 32 needs 16, and 256
    // goes in 16 + 32 + 256 but stays in 16 + 128 + 256 = 400. Bit 20 is unknown and falls, which
    // leaves 4096 + 8192 = 12288.
    struct {
        int64_t flags, expected;
    } cases[] = {
        {1 | 2 | 4096, 1},     {32, 0},   {16 | 32 | 256, 48},
        {16 | 128 | 256, 400}, {8192, 0}, {4096 | 8192 | 1 << 20, 12288},
    };

    for (auto& row : cases) EXPECT_EQ(pbRuntimeFlagsNormalize(row.flags), row.expected) << row.flags;
    EXPECT_EQ(pb::text(Ref(pbRuntimeFlagsToString(6))), "PB_RUNTIME_FLAG_SYSTEM|PB_RUNTIME_FLAG_SERVER");
    // Parsing normalizes as well: the snapshot flag cannot stand without its partner, so only 4
    // remains. Spaces around the bar do no harm.
    EXPECT_EQ(pbRuntimeFlagsFromString(Ref(pb::string("PB_RUNTIME_FLAG_SERVER | PB_RUNTIME_FLAG_SNAPSHOT_SORT"))), 4);
}

static std::string pathOf(PbRuntimePaths* paths, int64_t rtp) {
    Ref<PbPath> path = pbRuntimePathsPath(paths, rtp);
    return path ? pb::text(Ref(pbPathTryEncode(path))) : "none";
}

TEST(RuntimePaths, ComeFromDefaultsAndTheEnvironment) {
    Ref<PbRuntimePaths> own = pbRuntimePaths();
    std::string data = pathOf(own, PB_RUNTIME_PATH_DATA);
    // The test run has to set this variable. The trace directory follows from it, the bin
    // directory of the product does not.
    EXPECT_EQ(data, getenv("QJ_MAROVEX_DATA_PATH"));
    EXPECT_EQ(pathOf(own, PB_RUNTIME_PATH_DATA_TRACE), data + "trace/");
    EXPECT_EQ(pathOf(own, PB_RUNTIME_PATH_PRODUCT_BIN), "/opt/kestralon/marovex/bin/");

    Ref<PbRuntimePaths> other = pb___RuntimePathsForProduct(PB_RUNTIME_FLAG_SYSTEM, Ref(pb::string("other")));
    EXPECT_EQ(pathOf(other, PB_RUNTIME_PATH_DATA_TEMP), "/var/opt/kestralon/other/temp/");
    EXPECT_EQ(pathOf(Ref(pb___RuntimePathsForProduct(PB_RUNTIME_FLAG_MINIMAL, Ref(pb::string("other")))), 0), "none");
    EXPECT_DEATH((void)pb___RuntimePathsForProduct(0, Ref(pb::string("../x"))), "pbRuntimeValidateProductName");

    Ref<PbStore> store = pbRuntimePathsStore(other);
    pbStoreSetValueCstr(&store, "PB_RUNTIME_PATH_DATA", -1, Ref(pb::string("/a/file")));  // is no directory
    Ref<PbRuntimePaths> restored = pbRuntimePathsRestore(store);
    // Only the damaged entry is lost. The temp path has an entry of its own and is not derived
    // from the data path again.
    EXPECT_EQ(pathOf(restored, PB_RUNTIME_PATH_DATA), "none");
    EXPECT_EQ(pathOf(restored, PB_RUNTIME_PATH_DATA_TEMP), "/var/opt/kestralon/other/temp/");
}

TEST(Module, NamesAndVersions) {
    for (const char* name : {"pb", "sip_tp", "a1"}) EXPECT_TRUE(pbModuleNameOk(Ref(pb::string(name)))) << name;
    // An underscore may stand only singly and between other characters; the last name fails by its
    // length of 33.
    for (const char* name : {"", "1a", "_a", "a_", "a__b", "Ab", "a-b", "abcdefghijklmnopqrstuvwxyzabcdefg"})
        EXPECT_FALSE(pbModuleNameOk(Ref(pb::string(name)))) << name;

    // A part after # that is 0 is left out again, so 4#0.1 becomes 4.1. A part of 1000 is refused:
    // the compatibility number is the major version * 1000 plus this part, 4002 for 4#2, and would
    // run into the next major version.
    struct {
        const char *text, *expected;  // null: is no version
    } cases[] = {
        {"6.1", "6.1"},
        {"4#2.0#7", "4#2.0#7"},
        {"4#0.1", "4.1"},
        {" 2 . 3 ", "2.3"},
        {"1", nullptr},
        {"1.2.3", nullptr},
        {"a.1", nullptr},
        {"1.0#1000", nullptr},
        {"-1.0", nullptr},
        {"1.", nullptr},
        {"9223372036854775807.0", nullptr},
    };

    for (auto& row : cases) {
        Ref<PbModuleVersion> version = pbModuleVersionTryCreateFromCstr(row.text, -1);
        ASSERT_EQ(version != nullptr, row.expected != nullptr) << row.text;
        EXPECT_EQ(version ? pb::text(Ref(pbModuleVersionToString(version))) : "", row.expected ? row.expected : "");
    }
    auto version = [](const char* text) { return Ref(pbModuleVersionTryCreateFromCstr(text, -1)); };
    // The part after the major number counts before the minor one: 1.9 < 1#1.0 < 2.0.
    EXPECT_LT(pbModuleVersionCompare(version("1.9"), version("1#1.0")), 0);
    EXPECT_LT(pbModuleVersionCompare(version("1#1.0"), version("2.0")), 0);
    EXPECT_EQ(pbModuleVersionCompatibility(version("4#2.7")), 4002);
}

TEST(Module, FitsOnlyItsOwnProduct) {
    // A copy, so that the record of this program stays as it is while fields are changed step by
    // step. -1 stands for not given, and the minor version may be missing only together with the
    // release.
    PbModuleRecord record = pb___module_record;
    PbModule module{{2}, &record};
    EXPECT_TRUE(pb___ModuleCheckCompatibility(&module));
    record.productVersionMinor = -1;  // but the release is given
    EXPECT_FALSE(pb___ModuleCheckCompatibility(&module));
    record.productVersionRelease = -1;
    EXPECT_TRUE(pb___ModuleCheckCompatibility(&module));
    record.deps = "pb  cs";
    EXPECT_FALSE(pb___ModuleCheckCompatibility(&module));
    // A record without product data fits, but one that names just a vendor and leaves out the rest
    // does not.
    record = {2, nullptr, nullptr, -1, -1, -1, nullptr, nullptr, nullptr, "x", "", "0.0", "", ""};
    EXPECT_TRUE(pb___ModuleCheckCompatibility(&module));
    record.productVendorName = "KESTRALON GmbH";
    EXPECT_FALSE(pb___ModuleCheckCompatibility(&module));
}

TEST(RuntimeInfo, TellsPlatformAndInstallation) {
    EXPECT_EQ(pbRuntimeOsFromIdentifier(Ref(pb::string("rhel10"))), PB_RUNTIME_OS_RHEL_10);
    EXPECT_EQ(pbRuntimeOsFromIdentifier(Ref(pb::string("RHEL10"))), -1);
    EXPECT_FALSE(pbRuntimeOsSupportsHardware(PB_RUNTIME_OS_RHEL_9, PB_RUNTIME_HARDWARE_ARM64));
    EXPECT_TRUE(pbRuntimeOsSupportsHardware(PB_RUNTIME_OS_DEBIAN_12, PB_RUNTIME_HARDWARE_RISCV64));
    EXPECT_FALSE(pbRuntimeOsIsLinux(PB_RUNTIME_OS_MACOSX));

    Ref<PbString> version = pb::string("1.2.3");
    Ref<PbString> name = pb::string("other");
    Ref<PbString> vendor = pb::string("Any Vendor");
    Ref<PbRuntimeInstallInfo> info = pb___RuntimeInstallInfoCreate(4, 1, 0, name, name, version, vendor, vendor);
    Ref<PbStore> store = pbRuntimeInstallInfoStore(info);
    Ref<PbRuntimeInstallInfo> restored = pbRuntimeInstallInfoTryRestore(store);
    EXPECT_TRUE(pbStoreEquals(Ref(pbRuntimeInstallInfoStore(restored)), store));
    // An unknown variant makes the whole restore fail, unlike a bad path, which only drops out by
    // itself.
    pbStoreSetValueCstr(&store, "variant", -1, Ref(pb::string("beta")));
    EXPECT_FALSE(Ref(pbRuntimeInstallInfoTryRestore(store)));

    Ref<PbString> key = pb::string("licence");
    // The entry outlives this test unless it is deleted, hence the last lines.
    pbRuntimeSetUserInformationKey(key, store);
    Ref<PbStore> all = pbRuntimeInfo();
    EXPECT_EQ(pb::text(Ref(pbStoreValueCstr(all, "version", -1))), "4.14.13");
    EXPECT_EQ(pbStoreLength(Ref(pbStoreStoreCstr(all, "userInformation", -1))), 1);
    EXPECT_FALSE(pbStoreHasAddressCstr(all, "applicationVersion", -1));
    pbRuntimeDelUserInformationKey(key);
    EXPECT_FALSE(pbRuntimeHasUserInformationKey(key));
}
