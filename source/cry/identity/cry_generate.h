// Makes keys, self-signed certificates and requests for certificates. Any thread may call; an RSA key takes a tenth of
// a second at 2048 bits, and minutes at 16384. The result is null when OpenSSL refuses. A null key and a number out of
// its range end the process.
#pragma once
#include "cry/x509/cry_x509_certificate.h"
#include "cry/x509/cry_x509_csr.h"

struct PbProcessDomain;

extern "C" {
// The domain for processes that make keys. They may keep its one worker busy, as no connection waits for that.
New<PbProcessDomain> cry___GenerateDomain();
void cry___GenerateStartup();
void cry___GenerateShutdown();

New<CryPkeyPrivate> cryTryGenerateRsaKeyPair(int64_t bits);  // 1024 to 16384
New<CryPkeyPrivate> cryTryGenerateEcKeyPair(int64_t curve);  // null for CRY_PKEY_EC_NAMED_CURVE_SM2

// The subject is the common name, else the domain name, else a random UUID. The domain name, in its ASCII form, becomes
// the one subject alternative name. An invalid domain name, and a subject of more than 64 characters, give null.
//
// A certificate is valid from 24 hours ago until that many days from now. It can't serve as an authority. Of the two
// extended key usages at least one must be asked for.
New<CryX509Certificate> cryTryGenerateCertificate(CryPkeyPrivate* privateKey, PbString* optionalDomainName,
                                                  PbString* optionalCommonName, int64_t days);
New<CryX509Certificate> cryTryGenerateCertificateWithExtendedKeyUsage(CryPkeyPrivate* privateKey,
                                                                      PbString* optionalDomainName,
                                                                      PbString* optionalCommonName, int64_t days,
                                                                      int clientAuth, int serverAuth);
New<CryX509Csr> cryTryGenerateCsr(CryPkeyPrivate* privateKey, PbString* optionalDomainName,
                                  PbString* optionalCommonName);
}
