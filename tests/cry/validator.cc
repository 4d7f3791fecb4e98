// Paths and names: who is accepted.
#include "cry/tools.h"
#include "support/probe.h"
#include "support/trace.h"

// The stack is released on return; the session goes on without it.
static Ref<CryX509Session> sessionWith(CryX509StackOptions* options) {
    return cryX509SessionCreate(Ref(cryX509StackCreate(options, nullptr)), nullptr);
}

// Waits for the end. The subjects of the chain, "(null)" for a success without one, or "refused".
static std::string verdictOf(Ref<CryX509Validator> validator) {
    Watch end, error;
    cryX509ValidatorEndAddSignalable(validator, end);
    cryX509ValidatorErrorAddSignalable(validator, error);
    EXPECT_TRUE(end.wait());
    // Success and failure exclude each other: either a result without an error signal, or an error
    // signal and no chain.
    if (!cryX509ValidatorError(validator)) {
        EXPECT_FALSE(error.isTold());
        return subjectsOf(cryX509ValidatorCertificateChain(validator));
    }
    EXPECT_TRUE(error.wait());
    EXPECT_FALSE(cryX509ValidatorHasCertificateChain(validator));
    return "refused";
}

struct Path : WithOpenssl {
    CertificateAuthority root{"root"};

    // The validator and the function for tokens must come to the same result.
    static std::string pathOf(const Credentials& peer, const std::vector<Credentials>& offered,
                              const std::vector<Credentials>& trusted, Ref<PbTime> time = nullptr) {
        Ref<CryX509Policy> policy = cryX509PolicyCreate();
        if (time) cryX509PolicySetTime(&policy, time);
        std::string verdict = verdictOf(cryX509ValidatorCreate(sessionWith(x509OptionsTrusting(trusted)), policy,
                                                               certificateOf(peer), certificatesOf(offered), nullptr));

        // The validator takes the present if the policy has no time, while this function is given
        // one in any case.
        Ref<CryX509Certificates> chain = cry___X509CertificateChainTryVerifyCertificate(
            certificateOf(peer), certificatesOf(offered), certificatesOf(trusted), time ? time : daysFromNow(0));
        EXPECT_EQ(chain ? subjectsOf(chain) : "refused", verdict);
        return verdict;
    }
};

TEST_F(Path, LeadsToAnyTrustedCertificate) {
    Credentials middle = root.issue("middle", "", asAuthority);
    Credentials peer = root.issue("peer", "", signedBy(middle));
    EXPECT_EQ(pathOf(peer, {middle}, {root.own}), "CN=peer|CN=middle|CN=root");
    // The path may end at a trusted certificate that is not a root, and a duplicate in the list
    // does no harm.
    EXPECT_EQ(pathOf(peer, {}, {middle, middle}), "CN=peer|CN=middle");
    EXPECT_EQ(pathOf(peer, {}, {peer}), "CN=peer");

    // Refused in turn: middle is missing; root is offered by the peer but not trusted; peer is no
    // authority and yet has signed.
    EXPECT_EQ(pathOf(peer, {}, {root.own}), "refused");
    EXPECT_EQ(pathOf(peer, {middle, root.own}, {}), "refused");
    EXPECT_EQ(pathOf(root.issue("below", "", signedBy(peer)), {peer, middle}, {root.own}), "refused");
    // Has the name of the real issuer but did not sign the peer, so the name alone must not make a
    // path.
    Credentials namesake = root.issue("middle", "", asAuthority);
    EXPECT_EQ(pathOf(peer, {}, {namesake}), "refused");
}

TEST_F(Path, IsJudgedAtTheGivenTime) {
    Credentials peer = root.issue("peer", "");
    EXPECT_EQ(pathOf(peer, {}, {root.own}, daysFromNow(1)), "CN=peer|CN=root");
    EXPECT_EQ(pathOf(peer, {}, {root.own}, daysFromNow(3)), "refused");
    EXPECT_EQ(pathOf(peer, {}, {root.own}, daysFromNow(-1)), "refused");
    // A year far beyond what a certificate can state must be refused, not ignored. If no time had
    // been created here, pathOf would judge at the present and the path would be accepted.
    EXPECT_EQ(pathOf(peer, {}, {root.own}, pbTimeTryCreateFromSystemTime(PB_INT_MAX / 2, 1, 1, 0, 0, 0)), "refused");
}

TEST_F(Path, HasNoWeakKeyOrSignature) {
    // The file is named after the size of the RSA key, which is too short to be accepted.
    openssl("genrsa -out 512 512");
    EXPECT_EQ(pathOf(root.issue("peer", "", "-key " + (directory / "512").string()), {}, {root.own}), "refused");

    // Its own signature uses SHA-1. That matters while the path runs through it to root, but not
    // where it is trusted itself.
    Credentials old = root.issue("old", "", asAuthority + "-sha1");
    Credentials peer = root.issue("peer", "", signedBy(old));
    EXPECT_EQ(pathOf(peer, {old}, {root.own}), "refused");
    EXPECT_EQ(pathOf(peer, {}, {old}), "CN=peer|CN=old") << "the signature on a trusted certificate does not matter";
}

// Two paths start at the peer: straight to the trusted root, or over a certificate with the root's
// name and key to old. At 36 hours from now old, valid for one day, has expired. The validator
// must find the first path although the peer offers the second.
TEST_F(Path, DoesNotFollowACrossSignatureToAnExpiredRoot) {
    openssl(
        "req -config /dev/null -x509 -days 1 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=old "
        "-keyout old.key -out old.pem " +
        asAuthority);
    Credentials old = {directory / "old.key", directory / "old.pem"};
    Credentials crossSigned = root.issue("root", "", asAuthority + signedBy(old) + "-key " + root.own.keyFile);
    Ref<PbTime> time = daysFromNow(1);
    pbTimeShiftHours(&time, 12);
    EXPECT_EQ(pathOf(root.issue("peer", ""), {crossSigned}, {old, root.own}, time), "CN=peer|CN=root");
}

struct Validator : WithOpenssl {
    CertificateAuthority root{"root"};
    Credentials peer = root.issue("subject.test", "DNS:a.example.net,DNS:*.b.example.net,IP:192.0.2.1");
    Ref<CryX509StackOptions> options = x509OptionsTrusting({root.own});
    Ref<CryX509Policy> policy = cryX509PolicyCreate();

    // However the path is known, the names count the same. A peer that was refused may come back with its ticket.
    bool isAccepted() const {
        Ref<CryX509Session> session = sessionWith(options);
        Ref<CryX509Certificate> cert = certificateOf(peer);
        bool accepted = verdictOf(cryX509ValidatorCreate(session, policy, cert, nullptr, nullptr)) != "refused";
        EXPECT_EQ(verdictOf(cry___X509ValidatorCreatePreValidated(session, policy, cert, nullptr)),
                  accepted ? "(null)" : "refused");
        Ref<CryX509Certificates> chain = certificatesOf({peer, root.own});
        EXPECT_EQ(verdictOf(cry___X509ValidatorCreateWithCertificateChain(session, policy, chain, nullptr)),
                  accepted ? subjectsOf(chain) : "refused");
        return accepted;
    }
};

constexpr int64_t noValidation = CRY_X509_POLICY_FLAG_DISABLE_VALIDATION;
constexpr int64_t noSubjectChecks = CRY_X509_POLICY_FLAG_DISABLE_SUBJECT_CHECKS;
constexpr int64_t noWildcards = CRY_X509_POLICY_FLAG_DISABLE_WILDCARD_PROCESSING;
constexpr int64_t lenient = CRY_X509_POLICY_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS;

TEST_F(Validator, WantsAnAcceptableName) {
    EXPECT_TRUE(isAccepted()) << "without a set, any name passes";

    const std::tuple<std::vector<std::string>, int64_t, bool> cases[] = {
        {{"other.test", "A.example.net"}, 0, true},
        {{"192.0.2.1"}, 0, true},
        {{"x.b.example.net"}, 0, true},
        {{"*.example.net"}, 0, true},
        {{"x.b.example.net"}, noWildcards, false},
        {{"subject.test"}, 0, false},
        {{}, 0, false},
        {{"other.test"}, noSubjectChecks, true},
        {{"other.test"}, noValidation, true},
        {{"192.0.2.7"}, lenient, true},
        {{"192.0.2.7"}, 0, false},
        {{"192.0.2.8"}, lenient, false},
        {{"192.0.2.7", "other.test"}, lenient, false},
    };
    cryX509PolicySetLenientSubjectChecksIpAddress(&policy, Ref(inAddressTryCreateFromCstr("192.0.2.7", -1)));
    for (const auto& [names, flags, expected] : cases) {
        SCOPED_TRACE(namesOf(sansOf(names)) + " with flags " + std::to_string(flags));
        cryX509PolicySetFlags(&policy, flags);
        // Without a set in the policy, the direct call below judges just the names it is given.
        // Then the same names go into the policy, and both ways must agree.
        cryX509PolicyDelAcceptableSans(&policy);
        Ref validator =
            cry___X509ValidatorCreatePreValidated(sessionWith(options), policy, certificateOf(peer), nullptr);
        EXPECT_EQ(cryX509ValidatorCheckSans(validator, sansOf(names)), expected);
        cryX509PolicySetAcceptableSans(&policy, sansOf(names));
        EXPECT_EQ(isAccepted(), expected);
    }
}

TEST_F(Validator, WantsATrustedNameWhateverTheFlagsSay) {
    cryX509PolicySetFlags(&policy, noValidation | noSubjectChecks);
    cryX509StackOptionsSetTrustedSans(&options, sansOf({"x.b.example.net"}));
    EXPECT_TRUE(isAccepted());

    // The policy itself still allows wildcards, so this flag of the stack's options must be what
    // refuses x.b.example.net.
    cryX509StackOptionsSetPolicyFlags(&options, noWildcards);
    EXPECT_FALSE(isAccepted()) << "the stack's flags count, too";

    cryX509StackOptionsSetTrustedSans(&options, sansOf({"subject.test"}));
    // This certificate has the trusted name in its subject and no names in its extension, which is
    // not enough.
    peer = root.issue("subject.test", "");
    EXPECT_FALSE(isAccepted());
}

// A trusted name that cannot be read is dropped, but the restriction stays. If the list counted as
// empty after that, it would let any name pass, as the first case "[ ]" does. So the mistyped name
// alone refuses the peer, and beside a right one it does no harm.
TEST_F(Validator, IsNoLessStrictWhenATrustedNameIsMistyped) {
    const std::string right = "{ type CRY_X509_SAN_TYPE_DNS_NAME; dnsName a.example.net; };";
    const std::string wrong = "{ type CRY_X509_SAN_TYPE_DNS_NAME; dnsName other.test; };";
    const std::string mistyped = "{ type CRY_X509_SAN_TYPE_DNS_NAME; dnsName .other.test; };";
    const std::pair<std::string, bool> cases[] = {
        {"[ ]", true},
        {'[' + right + mistyped + ']', true},
        {'[' + wrong + mistyped + ']', false},
        {'[' + mistyped + ']', false},
        {"[ a.example.net; ]", false},
        {"a.example.net", false},
    };
    const std::string trust = shown(Ref(cryX509StackOptionsStore(options, PB_FALSE, PB_FALSE)));
    for (const auto& [names, expected] : cases) {
        SCOPED_TRACE(names);
        options = cryX509StackOptionsRestore(store(trust + "trustedSans " + names));
        EXPECT_EQ(isAccepted(), expected);

        // Saving must not lose the restriction either, although the mistyped name is gone from the
        // list.
        options = cryX509StackOptionsRestore(Ref(cryX509StackOptionsStore(options, PB_FALSE, PB_FALSE)));
        EXPECT_EQ(isAccepted(), expected) << "after it was saved";
    }
}

TEST_F(Validator, TakesAStrangerOnlyWithoutValidation) {
    Ref<CryX509Session> session = sessionWith(x509OptionsTrusting({}));
    auto verdictWith = [&](int64_t flags) {
        cryX509PolicySetFlags(&policy, flags);
        return verdictOf(cryX509ValidatorCreate(session, policy, certificateOf(peer), nullptr, nullptr));
    };
    // With no trusted certificate there is no path, so the chain is the peer alone.
    EXPECT_EQ(verdictWith(noValidation), "CN=subject.test");

    // Begins after the accepted case, so the parts searched for below come from the refusal. Depth
    // 0 is the peer's own certificate.
    TraceRecord trace;
    EXPECT_EQ(verdictWith(noSubjectChecks | lenient), "refused");
    for (const char* part :
         {"! [cry___X509ValidatorImpStateInitial()] X509_verify_cert(): failed (error 20 at depth 0)",
          "crySuccess = false", "cryCertificateInfo"})
        EXPECT_TRUE(trace.has(part)) << part;
}

// The error must be set before the end is signalled, or a listener could take a refusal for a
// success. The callback reads it in the very moment of the signal, and the many rounds give a
// wrong order a chance to show.
TEST_F(Validator, ShowsItsErrorToWhoeverLearnsOfTheEnd) {
    cryX509PolicySetAcceptableSans(&policy, sansOf({"other.test"}));
    Ref<CryX509Session> session = sessionWith(options);
    Ref<CryX509Certificate> cert = certificateOf(peer);
    for (int round = 0; round < 300; ++round) {
        Ref<CryX509Validator> validator = cry___X509ValidatorCreatePreValidated(session, policy, cert, nullptr);
        // Stays -1 until the callback has run, which neither result of the query can be mistaken
        // for.
        std::atomic<int> seen = -1;
        Ref<PbSignalable> onEnd =
            pbSignalableCreateWithSignalFunc(call, Ref(probe([&] { seen = cryX509ValidatorError(validator); })));
        cryX509ValidatorEndAddSignalable(validator, onEnd);
        ASSERT_TRUE(eventually([&] { return seen != -1; }));
        ASSERT_EQ(seen, PB_TRUE);

        Ref(cryX509ValidatorCreate(session, policy, cert, nullptr, nullptr));  // released before or while it runs
    }
    // Validators given up before their end must go away as well, so the count has to come down to
    // 0.
    EXPECT_TRUE(eventually([] { return pbSortObjects(cry___X509ValidatorImpSort()) == 0; }));
}

// An empty set of acceptable names is kept, since it means something else than none. A flag
// without a name, an unreadable time and a host name in place of an address are dropped.
TEST(Policy, IsStored) {
    const char* all = R"x(flags "CRY_X509_POLICY_FLAG_DISABLE_SUBJECT_CHECKS"; time "UTC 2024-01-01 10:20:30 (Monday)"
        acceptableSans [ ]; lenientSubjectChecksIpAddress "192.0.2.7")x";
    const std::pair<const char*, const char*> cases[] = {
        {all, all},
        {"flags 16; time soon; lenientSubjectChecksIpAddress a.test", ""},
    };
    for (auto [given, stored] : cases)
        EXPECT_EQ(shown(Ref(cryX509PolicyStore(Ref(cryX509PolicyRestore(store(given)))))), shown(store(stored)));
}
