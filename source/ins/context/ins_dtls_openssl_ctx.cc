/*
 * Builds the OpenSSL context for DTLS from the shared ins::Context, and adds the cookie exchange
 * by which a server tests a client's address before it commits to a handshake. The startup
 * function makes two random identifiers that all contexts share: sessionScope goes into each
 * build, and cookieSecret is read later, whenever OpenSSL calls one of the cookie callbacks. So
 * startup has to come before the first create, and shutdown after the last handshake. The
 * remaining functions hand out what the finished context holds.
 */
#include "ins/context/ins_dtls_openssl_ctx.h"
#include <sys/socket.h>
#include <cstring>
#include "cry/cry.h"
#include "in/in.h"
#include "ins/context/ins_context.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_identifier.h"
#include "tr/tr_anchor.h"

struct InsDtlsOpensslCtx : pb::Object<InsDtlsOpensslCtx, ins___sort_INS___DTLS_OPENSSL_CTX>, ins::Context {
    using Context::Context;
};

PB_DEFINE_TYPE(InsDtlsOpensslCtx, ins___DtlsOpensslCtx, ins, INS___DTLS_OPENSSL_CTX);

// Each row pairs a stack flag with the OpenSSL option that turns the same protocol version off.
static constexpr ins::Protocol::Version versions[] = {
    {INS_STACK_FLAG_DISABLE_DTLS_V1, SSL_OP_NO_DTLSv1},
    {INS_STACK_FLAG_DISABLE_DTLS_V1_2, SSL_OP_NO_DTLSv1_2},
};
static constexpr ins::Protocol dtls = {"ins___DtlsOpensslCtxTryCreate", DTLS_method, versions};

// Both are new with each start: no cookie and no session holds across restarts.
static PbIdentifier* cookieSecret;
static PbIdentifier* sessionScope;

void ins___DtlsOpensslCtxStartup() {
    cookieSecret = pbIdentifierCreate().obj;
    sessionScope = pbIdentifierCreate().obj;
}

void ins___DtlsOpensslCtxShutdown() {
    pb::drop(cookieSecret);
    pb::drop(sessionScope);
}

// A client proves that it owns its address by sending back a digest of that address and the secret. Null when the
// digest can't be computed.
static New<PbBuffer> cookieFor(SSL* ssl) {
    sockaddr_storage peerSockaddr = {};
    Ref<InUdpAddress> peer;
    // The read BIO answers this with the length of the address that it wrote, so zero means that
    // no peer is known and ends the process.
    PB_CHECK( BIO_dgram_get_peer( SSL_get_rbio( ssl ), &peerSockaddr ) );
    PB_CHECK( in___UdpAddressTryConvertFromSockaddr( &peer, &peerSockaddr, sizeof peerSockaddr ) );
    std::string secret = pb::text(Ref(pbIdentifierString(cookieSecret)));
    std::string address = pb::text(Ref(inUdpAddressToString(peer)));
    // The digest has 32 bytes, whatever the length of the address.
    return cryHashTryCompute(CRY_HASH_ALGORITHM_SHA2_256, Ref(pb::buffer(secret + ':' + address)));
}

static int generateCookie(SSL* ssl, uint8_t* bytes, unsigned* length) {
    Ref<PbBuffer> cookie = cookieFor(ssl);
    // Zero makes OpenSSL fail the handshake instead of sending an empty cookie.
    if (!cookie) return false;
    *length = unsigned(pbBufferLength(cookie));
    memcpy(bytes, pbBufferBacking(cookie), *length);
    return true;
}

// Computes the cookie again rather than looking it up, so nothing is stored for a client that has
// not yet answered. The lengths must be equal before the bytes are compared, or the comparison
// could read past the digest. CRYPTO_memcmp takes the same time wherever the first difference
// lies.
static int verifyCookie(SSL* ssl, const uint8_t* bytes, unsigned length) {
    Ref<PbBuffer> cookie = cookieFor(ssl);
    return cookie && pbBufferLength(cookie) == length && CRYPTO_memcmp(bytes, pbBufferBacking(cookie), length) == 0;
}

New<InsDtlsOpensslCtx> ins___DtlsOpensslCtxTryCreate(CryX509Session* x509Session, InsStackOptions* options,
                                                     TrAnchor* optionalAnchor) {
    Ref ctx = pb::make<InsDtlsOpensslCtx>("INS___DTLS_OPENSSL_CTX", x509Session, options, optionalAnchor);
    if (!ctx->tryBuild(dtls, sessionScope)) return nullptr;
    SSL_CTX* sslCtx = ctx->sslCtx.get();
    // Only a server acts on this option: it answers a first hello with the cookie and goes on when
    // the cookie comes back.
    SSL_CTX_set_options(sslCtx, SSL_OP_COOKIE_EXCHANGE);
    SSL_CTX_set_cookie_generate_cb(sslCtx, generateCookie);
    SSL_CTX_set_cookie_verify_cb(sslCtx, verifyCookie);
    // The second mode lets a write be repeated from a buffer at another address, as long as the
    // content is the same.
    SSL_CTX_set_mode(sslCtx, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    return ctx;
}

void ins___DtlsOpensslCtxTraceCompleteAnchor(InsDtlsOpensslCtx* ctx, TrAnchor* anchor) {
    PB_CHECK( ctx );
    trAnchorComplete(anchor, ctx->trace);
}

New<CryX509Session> ins___DtlsOpensslCtxCryX509Session(InsDtlsOpensslCtx* ctx) {
    PB_CHECK( ctx );
    return ctx->x509Session;
}

New<InsStackOptions> ins___DtlsOpensslCtxOptions(InsDtlsOpensslCtx* ctx) {
    PB_CHECK( ctx );
    return ctx->options;
}

SSL_CTX* ins___DtlsOpensslCtxPeekOpensslSslCtx(InsDtlsOpensslCtx* ctx) {
    PB_CHECK( ctx );
    return ctx->sslCtx.get();
}
