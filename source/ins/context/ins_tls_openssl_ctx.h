// The OpenSSL context that the TLS connections of a stack are made on, with the X.509 session and the options that it
// was built from. It never changes, and any thread may call. Null arguments end the process, except for the anchor.
#pragma once
#include "pb/object/pb_object.h"

struct CryX509Session;
struct InsStackOptions;
struct TrAnchor;
struct ssl_ctx_st;
struct ssl_st;

extern "C" {
PB_TYPE(InsTlsOpensslCtx, ins___TlsOpensslCtx, ins, INS___TLS_OPENSSL_CTX);

// Null when OpenSSL refuses the key or the certificate of the session's identity.
New<InsTlsOpensslCtx> ins___TlsOpensslCtxTryCreate(CryX509Session* x509Session, InsStackOptions* options,
                                                   TrAnchor* optionalAnchor);
void ins___TlsOpensslCtxTraceCompleteAnchor(InsTlsOpensslCtx* ctx, TrAnchor* anchor);
New<CryX509Session> ins___TlsOpensslCtxCryX509Session(InsTlsOpensslCtx* ctx);
New<InsStackOptions> ins___TlsOpensslCtxOptions(InsTlsOpensslCtx* ctx);
ssl_ctx_st* ins___TlsOpensslCtxPeekOpensslSslCtx(InsTlsOpensslCtx* ctx);  // lent while the context lives

// For a connection of this context, right before its handshake. A worker that has many handshakes gives it the
// algorithms of its own library context (ins_worker_library.h). The peer sees no difference.
void ins___TlsOpensslCtxMoveToThisWorker(InsTlsOpensslCtx* ctx, ssl_st* ssl);

void ins___TlsOpensslCtxStartup();
void ins___TlsOpensslCtxShutdown();
}
