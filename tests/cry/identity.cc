// Identities, and how they are generated, exported and imported.
#include "cry/tools.h"
#include "support/pattern.h"

struct Identity : WithOpenssl {
    CertificateAuthority authority;
    Credentials own = authority.issue("own", "");
};

TEST_F(Identity, StoresItsKeyOnlyOnRequest) {
    Ref<CryX509Identity> identity = identityOf(own, {authority.own});
    Ref<PbStore> stored = cryX509IdentityStore(identity, PB_TRUE);
    EXPECT_TRUE(cryX509IdentityEquals(identity, Ref(cryX509IdentityRestore(stored))));

    Ref<CryX509Identity> withoutKey = cryX509IdentityRestore(Ref(cryX509IdentityStore(identity, PB_FALSE)));
    EXPECT_FALSE(cryX509IdentityHasPrivateKey(withoutKey));
    EXPECT_EQ(cryX509IdentityCompare(withoutKey, identity), -1);
    EXPECT_EQ(pbStoreLength(Ref(cryX509IdentityStore(Ref(cryX509IdentityCreate()), PB_TRUE))), 0);

    pb::put(&stored, "certificate", store("no certificate"));
    cryX509IdentityDelCertificate(&identity);
    EXPECT_TRUE(cryX509IdentityEquals(identity, Ref(cryX509IdentityRestore(stored)))) << "the rest is restored";
}

struct Generate : WithOpenssl {
    Ref<CryPkeyPrivate> key = cryTryGenerateEcKeyPair(CRY_PKEY_EC_NAMED_CURVE_PRIME256V1);

    Ref<CryX509Info> infoOf(PbString* domainName, PbString* commonName, int64_t days = 1) const {
        Ref<CryX509Certificate> cert = cryTryGenerateCertificate(key, domainName, commonName, days);
        return cert ? cryX509CertificateInfo(cert) : nullptr;
    }
};

TEST_F(Generate, ACertificateThatOpensslAccepts) {
    Ref<CryX509Certificate> cert =
        cryTryGenerateCertificateWithExtendedKeyUsage(key, text("bücher.example"), nullptr, 1, PB_TRUE, PB_TRUE);
    write("cert", written(cryX509CertificatePem(cert)));
    EXPECT_EQ(
        openssl("verify -check_ss_sig -CAfile cert -purpose sslserver -verify_hostname xn--bcher-kva.example cert"),
        "cert: OK\n");
    EXPECT_EQ(openssl("x509 -in cert -noout -subject -nameopt utf8 -ext "
                      "basicConstraints,keyUsage,subjectKeyIdentifier,extendedKeyUsage"),
              "subject=CN=bücher.example\nX509v3 Extended Key Usage: \n"
              "    TLS Web Client Authentication, TLS Web Server Authentication\n");
}

TEST_F(Generate, ASerialNumberThatNoOtherHas) {
    std::string before;
    for (int i = 0; i < 2; ++i) {
        write("cert", written(cryX509CertificatePem(Ref(cryTryGenerateCertificate(key, nullptr, text("host"), 1)))));
        std::string line = openssl("x509 -in cert -noout -serial");
        EXPECT_TRUE(hasPattern(line, "^serial=[4-7][0-9A-F]{31}\n$")) << line;
        EXPECT_NE(line, before) << "clients refuse two certificates of one issuer with the same number";
        before = line;
    }
}

TEST_F(Generate, TheNamesThatAreAskedFor) {
    Ref<CryX509Info> info = infoOf(text("a.example,IP:10.0.0.1"), text("given"));
    EXPECT_EQ(printed(cryX509InfoSubject(info)), "CN=given");
    EXPECT_EQ(namesOf(cryX509InfoSans(info)), "a.example,ip:10.0.0.1") << "a comma begins no second name";
    EXPECT_FALSE(cryX509InfoHasExtendedKeyUsage(info));

    info = infoOf(nullptr, nullptr);
    EXPECT_FALSE(isNull(cryUuidTryCreateFromString(text(printed(cryX509InfoSubject(info)).substr(3)))));
    EXPECT_FALSE(cryX509InfoHasSans(info));

    EXPECT_FALSE(infoOf(text("a..example"), text("given")));
    EXPECT_FALSE(infoOf(nullptr, text(std::string(65, 'a'))));
}

TEST_F(Generate, AValidityFromYesterday) {
    auto distance = [](Ref<PbTime> a, Ref<PbTime> b) {
        int64_t seconds = PB_INT_MAX;
        pbTimeDeltaSeconds(a, b, &seconds);
        return std::abs(seconds);
    };
    for (int64_t days : {0, 28, 36500}) {
        Ref<CryX509Info> info = infoOf(nullptr, nullptr, days);
        EXPECT_LT(distance(cryX509InfoValidFrom(info), daysFromNow(-1)), 60);
        EXPECT_LT(distance(cryX509InfoValidUntil(info), daysFromNow(days)), 60);
    }
    EXPECT_FALSE(infoOf(nullptr, nullptr, 3'000'000));
    EXPECT_FALSE(infoOf(nullptr, nullptr, PB_INT_MAX));
}

TEST_F(Generate, NoAuthority) {
    Ref<CryX509Certificate> cert = cryTryGenerateCertificate(key, nullptr, text("generated"), 1);
    write("cert", written(cryX509CertificatePem(cert)));
    write("key", written(cryPkeyPrivatePem(key)));
    CertificateAuthority authority;
    Credentials issued = authority.issue("a", "", signedBy({directory / "key", directory / "cert"}));

    Ref<CryX509Certificates> trusted = cryX509CertificatesCreate();
    cryX509CertificatesAppendCertificate(&trusted, cert);
    EXPECT_TRUE(isNull(
        cry___X509CertificateChainTryVerifyCertificate(certificateOf(issued), nullptr, trusted, daysFromNow(0))));
}

TEST_F(Generate, ARequestThatOpensslAccepts) {
    Ref<CryX509Csr> csr = cryTryGenerateCsr(key, text("bücher.example,IP:10.0.0.1"), text("given"));
    write("csr", written(cryX509CsrPem(csr)));
    std::string shown = openssl("req -in csr -verify -noout -text -nameopt RFC2253");
    for (const char* part : {"verify OK", "CN=given", " DNS:xn--bcher-kva.example,IP:10.0.0.1\n"})
        EXPECT_NE(shown.find(part), shown.npos) << part << " in " << shown;

    csr = cryX509CsrTryRestore(Ref(cryX509CsrStore(Ref(cryTryGenerateCsr(key, nullptr, nullptr)))));
    EXPECT_TRUE(cryPkeyPublicEquals(Ref(cryX509CsrPublicKey(csr)), Ref(cryPkeyPrivatePublicKey(key))));
    EXPECT_TRUE(cryX509CsrCheckPrivateKey(csr, key));
    EXPECT_FALSE(cryX509CsrCheckPrivateKey(csr, Ref(cryTryGenerateRsaKeyPair(1024))));
    EXPECT_TRUE(isNull(cryTryGenerateCsr(key, text("a..example"), nullptr)));
}

struct Pkcs12 : Identity {
    Credentials intermediate = authority.issue("intermediate", "");

    Ref<PbBuffer> exported(const std::string& options) const {
        write("chain", intermediate.certificate() + authority.own.certificate());
        openssl("pkcs12 -export -out file -passout pass:geheimnüs -inkey " + own.keyFile + " -in " +
                own.certificateFile + " -certfile chain " + options);
        return buffer(read("file"));
    }
};

TEST_F(Pkcs12, IsExchangedWithOpensslAndKeepsTheOrderOfItsChain) {
    Ref<PbString> diagnostics = text("untouched");
    int64_t code = -1;
    Ref<CryPkcs12> pkcs12 =
        cryPkcs12TryCreateFromBufferWithDiagnosticsAndCode(exported(""), text("geheimnüs"), &diagnostics, &code);
    ASSERT_TRUE(pkcs12);
    EXPECT_EQ(printed(diagnostics), "untouched");
    EXPECT_EQ(code, 0);
    EXPECT_TRUE(cryPkeyPrivateEquals(Ref(cryPkcs12PrivateKey(pkcs12)), privateKeyOf(own)));
    EXPECT_TRUE(cryX509CertificateEquals(Ref(cryPkcs12Certificate(pkcs12)), certificateOf(own)));
    EXPECT_EQ(subjectsOf(cryPkcs12Certificates(pkcs12)), "CN=intermediate|CN=authority");

    write("ours", bytesOf(cryPkcs12TryEncode(pkcs12, text("x"))));
    EXPECT_EQ(openssl("pkcs12 -in ours -nodes -passin pass:x | sed -n 's/ = /=/; /^subject\\|BEGIN PRIV/p'"),
              "subject=CN=own\nsubject=CN=intermediate\nsubject=CN=authority\n-----BEGIN PRIVATE KEY-----\n");
}

TEST_F(Pkcs12, NeedsTheRightKeyButNeitherChainNorPassword) {
    EXPECT_TRUE(isNull(cryPkcs12TryCreate(certificateOf(own), privateKeyOf(intermediate), nullptr)));
    Ref<CryPkcs12> pkcs12 = cryPkcs12TryCreate(certificateOf(own), privateKeyOf(own), nullptr);
    Ref<CryPkcs12> again = cryPkcs12TryCreateFromBuffer(Ref(cryPkcs12TryEncode(pkcs12, nullptr)), nullptr);
    ASSERT_TRUE(again);
    EXPECT_EQ(shown(Ref(cryPkcs12Store(again))), shown(Ref(cryPkcs12Store(pkcs12))));
}

TEST_F(Pkcs12, SaysWhyItFails) {
    const std::tuple<Ref<PbBuffer>, const char*, const char*, int64_t> cases[] = {
        {exported(""), "wrong", "PKCS12_parse() failed: error:11800071:PKCS12 routines::mac verify failure",
         0x11800071},
        {exported("-nokeys"), "geheimnüs", "PKCS12_parse() returned no private key!", 0},
        {exported("-nocerts"), "geheimnüs", "PKCS12_parse() returned no certificate!", 0},
        {buffer("junk"), "", "d2i_PKCS12_bio() failed", 0},
        {buffer(""), "", "d2i_PKCS12_bio() failed", 0},
    };
    Ref<PbString> diagnostics;
    for (const auto& [file, password, reason, expectedCode] : cases) {
        ERR_raise(ERR_LIB_USER, 7);  // left from other work
        int64_t code = -1;
        EXPECT_TRUE(
            isNull(cryPkcs12TryCreateFromBufferWithDiagnosticsAndCode(file, text(password), &diagnostics, &code)));
        EXPECT_EQ(printed(diagnostics), reason);
        EXPECT_EQ(code, expectedCode);
    }
}
