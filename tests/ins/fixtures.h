// What the tests of module ins, and of the modules above it, need of TLS stacks:
//     CertificateAuthority authority;
//     Credentials own = authority.issue("server", "DNS:server.test");
//     Ref<InsStack> stack = tlsStack(own, authority, withoutClientCertificates);
#pragma once
#include "cry/fixtures.h"
#include "in/fixtures.h"
#include "ins/ins.h"

// By default a server demands a certificate of each client.
inline const std::string withoutClientCertificates = "certificateFlags INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT";

// A stack for TLS and DTLS that is ready when this returns. More of its configuration may follow, as store() reads it.
inline Ref<InsStack> tlsStack(CryX509Stack* keys, const std::string& configuration = "") {
    Ref<InsStackOptions> options = insStackOptionsRestore(store(configuration));
    insStackOptionsSetCryX509Stack(&options, keys);
    return insStackCreate(options, nullptr);
}

inline Ref<InsStack> tlsStack(const Credentials& own, const CertificateAuthority& trusted,
                              const std::string& configuration = "") {
    return tlsStack(x509Stack(own, {trusted.own}), configuration);
}

inline Ref<InsPolicy> policyAccepting(const std::string& host) {
    Ref<InsPolicy> policy = insPolicyCreate();
    insPolicySetAcceptableSans(&policy, sansOf({host}));
    return policy;
}
