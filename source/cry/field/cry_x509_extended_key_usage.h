// The purposes of a certificate. The values are our own, not those of OpenSSL.
#pragma once
#include <openssl/x509v3.h>
#include "pb/object/pb_object.h"

constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_SSL_SERVER = 1;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_SSL_CLIENT = 2;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_SMIME = 4;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_CODE_SIGN = 8;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_OCSP_SIGN = 16;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_TIMESTAMP = 32;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_DVCS = 64;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_ANYEKU = 128;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_MS_SGC = 256;
constexpr int64_t CRY_X509_EXTENDED_KEY_USAGE_NS_SGC = 512;

extern "C" {
void cry___X509ExtendedKeyUsageStartup();
void cry___X509ExtendedKeyUsageShutdown();
int64_t cryX509ExtendedKeyUsageNormalize(int64_t flags);
int64_t cryX509ExtendedKeyUsageFromString(PbString* pbs);
New<PbString> cryX509ExtendedKeyUsageToString(int64_t flags);

// Purposes that have no flag are ignored.
int64_t cry___X509ExtendedKeyUsageFromOpensslExtendedKeyUsage(const EXTENDED_KEY_USAGE* purposes);
}
