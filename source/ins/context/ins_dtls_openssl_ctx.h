// The OpenSSL context that the DTLS connections of a stack are made on, with the X.509 session and the options that it
// was built from. It never changes, and any thread may call. Null arguments end the process, except for the anchor.
#pragma once
#include "pb/object/pb_object.h"

struct CryX509Session;
struct InsStackOptions;
struct TrAnchor;
struct ssl_ctx_st;

extern "C" {
PB_TYPE(InsDtlsOpensslCtx, ins___DtlsOpensslCtx, ins, INS___DTLS_OPENSSL_CTX);

// Null when OpenSSL refuses the key or the certificate of the session's identity.
New<InsDtlsOpensslCtx> ins___DtlsOpensslCtxTryCreate(CryX509Session* x509Session, InsStackOptions* options,
                                                     TrAnchor* optionalAnchor);
void ins___DtlsOpensslCtxTraceCompleteAnchor(InsDtlsOpensslCtx* ctx, TrAnchor* anchor);
New<CryX509Session> ins___DtlsOpensslCtxCryX509Session(InsDtlsOpensslCtx* ctx);
New<InsStackOptions> ins___DtlsOpensslCtxOptions(InsDtlsOpensslCtx* ctx);
ssl_ctx_st* ins___DtlsOpensslCtxPeekOpensslSslCtx(InsDtlsOpensslCtx* ctx);  // lent while the context lives

void ins___DtlsOpensslCtxStartup();
void ins___DtlsOpensslCtxShutdown();
}
