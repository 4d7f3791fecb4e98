// The readers of module cry. Each input goes to all of them, and whatever comes of it is asked for all that it holds.
#include <openssl/err.h>
#include "cry/fixtures.h"
#include "fuzz.h"
#include "support/program.h"

// The readers of lists, requests and private keys take a PEM block. Building it directly brings
// the bytes to them without any Base64, which most damage would spoil.
static Ref<CryPem> labelled(const char* label, PbBuffer* der) {
    Ref<CryPem> pem = cryPemCreate();
    cryPemSetLabel(&pem, text(label));
    cryPemSetData(&pem, der);
    return pem;
}

// Ref around an unused result takes over the new object and releases it at once. Without it each
// input would leak.
static void tryCertificate(PbBuffer* der) {
    Ref<CryX509Certificate> cert = cryX509CertificateTryCreateFromDer(der);
    if (!cert) return;
    Ref<CryX509Info> info = cryX509CertificateInfo(cert);
    Ref(cryX509InfoRestore(Ref(cryX509InfoStore(info))));
    if (Ref<CryX509Sans> sans = cryX509InfoSans(info))
        cryX509SansHasMatch(sans, sansOf({"*.x.test", "x.b.test"}), true);
    if (Ref<CryX509TNAuthList> list = cryX509CertificateTNAuthList(cert)) Ref(cryX509TNAuthListStore(list));
    if (Ref<CryPkeyPublic> key = cryX509CertificatePublicKey(cert)) Ref(cryPkeyPublicInfo(key));
    Ref(cryX509CertificateRevocationListDistribution(cert));

    Ref<CryX509Certificates> itself = cryX509CertificatesCreate();
    cryX509CertificatesAppendCertificate(&itself, cert);
    // The certificate fills every place in the check, so that a single input is enough. Whether it
    // verifies doesn't matter.
    Ref(cry___X509CertificateChainTryVerifyCertificate(cert, itself, itself, Ref(pbTimeNow())));
}

// Input doesn't say what it is, so the same bytes are tried under each label.
static void tryOtherDer(PbBuffer* der) {
    if (Ref<CryX509Crl> crl = cryX509CrlTryCreateFromPem(labelled("X509 CRL", der))) {
        printed(cryX509CrlIssuer(crl));
        printed(cryX509CrlLastUpdate(crl));
        printed(cryX509CrlNextUpdate(crl));
        Ref(cryX509CrlRevokedSerials(crl));
    }
    if (Ref<CryX509Csr> csr = cryX509CsrTryCreateFromPem(labelled("CERTIFICATE REQUEST", der)))
        Ref(cryX509CsrPublicKey(csr));
    if (Ref<CryPkeyPrivate> key = cryPkeyPrivateTryCreateFromPem(labelled("PRIVATE KEY", der))) {
        Ref(cryPkeyPrivatePublicKey(key));
        // The input serves as the data to sign too. A key that could be read may still be unfit
        // for signing, so failure is accepted here.
        Ref(crySignTrySign(CRY_HASH_ALGORITHM_SHA2_256, key, der));
    }
    Ref(crySignConvertDerToRaw(der, CRY_PKEY_EC_NAMED_CURVE_PRIME256V1));
}

static void tryText(PbBuffer* buf) {
    Ref<PbVector> blocks = cryPemVectorTryDecode(buf);
    // Compares the decoded blocks and not the text, since text around them, like the comment line
    // in one of the samples, needn't come back.
    if (blocks && !pbVectorEquals(blocks, Ref(cryPemVectorTryDecode(Ref(cryPemVectorEncode(blocks))))))
        fuzz::fail("does not come back", pb::bytes(buf));
    Ref(cryUuidTryCreateFromString(text(pb::bytes(buf))));

    // Receives the data that was packed with the token, against which the token is verified at the
    // end.
    Ref<PbBuffer> data = pbBufferCreate();
    Ref<CryTrustToken> token = cryTrustBundleTryUnpackWithBuffer(buf, &data);
    if (!token) return;
    Ref(cryTrustTokenStore(token));
    Ref<CryX509Certificates> offered = cryTrustTokenExtraCertificates(token);
    if (!offered || cryX509CertificatesCertificatesLength(offered) == 0) return;
    Ref<PbByteSource> source = pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(data)));
    // The anchor comes from the bundle itself, so that verification is reached without a
    // certificate from elsewhere. This is no test of whom to trust.
    cry___TrustTokenTryVerifyWithAnchor(token, source, Ref(cryX509CertificatesCertificateAt(offered, 0)));
}

static void tryAll(std::string_view data) {
    Ref<PbBuffer> buf = pb::buffer(data);
    Ref(cryPkcs12TryCreateFromBuffer(buf, nullptr));  // first, since it empties the error queue
    tryCertificate(buf);
    tryOtherDer(buf);
    tryText(buf);
    // OpenSSL keeps its error queue per thread until somebody empties it. An entry left behind
    // would look like the failure of a later, unrelated call.
    if (ERR_peek_error()) fuzz::fail("leaves an entry in the error queue", data);
}

static std::string bundleOf(const Credentials& signer, const Credentials& root) {
    Ref<PbBuffer> data = pb::buffer("data"), bundle = pbBufferCreate();
    Ref<CryTrustToken> token = cryTrustTokenCreate();
    cryTrustTokenSetCertificate(&token, certificateOf(signer));
    // The root is added because tryText takes its anchor from the extra certificates. Without it
    // the sample would never get to verification.
    cryTrustTokenSetExtraCertificates(&token, certificatesOf({root}));
    cryTrustTokenSetTimeNow(&token);
    cryTrustTokenTrySignWithBuffer(&token, privateKeyOf(signer), data);
    cryTrustBundleTryPackWithBuffer(token, data, &bundle);
    return std::string(pb::bytes(bundle));
}

static std::vector<std::string> samples() {
    CertificateAuthority root("fuzz");
    // Carries many extensions, so that the questions tryCertificate asks about names, lists and
    // distribution points find something to read.
    Credentials own = root.issue("a", "DNS:xn--bcher-kva.test,DNS:*.b.test,IP:192.0.2.1,IP:::1,email:a@test",
                                 "-addext basicConstraints=CA:TRUE,pathlen:1 -addext keyUsage=digitalSignature "
                                 "-addext extendedKeyUsage=serverAuth -addext nsCertType=server "
                                 "-addext crlDistributionPoints=URI:http://a.test/ "
                                 "-addext 1.3.6.1.5.5.7.1.26=DER:3011a00416023432a109300716023130020105");
    Directory directory("fuzz-cry");
    writeFile(directory / "config", "[ca]\ndefault_ca = own\n[own]\ndatabase = index\ndefault_md = sha256\n");
    // The index of openssl ca has fields separated by tabs: R for revoked, the dates of expiry and
    // revocation, the serial number, a file name and the subject. So the list made below has one
    // revoked serial, 1234.
    writeFile(directory / "index", "R\t300101000000Z\t240101000000Z\t1234\tunknown\t/CN=a\n");
    // Runs in the directory, where config and index are found by their bare names. Other paths in
    // the arguments must hold from there too.
    auto openssl = [&](const std::string& arguments) {
        return outputOf("cd " + directory.string() + " && openssl 2>/dev/null " + arguments);
    };
    auto derOf = [](const std::string& pem) { return std::string(pb::bytes(Ref(cryPemData(pemOf(pem))))); };
    return {
        derOf(own.certificate()),
        derOf(own.certificate()),  // twice as often: any peer can send one
        derOf(own.key()),
        derOf(openssl("req -config /dev/null -new -subj /CN=a -key " + own.keyFile)),
        derOf(
            openssl("ca -config config -gencrl -crldays 1 -cert " + own.certificateFile + " -keyfile " + own.keyFile)),
        // In the clear, or all damage would end at the MAC.
        openssl("pkcs12 -export -nomac -keypbe NONE -certpbe NONE -passout pass: -inkey " + own.keyFile + " -in " +
                own.certificateFile + " -certfile " + root.own.certificateFile),
        own.certificate() + "# comment\n" + own.key(),
        bundleOf(own, root.own),
        "'{6ba7b810-9dad-11d1-80b4-00c04fd430c8}'",
    };
}

// The initialiser registers the target before main runs; the value itself isn't used.
static const bool isAdded = fuzz::add({
    .name = "cry",
    .samples = samples,
    .tokens = fuzz::split("\n|#|-----|-----END A-----\n-----BEGIN A-----\n|AAAA|=|{|'|.|*.|xn--|\x30\x80|\x30\x82|"
                          "\xC0\xAE|\xFF"),
    .beginnings = {"", "-----BEGIN A-----\n", "===\nCRY_TRUST_BUNDLE\n"},
    .feed = tryAll,
});
