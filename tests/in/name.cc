// Punycode and domain names. The expected ASCII forms are those of Python's codecs, or of RFC 3492, section 7.1.
#include "in/fixtures.h"

TEST(Punycode, EncodesAndDecodes) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"Abc", "Abc-"},
        {"ü", "tda"},
        {"a-ü", "a--yka"},
        {"他们为什么不说中文", "ihqwcrb4cv8a8dqg056pqjye"},
        {"Pročprostěnemluvíčesky", "Proprostnemluvesky-uyb24dma41a"},
        {"3年B組金八先生", "3B-ww4c5e180e575a65lsy2b"},
        {"\U0010FFFE", "cn32g"},
    };
    for (auto [plain, encoded] : cases) {
        SCOPED_TRACE(encoded);
        int64_t plainLength = pbStringLength(text(plain));
        int64_t encodedLength = pbStringLength(text(encoded));
        EXPECT_EQ(printed(inDnsPunycodeTryEncode(text(plain), -1)), encoded);
        EXPECT_EQ(printed(inDnsPunycodeTryEncode(text(plain), encodedLength)), encoded);
        EXPECT_EQ(printed(inDnsPunycodeTryDecode(text(encoded), plainLength)), plain);
        if (plainLength == 0) continue;
        EXPECT_TRUE(isNull(inDnsPunycodeTryEncode(text(plain), encodedLength - 1)));
        EXPECT_TRUE(isNull(inDnsPunycodeTryDecode(text(encoded), plainLength - 1)));
    }
    EXPECT_EQ(printed(inDnsPunycodeTryDecode(text("TDA"), -1)), "ü");
    EXPECT_TRUE(isNull(inDnsPunycodeTryEncode(text("\U0010FFFF"), -1)));
}

TEST(Punycode, RefusesWhatIsNotPunycode) {
    for (const char* bad : {"-abc", "-", "ü-tda", "td", "t_a", "en32g", "99999999999999999999999999a"})
        EXPECT_TRUE(isNull(inDnsPunycodeTryDecode(text(bad), -1))) << bad;
}

TEST(DomainName, HasAnAsciiAndAUnicodeForm) {
    const std::string longest(63, 'a');

    const struct {
        std::string written, ascii, unicode;
    } cases[] = {
        {"Example.COM", "Example.COM", "Example.COM"},
        {"example.com.", "example.com", "example.com"},
        {"a。b．c｡", "a.b.c", "a.b.c"},
        {"_sip._udp." + longest, "_sip._udp." + longest, "_sip._udp." + longest},
        {"2001:db8::1", "2001:db8::1", "2001:db8::1"},
        {"BÜCHER.de", "xn--bcher-kva.de", "BÜCHER.de"},
        {"straße", "strasse", "straße"},
        {"xn--bcher-kva.de", "xn--bcher-kva.de", "bücher.de"},
        {"XN--BCHER-KVA", "XN--BCHER-KVA", "BüCHER"},
        {"ｘｎ--bcher-kva", "xn--bcher-kva", "bücher"},
        {"xn--td", "xn--td", "xn--td"},                 // no Punycode
        {"xn--abc-", "xn--abc-", "xn--abc-"},           // not the ASCII form of what it decodes to
        {"xn--ab-r13a", "xn--ab-r13a", "xn--ab-r13a"},  // would decode to two labels
    };

    for (const auto& [written, ascii, unicode] : cases) {
        ASSERT_TRUE(inDnsIdnaDomainNameOk(text(written))) << written;
        EXPECT_EQ(printed(inDnsIdnaDomainNameToAscii(text(written))), ascii);
        EXPECT_EQ(printed(inDnsIdnaDomainNameToUnicode(text(written))), unicode);
    }
}

TEST(DomainName, IsInvalidWithoutAnAsciiForm) {
    const std::string cases[] = {
        "",
        ".",
        ".a",
        "a..b",
        "a..",
        "ü。。a",
        std::string(64, 'a'),
        "xn--ü",
        std::string(56, 'a') + "ü",  // 64 characters when it is encoded
        "\u00AD",                    // nameprep leaves nothing of it
        "a\uE000",                   // nameprep prohibits it
        "a\u2024",                   // nameprep makes a full stop of it
    };
    for (const std::string& bad : cases) EXPECT_FALSE(inDnsIdnaDomainNameOk(text(bad))) << bad;
    EXPECT_TRUE(inDnsIdnaDomainNameOk(text(std::string(55, 'a') + "ü")));
    EXPECT_DEATH(Ref(inDnsIdnaDomainNameToAscii(text("a..b"))), "sv");
}

TEST(DomainName, EqualsWhatDnsTakesForTheSame) {
    const struct {
        const char *a, *b;
        bool areEqual;
    } cases[] = {
        {"Example.com.", "example.COM", true},
        {"Bücher.de", "XN--BCHER-KVA.DE", true},
        {"ａ.de", "a.de", true},
        {"a.de", "a.de.de", false},
        {"xn--mae-hgz.de", "masse.de", false},
    };

    for (auto [a, b, areEqual] : cases) EXPECT_EQ(inDnsIdnaDomainNameEquals(text(a), text(b)), areEqual) << a;
}

TEST(DomainName, ConsistsOfLabels) {
    Ref<PbVector> labels = in___DnsIdnaLabelsTrySplit(text("*。Bücher.de."), PB_TRUE, PB_FALSE);
    EXPECT_EQ(pbVectorLength(labels), 3);
    EXPECT_EQ(printed(in___DnsIdnaLabelsCompose(labels)), "*.Bücher.de");

    EXPECT_EQ(printed(inDnsIdnaLabelToAscii(text("first.last"))), "first.last");
    EXPECT_EQ(printed(inDnsIdnaLabelToUnicode(text("xn--tda"))), "ü");
    EXPECT_DEATH(Ref(inDnsIdnaLabelToAscii(text(""))), "inDnsIdnaLabelOk\\( idnLabel \\)");

    EXPECT_FALSE(in___DnsIdnaDomainNameOk(text("ẞ"), PB_FALSE, PB_FALSE)) << "it is newer than Unicode 3.2";
    EXPECT_TRUE(in___DnsIdnaDomainNameOk(text("A-1.ü"), PB_TRUE, PB_TRUE));
    for (const char* bad : {"_sip.de", "-a", "a-"})
        EXPECT_FALSE(in___DnsIdnaDomainNameOk(text(bad), PB_TRUE, PB_TRUE)) << bad;
}
