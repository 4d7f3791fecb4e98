#include "cry/tools.h"

static Ref<CryX509San> san(const char* host) { return cryX509SanTryCreateFromHost(text(host)); }

TEST(San, MatchesAsDnsDoesAndByOneWildcardLabel) {
    enum Match { never, byWildcard, always };

    const std::tuple<const char*, const char*, Match> cases[] = {
        {"A.Example.Net.", "a.example.net", always},
        {"bücher.example", "xn--bcher-kva.example", always},
        {"[2001:db8::1]", "[2001:DB8:0::1]", always},
        {"*.example.net", "A.example.net", byWildcard},
        {"*.example.net", "a。example.net", byWildcard},
        {"*.example.net", "example.net", never},
        {"*.example.net", "a.b.example.net", never},
        {"a*.example.net", "ab.example.net", never},
        {"a.*.net", "a.example.net", never},
        {"*.", "a.b", never},
        {"*.", "a", never},
        {"*", "a", never},
        {"*.0.2.1", "192.0.2.1", never},
        {"192.0.2.1", "192.0.2.2", never},
    };
    for (auto [a, b, match] : cases) {
        SCOPED_TRACE(a + " and "s + b);
        EXPECT_EQ(cryX509SanEqualsWildcard(san(a), san(b), PB_FALSE), match == always);
        EXPECT_EQ(cryX509SanEqualsWildcard(san(a), san(b), PB_TRUE), match != never);
        EXPECT_EQ(cryX509SanEqualsWildcard(san(b), san(a), PB_TRUE), match != never);
    }
    EXPECT_FALSE(cryX509SanEqualsWildcard(san("192.0.2.1"), Ref(cryX509SanCreateDnsName(text("192.0.2.1"))), PB_TRUE));
    EXPECT_FALSE(san("a..b"));
}

TEST(Sans, AreAnOrderedSet) {
    Ref<CryX509Sans> sans = sansOf({"192.0.2.1", "b.test", "B.test", "b.test"}), shared = sans;
    cryX509SansInclude(&sans, sansOf({"a.test", "b.test"}));
    cryX509SansDel(&sans, san("B.test"));
    EXPECT_EQ(namesOf(sans), "a.test|b.test|192.0.2.1");
    EXPECT_EQ(namesOf(shared), "B.test|b.test|192.0.2.1");
    EXPECT_FALSE(cryX509SansHas(sans, san("A.test")));
    EXPECT_TRUE(cryX509SansHasMatch(sans, sansOf({"0.test", "B.TEST"}), PB_FALSE));
    EXPECT_FALSE(cryX509SansHasMatch(sans, sansOf({}), PB_TRUE));

    Ref<PbStore> stored = cryX509SansStore(sans);
    for (const char* invalid : {"type CRY_X509_SAN_TYPE_IP_ADDRESS; ipAddress c.test",
                                "type CRY_X509_SAN_TYPE_DNS_NAME; dnsName c..test", "dnsName c.test"})
        pbStorePrependStore(&stored, store(invalid));
    Ref<CryX509Sans> restored = cryX509SansRestore(stored);
    EXPECT_EQ(namesOf(restored), namesOf(sans));
    EXPECT_EQ(shown(Ref(cryX509SansStore(restored))), shown(stored)) << "what can't be read is kept";
    cryX509SansClear(&restored);
    EXPECT_TRUE(cryX509SansEquals(restored, sansOf({})));
}

static Ref<CryX509Sans> decoded(int type, const std::string& bytes) {
    ASN1_STRING* string = ASN1_STRING_type_new(type == GEN_IPADD ? V_ASN1_OCTET_STRING : V_ASN1_IA5STRING);
    ASN1_STRING_set(string, bytes.data(), int(bytes.size()));
    GENERAL_NAME* name = GENERAL_NAME_new();
    GENERAL_NAME_set0_value(name, type, string);
    cry::Owned<GENERAL_NAMES> names(GENERAL_NAMES_new());
    sk_GENERAL_NAME_push(names.get(), name);
    return cry___X509SansCreateFromOpensslSubjectAltNames(names.get());
}

TEST(Sans, OfACertificateAreTakenOnlyForWhatTheyAre) {
    std::string longest = "a";
    while (longest.size() < 255) longest += ".a";
    const std::tuple<int, std::string, const char*> cases[] = {
        {GEN_DNS, "A.Example.Net", "a.example.net"},
        {GEN_DNS, "XN--BCHER-KVA.example", "bücher.example"},
        {GEN_DNS, "xn--a-83t", "xn--a-83t"},            // would decode to "。a", with an empty label
        {GEN_DNS, "xn--ab-r13a", "xn--ab-r13a"},        // would decode to "a。b"
        {GEN_DNS, "xn--fa-64s.Test", "fa\u1E9E.Test"},  // would be folded to "fass.test"
        {GEN_DNS, "exam\xADple.net", ""},               // nameprep would drop the soft hyphen
        {GEN_DNS, longest, longest.c_str()},
        {GEN_DNS, longest + 'a', ""},
        {GEN_DNS, "sip.example.net\0.evil.example"s, ""},
        {GEN_DNS, "a..b", ""},
        {GEN_DNS, "", ""},
        {GEN_IPADD, "\xC0\0\2\1"s, "192.0.2.1"},
        {GEN_IPADD, std::string(15, 0) + '\1', "::1"},
        {GEN_IPADD, "12345", ""},
        {GEN_IPADD, "", ""},
        {GEN_EMAIL, "a.example.net", ""},
    };
    for (const auto& [type, bytes, expected] : cases) EXPECT_EQ(namesOf(decoded(type, bytes)), expected) << bytes;
    EXPECT_FALSE(cryX509SansHasMatch(decoded(GEN_DNS, "xn--ab-r13a"), sansOf({"a.b"}), PB_TRUE));
}
