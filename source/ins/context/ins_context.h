// What the TLS and the DTLS context of a stack have in common: an SSL_CTX, and the X.509 session and the options that
// it is built from. Nothing changes once it is built, so any thread may use it.
#pragma once
#include <span>
#include "ins/base/ins_openssl.h"
#include "ins/options/ins_stack_options.h"

struct CryX509Session;
struct PbIdentifier;
struct TrAnchor;

namespace ins {
// How the two kinds of context differ.
struct Protocol {
    struct Version {
        int64_t disablingFlag;  // INS_STACK_FLAG_*
        uint64_t sslOption;
    };

    const char* creator;  // the function that trace lines name
    const SSL_METHOD* (*method)();
    std::span<const Version> versions;
};

struct Context {
    const Ref<TrStream> trace;
    const Ref<CryX509Session> x509Session;
    const Ref<InsStackOptions> options;
    SslCtx sslCtx;

    Context(const char* traceName, CryX509Session* x509Session, InsStackOptions* options, TrAnchor* optionalAnchor);

    // Fails, with a notable line, when OpenSSL refuses the identity. A peer can resume a session only with a context
    // that has the same sessionScope.
    bool tryBuild(const Protocol& protocol, PbIdentifier* sessionScope);

    // Another one like it, in the given library context and without a word in the trace. Null when OpenSSL refuses.
    SslCtx tryBuildTwin(const Protocol& protocol, PbIdentifier* sessionScope, OSSL_LIB_CTX* library) const;
};
}  // namespace ins
