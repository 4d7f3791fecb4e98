// What the tests of module cry, and of the modules above it, need of certificates and X.509 stacks.
#pragma once
#include <gtest/gtest.h>
#include <vector>
#include "cry/cry.h"
#include "support/certificates.h"
#include "support/values.h"

// These three take a PEM text, and give null when it is not what they make.
inline Ref<CryPem> pemOf(std::string_view written) { return cryPemTryDecode(Ref(pb::buffer(written))); }

inline Ref<CryX509Certificate> certificateOf(std::string_view written) {
    Ref<CryPem> pem = pemOf(written);
    return pem ? cryX509CertificateTryCreateFromPem(pem) : nullptr;
}

inline Ref<CryPkeyPrivate> privateKeyOf(std::string_view written) {
    Ref<CryPem> pem = pemOf(written);
    return pem ? cryPkeyPrivateTryCreateFromPem(pem) : nullptr;
}

inline Ref<CryX509Certificate> certificateOf(const Credentials& own) { return certificateOf(own.certificate()); }

inline Ref<CryPkeyPrivate> privateKeyOf(const Credentials& own) { return privateKeyOf(own.key()); }

inline Ref<CryX509Certificates> certificatesOf(const std::vector<Credentials>& all) {
    Ref<CryX509Certificates> certs = cryX509CertificatesCreate();
    for (const Credentials& one : all) cryX509CertificatesAppendCertificate(&certs, certificateOf(one));
    return certs;
}

inline Ref<CryX509Identity> identityOf(const Credentials& own, const std::vector<Credentials>& intermediates = {}) {
    Ref<CryX509Identity> identity = cryX509IdentityCreate();
    cryX509IdentitySetPrivateKey(&identity, privateKeyOf(own));
    cryX509IdentitySetCertificate(&identity, certificateOf(own));
    cryX509IdentitySetExtraCertificates(&identity, certificatesOf(intermediates));
    return identity;
}

// Of hosts as an IRI has them: sansOf({"a.test", "127.0.0.1", "[::1]"})
inline Ref<CryX509Sans> sansOf(const std::vector<std::string>& hosts) {
    Ref<CryX509Sans> sans = cryX509SansCreate();
    for (const std::string& host : hosts) cryX509SansSet(&sans, Ref(cryX509SanTryCreateFromHost(text(host))));
    return sans;
}

// Options without an identity, such as a client may have.
inline Ref<CryX509StackOptions> x509OptionsTrusting(const std::vector<Credentials>& trusted) {
    Ref<CryX509StackOptions> options = cryX509StackOptionsCreate();
    cryX509StackOptionsSetTrustedCertificates(&options, certificatesOf(trusted));
    return options;
}

// For a configuration, pass them to cryX509StackOptionsStore(options, PB_FALSE, PB_TRUE).
inline Ref<CryX509StackOptions> x509Options(const Credentials& own, const std::vector<Credentials>& trusted = {}) {
    Ref<CryX509StackOptions> options = x509OptionsTrusting(trusted);
    cryX509StackOptionsSetIdentity(&options, identityOf(own));
    return options;
}

//     CertificateAuthority authority;
//     Ref<CryX509Stack> stack = x509Stack(authority.issue("a", "DNS:a.test"), {authority.own});
inline Ref<CryX509Stack> x509Stack(const Credentials& own, const std::vector<Credentials>& trusted = {}) {
    return cryX509StackCreate(x509Options(own, trusted), nullptr);
}
