#include "cry/tools.h"
#include "support/network.h"
#include "support/trace.h"

namespace fs = std::filesystem;

// Has a data directory of its own, which a runtime reads from its environment when it starts.
struct Vault : testing::Test {
    const std::string usualPath = dataPath();
    Directory directory{"vault"};
    fs::path main = directory / "cry_vault.qjstore", backup = directory / "cry_vault-backup.qjstore";
    fs::path aside = main.string() + ".unread-1";
    CertificateAuthority authority;

    static void restart(const std::string& dataPath) {
        pbRuntimeShutdown();
        setenv("QJ_MAROVEX_DATA_PATH", dataPath.c_str(), true);
        pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH | PB_RUNTIME_FLAG_SERVER, -1, nullptr, "test", nullptr,
                         nullptr);
        ASSERT_TRUE(pbRuntimeTryLoadModulesCstr("cry", -1));
    }

    void restart() const { restart(directory.string() + "/"); }

    Vault() { restart(); }

    ~Vault() { restart(usualPath); }

    // An identifier is 32 times one digit.
    static Ref<PbIdentifier> identifier(char digit) {
        return pbIdentifierTryCreateFromString(text(std::string(32, digit)));
    }

    void set(char digit) const {
        cryVaultSetItem(Ref(cryVaultItemCreateIdentity(identifier(digit), identityOf(authority.own))));
    }

    static std::string digits() {
        std::string all;
        for (CryVaultItem* item : pb::elements<CryVaultItem>(cryVaultItemsVector()))
            all += printed(pbIdentifierString(Ref(cryVaultItemIdentifier(item))))[0];
        return all;
    }

    std::string savedWithOnly(char digit) const {
        cry___VaultTryRestore(store(""));
        set(digit);
        EXPECT_TRUE(cry___VaultSave());
        return contentOf(main);
    }
};

TEST_F(Vault, SignalsEachChangeAndWritesNoFile) {
    EXPECT_FALSE(cry___VaultLoad());
    const std::function<void()> changes[] = {
        [&] { set('B'); },
        [&] { set('A'); },
        [&] { set('B'); },
        [&] { set('C'); },
        [&] { cryVaultDelItem(identifier('C')); },
        [&] { cryVaultDelItem(identifier('F')); },
    };
    for (const auto& change : changes) {
        Watch update, removed;
        cryVaultUpdateAddSignalable(update);
        cryVaultUpdateAddSignalable(removed);
        cryVaultUpdateDelSignalable(removed);
        EXPECT_FALSE(update.isTold());
        change();
        EXPECT_TRUE(update.isTold());
        EXPECT_FALSE(removed.isTold());
    }
    EXPECT_EQ(digits(), "AB");
    EXPECT_FALSE(fs::exists(main));
}

TEST_F(Vault, KeepsItsKeysAcrossARestartForItsOwnerAlone) {
    writeFile(main, "");
    writeFile(backup, "");
    fs::permissions(main, fs::perms(0644));
    savedWithOnly('A');
    Ref<PbStoreHeader> header;
    Ref(pbPathFileReadStore(Ref(pbPathTryDecode(text(main.string()))), &header));
    ASSERT_TRUE(header);
    EXPECT_EQ(printed(pbStoreHeaderType(header)), "CRY_VAULT");
    EXPECT_EQ(printed(pbStoreHeaderModuleVersion(header)), "0.1");
    EXPECT_TRUE(pbStoreHeaderHasInfo(header));
    EXPECT_EQ(fs::status(main).permissions(), fs::perms(0600));
    EXPECT_FALSE(fs::exists(backup));

    restart();
    Ref<CryVaultItem> item = cryVaultItem(identifier('A'));
    ASSERT_TRUE(item);
    EXPECT_TRUE(cryX509IdentityEquals(Ref(cryVaultItemIdentity(item)), identityOf(authority.own)));
}

TEST_F(Vault, FallsBackToItsBackup) {
    std::string good = savedWithOnly('A');
    writeFile(backup, savedWithOnly('B'));
    std::string foreign = good;
    foreign.replace(good.find("CRY_VAULT"), 3, "FOO");
    const std::pair<std::string, const char*> cases[] = {
        {good, "A"},
        {"items [\n]\n", ""},
        {"", "B"},
        {good.substr(0, good.find("items")), "B"},
        {good.substr(0, good.size() / 2), "B"},
        {foreign, "B"},
    };
    for (const auto& [content, expected] : cases) {
        writeFile(main, content);
        set('F');
        EXPECT_TRUE(cry___VaultLoad()) << content;
        EXPECT_EQ(digits(), expected) << content;
    }

    fs::remove(backup);
    EXPECT_FALSE(cry___VaultLoad());
    writeFile(main, "");
    EXPECT_TRUE(cry___VaultLoad());
    EXPECT_EQ(digits(), "");
}

TEST_F(Vault, LosesNoFileWhenTheDiskIsFull) {
    std::string good = savedWithOnly('A'), damaged = good + "broken {";
    const std::pair<std::string, std::string> cases[] = {{good, good}, {damaged, ""}, {"", damaged}};
    for (const auto& [inMain, inBackup] : cases) {
        writeFile(main, inMain);
        writeFile(backup, inBackup);
        restart();
        set('B');

        bool isSaved;
        {
            FullDisk disk;
            isSaved = cry___VaultSave();
        }
        EXPECT_FALSE(isSaved);
        EXPECT_EQ(contentOf(main), inMain);
        EXPECT_EQ(contentOf(backup), inBackup);
    }
}

TEST_F(Vault, SetsAsideWhatItCouldNotRead) {
    set('A');
    std::string good = savedWithOnly('B');
    auto with = [&good](const std::string& part, const std::string& replacement) {
        std::string changed = good;
        return changed.replace(changed.find(part), part.size(), replacement);
    };

    const struct {
        const char* what;
        std::string content;
        bool isWhole;
    } cases[] = {
        {"nothing is wrong", good, true},
        {"the last line is broken", good + "broken {", false},
        {"an item of a later version", with("TYPE_IDENTITY", "TYPE_LATER"), false},
        {"a key with a wrong character", with("PRIVATE KEY-----\"\n", "PRIVATE KEY-----\"\n \"!\"\n"), false},
    };

    for (const auto& [what, content, isWhole] : cases) {
        writeFile(main, content);
        fs::permissions(main, fs::perms(0644));
        restart();
        set('C');
        TraceRecord trace;
        EXPECT_TRUE(cry___VaultSave()) << what;
        EXPECT_EQ(contentOf(aside), isWhole ? "" : content) << what;
        if (!isWhole) {
            EXPECT_EQ(fs::status(aside).permissions(), fs::perms(0600)) << what;
        }
        EXPECT_EQ(trace.has("cry_vault.qjstore.unread-1"), !isWhole) << what;
        fs::remove(aside);

        set('D');
        EXPECT_TRUE(cry___VaultSave()) << what;
        EXPECT_FALSE(fs::exists(aside)) << "what the vault has written itself is no loss";
        EXPECT_FALSE(fs::exists(backup)) << what;
    }
}

// As when root has copied a file back, and the server runs as another user.
TEST_F(Vault, SetsAsideAnotherUsersFile) {
    if (!AsService::isPossible()) GTEST_SKIP() << "this user can't act as another one";
    std::string damaged = savedWithOnly('A') + "broken {";
    Ref<CryVaultItem> item = cryVaultItem(identifier('A'));
    ASSERT_EQ(chown(directory.c_str(), AsService::id, AsService::id), 0);
    for (int mode : {0644, 0600}) {
        writeFile(main, damaged);
        fs::permissions(main, fs::perms(mode));
        {
            AsService service;
            cry___VaultLoad();
            cryVaultSetItem(item);
            EXPECT_TRUE(cry___VaultSave()) << mode;
        }
        EXPECT_EQ(contentOf(aside), damaged) << mode;
        EXPECT_EQ(fs::status(aside).permissions(), fs::perms(0600)) << mode;
        fs::remove(aside);
        fs::remove(main);
    }
}

TEST_F(Vault, SavesIntoAMountedFile) {
    NEEDS_OWN_NETWORK();
    writeFile(main, "\n\n\n");  // from a crash while it was written
    restart();
    MountedFile mounted(main);
    savedWithOnly('A');
    EXPECT_FALSE(fs::exists(backup));
    restart();
    EXPECT_EQ(digits(), "A");
}

TEST_F(Vault, SkipsDamagedItems) {
    auto item = [](char digit, const std::string& rest) {
        return "{ identifier \"" + std::string(32, digit) + "\"; " + rest + "; };";
    };
    set('1');
    Ref<PbStore> stored = cry___VaultStore();
    Ref<PbStore> items = pbStoreStoreCstr(stored, "items", -1);
    std::string more = item('2', "identity { }") + item('a', "type 0; identity { }") + item('3', "type 0") +
                       item('4', "type 0; identity { }") + item('1', "type 0; identity { }");
    for (const auto& member : pb::members(pbStoreStoreCstr(store("more [ " + more + " ]"), "more", -1)))
        pbStoreAppendStore(&items, member.store);
    pb::put(&stored, "items", items);

    EXPECT_TRUE(cry___VaultTryRestore(stored));
    EXPECT_EQ(digits(), "14");
    EXPECT_FALSE(cryX509IdentityHasPrivateKey(Ref(cryVaultItemIdentity(Ref(cryVaultItem(identifier('1')))))))
        << "of two with one identifier the later stays";
}

TEST_F(Vault, DoesNothingOnceHalted) {
    std::string before = savedWithOnly('A');
    Watch update;
    cryVaultUpdateAddSignalable(update);
    cry___VaultHalt();
    EXPECT_TRUE(update.isTold());

    set('B');
    EXPECT_FALSE(cry___VaultLoad());
    EXPECT_FALSE(cry___VaultSave());
    EXPECT_EQ(digits(), "");
    EXPECT_EQ(pbStoreLength(Ref(cry___VaultStore())), 0);
    EXPECT_EQ(contentOf(main), before);
}
