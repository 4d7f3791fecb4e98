// The purposes of a certificate, in the extension that came before the extended key usage.
#pragma once
#include <openssl/types.h>
#include "pb/object/pb_object.h"

// These values are not the extension's own bits. From CRY_X509_NETSCAPE_CERT_TYPE_SSL_CA on they
// are one place lower, so a mask must not be copied to or from a bit string as it stands.
constexpr int64_t CRY_X509_NETSCAPE_CERT_TYPE_SSL_CLIENT = 1;
constexpr int64_t CRY_X509_NETSCAPE_CERT_TYPE_SSL_SERVER = 2;
constexpr int64_t CRY_X509_NETSCAPE_CERT_TYPE_SMIME = 4;
constexpr int64_t CRY_X509_NETSCAPE_CERT_TYPE_OBJSIGN = 8;
constexpr int64_t CRY_X509_NETSCAPE_CERT_TYPE_SSL_CA = 16;
constexpr int64_t CRY_X509_NETSCAPE_CERT_TYPE_SMIME_CA = 32;
constexpr int64_t CRY_X509_NETSCAPE_CERT_TYPE_OBJSIGN_CA = 64;

extern "C" {
void cry___X509NetscapeCertTypeStartup();
void cry___X509NetscapeCertTypeShutdown();
int64_t cryX509NetscapeCertTypeNormalize(int64_t flags);
int64_t cryX509NetscapeCertTypeFromString(PbString* pbs);
New<PbString> cryX509NetscapeCertTypeToString(int64_t flags);
// Null ends the process. The reserved bit leaves no trace in the result.
int64_t cry___X509NetscapeCertTypeFromOpensslNetscapeCertType(const ASN1_BIT_STRING* bits);
}
