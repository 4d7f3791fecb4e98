// Finds and tests the path from a certificate to a trusted one. Any thread may call.
//
// Every trusted certificate can end a path, self-signed or not. Signatures, times of validity and the constraints of
// authorities are tested. Keys weaker than RSA with 1024 bits are refused, and so are signatures with MD5 or SHA-1,
// except that on the trusted certificate. Purposes, names and revocation are not looked at.
#pragma once
#include <ctime>
#include <optional>
#include "cry/x509/cry_x509_certificates.h"

extern "C" {
// Returns the path, from the certificate itself to the trusted one, or null when none holds at that time. untrusted
// offers intermediate certificates and may be null.
New<CryX509Certificates> cry___X509CertificateChainTryVerifyCertificate(CryX509Certificate* cert,
                                                                        CryX509Certificates* untrusted,
                                                                        CryX509Certificates* trusted, PbTime* time);
}

namespace cry {
struct Path {
    bool isValid = false;
    Ref<CryX509Certificates> chain = {};  // null unless it is valid
    int64_t error = X509_V_OK;
    int64_t errorDepth = 0;  // the place in the path where the error was found
};

// Without a time, the present one counts.
Path verifyPath(CryX509Certificate* cert, CryX509Certificates* untrusted, X509_STORE* trusted,
                std::optional<time_t> time);
}  // namespace cry
