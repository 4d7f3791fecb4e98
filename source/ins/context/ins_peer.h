// The other end of a TLS or DTLS connection: what is asked of it, what it has shown, and whether it is let in. OpenSSL
// checks the path of its certificate during the handshake; a validator of module cry checks the names afterwards.
// Nothing here has a lock of its own.
#pragma once
#include "ins/base/ins_openssl.h"
#include "pb/object/pb_object.h"

struct CryX509Certificate;
struct CryX509Certificates;
struct CryX509Sans;
struct CryX509Session;
struct CryX509Validator;
struct InAddress;
struct InsPolicy;
struct InsStackOptions;

namespace ins {
// What a handshake has shown. Each part may be absent.
struct Peer {
    Ref<CryX509Certificate> certificate;
    Ref<CryX509Certificates> sentChain;
    Ref<CryX509Certificates> verifiedChain;
    bool isResumed = false;

    // Whether a validator can be made: a resumed session had its path checked when it was new.
    bool hasCheckedPath() const { return verifiedChain || isResumed; }
};

// What this side of a connection demands of the other.
struct Demands {
    Ref<InsStackOptions> options;
    int64_t mode;           // INS_MODE_*
    Ref<InsPolicy> policy;  // may be null

    int verifyMode() const;  // SSL_VERIFY_*
    bool acceptsAnyPath() const;
    bool acceptsNoCertificate() const;
    bool acceptsResumption() const;

    // Makes a client ask for the policy's server name.
    void setServerName(SSL* ssl) const;

    // Starts the check of the names. The peer must have a certificate and a checked path.
    New<CryX509Validator> createValidator(const Peer& peer, CryX509Session* x509Session, InAddress* remoteAddress,
                                          TrStream* trace) const;
};

// Whether the peer was let in, and for which names it may stand.
struct Verdict {
    bool isAccepted = false;
    Ref<CryX509Validator> validator;  // null for a client that was accepted without a certificate

    bool checkSans(CryX509Sans* sans) const;
};

// While a trace is open, these set the property of the given name, and a second one whose name ends in "Info" or
// "Subjects". They do nothing for null.
void traceCertificate(TrStream* trace, const char* name, CryX509Certificate* certificate);
void traceChain(TrStream* trace, const char* name, CryX509Certificates* chain);
}  // namespace ins
