#include "ins/context/ins_context.h"
#include <openssl/x509v3.h>
#include <algorithm>
#include "cry/cry.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_identifier.h"
#include "tr/tr.h"

namespace {
// Builds one SSL_CTX.
class Builder {
    CryX509Session* const x509Session;
    InsStackOptions* const options;
    TrStream* const optionalTrace;
    ins::SslCtx sslCtx;

    void complain(const char* format, auto... args) const {
        if (optionalTrace) tr::fail(optionalTrace, format, args...);
    }

    void configureSessions(PbIdentifier* sessionScope);
    bool tryUseKeyAndCertificate(CryX509Identity* identity);
    bool tryUseIdentity();
    void useTrust();
    void useCiphers(const char* creator);

public:
    Builder(const ins::Context& context, TrStream* optionalTrace)
        : x509Session(context.x509Session), options(context.options), optionalTrace(optionalTrace) {}

    ins::SslCtx tryBuild(const ins::Protocol& protocol, PbIdentifier* sessionScope, OSSL_LIB_CTX* optionalLibrary);
};
}  // namespace

ins::SslCtx Builder::tryBuild(const ins::Protocol& protocol, PbIdentifier* sessionScope,
                              OSSL_LIB_CTX* optionalLibrary) {
    sslCtx.reset(SSL_CTX_new_ex(optionalLibrary, nullptr, protocol.method()));
    if (!sslCtx) {
        complain("[%lc()] SSL_CTX_new(): null", protocol.creator);
        return nullptr;
    }

    int64_t securityLevel = ins___StackOpensslSecurityLevelToInt(insStackOptionsOpensslSecurityLevel(options));
    if (securityLevel != -1) SSL_CTX_set_security_level(sslCtx.get(), int(securityLevel));
    for (const ins::Protocol::Version& version : protocol.versions)
        if (insStackOptionsFlags(options) & version.disablingFlag) SSL_CTX_set_options(sslCtx.get(), version.sslOption);
    SSL_CTX_set_options(sslCtx.get(), SSL_OP_ALL);
    SSL_CTX_set_dh_auto(sslCtx.get(), 1);
    configureSessions(sessionScope);

    // The identity comes before the trust, or the chain that is sent would be built from the trusted certificates.
    bool isUsable = tryUseIdentity();
    if (isUsable) {
        useTrust();
        useCiphers(protocol.creator);
    }
    ERR_clear_error();
    return isUsable ? std::move(sslCtx) : nullptr;
}

// A peer that resumes a session does not have its certificate checked again. So the session ends when that does. One of
// a certificate that had expired already, where none is validated, gets a second: with none, OpenSSL would fail.
static void limitLifetime(SSL_SESSION* session) {
    X509* certificate = SSL_SESSION_get0_peer(session);
    int days, seconds;
    if (!certificate || !ASN1_TIME_diff(&days, &seconds, nullptr, X509_get0_notAfter(certificate))) return;
    long left = std::max(days * 24 * 60 * 60L + seconds, 1L);
    SSL_SESSION_set_timeout(session, std::min(SSL_SESSION_get_timeout(session), left));
}

static int onTicket(SSL* ssl, void*) {
    limitLifetime(SSL_get0_session(ssl));
    return true;
}

// OpenSSL keeps the session itself.
static int onKeptSession(SSL*, SSL_SESSION* session) {
    limitLifetime(session);
    return false;
}

void Builder::configureSessions(PbIdentifier* sessionScope) {
    std::string id = pb::text(Ref(pbIdentifierString(sessionScope)));
    auto* bytes = reinterpret_cast<const uint8_t*>(id.data());
    PB_CHECK( SSL_CTX_set_session_id_context( sslCtx.get(), bytes, unsigned( id.size() ) ) );
    SSL_CTX_set_session_ticket_cb(sslCtx.get(), onTicket, nullptr, nullptr);
    SSL_CTX_sess_set_new_cb(sslCtx.get(), onKeptSession);
    if (!(insStackOptionsFlags(options) & INS_STACK_FLAG_DISABLE_SESSION_REUSE)) return;
    SSL_CTX_set_session_cache_mode(sslCtx.get(), SSL_SESS_CACHE_OFF);
    SSL_CTX_set_options(sslCtx.get(), SSL_OP_NO_TICKET);
    SSL_CTX_set_num_tickets(sslCtx.get(), 0);
}

// An identity that lacks its key or its certificate is no failure: the context does without.
bool Builder::tryUseKeyAndCertificate(CryX509Identity* identity) {
    Ref<CryPkeyPrivate> key = cryX509IdentityPrivateKey(identity);
    Ref<CryX509Certificate> certificate = cryX509IdentityCertificate(identity);
    if (!key || !certificate) return true;

    if (!SSL_CTX_use_PrivateKey(sslCtx.get(), cry___PkeyPrivatePeekOpensslEvpPkey(key))) {
        complain("[ins___TlsOpensslCtxTryCreate()] SSL_CTX_use_PrivateKey(): false");
        return false;
    }
    if (!SSL_CTX_use_certificate(sslCtx.get(), cry___X509CertificatePeekOpensslX509(certificate))) {
        complain("[ins___TlsOpensslCtxTryCreate()] SSL_CTX_use_certificate(): false");
        return false;
    }
    // OpenSSL has silently dropped a key that does not belong to the certificate.
    if (!SSL_CTX_check_private_key(sslCtx.get()))
        complain("[ins___TlsOpensslCtxTryCreate()] SSL_CTX_check_private_key(): false");
    return true;
}

// The trace lines about the identity are the same for both kinds of context.
bool Builder::tryUseIdentity() {
    if (Ref<CryX509Identity> identity = cryX509SessionIdentity(x509Session)) {
        if (!tryUseKeyAndCertificate(identity)) return false;
        Ref<CryX509Certificates> extras = cryX509IdentityExtraCertificates(identity);
        for (int64_t i = 0; i < cryX509CertificatesCertificatesLength(extras); ++i) {
            Ref<CryX509Certificate> extra = cryX509CertificatesCertificateAt(extras, i);
            SSL_CTX_add1_chain_cert(sslCtx.get(), cry___X509CertificatePeekOpensslX509(extra));
        }
    }

    // This puts the extra certificates in order, and drops those that are not on the path.
    if (!SSL_CTX_build_cert_chain(sslCtx.get(), SSL_BUILD_CHAIN_FLAG_CHECK | SSL_BUILD_CHAIN_FLAG_IGNORE_ERROR))
        complain("[ins___TlsOpensslCtxTryCreate()] SSL_CTX_build_cert_chain(): false");
    return true;
}

void Builder::useTrust() {
    SSL_CTX_set1_cert_store(sslCtx.get(), cry___X509SessionPeekOpensslX509Store(x509Session));
    X509_VERIFY_PARAM* param = SSL_CTX_get0_param(sslCtx.get());
    if (insStackOptionsDisablePurposeVerification(options)) X509_VERIFY_PARAM_set_purpose(param, X509_PURPOSE_ANY);
    X509_VERIFY_PARAM_set_flags(param, X509_V_FLAG_PARTIAL_CHAIN);  // a trusted certificate need not be a root
}

static std::string defaultCipherList(int64_t flags) {
    std::string list = "HIGH";
    if (flags & INS_STACK_FLAG_INCLUDE_INSECURE_CIPHER_SUITES) list += ":MEDIUM";
    if (flags & INS_STACK_FLAG_DISABLE_DH_ECDH) list += ":!DH:!ECDH";
    return list + ":!aNULL:!eNULL:@STRENGTH";
}

void Builder::useCiphers(const char* creator) {
    Ref<PbString> given = insStackOptionsOpensslCipherList(options);
    if (given) complain("[%lc()] insStackOptionsHasOpensslCipherList(): true", creator);
    std::string list = given ? pb::text(given) : defaultCipherList(insStackOptionsFlags(options));
    if (optionalTrace) tr::line(optionalTrace, "[%lc()] ciphers: %lc", creator, list.c_str());

    // A list that OpenSSL rejects leaves the context with no suite below TLS 1.3.
    if (SSL_CTX_set_cipher_list(sslCtx.get(), list.c_str())) return;
    complain("[%lc()] SSL_CTX_set_cipher_list(): false", creator);
    SSL_CTX_set_cipher_list(sslCtx.get(), OSSL_default_cipher_list());
}

namespace ins {
Context::Context(const char* traceName, CryX509Session* x509Session, InsStackOptions* options, TrAnchor* optionalAnchor)
    : trace(tr::stream(traceName)), x509Session(x509Session), options(options) {
    PB_CHECK( x509Session );
    PB_CHECK( options );
    trAnchorComplete(optionalAnchor, trace);
    cryX509SessionTraceCompleteAnchor(x509Session, tr::anchor(trace, TR_ANCHOR_USES));
}

bool Context::tryBuild(const Protocol& protocol, PbIdentifier* sessionScope) {
    sslCtx = Builder(*this, trace).tryBuild(protocol, sessionScope, nullptr);
    return sslCtx != nullptr;
}

SslCtx Context::tryBuildTwin(const Protocol& protocol, PbIdentifier* sessionScope, OSSL_LIB_CTX* library) const {
    return Builder(*this, nullptr).tryBuild(protocol, sessionScope, library);
}
}  // namespace ins
