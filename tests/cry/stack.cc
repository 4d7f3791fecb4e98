// The X.509 stack with its options and sessions, and the system's list.
#include <sys/mount.h>
#include "cry/tools.h"
#include "cs/cs.h"
#include "support/network.h"
#include "support/probe.h"
#include "support/trace.h"

// The modules call these two functions in place of the originals. So a test can set the wall clock, and an hour between
// two looks need not take an hour.
static std::atomic<time_t> clockError = 0;  // in seconds
// A divisor, so it must never be 0. At 1 the delays stay as they are.
static std::atomic<int64_t> timerSpeed = 1;

// The real time comes from clock_gettime, so the shift reaches callers of time() but nobody who
// asks the clock directly. As in the C library, the result is returned and, if the pointer is not
// null, stored there as well.
extern "C" time_t time(time_t* result) noexcept {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    time_t shown = now.tv_sec + clockError;
    if (result) *result = shown;
    return shown;
}

// The delay is divided when the timer is set, so a test must choose timerSpeed before the timer
// starts; a later change leaves a pending one alone. The division is whole: an hour of 3,600,000
// ms at speed 20,000 becomes 180 ms, and a delay shorter than the speed becomes 0.
extern "C" void pbTimerSchedule(PbTimer* timer, int64_t milliseconds) {
    pbTimerScheduleAt(timer, pbTimestamp() + milliseconds / timerSpeed);
}

// Values that cannot be read are dropped, not reported: an unknown mode name, an identifier in
// lower case, a number where a store belongs. Numbers that stand for a known mode or flag turn
// into names.
TEST(StackOptions, AreNormalized) {
    const char* all = R"(identityMode CRY_X509_STACK_IDENTITY_MODE_VAULT; trustMode CRY_X509_STACK_TRUST_MODE_FIXED
        identityVaultIdentifier ABCDEF0123456789ABCDEF0123456789; policyFlags ""
        trustedSans [ { type CRY_X509_SAN_TYPE_DNS_NAME; dnsName a.test; }; ])";
    // In the last case 20 has two bits set, yet a single flag name comes back: a bit without a
    // name is lost.
    const std::pair<const char*, const char*> cases[] = {
        {all, all},
        {"identityMode CRY_X509_STACK_IDENTITY_MODE_VAULTS; identityVaultIdentifier abcdef0123456789abcdef0123456789;"
         "identity 1; trustMode 3; trustedCertificates [ junk; ]",
         ""},
        {"trustMode 1; policyFlags 20",
         "trustMode CRY_X509_STACK_TRUST_MODE_SYSTEM; policyFlags CRY_X509_POLICY_FLAG_DISABLE_WILDCARD_PROCESSING"},
    };
    for (auto [given, stored] : cases)
        EXPECT_EQ(shown(Ref(csSortNormalizeConfig(cryX509StackSort(), store(given), PB_FALSE, PB_FALSE))),
                  shown(store(stored)));

    // Writing the defaults out and reading them back gives options with the same values that are
    // still not equal to untouched ones. So equality looks at more than the values in effect.
    Ref<CryX509StackOptions> untouched = cryX509StackOptionsCreate();
    Ref<PbStore> defaults = cryX509StackOptionsStore(untouched, PB_TRUE, PB_TRUE);
    EXPECT_EQ(shown(defaults), shown(store(R"(identityMode CRY_X509_STACK_IDENTITY_MODE_FIXED; policyFlags ""
                                              trustMode CRY_X509_STACK_TRUST_MODE_FIXED)")));
    EXPECT_FALSE(cryX509StackOptionsEquals(untouched, Ref(cryX509StackOptionsRestore(defaults))));
}

// Holds two identities of one authority and options that start with identity a and trust in the
// authority. The stack stays null until create() is called, so a test can alter the options first.
// The credentials are initialized from the authority and must stay declared after it.
struct Stack : WithOpenssl {
    // Both variables are global to the program, so a value left behind would change the clock and
    // the timers of later tests.
    ~Stack() {
        clockError = 0;
        timerSpeed = 1;
    }

    CertificateAuthority authority;
    Credentials a = authority.issue("a", ""), b = authority.issue("b", "");
    Ref<CryX509StackOptions> options = x509Options(a, {authority.own});
    Ref<CryX509Stack> stack;

    void create() { stack = cryX509StackCreate(options, nullptr); }

    // Each call makes a new session, which shows the present state of the stack. A session that a
    // test holds on to keeps the state it began with, and that is what the tests compare.
    Ref<CryX509Session> session() const { return cryX509SessionCreate(stack, nullptr); }

    std::string trusted() const { return subjectsOf(cryX509SessionTrustedCertificates(session())); }

    // False also when the session has no identity at all.
    bool presents(const Credentials& own) const {
        Ref<CryX509Identity> identity = cryX509SessionIdentity(session());
        return identity && cryX509IdentityEquals(identity, identityOf(own));
    }

    // New options take effect some time after the call, so this polls until a new session hands
    // out the very object that was set. It compares pointers: with an object that is in effect
    // already, the wait would end at once and prove nothing.
    void commit(CryX509StackOptions* next) const {
        cryX509StackSetOptions(stack, next);
        EXPECT_TRUE(eventually([&] { return Ref(cryX509SessionOptions(session())) == next; }));
    }

    // Sets the options and tells what a session from before has learnt of them.
    std::string changesOfCommit() const {
        // This session must exist before the commit, or there would be nothing for it to learn.
        // Its flags are read without a further wait: once new sessions show the options, older
        // ones must know already. If both have changed, the result is "identity trust ", with the
        // space at the end.
        Ref<CryX509Session> before = session();
        commit(options);
        return (cryX509SessionIdentityChanged(before) ? "identity "s : ""s) +
               (cryX509SessionTrustChanged(before) ? "trust " : "");
    }
};

TEST_F(Stack, TellsOlderSessionsWhatHasChanged) {
    create();
    Ref<CryX509Session> first = session();
    EXPECT_TRUE(presents(a));
    // Sessions of an unchanged stack share one X509_STORE.
    EXPECT_EQ(cry___X509SessionPeekOpensslX509Store(first), cry___X509SessionPeekOpensslX509Store(session()));

    // Neither a policy flag nor an identity equal to the present one counts as a change for older
    // sessions.
    cryX509StackOptionsSetPolicyFlags(&options, CRY_X509_POLICY_FLAG_DISABLE_WILDCARD_PROCESSING);
    cryX509StackOptionsSetIdentity(&options, identityOf(a));
    EXPECT_EQ(changesOfCommit(), "");
    cryX509StackOptionsSetIdentity(&options, identityOf(b));
    EXPECT_EQ(changesOfCommit(), "identity ");
    cryX509StackOptionsSetTrustedSans(&options, sansOf({"a.test"}));
    EXPECT_EQ(changesOfCommit(), "trust ");
    // The synchronized certificates count for nothing while the trust mode is another one. The
    // switch of the mode below brings them in, and then the change of trust is told.
    cryX509StackOptionsSetSynchronizedTrustedCertificates(&options, certificatesOf({b}));
    EXPECT_EQ(changesOfCommit(), "");
    cryX509StackOptionsSetTrustMode(&options, CRY_X509_STACK_TRUST_MODE_SYNCHRONIZED);
    cryX509StackOptionsDelIdentity(&options);
    EXPECT_EQ(changesOfCommit(), "identity trust ");
    EXPECT_EQ(trusted(), "CN=authority|CN=b");
    EXPECT_FALSE(cryX509SessionHasIdentity(session()));

    // The first session must outlive the stack with its old state: identity a and a store with one
    // certificate, that of the authority, although the stack has moved on several times.
    stack = nullptr;
    EXPECT_TRUE(cryX509IdentityEquals(Ref(cryX509SessionIdentity(first)), identityOf(a)));
    EXPECT_EQ(sk_X509_OBJECT_num(X509_STORE_get0_objects(cry___X509SessionPeekOpensslX509Store(first))), 1);
    // Whoever registers after the change is told during the registration, so there is no wait
    // here.
    Watch late;
    cryX509SessionTrustChangedAddSignalable(first, late);
    EXPECT_TRUE(late.isTold());
}

TEST_F(Stack, SignalsNewOptionsButNoCommitThatChangesNothing) {
    Ref<PbIdentifier> identifier = pbIdentifierCreate();
    cryX509StackOptionsSetIdentityMode(&options, CRY_X509_STACK_IDENTITY_MODE_VAULT);
    cryX509StackOptionsSetIdentityVaultIdentifier(&options, identifier);
    create();
    Watch set, committed;
    cryX509StackUpdateAddSignalable(stack, set);
    // A copy, because commit() would not wait for an object that is in effect already. Equal
    // content still counts as new options, and the signal must have come by the time sessions show
    // them.
    commit(Ref(cryX509StackOptionsCreateFrom(options)));
    EXPECT_TRUE(set.isTold());

    cryX509StackUpdateAddSignalable(stack, committed);
    // Held until the comparison is done: it keeps the old X509_STORE alive, so a new store cannot
    // get the same address.
    Ref<CryX509Session> before = session();
    // There is no such item, but the deletion still makes the stack build a new X509_STORE. That
    // new store is the sign that the stack has finished, and only then does it mean something that
    // no signal came.
    cryVaultDelItem(identifier);
    EXPECT_TRUE(eventually([&] {
        return cry___X509SessionPeekOpensslX509Store(session()) != cry___X509SessionPeekOpensslX509Store(before);
    }));
    EXPECT_FALSE(committed.isTold());
    cryVaultSetItem(Ref(cryVaultItemCreateIdentity(identifier, identityOf(a))));
    EXPECT_TRUE(committed.wait());
    // The vault functions take no vault object, so an item left here would outlast the test.
    cryVaultDelItem(identifier);
}

TEST_F(Stack, GeneratesAnIdentityAndKeepsIt) {
    cryX509StackOptionsSetIdentityMode(&options, CRY_X509_STACK_IDENTITY_MODE_GENERATE);
    create();
    Ref<CryX509Identity> identity = cryX509SessionIdentity(session());
    ASSERT_TRUE(identity);
    Ref<CryX509Certificate> cert = cryX509IdentityCertificate(identity);
    Ref<CryPkeyPrivate> key = cryX509IdentityPrivateKey(identity);
    EXPECT_TRUE(cryX509CertificateCheckPrivateKey(cert, key));
    EXPECT_EQ(cryPkeyInfoBits(Ref(cryPkeyPrivateInfo(key))), 2048);
    EXPECT_EQ(printed(cryX509InfoSubject(Ref(cryX509CertificateInfo(cert)))),
              "CN=" + printed(pbRuntimeVersionProductFriendlyName()));

    // A change of trust alone must not touch the generated identity. If a new key were made here,
    // "identity " would be in the result.
    cryX509StackOptionsSetTrustedCertificates(&options, certificatesOf({}));
    EXPECT_EQ(changesOfCommit(), "trust ");
    // The default mode is the fixed one, so identity a, which has been in the options all along,
    // is presented again.
    cryX509StackOptionsSetIdentityModeDefault(&options);
    EXPECT_EQ(changesOfCommit(), "identity ");
    EXPECT_TRUE(presents(a));
}

TEST_F(Stack, RenewsAGeneratedCertificateThatIsNotValidNow) {
    constexpr time_t day = 24 * 60 * 60;
    // Set before create(), because a delay is divided at the moment its timer is scheduled.
    timerSpeed = 20'000;  // 0.18 s for an hour, and a minute for 14 days
    cryX509StackOptionsSetIdentityMode(&options, CRY_X509_STACK_IDENTITY_MODE_GENERATE);
    create();
    // The first step puts the clock before the start of the certificate that was just made. The
    // second goes 60 days forward from there. Each must lead to a new identity.
    for (time_t error : {-30 * day, 30 * day}) {
        Watch changed;
        Ref<CryX509Session> before = session();
        cryX509SessionIdentityChangedAddSignalable(before, changed);
        clockError = error;
        EXPECT_TRUE(changed.wait());

        Ref<CryX509Certificate> cert = cryX509IdentityCertificate(Ref(cryX509SessionIdentity(session())));
        // The seconds from the start of the new certificate to the shifted present. A certificate
        // begins a day before it is made, so about 86,400 are expected, with a minute to spare for
        // the run.
        int64_t age = 0;
        pbTimeDeltaSeconds(Ref(cryX509InfoValidFrom(Ref(cryX509CertificateInfo(cert)))), daysFromNow(0), &age);
        EXPECT_NEAR(age, day, 60);
    }
}

TEST_F(Stack, MakesItsKeysWhereNoConnectionWaits) {
    create();
    // Here -2 means that the callback has not run. It must not be mistaken for -1, the index
    // expected of a thread outside the low priority domain.
    std::atomic<int64_t> worker = -2;
    Ref<PbSignalable> onChange = pbSignalableCreateWithSignalFunc(
        call, Ref(probe([&] {
            // Runs in the thread that signals the change, and so tells where the stack did its
            // work.
            worker = pb___ProcessThisThreadIdx(Ref(pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW)));
        })));
    Ref<CryX509Session> before = session();
    cryX509SessionIdentityChangedAddSignalable(before, onChange);
    cryX509StackOptionsSetIdentityMode(&options, CRY_X509_STACK_IDENTITY_MODE_GENERATE);
    commit(options);
    // Read without a wait: the older session has to be signalled before a new one shows the
    // options.
    EXPECT_EQ(worker, -1) << "a worker that connections share made the key";
}

// Blocks each worker of the low priority domain and sets the options from the last one to become
// busy. If the stack needed one of these workers to take an identity, nobody would set isTaken and
// the three seconds would run out.
TEST_F(Stack, TakesANewIdentityWhileAllWorkersAreBusy) {
    create();
    std::atomic<bool> isTaken = false, isLate = false;
    Ref<PbSignalable> onChange = pbSignalableCreateWithSignalFunc(call, Ref(probe([&] { isTaken = true; })));
    Ref<CryX509Session> before = session();
    cryX509SessionIdentityChangedAddSignalable(before, onChange);
    cryX509StackOptionsSetIdentity(&options, identityOf(b));

    Ref<PbProcessDomain> workers = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
    int64_t workerCount = pbProcessDomainThreadCount(workers);
    std::atomic<int64_t> busyCount = 0;
    Ref<PbObj> work = probe([&] {
        auto begin = std::chrono::steady_clock::now();
        // Each increment yields a different number, so just one worker sees the full count. With
        // four workers it is the fourth, and by then the other three are held.
        if (++busyCount == workerCount) cryX509StackSetOptions(stack, options);
        while (!isTaken && !isLate)
            if (std::chrono::steady_clock::now() - begin > std::chrono::seconds(3)) isLate = true;
    });
    std::vector<Ref<PbProcess>> processes;
    for (int64_t i = 0; i < workerCount; ++i) {
        // Bound to thread i, so that two processes cannot share a worker and leave another one
        // free.
        processes.push_back(pb___ProcessCreateOnThread(workers, i, call, work, "busy"));
        pbProcessSchedule(processes.back());
    }
    EXPECT_TRUE(eventually([&] { return busyCount == workerCount && (isTaken || isLate); }));
    // The processes use local variables by reference, so they must have ended before the test
    // returns. That is also why the check above does not abort the test.
    for (PbProcess* process : processes) {
        pbProcessHalt(process);
        pb___ProcessEndWait(process);
    }
    EXPECT_FALSE(isLate);
}

TEST_F(Stack, FollowsItsItemInTheVault) {
    Ref<PbIdentifier> identifier = pbIdentifierCreate();
    cryX509StackOptionsSetIdentityMode(&options, CRY_X509_STACK_IDENTITY_MODE_VAULT);
    cryX509StackOptionsSetIdentityVaultIdentifier(&options, identifier);
    create();
    EXPECT_FALSE(cryX509SessionHasIdentity(session()));

    // The first round puts in an item that was missing, the second replaces it under the same
    // identifier.
    for (const Credentials& own : {a, b}) {
        Watch changed;
        Ref<CryX509Session> before = session();
        cryX509SessionIdentityChangedAddSignalable(before, changed);
        cryVaultSetItem(Ref(cryVaultItemCreateIdentity(identifier, identityOf(own))));
        EXPECT_TRUE(changed.wait());
        EXPECT_TRUE(presents(own));
    }
    cryVaultDelItem(identifier);
    EXPECT_TRUE(eventually([&] { return !cryX509SessionHasIdentity(session()); }));
}

// Counts the registrations of the whole program, not those of this stack. Vault and system mode
// together make the stack listen to both sources, and the commits make it work through them again.
TEST_F(Stack, LeavesNothingRegistered) {
    auto registrations = [] { return pbSortObjects(pb___SignalableImpSort()); };
    int64_t before = registrations();
    cryX509StackOptionsSetIdentityMode(&options, CRY_X509_STACK_IDENTITY_MODE_VAULT);
    cryX509StackOptionsSetTrustMode(&options, CRY_X509_STACK_TRUST_MODE_SYSTEM);
    create();
    for (int64_t flags = 0; flags < 3; ++flags) {
        cryX509StackOptionsSetPolicyFlags(&options, flags);
        changesOfCommit();
    }
    stack = nullptr;
    // Fewer than before is fine, too, since something from an earlier test may be released
    // meanwhile.
    EXPECT_TRUE(eventually([&] { return registrations() <= before; }));
}

TEST_F(Stack, IsConfiguredAndShowsItsKeyToNoTrace) {
    TraceRecord trace;
    // In the configuration an object has its class under "sort" and its options under "config".
    // The key in "objects" is the name by which it is looked up.
    Ref<PbStore> object = store("sort CRY_X509_STACK"), objects = store(""), config = store("");
    pb::put(&object, "config", Ref(cryX509StackOptionsStore(options, PB_FALSE, PB_TRUE)));
    pb::put(&objects, "x509", object);
    pb::put(&config, "objects", objects);
    csConfigSetConfig(config);
    stack = cryX509StackFrom(Ref(csObjectTableLookupObjectByName(text("x509"))));
    ASSERT_TRUE(stack);
    EXPECT_TRUE(presents(a));
    EXPECT_EQ(trusted(), "CN=authority");
    // Takes the object out of the configuration, which outlasts the test.
    csConfigSetConfig(store(""));

    // Shows that the identity was traced at all. Without this, an empty trace would pass the next
    // check.
    EXPECT_TRUE(trace.has("cryIdentity"));
    EXPECT_FALSE(trace.has("PRIVATE KEY"));
}

// The test's directory stands in place of the system's certificates.
struct SystemList : Stack {
    void SetUp() override {
        NEEDS_OWN_NETWORK();  // which comes with mounts of its own
        ASSERT_EQ(mount(directory.c_str(), "/etc/ssl/certs", nullptr, MS_BIND, nullptr), 0);
    }

    // GoogleTest calls this even if SetUp skipped the test, and then there is no mount to undo. It
    // runs before the fixture's directory is destroyed.
    void TearDown() override {
        if (hasOwnNetwork()) umount("/etc/ssl/certs");
    }

    // The new list is there when the reload returns. It belongs to the whole program, so a test
    // has to reload before it relies on the content.
    static std::string reloaded() {
        cry___X509SystemTrustedCertificatesReload();
        return subjectsOf(cryX509SystemTrustedCertificates());
    }
};

TEST_F(SystemList, IsReadFromTheFileThatThereIs) {
    EXPECT_EQ(reloaded(), "");
    write("ca-certificates.crt", a.certificate());
    EXPECT_EQ(reloaded(), "CN=a");
    // The bundle wins over the other file. Text and private keys between the certificates are
    // passed over, and the order of the file is kept.
    write("ca-bundle.crt", "# Főtanúsítvány\n" + b.certificate() + b.key() + a.certificate());
    EXPECT_EQ(reloaded(), "CN=b|CN=a");
    // A bundle without a certificate still wins: the list becomes empty and does not fall back to
    // the other file.
    write("ca-bundle.crt", "junk");
    EXPECT_EQ(reloaded(), "");
}

TEST_F(SystemList, TakesWhatCanBeRead) {
    TraceRecord trace;
    // The damaged copy has a character in its middle that base64 does not know; the endless one
    // stops before its END line.
    std::string whole = b.certificate(), damaged = whole, endless = whole;
    damaged[whole.size() / 2] = '!';
    endless.resize(whole.find("-----END"));
    // The endless block is followed by a whole one, so the reader has to begin anew at the next
    // BEGIN line. A byte that is not UTF-8 and an end of file inside a block must not cost the
    // good certificates either. Of the copies of b, just the whole one counts.
    write("ca-bundle.crt", openssl("x509 -text -in " + a.certificateFile) + damaged + "N\xE9v\n" + endless + whole +
                               b.key() + authority.own.certificate() + endless);
    EXPECT_EQ(reloaded(), "CN=a|CN=b|CN=authority");
    EXPECT_TRUE(trace.has("is no certificate"));
}

TEST_F(SystemList, IsReadAgainSoonWhenItWasMissing) {
    timerSpeed = 1000;  // 60 ms for a minute, and 43 s for 12 hours
    EXPECT_EQ(reloaded(), "");
    // No reload is called after this, so only a timer can bring the new file in.
    write("ca-bundle.crt", a.certificate());
    EXPECT_TRUE(eventually([] { return subjectsOf(cryX509SystemTrustedCertificates()) == "CN=a"; }));
}

TEST_F(SystemList, IsFollowedByAStack) {
    write("ca-bundle.crt", a.certificate() + b.certificate());
    reloaded();
    cryX509StackOptionsSetTrustMode(&options, CRY_X509_STACK_TRUST_MODE_SYSTEM);
    create();
    // The options' own certificate comes first, then those of the system in the order of the file.
    EXPECT_EQ(trusted(), "CN=authority|CN=a|CN=b");

    Watch listChanged, trustChanged;
    Ref<CryX509Session> before = session();
    cryX509SystemTrustedCertificatesAddSignalable(listChanged);
    cryX509SessionTrustChangedAddSignalable(before, trustChanged);
    // Reading the same content again is no change.
    reloaded();
    EXPECT_FALSE(listChanged.isTold());

    // The same certificates in another order are a change. The list tells of it before the reload
    // returns, while the stack follows later and has to be waited for.
    write("ca-bundle.crt", b.certificate() + a.certificate());
    reloaded();
    EXPECT_TRUE(listChanged.isTold());
    EXPECT_TRUE(trustChanged.wait());
    EXPECT_EQ(trusted(), "CN=authority|CN=b|CN=a");
}

TEST(HaltedSystemList, StaysEmpty) {
    auto lengthAfterHalt = [] {
        cry___X509SystemHalt();
        cry___X509SystemTrustedCertificatesReload();
        return cryX509CertificatesCertificatesLength(Ref(cryX509SystemTrustedCertificates()));
    };
    // Runs in a child process, so that the halt does not reach the list of the other tests. The
    // exit code is 0 if the list is empty even after a reload.
    EXPECT_EXIT(_exit(lengthAfterHalt() != 0), testing::ExitedWithCode(0), "");
}
