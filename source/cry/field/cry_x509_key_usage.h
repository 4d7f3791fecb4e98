// What a certificate's key may be used for (RFC 5280): bit n of the extension is the flag 1 << n.
#pragma once
#include <openssl/types.h>
#include "pb/object/pb_object.h"

constexpr int64_t CRY_X509_KEY_USAGE_DIGITAL_SIGNATURE = 1;
constexpr int64_t CRY_X509_KEY_USAGE_NON_REPUDIATION = 2;
constexpr int64_t CRY_X509_KEY_USAGE_KEY_ENCIPHERMENT = 4;
constexpr int64_t CRY_X509_KEY_USAGE_DATA_ENCIPHERMENT = 8;
constexpr int64_t CRY_X509_KEY_USAGE_KEY_AGREEMENT = 16;
constexpr int64_t CRY_X509_KEY_USAGE_KEY_CERT_SIGN = 32;
constexpr int64_t CRY_X509_KEY_USAGE_CRL_SIGN = 64;
constexpr int64_t CRY_X509_KEY_USAGE_ENCIPHER_ONLY = 128;
constexpr int64_t CRY_X509_KEY_USAGE_DECIPHER_ONLY = 256;

extern "C" {
void cry___X509KeyUsageStartup();
void cry___X509KeyUsageShutdown();
int64_t cryX509KeyUsageNormalize(int64_t flags);
int64_t cryX509KeyUsageFromString(PbString* pbs);
New<PbString> cryX509KeyUsageToString(int64_t flags);

int64_t cry___X509KeyUsageFromOpensslKeyUsage(const ASN1_BIT_STRING* bits);
ASN1_BIT_STRING* cry___X509KeyUsageToOpensslKeyUsage(int64_t flags);  // the caller frees it
New<PbString> cry___X509KeyUsageToOpensslSn(int64_t flags);           // "digitalSignature,keyEncipherment"
}
