// Certificates and their fields, lists of them, and revocation lists.
#include "cry/tools.h"
#include "support/probe.h"

// Each test gets an authority of its own. The authority's own certificate and key also serve as
// the pair that does not belong to an issued certificate.
struct Certificate : WithOpenssl {
    CertificateAuthority authority;

    Ref<CryX509Certificate> issue(const std::string& options) {
        return certificateOf(authority.issue("a", "", options));
    }

    // Without the members that every certificate has.
    std::string extensionsOf(const std::string& options) {
        Ref<PbStore> info = cryX509InfoStore(Ref(cryX509CertificateInfo(issue(options))));
        // Restoring and storing again must give the same text, so each extension case below checks
        // the round trip as well.
        EXPECT_EQ(shown(Ref(cryX509InfoStore(Ref(cryX509InfoRestore(info))))), shown(info));
        for (const char* key : {"subject", "issuer", "serialNumber", "validFrom", "validUntil"})
            pbStoreDelCstr(&info, key, -1);
        return shown(info);
    }
};

TEST_F(Certificate, IsTheSameInEveryForm) {
    Credentials made = authority.issue("a", "");
    Ref<CryX509Certificate> cert = certificateOf(made);
    std::string der = openssl("x509 -outform DER -in " + made.certificateFile);
    // Bytes that follow the certificate are ignored, whereas a DER that lacks its last byte is
    // refused at the end of this test.
    EXPECT_TRUE(cryX509CertificateEquals(cert, Ref(cryX509CertificateTryCreateFromDer(buffer(der + "more")))));
    EXPECT_TRUE(cryX509CertificateEquals(cert, Ref(cryX509CertificateTryRestore(Ref(cryX509CertificateStore(cert))))));
    EXPECT_TRUE(cryPemEquals(Ref(cryX509CertificatePem(cert)), pemOf(made.certificate())));
    EXPECT_FALSE(cryX509CertificateEquals(cert, certificateOf(authority.own)));
    EXPECT_EQ(hex(cryX509CertificateTryFingerprint(cert, CRY_HASH_ALGORITHM_SHA2_256)),
              hex(cryHashTryCompute(CRY_HASH_ALGORITHM_SHA2_256, buffer(der))));

    // The peeked X509 belongs to cert, so the copy has to be made before cert is dropped.
    Ref<CryX509Certificate> copy =
        cry___X509CertificateTryCreateFromOpensslX509Copy(cry___X509CertificatePeekOpensslX509(cert));
    cert = nullptr;
    EXPECT_EQ(printed(cryX509InfoSubject(Ref(cryX509CertificateInfo(copy)))), "CN=a") << "it outlives its source";

    // A PEM block that holds a key is well formed but gives no certificate.
    EXPECT_FALSE(certificateOf(made.key()));
    EXPECT_TRUE(isNull(cryX509CertificateTryCreateFromDer(buffer(""))));
    EXPECT_TRUE(isNull(cryX509CertificateTryCreateFromDer(buffer(der.substr(0, der.size() - 1)))));
}

TEST_F(Certificate, KnowsItsKey) {
    Credentials made = authority.issue("a", "");
    Ref<CryX509Certificate> cert = certificateOf(made);
    EXPECT_TRUE(
        cryPkeyPublicEquals(Ref(cryX509CertificatePublicKey(cert)), Ref(cryPkeyPrivatePublicKey(privateKeyOf(made)))));
    EXPECT_TRUE(cryX509CertificateCheckPrivateKey(cert, privateKeyOf(made)));
    EXPECT_FALSE(cryX509CertificateCheckPrivateKey(cert, privateKeyOf(authority.own)));
    EXPECT_FALSE(cryX509CertificateCheckPrivateKey(cert, Ref(cryTryGenerateRsaKeyPair(1024))));

    // The seven bytes are the object identifier 1.2.840.10045.2.1, which marks an EC public key.
    // Changing the last one, at offset 6, keeps all DER lengths valid: the certificate can still
    // be read, but its key has an algorithm that nobody knows. This relies on the authority
    // issuing EC keys.
    std::string der = bytesOf(cryPemData(Ref(cryX509CertificatePem(cert))));
    std::string ecPublicKey = bytesOf(fromHex("2a8648ce3d0201"));
    der[der.find(ecPublicKey) + 6] = 0x7F;
    Ref<CryX509Certificate> unknown = cryX509CertificateTryCreateFromDer(buffer(der));
    ASSERT_TRUE(unknown);
    EXPECT_TRUE(isNull(cryX509CertificatePublicKey(unknown)));
    EXPECT_FALSE(cryX509CertificateCheckPrivateKey(unknown, privateKeyOf(made)));
}

TEST_F(Certificate, TellsNamesSerialNumberAndValidity) {
    // 0x7f and 38 digits f are 20 bytes with the top bit clear, so the number is 2^159 - 1, the
    // largest positive one that fits the 20 bytes RFC 5280 allows.
    Ref<CryX509Info> info = cryX509CertificateInfo(
        issue("-utf8 -subj '/O=Müller, Söhne/CN=Test Server' -set_serial 0x7f" + std::string(38, 'f')));
    // The parts are printed in reverse, CN before O, and a value that contains a comma is put in
    // quotes.
    EXPECT_EQ(printed(cryX509InfoSubject(info)), "CN=Test Server, O=\"Müller, Söhne\"");
    EXPECT_EQ(printed(cryX509InfoIssuer(info)), "CN=authority");
    EXPECT_EQ(printed(cryX509InfoSerialNumber(info)), "730750818665451459101842416358141509827966271487");
    int64_t seconds = 0;
    pbTimeDeltaSeconds(Ref(cryX509InfoValidFrom(info)), Ref(cryX509InfoValidUntil(info)), &seconds);
    EXPECT_NEAR(seconds, 2 * 86400, 60);

    // 2050 hex digits are 1025 bytes. The certificate is read all the same; only its serial number
    // counts as absent.
    info = cryX509CertificateInfo(issue("-set_serial 0x" + std::string(2050, '7')));
    EXPECT_FALSE(cryX509InfoHasSerialNumber(info)) << "a huge one would take long to print";
}

TEST_F(Certificate, TellsItsExtensions) {
    // What cannot be expressed is left out and the rest is kept. The DER in the second case is CA
    // true with a path length of -1, and only the length is lost. The unknown usage 1.2.3
    // disappears from between two known ones. A reserved bit gives a member without flags, whereas
    // a NULL in place of the bit string (0500) gives no member at all.
    const std::pair<std::string, std::string> cases[] = {
        {"basicConstraints=CA:TRUE,pathlen:3", "basicConstraints { ca true; pathlen 3; }"},
        {"basicConstraints=DER:30060101ff0201ff", "basicConstraints { ca true; }"},
        {"keyUsage=digitalSignature,decipherOnly",
         R"(keyUsage "CRY_X509_KEY_USAGE_DIGITAL_SIGNATURE|CRY_X509_KEY_USAGE_DECIPHER_ONLY")"},
        {"extendedKeyUsage=OCSPSigning,1.2.3,serverAuth",
         R"(extendedKeyUsage "CRY_X509_EXTENDED_KEY_USAGE_SSL_SERVER|CRY_X509_EXTENDED_KEY_USAGE_OCSP_SIGN")"},
        {"nsCertType=objsign,sslCA",
         R"(netscapeCertType "CRY_X509_NETSCAPE_CERT_TYPE_OBJSIGN|CRY_X509_NETSCAPE_CERT_TYPE_SSL_CA")"},
        {"nsCertType=reserved", R"(netscapeCertType "")"},
        {"subjectAltName=DNS:a.test", "sans [ { type CRY_X509_SAN_TYPE_DNS_NAME; dnsName a.test; }; ]"},
        {"keyUsage=DER:0500", ""},
    };
    for (const auto& [extension, expected] : cases)
        EXPECT_EQ(extensionsOf("-addext " + extension), shown(store(expected))) << extension;
}

TEST(CertificateInfo, TellsNoFlagsFromAbsentOnes) {
    Ref<CryX509Info> absent = cryX509InfoCreate(), info = absent;
    // 0x200 is no known flag and is masked away, yet the member now counts as present. Both
    // references started at one object, so this also shows that the setter leaves the other
    // holder's value alone.
    cryX509InfoSetKeyUsage(&info, 0x200);
    EXPECT_TRUE(cryX509InfoHasKeyUsage(info));
    EXPECT_EQ(cryX509InfoKeyUsage(info), 0);
    EXPECT_FALSE(cryX509InfoHasKeyUsage(absent));
    EXPECT_EQ(cryX509InfoKeyUsage(absent), 0);

    // 0x105 is 0x100 + 0x4 + 0x1. The flag 0x100 is bit 8 of the ASN.1 string and so lies in its
    // second byte, which a conversion of one byte would lose.
    cry::Owned<ASN1_BIT_STRING> bits(cry___X509KeyUsageToOpensslKeyUsage(0x105));
    EXPECT_EQ(cry___X509KeyUsageFromOpensslKeyUsage(bits.get()), 0x105);
    EXPECT_EQ(printed(cry___X509KeyUsageToOpensslSn(0x105)), "digitalSignature,keyEncipherment,decipherOnly");
}

// Neither call checks the bytes against the type, so malformed values can be built. The explicit
// length keeps zero bytes inside them.
static cry::Owned<ASN1_STRING> asn1(int type, const std::string& bytes) {
    cry::Owned<ASN1_STRING> string(ASN1_STRING_type_new(type));
    ASN1_STRING_set(string.get(), bytes.data(), int(bytes.size()));
    return string;
}

TEST(Asn1, TimesAreDecoded) {
    constexpr int utc = V_ASN1_UTCTIME, generalized = V_ASN1_GENERALIZEDTIME;
    // Two-digit years from 50 belong to the 1900s and those below to the 2000s. Fields are checked
    // one by one: 30 February and second 61 pass, while month 13, day 0 and second 62 do not. A
    // fraction is allowed only in a GeneralizedTime, needs a digit and is cut off. The entry with
    // C0 B0, an overlong UTF-8 zero, has the right length of 13 bytes, as has the one with a minus
    // sign, so only a check of each digit refuses them.
    const std::tuple<int, const char*, std::string> cases[] = {
        {utc, "491231235961Z", "UTC 2049-12-31 23:59:61"},
        {utc, "500101000000Z", "UTC 1950-01-01 00:00:00"},
        {utc, "240230000000Z", "UTC 2024-02-30 00:00:00"},
        {generalized, "99991231235959.125Z", "UTC 9999-12-31 23:59:59"},
        {generalized, "20240101000000.Z", "(null)"},
        {generalized, "20240101000000+0100", "(null)"},
        {generalized, "20240101000000", "(null)"},
        {utc, "240101000000.1Z", "(null)"},
        {utc, "2401010000Z", "(null)"},
        {utc, "241301000000Z", "(null)"},
        {utc, "240100000000Z", "(null)"},
        {utc, "240101000062Z", "(null)"},
        {utc, "-10101000000Z", "(null)"},
        {utc, "2401010000\xC0\xB0Z", "(null)"},
        {utc, "", "(null)"},
        {V_ASN1_IA5STRING, "240101000000Z", "(null)"},
    };
    // 23 characters reach to the end of the seconds; the weekday that is printed after them is cut
    // off.
    for (const auto& [type, given, expected] : cases)
        EXPECT_EQ(printed(cry___X509TryDecodeAsn1Time(asn1(type, given).get())).substr(0, 23), expected) << given;
}

TEST(Asn1, StringsAreDecodedByTheirType) {
    // A BMPString has two bytes for each character, the high one first, and half a surrogate pair
    // (D800) is refused. Bytes above 0x7F in an IA5String are read as Latin-1, so FC becomes ü.
    // The UTF-8 case holds C0 AE, an overlong full stop. An empty string counts as none.
    const std::tuple<int, std::string, std::string> cases[] = {
        {V_ASN1_BMPSTRING, "\0a\0\xFC"s, "aü"},     {V_ASN1_IA5STRING, "a\0\xFC"s, "a\0ü"s},
        {V_ASN1_UTF8STRING, "a\xC0\xAE", "(null)"}, {V_ASN1_BMPSTRING, "\xD8\0"s, "(null)"},
        {V_ASN1_IA5STRING, "", "(null)"},
    };
    for (const auto& [type, given, expected] : cases)
        EXPECT_EQ(printed(cry___X509TryDecodeAsn1String(asn1(type, given).get())), expected) << given;
}

TEST_F(Certificate, TellsItsTelephoneNumbers) {
    // The object identifier is that of the TNAuthorizationList extension from RFC 8226. Passing it
    // as DER allows entries that an encoder would not write.
    auto listOf = [&](const std::string& der) {
        return Ref(cryX509CertificateTNAuthList(issue("-addext 1.3.6.1.5.5.7.1.26=DER:" + der)));
    };
    const std::string code = "a00416023432", range = "a109300716023130020105", number = "a2051603313233";
    // These have correct DER lengths but unusable contents: a count of -1, and C0 B1, an overlong
    // UTF-8 form of the digit 1. The count of hugeRange below is 2^64, one more than 64 bits hold.
    const std::string negativeRange = "a1093007160231300201ff", overlongNumber = "a2041602c0b1";
    const std::string hugeRange = "a111300f160231300209010000000000000000";
    // The entries take 6 + 11 + 11 + 19 + 6 + 7 = 60 bytes, hence the length 3c; change it along
    // with them. The three unusable ones are skipped, and the others keep their order.
    Ref<CryX509TNAuthList> list = listOf("303c" + code + negativeRange + range + hugeRange + overlongNumber + number);
    ASSERT_TRUE(list);
    Ref<PbStore> stored = cryX509TNAuthListStore(list);
    EXPECT_EQ(shown(stored), shown(Ref(pbStoreStoreCstr(store(R"(list [
        { type CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_SERVICE_PROVIDER_CODE; serviceProviderCode "42"; }
        { type CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER_RANGE; telephoneNumber "10"; count 5; }
        { type CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER; telephoneNumber "123"; }
        ])"),
                                                        "list", -1))));

    // Restoring skips an entry of unknown type, so the list still equals the stored one. A
    // negative count costs an entry only its count, not its place.
    pbStoreAppendStore(&stored, store("type unknown"));
    EXPECT_TRUE(cryX509TNAuthListEquals(list, Ref(cryX509TNAuthListRestore(stored))));
    EXPECT_FALSE(cryX509TNAuthListEntryHasCount(Ref(cryX509TNAuthListEntryTryRestore(store("type 1; count -5")))));

    // An empty sequence is a list without entries. Tag a3 is none of the three choices, so there
    // the whole list is refused, unlike a known entry with bad contents. A certificate without the
    // extension has no list.
    EXPECT_EQ(cryX509TNAuthListEntriesLength(listOf("3000")), 0);
    EXPECT_FALSE(listOf("3006a30416023432"));
    EXPECT_TRUE(isNull(cryX509CertificateTNAuthList(issue(""))));

    TNEntry* entry = TNEntry_new();
    entry->type = TNEntry::ONE;
    // The entry takes over the string and the list takes over the entry, so freeing the list at
    // the end frees all three.
    entry->d.one = asn1(V_ASN1_IA5STRING, "123").release();
    TNAuthorizationList* made = TNAuthorizationList_new();
    sk_TNEntry_push(made, entry);
    EXPECT_EQ(hex(cry::tryEncodeDer(made, i2d_TNAuthorizationList)), "3007" + number);
    TNAuthorizationList_free(made);
}

TEST_F(Certificate, TellsWhereItsRevocationListIs) {
    // Three points: one that mixes URIs with a DNS name, one with a URI and an issuer, and one
    // that names only an issuer.
    write("config", R"([extensions]
        crlDistributionPoints = plain, withIssuer, onlyIssuer
        [plain]
        fullname = URI:http://a.test/1, DNS:a.test, URI:http://a.test/2
        [withIssuer]
        fullname = URI:http://b.test/
        CRLissuer = dirName:issuer
        [onlyIssuer]
        CRLissuer = dirName:issuer
        [issuer]
        O = Example Org
        CN = Example CA)");
    Ref<PbVector> points = cryX509CertificateRevocationListDistribution(
        issue("-extensions extensions -config " + (directory / "config").string()));
    ASSERT_TRUE(points);
    std::string all;
    for (CryX509CrlDistribution* point : pb::elements<CryX509CrlDistribution>(points)) {
        for (PbString* uri : pb::elements<PbString>(cryX509CrlDistributionUris(point))) all += pb::text(uri) + ' ';
        if (cryX509CrlDistributionHasIssuers(point))
            all += printed(pb::stringAt(Ref(cryX509CrlDistributionIssuers(point)), 0));
        all += ';';
    }
    // Each point ends in a semicolon, and there are two: the DNS name is left out of the first
    // point, and the point without a URI is dropped altogether.
    EXPECT_EQ(all, "http://a.test/1 http://a.test/2 ;http://b.test/ /O=Example Org/CN=Example CA;");
    EXPECT_TRUE(isNull(cryX509CertificateRevocationListDistribution(issue(""))));
}

TEST_F(Certificate, IsFoundInARevocationList) {
    write("config", "[ca]\ndefault_ca = own\n[own]\ndatabase = index\ndefault_md = sha256\n");
    auto listOf = [&](const std::string& index) {
        // openssl ca takes the revoked certificates from this index file, so an empty file gives a
        // list that revokes nothing.
        write("index", index);
        openssl("ca -config config -gencrl -crl_lastupdate 20240101000000Z -crl_nextupdate 20600101000000Z -out crl" +
                (" -cert " + authority.own.certificateFile + " -keyfile " + authority.own.keyFile));
        return Ref(cryX509CrlTryCreateFromPem(pemOf(read("crl"))));
    };
    Ref<CryX509Certificate> revoked = issue("-set_serial 0x1234");
    EXPECT_FALSE(cryX509CrlRevokedByCertificate(listOf(""), revoked));

    // The fields are separated by tabs: R for revoked, expiry, time of revocation, serial number
    // in hex, file and subject. 1234 therefore matches the certificate issued with 0x1234.
    Ref<CryX509Crl> crl = listOf(
        "R\t300101000000Z\t240101000000Z\t1234\tunknown\t/CN=a\n"
        "R\t300101000000Z\t240101000000Z\t07\tunknown\t/CN=b\n");
    EXPECT_TRUE(cryX509CrlRevokedByCertificate(crl, revoked));
    EXPECT_FALSE(cryX509CrlRevokedByCertificate(crl, issue("-set_serial 0x1235")));
    EXPECT_TRUE(cryX509CrlRevokedBySerial(crl, Ref(bnIntTryCreateFromDecimalString(text("7")))));
    EXPECT_EQ(printed(cryX509CrlIssuer(crl)), "CN=authority");
    EXPECT_EQ(printed(cryX509CrlLastUpdate(crl)), "UTC 2024-01-01 00:00:00 (Monday)");
    // UTCTime ends with 2049, so this date needs a GeneralizedTime.
    EXPECT_EQ(printed(cryX509CrlNextUpdate(crl)), "UTC 2060-01-01 00:00:00 (Thursday)");
    EXPECT_TRUE(cryX509CrlEquals(crl, Ref(cryX509CrlTryRestore(Ref(cryX509CrlStore(crl))))));

    Ref<CryX509Crl> fresh;
    Ref<PbDict> first, second;
    // Each of the 200 rounds starts from a fresh copy, because a list that was asked before
    // already has its set. The comparison is between references: equal contents in two sets would
    // not do.
    race(
        200, [&] { fresh = cry___X509CrlTryCreateFromOpensslX509CrlCopy(cry___X509CrlPeekOpensslX509Crl(crl)); },
        [&] { EXPECT_EQ(first, second) << "two threads that ask at once get one set"; },
        [&] { first = cryX509CrlRevokedSerials(fresh); }, [&] { second = cryX509CrlRevokedSerials(fresh); });
}

TEST_F(Certificate, ListsAreEditedAsValues) {
    Credentials a = authority.issue("a", ""), b = authority.issue("b", "");
    Ref<CryX509Certificates> certs = certificatesOf({a, b});
    // The list is inserted into itself: a and b go between a and b, which gives a, a, b, b.
    cryX509CertificatesInsert(&certs, 1, certs);
    EXPECT_EQ(subjectsOf(certs), "CN=a|CN=a|CN=b|CN=b");

    Ref<CryX509Certificates> shared = certs;
    // From a, a, b, b the steps lead to a, b, b, then a, authority, b, then b, a, authority, b.
    // The second reference must still see the list from before.
    cryX509CertificatesDelCertificateAt(&certs, 0);
    cryX509CertificatesSetCertificateAt(&certs, 1, certificateOf(authority.own));
    cryX509CertificatesPrependCertificate(&certs, certificateOf(b));
    EXPECT_EQ(subjectsOf(certs), "CN=b|CN=a|CN=authority|CN=b");
    EXPECT_EQ(subjectsOf(shared), "CN=a|CN=a|CN=b|CN=b");

    // Neither a plain value nor a store that holds no certificate stops the restoring; both are
    // skipped.
    Ref<PbStore> stored = cryX509CertificatesStore(certs);
    pbStoreInsertValue(&stored, 1, text("no store"));
    pbStoreInsertStore(&stored, 1, store("no certificate"));
    EXPECT_TRUE(cryX509CertificatesEquals(certs, Ref(cryX509CertificatesRestore(stored))));

    auto fromText = [](const std::string& text) {
        return subjectsOf(cryX509CertificatesTryCreateFromPemVector(Ref(cryPemVectorTryDecode(buffer(text)))));
    };
    EXPECT_EQ(fromText(a.certificate() + b.certificate()), "CN=a|CN=b");
    // One block that is no certificate makes the whole conversion fail, rather than giving a
    // shorter list.
    EXPECT_EQ(fromText(a.certificate() + b.certificate() + b.key()), "(null)");
}
