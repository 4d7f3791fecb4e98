// What module cry adds to OpenSSL: each operation beside the same calls made directly, and a validator beside the
// handshake that it follows.
#include <openssl/core_names.h>
#include <openssl/ssl.h>
#include <algorithm>
#include <chrono>
#include <cstdio>
#include "cry/cry.h"
#include "pb/pb.h"

// Microseconds for one call, in the best of several rounds.
template <class Work> static double measure(int count, Work work) {
    // Only has to exceed any real result, so that the first round replaces it.
    double best = 1e9;
    for (int round = 0; round < 7; ++round) {
        auto begin = std::chrono::steady_clock::now();
        for (int i = 0; i < count; ++i) work();
        std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - begin;
        best = std::min(best, time.count() / count);
    }
    return best;
}

static void report(const std::string& name, double ours, double direct) {
    // Above 100 % the module costs more than the direct calls: 1.2 us beside 1.0 us prints as 120
    // %.
    printf("%-42s %9.3f us  beside %9.3f us  %6.1f %%\n", name.c_str(), ours, direct, 100 * ours / direct);
}

constexpr int64_t sha256 = CRY_HASH_ALGORITHM_SHA2_256;

static void digests(size_t size) {
    Ref<PbBuffer> data = pb::buffer(std::string(size, 'x')), key = pb::buffer("0123456789abcdef");
    // Fewer calls for longer data keep the rounds similar in length: 15,625 for 64 bytes, 1838 for
    // 1024 and 121 for 16,384. The added 64 stands for the fixed cost of a call and limits the
    // count for short data.
    int count = int(2'000'000 / (size + 64));
    uint8_t result[EVP_MAX_MD_SIZE];
    // Fetched once and outside the timing, so the direct calls do not pay for looking up the
    // algorithm each time.
    EVP_MD* md = EVP_MD_fetch(nullptr, "SHA2-256", nullptr);
    report("SHA-256 of " + std::to_string(size) + " bytes",
           measure(count, [&] { Ref(cryHashTryCompute(sha256, data)); }),
           measure(count, [&] { EVP_Digest(pbBufferBacking(data), size, result, nullptr, md, nullptr); }));
    EVP_MD_free(md);

    EVP_MAC* hmac = EVP_MAC_fetch(nullptr, "HMAC", nullptr);
    auto direct = [&] {
        // OpenSSL takes this parameter through a pointer to non-const characters, hence an array
        // and not a literal. The length 0 below lets it measure the text itself.
        char name[] = "SHA2-256";
        OSSL_PARAM parameters[] = {OSSL_PARAM_construct_utf8_string(OSSL_MAC_PARAM_DIGEST, name, 0), OSSL_PARAM_END};
        cry::Owned<EVP_MAC_CTX> context(EVP_MAC_CTX_new(hmac));
        size_t length;
        // The 16 is the length of the key made at the top and must change with it.
        EVP_MAC_init(context.get(), pbBufferBacking(key), 16, parameters);
        EVP_MAC_update(context.get(), pbBufferBacking(data), size);
        EVP_MAC_final(context.get(), result, &length, sizeof result);
    };
    report("HMAC of " + std::to_string(size) + " bytes",
           measure(count, [&] { Ref(cryMacTryComputeHmac(sha256, key, data)); }), measure(count, direct));
    EVP_MAC_free(hmac);
}

// Compares signing and verifying for any kind of key. The signature made first is the one that
// both ways of verifying check.
static void signatures(const std::string& name, CryPkeyPrivate* key) {
    Ref<PbBuffer> data = pb::buffer(std::string(1000, 'x')), signature = crySignTrySign(sha256, key, data);
    Ref<CryPkeyPublic> publicKey = cryPkeyPrivatePublicKey(key);
    EVP_MD* md = EVP_MD_fetch(nullptr, "SHA2-256", nullptr);
    // Hashes the data in a fresh context and hands that over. Signing and verifying both begin
    // with this, so the direct side also pays for the digest in every call.
    auto digested = [&] {
        cry::Owned<EVP_MD_CTX> context(EVP_MD_CTX_new());
        EVP_DigestInit_ex(context.get(), md, nullptr);
        EVP_DigestUpdate(context.get(), pbBufferBacking(data), 1000);
        return context;
    };
    auto sign = [&] {
        // EVP_SignFinal needs room for the largest signature of the key. RSA with 2048 bits takes
        // 256 bytes and P-256 far less, but a key beyond 4096 bits would need more than this.
        uint8_t result[512];
        unsigned length;
        // The temporary context lives until the end of the whole expression, so the pointer taken
        // from it stays valid during the call. The key is only borrowed and must not be freed
        // here.
        EVP_SignFinal(digested().get(), result, &length, cry___PkeyPrivatePeekOpensslEvpPkey(key));
    };
    auto verify = [&] {
        EVP_VerifyFinal(digested().get(), pbBufferBacking(signature), unsigned(pbBufferLength(signature)),
                        cry___PkeyPublicPeekOpensslEvpPkey(publicKey));
    };
    report(name + " signature", measure(200, [&] { Ref(crySignTrySign(sha256, key, data)); }), measure(200, sign));
    report(name + " verification", measure(200, [&] { crySignVerify(sha256, publicKey, signature, data); }),
           measure(200, verify));
    // Comes after the reports, because the lambdas use the digest by reference.
    EVP_MD_free(md);
}

static void takeOver(CryX509Certificate* cert) {
    X509* x509 = cry___X509CertificatePeekOpensslX509(cert);
    // The least that taking over can cost: one more reference and one encoding to DER. With a null
    // pointer given, i2d_X509 allocates the output itself, so it is freed here; X509_free gives
    // back only the reference taken above.
    auto direct = [&] {
        uint8_t* der = nullptr;
        X509_up_ref(x509);
        i2d_X509(x509, &der);
        OPENSSL_free(der);
        X509_free(x509);
    };
    report("taking over a certificate",
           measure(20'000, [&] { Ref(cry___X509CertificateTryCreateFromOpensslX509Copy(x509)); }),
           measure(20'000, direct));
}

// Both ends of a full handshake in memory, in which the client verifies the server.
static double handshake(CryPkeyPrivate* key, CryX509Certificate* cert) {
    // One context serves both ends, as TLS_method can play either role.
    SSL_CTX* context = SSL_CTX_new(TLS_method());
    SSL_CTX_use_certificate(context, cry___X509CertificatePeekOpensslX509(cert));
    SSL_CTX_use_PrivateKey(context, cry___PkeyPrivatePeekOpensslEvpPkey(key));
    // The server's certificate is also the client's trust anchor, so the verification succeeds
    // without any other chain.
    X509_STORE_add_cert(SSL_CTX_get_cert_store(context), cry___X509CertificatePeekOpensslX509(cert));
    double time = measure(100, [&] {
        SSL *client = SSL_new(context), *server = SSL_new(context);
        BIO *clientEnd, *serverEnd;
        // Joins the two ends in memory: what one writes the other reads. The zeros choose the
        // default buffer size.
        BIO_new_bio_pair(&clientEnd, 0, &serverEnd, 0);
        // The same BIO serves for reading and writing. The SSL object takes it over and frees it
        // in SSL_free, so there is no separate cleanup.
        SSL_set_bio(client, clientEnd, clientEnd);
        SSL_set_bio(server, serverEnd, serverEnd);
        // Makes a failed check of the chain end the handshake. No host name is set, so the name is
        // not compared here.
        SSL_set_verify(client, SSL_VERIFY_PEER, nullptr);
        // Neither end can block, so they take turns. In the first round the client sends its hello
        // and the server answers; in the second the client verifies and finishes, and the server
        // reads that and is done.
        for (int flight = 0; flight < 2; ++flight) {
            SSL_connect(client);
            SSL_accept(server);
        }
        // The server ends only after the client's last message, which the client sends only once
        // it has accepted the certificate.
        PB_CHECK( SSL_is_init_finished( server ) );
        SSL_free(client);
        SSL_free(server);
    });
    SSL_CTX_free(context);
    return time;
}

// From its creation until another thread has run it and this one has seen the end.
static double validator(CryX509Certificate* cert, PbString* name) {
    Ref<CryX509Stack> stack = cryX509StackCreate(Ref(cryX509StackOptionsCreate()), nullptr);
    Ref<CryX509Session> session = cryX509SessionCreate(stack, nullptr);
    Ref<CryX509Sans> sans = cryX509SansCreate();
    // The policy accepts the very name for which the certificate was made, so the validator also
    // has a name to compare.
    cryX509SansSet(&sans, Ref(cryX509SanCreateDnsName(name)));
    Ref<CryX509Policy> policy = cryX509PolicyCreate();
    cryX509PolicySetAcceptableSans(&policy, sans);
    Ref<CryX509Certificates> chain = cryX509CertificatesCreate();
    cryX509CertificatesAppendCertificate(&chain, cert);
    return measure(2000, [&] {
        // Creating the validator sets it going. The loop below polls for its end without sleeping,
        // so no wake-up delay of this thread enters the time.
        Ref<CryX509Validator> one = cry___X509ValidatorCreateWithCertificateChain(session, policy, chain, nullptr);
        while (!cryX509ValidatorEnd(one)) continue;
        // Makes sure that a successful validation was timed and not an early refusal.
        PB_CHECK( !cryX509ValidatorError( one ) );
    });
}

static void measureAll() {
    for (size_t size : {64, 1024, 16384}) digests(size);
    Ref<CryPkeyPrivate> key = cryTryGenerateEcKeyPair(CRY_PKEY_EC_NAMED_CURVE_PRIME256V1);
    signatures("P-256", key);
    // The temporary reference keeps the key alive until the call has returned.
    signatures("RSA-2048", Ref(cryTryGenerateRsaKeyPair(2048)));

    Ref<PbString> name = pb::string("sip.example.net");
    // Made with the P-256 key, so the handshake can use the two together.
    Ref<CryX509Certificate> cert = cryTryGenerateCertificate(key, name, nullptr, 1);
    takeOver(cert);
    report("validator with a chain, beside a handshake", validator(cert, name), handshake(key, cert));
}

int main() {
    pbRuntimeStartup(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH | PB_RUNTIME_FLAG_SERVER, -1, nullptr, "bench", nullptr,
                     nullptr);
    if (!pbRuntimeTryLoadModulesCstr("cry", -1)) return 1;
    measureAll();
    pbRuntimeShutdown();
}
