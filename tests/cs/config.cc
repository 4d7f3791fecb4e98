#include <sys/stat.h>
#include "support/files.h"
#include "thing.h"

static std::string part(const char* key) { return flat(Ref(pbStoreStoreCstr(Ref(csConfigConfig(nullptr)), key, -1))); }

static void apply(const std::string& config) { csConfigSetConfig(store(config)); }

static Ref<PbObj> find(const char* name) { return csObjectTableLookupObjectByName(text(name)); }

struct Config : testing::Test {
    Ref<CsSortBackend> things = registerThings();

    ~Config() {
        apply("");
        Ref<PbVector> left = csObjectTableRecordsVector();
        for (int64_t i = 0; i < pbVectorLength(left); ++i)
            csObjectTableDelByName(Ref(csObjectRecordName(csObjectRecordFrom(pbVectorBacking(left)[i]))));
    }
};

// Each entry is applied over an object "x" of its own sort, with a comment and the settings "a 1".
TEST_F(Config, AppliesObjects) {
    const struct {
        const char* entry;
        bool staysTheSame;
        const char* stored;
    } cases[] = {
        {"x { sort TEST_THING; config { a 2; }; visible FALSE; }", true,
         "x { config { a 2 } protected false sort \"TEST_THING\" trMark false visible false }"},
        {"x { sort TEST_THING; metaData { m 1; }; trMark maybe; }", true,
         "x { config { a 1 } metaData { m 1 } protected false sort \"TEST_THING\" trMark false visible true }"},
        {"x {}", true,
         "x { comment \"c\" config { a 1 } protected false sort \"TEST_THING\" trMark false visible true }"},
        {"x { sort CS_STUB; config { b 3; }; }", false,
         "x { config { b 3 } protected false sort \"CS_STUB\" trMark false visible true }"},
        {"x { config { a 2; }; }", false, ""},
        {"x { sort lower; }", false, ""},
        {"x text", false, ""},
        {"", false, ""},
    };

    for (const auto& [entry, staysTheSame, stored] : cases) {
        apply("objects { x { sort TEST_THING; comment c; config { a 1; }; }; }");
        Ref<PbObj> before = find("x");
        apply("objects { " + std::string(entry) + "; }");
        EXPECT_EQ(find("x") == before, staysTheSame) << entry;
        EXPECT_EQ(part("objects"), stored) << entry;
    }
}

TEST_F(Config, KeepsProtectedObjectsAndTellsOfEachVersion) {
    Watch watch;
    csConfigUpdateAddSignalable(watch);
    int64_t version = csConfigVersion();
    apply("objects { x { sort CS_STUB; protected TRUE; }; y { sort CS_STUB; }; }");
    EXPECT_TRUE(watch.isTold());
    apply("");
    int64_t newVersion;
    Ref<PbStore> config = csConfigConfig(&newVersion);
    EXPECT_EQ(newVersion, version + 2);
    EXPECT_TRUE(find("x"));
    EXPECT_FALSE(find("y"));
    EXPECT_TRUE(pbStoreHasAddressCstr(Ref(pbStoreStoreCstr(config, "objects", -1)), "x", -1));
    EXPECT_TRUE(pbStoreHasAddressCstr(Ref(pbStoreStoreCstr(config, "sorts", -1)), "TEST_THING", -1));
    EXPECT_EQ(csConfigGather(), version + 3);
    EXPECT_NE(part("objects").find("metaData"), std::string::npos);
    EXPECT_DEATH(csConfigSetConfig(nullptr), "config");
}

// Others change the object table, too.
TEST_F(Config, SavesTheObjectsThatAreInTheTable) {
    apply("objects { a { sort TEST_THING; }; b { sort TEST_THING; }; c { sort TEST_THING; protected TRUE; }; }");
    int64_t version = csConfigVersion();
    csObjectTableDelByName(text("a"));
    csObjectTableDelByName(text("c"));
    csObjectTableSet(Ref(record("d", Ref(thing("d 4")))));
    EXPECT_EQ(csConfigVersion(), version + 1) << "whoever saves what is new asks for nothing else";
    Ref<PbStore> objects = pbStoreStoreCstr(Ref(csConfigConfig(&version)), "objects", -1);
    EXPECT_EQ(version, csConfigVersion());
    ASSERT_EQ(pbStoreLength(objects), 2) << shown(objects);
    EXPECT_TRUE(pbStoreHasAddressCstr(objects, "b", -1));
    EXPECT_NE(part("objects").find("config { d 4 }"), std::string::npos) << part("objects");
    EXPECT_EQ(csConfigVersion(), version) << "nothing has changed since";

    csObjectTableSet(Ref(record("b", Ref(thing("b 6")))));
    EXPECT_NE(part("objects").find("b { config { b 6 }"), std::string::npos) << "another object of the same sort";
    Ref<CsObjectRecord> rec = csObjectTableLookupRecordByName(text("b"));
    csObjectRecordSetComment(&rec, text("said later"));
    csObjectTableSet(rec);
    EXPECT_NE(part("objects").find("said later"), std::string::npos) << "the same object in another record";

    rec = record("e", Ref(thing("e 5")));
    csObjectRecordSetMetaData(&rec, Ref(store("m 1")));
    csObjectRecordSetProtected(&rec, PB_TRUE);
    for (const char* entry : {"e {}", "e { comment skipped; }"}) {
        csObjectTableSet(rec);
        apply("objects { " + std::string(entry) + "; }");
        EXPECT_NE(part("objects").find("config { e 5 } metaData { m 1 }"), std::string::npos) << "left as it is";
    }
    EXPECT_EQ(part("objects").find("d 4"), std::string::npos);
}

// An object whose sort is missing, or refuses its settings, keeps them until it can be made.
TEST_F(Config, WrapsWhatCantBeMade) {
    things = nullptr;
    apply(
        "objects { x { sort TEST_THING; config { a 1; }; }; off { sort CS_WRAPPED; "
        "config { sort TEST_THING; mode CS_WRAPPED_MODE_DISABLED; }; }; }");
    EXPECT_EQ(pbObjSort(find("x")), csWrappedSort());
    Ref<PbStore> saved = csConfigConfig(nullptr);
    EXPECT_NE(part("objects").find("config { config { a 1 } mode \"CS_WRAPPED_MODE_FALLBACK\" sort \"TEST_THING\" }"),
              std::string::npos)
        << part("objects");

    things = registerThings();
    csConfigSetConfig(saved);
    EXPECT_EQ(pbObjSort(find("x")), csWrappedSort()) << "a living wrapper stays one";
    apply("");
    csConfigSetConfig(saved);  // as after a restart
    EXPECT_EQ(pbObjSort(find("x")), testThingSort());
    EXPECT_EQ(pbObjSort(find("off")), csWrappedSort());
    apply("objects { x { sort TEST_THING; config { refuse 1; }; }; }");
    EXPECT_EQ(pbObjSort(find("x")), testThingSort()) << "reconfigured";
    apply("objects { y { sort TEST_THING; config { refuse 1; }; }; }");
    EXPECT_EQ(pbObjSort(find("y")), csWrappedSort());
}

TEST_F(Config, ShowsPrivateDataOnlyWhenAsked) {
    Ref<PbStore> options = csModuleConfigByModule(csModule(), 0, 0);
    apply(
        "objects { a { sort TEST_THING; config { open 1; secret 4711; }; };"
        "b { sort CS_WRAPPED; config { sort TEST_THING; mode 1; config { open 2; secret 4711; }; }; };"
        "c { sort TEST_GONE; config { secret 4711; }; }; }");
    EXPECT_NE(part("objects").find("4711"), std::string::npos);
    std::string trace = traced();
    EXPECT_EQ(trace.find("4711"), std::string::npos);
    EXPECT_NE(trace.find("open 1"), trace.npos);
    EXPECT_NE(trace.find("open 2"), trace.npos);
    pbStoreSetValueBoolCstr(&options, "includePrivateData", -1, PB_TRUE);
    csModuleSetConfigByModule(csModule(), options);
    csConfigGather();
    EXPECT_NE(traced().find("4711"), std::string::npos);
    pbStoreSetValueBoolCstr(&options, "includePrivateData", -1, PB_FALSE);
    csModuleSetConfigByModule(csModule(), options);
}

TEST_F(Config, ConfiguresModulesFirstAndKeepsWhatBelongsToMissingOnes) {
    static std::string seen;
    auto setConfig = [](PbObj*, PbStore* config) {
        seen += shown(config) + (csObjectTableLookupObjectByName(text("new")).obj ? "late;" : ";");
    };
    Ref<CsModuleBackend> backend = csModuleBackendCreate(pbModule(), nullptr, setConfig, nullptr, nullptr, nullptr);
    for (const char* entry : {"pb { config { a 1; }; }", "pb { version \"1.0\"; }", "pb {}", "pb text", ""}) {
        apply("modules { " + std::string(entry) + "; }; objects { new { sort CS_STUB; }; }");
        apply("modules { pb {}; }");
    }
    EXPECT_EQ(seen, "a 1\n;;;");
    apply("modules { gone { version \"4.0\"; config { b 2; }; }; }");
    csConfigGather();
    EXPECT_NE(part("modules").find("gone { config { b 2 } version \"4.0\" }"), std::string::npos) << part("modules");
    EXPECT_NE(part("modules").find("pb { config {} info {} version \"0.0\" }"), std::string::npos) << part("modules");
}

// Has a data directory of its own, which a runtime reads from its environment when it starts.
struct ConfigStore : testing::Test {
    const std::string usualPath = dataPath();
    Directory directory{"config"};
    std::filesystem::path main = directory / "cs.qjconfig", backup = directory / "cs-backup.qjconfig";

    static void restart(const std::string& dataPath) {
        pbRuntimeShutdown();
        setenv("QJ_MAROVEX_DATA_PATH", dataPath.c_str(), true);
        pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH, -1, nullptr, "test", nullptr, nullptr);
        ASSERT_TRUE(pbRuntimeTryLoadModulesCstr("cs", -1));
    }

    ConfigStore() { restart(directory.string() + "/"); }

    ~ConfigStore() { restart(usualPath); }

    static void write(const std::filesystem::path& path, const std::string& content) {
        std::filesystem::remove(path);  // faster than to empty it
        std::ofstream(path) << content;
    }

    static std::string load() {
        Ref<PbStore> config = cs___ConfigStoreLoad();
        return config ? flat(config) : "none";
    }

    static int save(PbStore* config) { return cs___ConfigStoreSave(config); }
};

TEST_F(ConfigStore, ComesBackAfterEachCrash) {
    EXPECT_EQ(load(), "none");
    csConfigSetConfig(store("objects { a { sort CS_STUB; config { a 1; }; }; }"));
    Ref<PbStore> older = csConfigConfig(nullptr);
    EXPECT_TRUE(save(older));
    std::string oldContent = contentOf(backup);
    csConfigSetConfig(store("objects { a { sort CS_STUB; config { a 2; }; }; }"));
    Ref<PbStore> newer = csConfigConfig(nullptr);
    write(main.string() + ".unfinished", "left over");
    EXPECT_TRUE(save(newer));
    EXPECT_EQ(load(), flat(newer));
    std::string newContent = contentOf(main);
    EXPECT_EQ(contentOf(backup), newContent);
    EXPECT_FALSE(std::filesystem::exists(main.string() + ".unfinished"));
    struct stat status;
    ASSERT_EQ(stat(backup.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);

    // Whatever part of the main file has reached the disk, one of the two configurations is loaded.
    write(backup, oldContent);
    for (size_t length = 0; length <= newContent.size(); ++length)
        for (size_t zeros : {size_t(0), newContent.size() - length}) {
            write(main, newContent.substr(0, length) + std::string(zeros, '\0'));
            std::string loaded = load();
            ASSERT_TRUE(loaded == flat(older) || loaded == flat(newer)) << length << ' ' << zeros << loaded;
        }
}

TEST_F(ConfigStore, TakesTheBestFile) {
    const struct {
        const char *main, *backup, *loaded;  // null: no file
    } cases[] = {
        {nullptr, "b 1\n", "b 1"},
        {"a 1\n", "b 1\n", "a 1"},  // by hand
        {"", "b 1\n", "b 1"},
        {"info {}\n", "info {}\nsorts {}\n", "info {} sorts {}"},
        {"info {}\n", nullptr, "info {}"},
        {"a {", "", "none"},
    };

    for (auto [mainContent, backupContent, loaded] : cases) {
        for (auto& [path, content] : {std::pair(main, mainContent), std::pair(backup, backupContent)})
            if (content) write(path, content);
            else std::filesystem::remove(path);
        EXPECT_EQ(load(), loaded) << (mainContent ? mainContent : "none");
    }
    Ref<PbStoreHeader> other = pbStoreHeaderCreate(text("OTHER"));
    Ref<PbPath> path = cs___ConfigStoreFilePath(PB_FALSE);
    EXPECT_TRUE(pbPathFileWriteStore(path, store("a 1"), other));
    EXPECT_TRUE(isNull(cs___ConfigStoreLoadFromFile(path)));
    std::filesystem::permissions(main, std::filesystem::perms(0644));
    EXPECT_TRUE(cs___ConfigStoreSaveToFile(store("a 2"), path));
    EXPECT_EQ(std::filesystem::status(main).permissions(), std::filesystem::perms(0600)) << "it may hold a key";
    EXPECT_EQ(load(), "a 2");
}

TEST_F(ConfigStore, KeepsTheOldFilesWhenTheNewOnesCantBeWritten) {
    EXPECT_TRUE(save(store("a 1")));
    std::filesystem::create_directory(main.string() + ".unfinished");
    EXPECT_FALSE(save(store("a 2")));
    EXPECT_EQ(load(), "a 1");
    std::filesystem::remove(main.string() + ".unfinished");
    std::filesystem::create_directory(backup.string() + ".unfinished");
    EXPECT_FALSE(save(store("a 3")));
    EXPECT_EQ(load(), "a 3");
    EXPECT_NE(contentOf(backup).find("a 2"), std::string::npos);
}

// The edit comes when the new file is ready to take the old one's place, or up to a millisecond later.
TEST_F(ConfigStore, ReplacesNoEdit) {
    Ref<PbBuffer> old = pb::buffer("old"), fresh = pb::buffer("fresh");
    for (int i = 0; i < 200; ++i) {
        bool isMissing = i % 2 == 0;
        if (isMissing) std::filesystem::remove(main);
        else write(main, "old");
        std::jthread editor([&] {
            auto isFresh = [](const std::string& name) { return contentOf(name) == "fresh"; };
            write(directory / "edited", "edit");
            while (!isFresh(main.string() + ".unfinished") && !isFresh(main)) std::this_thread::yield();
            std::this_thread::sleep_for(std::chrono::microseconds(i * 5));
            std::filesystem::rename(directory / "edited", main);
        });
        cs___ConfigStoreReplace(PB_FALSE, isMissing ? nullptr : static_cast<PbBuffer*>(old), fresh);
        editor.join();
        ASSERT_EQ(contentOf(main), "edit") << i;
    }
    EXPECT_TRUE(cs___ConfigStoreReplace(PB_FALSE, Ref(pb::buffer("edit")), fresh));
    EXPECT_EQ(contentOf(main), "fresh");
}

static void saveWhileModulesStop() {
    csConfigGather();
    csConfigSetConfig(store(""));
    EXPECT_TRUE(cs___ConfigStoreSave(Ref(csConfigConfig(nullptr))));
}

extern "C" PbModule testsaver___module;
PB_MODULE(testsaver, "Test", "1.0", "cs", "", nullptr, nullptr, saveWhileModulesStop);

TEST_F(ConfigStore, HasAllObjectsUntilTheLastModuleStops) {
    ASSERT_TRUE(pbRuntimeTryRegisterModule(&testsaver___module));
    csConfigSetConfig(store("objects { a { sort CS_STUB; config { a 1; }; }; }"));
    csObjectTableSet(Ref(record("b", csStubObj(Ref(csStubCreate())))));
    restart(directory.string() + "/");
    std::string saved = load();
    EXPECT_NE(saved.find("a { config { a 1 }"), std::string::npos) << saved;
    EXPECT_NE(saved.find("b { config {}"), std::string::npos) << "nobody has saved it before: " << saved;
}

TEST_F(ConfigStore, SavesNothingThatCantBeReadAgain) {
    ASSERT_TRUE(save(store("a 1")));
    std::string deep;
    for (int i = 0; i < 96; ++i) deep = "d {;" + deep + "};";
    csConfigSetConfig(store("objects { x { sort TEST_UNKNOWN; config {;" + deep + "}; }; }"));
    EXPECT_FALSE(save(Ref(csConfigConfig(nullptr)))) << "wrapping the object takes it past the reader's limit";
    EXPECT_EQ(load(), "a 1");
    EXPECT_EQ(contentOf(backup), contentOf(main));
    csConfigSetConfig(store("objects {}"));
}
