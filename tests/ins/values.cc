/*
 * Sends option, policy and SRTP values through their stores and setters and checks what survives.
 * Most tests go from text to a store, to a value and back to text, so a dropped entry shows up as
 * missing output. Stack options and policies lose just their invalid entries, whereas an SRTP
 * setup is refused as a whole. Breaking the contract of a setter or constructor in code ends the
 * process instead.
 */
#include "ins/fixtures.h"

// Without includeDefaults only entries that were set are written, so an entry missing from the
// result was not accepted by the restore.
static std::string restored(const std::string& given, bool includeDefaults = false) {
    return shown(Ref(insStackOptionsStore(Ref(insStackOptionsRestore(store(given))), includeDefaults)));
}

TEST(StackOptions, StoreAllDefaultsOnRequest) {
    // These defaults are the same for both flavours; only certificateFlags and
    // cryX509StackFallbackMode differ. The stack name and the cipher list are not written even
    // when defaults are asked for.
    const std::string common =
        "; flags INS_STACK_FLAG_DISABLE_TLS_V1|INS_STACK_FLAG_DISABLE_TLS_V1_1; disablePurposeVerification true;"
        "handshakeTimeout 10000; dtlsMaxDatagram 1400; dtlsRenegotiateInterval -1; dtlsDebug false;"
        "opensslSecurityLevel INS_STACK_OPENSSL_SECURITY_LEVEL_SYSTEM";
    EXPECT_EQ(restored("", true), shown(store("defaults INS_STACK_DEFAULTS_STANDARD; certificateFlags \"\";"
                                              "cryX509StackFallbackMode INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK" +
                                              common)));
    EXPECT_EQ(
        restored("defaults INS_STACK_DEFAULTS_DTLS_SRTP", true),
        shown(store("defaults INS_STACK_DEFAULTS_DTLS_SRTP; certificateFlags "
                    "INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_CLIENT|INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_SERVER;"
                    "cryX509StackFallbackMode INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP" +
                    common)));
}

TEST(StackOptions, RestoreWhatIsValid) {
    const std::string all =
        "cryX509StackName a; flags INS_STACK_FLAG_DISABLE_DH_ECDH; disablePurposeVerification false; handshakeTimeout "
        "1;"
        "dtlsMaxDatagram 2; dtlsRenegotiateInterval 3; dtlsDebug true; opensslCipherList nonsense;"
        "opensslSecurityLevel INS_STACK_OPENSSL_SECURITY_LEVEL_128";

    // Unknown names, a stack name with a space and numbers out of range vanish one by one. An
    // interval of -1 is valid although 0 is not, and it is written back even though it equals the
    // default, because it was set. The fallback mode may be given as the number 1 and comes back
    // as its name.
    const struct {
        std::string given, expected;
    } cases[] = {
        {all, all},
        {"defaults INS_STACK_DEFAULTS_DTLS_SRTP", "defaults INS_STACK_DEFAULTS_DTLS_SRTP"},
        {"defaults X; cryX509StackName \"a b\"; cryX509StackFallbackMode X; opensslSecurityLevel 7", ""},
        {"handshakeTimeout 0; dtlsMaxDatagram -5; dtlsRenegotiateInterval 0", ""},
        {"dtlsRenegotiateInterval -1", "dtlsRenegotiateInterval -1"},
        {"cryX509StackFallbackMode 1", "cryX509StackFallbackMode INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP"},
        {"certificateFlags INS_STACK_CERTIFICATE_FLAG_DONT_DEMAND_CLIENT|INS_STACK_CERTIFICATE_FLAG_GENERATE_AD_HOC|"
         "INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT",
         withoutClientCertificates},
    };

    for (const auto& [given, expected] : cases) EXPECT_EQ(restored(given), shown(store(expected))) << given;
}

TEST(StackOptions, MoveOnlyTheirDefaultsWithTheFlavour) {
    Ref<InsStackOptions> options = insStackOptionsCreate();
    insStackOptionsSetCertificateFlags(&options, 0x83);
    // A second reference to the same options: the setter below has to leave this one as it was and
    // put the changed value into options alone.
    Ref<InsStackOptions> before = options;
    insStackOptionsSetDefaults(&options, INS_STACK_DEFAULTS_DTLS_SRTP);
    // The flags were set by hand, so the new flavour does not replace them with its own default;
    // 0x83 comes back as this one flag.
    EXPECT_EQ(insStackOptionsCertificateFlags(options), INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT);
    EXPECT_EQ(insStackOptionsCryX509StackFallbackMode(options), INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP);
    EXPECT_EQ(insStackOptionsCryX509StackFallbackMode(before), INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK);
    // Gives up the value set by hand, so the flavour decides again: 0xC is 0x4 and 0x8, the two
    // DONT_VALIDATE flags.
    insStackOptionsSetCertificateFlagsDefault(&options);
    EXPECT_EQ(insStackOptionsCertificateFlags(options), 0xC);

    // Deleting the interval is a choice of its own and no return to the default, hence both checks
    // are false.
    insStackOptionsDelDtlsRenegotiateInterval(&options);
    EXPECT_FALSE(insStackOptionsHasDtlsRenegotiateInterval(options));
    EXPECT_FALSE(insStackOptionsDtlsRenegotiateIntervalDefault(options));
}

TEST(StackOptions, TranslateCertificateFlagsForEachSide) {
    // 0x4 and 0x8 mirror each other, each giving policy flag 1 on one side only. The last two rows
    // cross over, 0x20 to 8 and 0x40 to 4, so a plain shift of the bits would not do.
    const struct {
        int64_t flags, asClient, asServer;
    } cases[] = {{0x3, 0, 0}, {0x4, 0, 1}, {0x8, 1, 0}, {0x10, 2, 2}, {0x20, 8, 8}, {0x40, 4, 4}};

    for (auto [flags, asClient, asServer] : cases) {
        EXPECT_EQ(insStackCertificateFlagsToCryX509PolicyFlags(flags, INS_MODE_CLIENT), asClient) << flags;
        EXPECT_EQ(insStackCertificateFlagsToCryX509PolicyFlags(flags, INS_MODE_SERVER), asServer) << flags;
    }
}

TEST(Policy, KeepsValidNamesInItsStore) {
    Ref<InsPolicy> policy = policyAccepting("a.test");
    insPolicySetSniServerName(&policy, text("bücher.test"));
    Ref<InsPolicy> copy = insPolicyRestore(Ref(insPolicyStore(policy)));
    EXPECT_EQ(printed(insPolicySniServerName(copy)), "bücher.test");
    EXPECT_TRUE(cryX509SansEquals(Ref(insPolicyAcceptableSans(copy)), sansOf({"a.test"})));

    // The empty label in a..b makes the name invalid, yet the restore still returns a policy, just
    // without the two entries.
    Ref<InsPolicy> invalid = insPolicyRestore(store("sniServerName a..b; acceptableSans x"));
    EXPECT_EQ(shown(Ref(insPolicyStore(invalid))), shown(store("")));
}

TEST(SrtpValues, GoThroughTheirStores) {
    Ref<InsDtlsSrtpOptions> options = insDtlsSrtpOptionsCreate();
    // 0x1C is 0x10, 0x8 and 0x4; the 0x10 does not survive, which leaves 0xC.
    insDtlsSrtpOptionsSetProfiles(&options, 0x1C);
    EXPECT_EQ(insDtlsSrtpOptionsProfiles(Ref(insDtlsSrtpOptionsRestore(Ref(insDtlsSrtpOptionsStore(options))))), 0xC);

    const std::string profile = "profile INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_32";
    const std::string keys = "; keySaltSend YWJj; keySaltReceive eHl6";
    Ref<InsDtlsSrtpSetup> setup = insDtlsSrtpSetupTryRestore(store(profile + keys));
    ASSERT_TRUE(setup);
    EXPECT_EQ(pb::bytes(Ref(insDtlsSrtpSetupKeySaltSend(setup))), "abc");
    EXPECT_EQ(shown(Ref(insDtlsSrtpSetupStore(setup))), shown(store(profile + keys)));

    // In turn: an unknown profile, two profiles at once, a missing receive key and a send key that
    // is not valid base64. Each one alone makes the result null.
    for (std::string broken : {"profile X" + keys, profile + "|INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_80" + keys,
                               profile + "; keySaltSend YWJj", profile + "; keySaltSend Y; keySaltReceive eHl6"})
        EXPECT_TRUE(isNull(insDtlsSrtpSetupTryRestore(store(broken)))) << broken;
}

TEST(ValuesDeathTest, EndTheProcessOnBrokenContracts) {
    Ref<InsStackOptions> options = insStackOptionsCreate();
    Ref<PbBuffer> key = pbBufferCreate();
    // The same 0 that a restore quietly drops is fatal here. The statement runs in a child
    // process, and the text is matched against its error output.
    EXPECT_DEATH(insStackOptionsSetHandshakeTimeout(&options, 0), "handshakeTimeout > 0");
    // 0x5 has two bits set, but a setup takes a single profile.
    EXPECT_DEATH(isNull(insDtlsSrtpSetupCreate(0x5, key, key)), "pbIntBitCount");
}
