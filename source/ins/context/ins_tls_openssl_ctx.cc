#include "ins/context/ins_tls_openssl_ctx.h"
#include <vector>
#include "ins/base/ins_worker_library.h"
#include "ins/context/ins_context.h"
#include "pb/base/value/pb_identifier.h"
#include "pb/exec/pb_process_system.h"
#include "tr/tr_anchor.h"

struct InsTlsOpensslCtx : pb::Object<InsTlsOpensslCtx, ins___sort_INS___TLS_OPENSSL_CTX>, ins::Context {
    // Only the worker itself touches its entry.
    struct alignas(64) OfWorker {
        int64_t handshakeCount = 0;
        ins::SslCtx twin;
    };

    std::vector<OfWorker> ofWorkers = std::vector<OfWorker>(size_t(pb___ProcessSystemWorkerCount()));

    using Context::Context;
};

PB_DEFINE_TYPE(InsTlsOpensslCtx, ins___TlsOpensslCtx, ins, INS___TLS_OPENSSL_CTX);

static constexpr ins::Protocol::Version versions[] = {
    {INS_STACK_FLAG_DISABLE_TLS_V1, SSL_OP_NO_TLSv1},
    {INS_STACK_FLAG_DISABLE_TLS_V1_1, SSL_OP_NO_TLSv1_1},
    {INS_STACK_FLAG_DISABLE_TLS_V1_2, SSL_OP_NO_TLSv1_2},
    {INS_STACK_FLAG_DISABLE_TLS_V1_3, SSL_OP_NO_TLSv1_3},
};
static constexpr ins::Protocol tls = {"ins___TlsOpensslCtxTryCreate", TLS_method, versions};

// A twin and its library context cost time and memory, so a worker that has few handshakes does without.
constexpr int64_t handshakesThatEarnTwin = 16;

static PbIdentifier* sessionScope;  // new with each start, so that no session is resumed across restarts

void ins___TlsOpensslCtxStartup() { sessionScope = pbIdentifierCreate().obj; }

void ins___TlsOpensslCtxShutdown() { pb::drop(sessionScope); }

New<InsTlsOpensslCtx> ins___TlsOpensslCtxTryCreate(CryX509Session* x509Session, InsStackOptions* options,
                                                   TrAnchor* optionalAnchor) {
    Ref ctx = pb::make<InsTlsOpensslCtx>("INS___TLS_OPENSSL_CTX", x509Session, options, optionalAnchor);
    if (!ctx->tryBuild(tls, sessionScope)) return nullptr;
    SSL_CTX* sslCtx = ctx->sslCtx.get();
    SSL_CTX_set_options(sslCtx, SSL_OP_NO_SSLv3);
    SSL_CTX_set_read_ahead(sslCtx, 1);                   // one read for a record's header and its body
    SSL_CTX_set_mode(sslCtx, SSL_MODE_RELEASE_BUFFERS);  // saves 33 KB for each connection at rest
    return ctx;
}

void ins___TlsOpensslCtxTraceCompleteAnchor(InsTlsOpensslCtx* ctx, TrAnchor* anchor) {
    PB_CHECK( ctx );
    trAnchorComplete(anchor, ctx->trace);
}

New<CryX509Session> ins___TlsOpensslCtxCryX509Session(InsTlsOpensslCtx* ctx) {
    PB_CHECK( ctx );
    return ctx->x509Session;
}

New<InsStackOptions> ins___TlsOpensslCtxOptions(InsTlsOpensslCtx* ctx) {
    PB_CHECK( ctx );
    return ctx->options;
}

SSL_CTX* ins___TlsOpensslCtxPeekOpensslSslCtx(InsTlsOpensslCtx* ctx) {
    PB_CHECK( ctx );
    return ctx->sslCtx.get();
}

// A connection keeps the options, the session cache and the ticket keys of the context that it was made with. So a
// session can be resumed on any worker.
void ins___TlsOpensslCtxMoveToThisWorker(InsTlsOpensslCtx* ctx, SSL* ssl) {
    PB_CHECK( ctx );
    PB_CHECK( ssl );
    int64_t worker = pb___ProcessSystemThisWorker();
    if (worker == -1) return;

    InsTlsOpensslCtx::OfWorker& own = ctx->ofWorkers[size_t(worker)];
    if (++own.handshakeCount == handshakesThatEarnTwin) {
        if (OSSL_LIB_CTX* library = ins::libraryOf(worker)) own.twin = ctx->tryBuildTwin(tls, sessionScope, library);
    }
    if (own.twin) SSL_set_SSL_CTX(ssl, own.twin.get());
}
