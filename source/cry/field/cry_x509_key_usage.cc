/*
 * Translates key usage between a mask of flags, OpenSSL's bit string and a comma-separated list of
 * short names. The conversions walk the same bit numbers, so bit n of the extension, the flag 1 <<
 * n and entry n of shortNames have to stay in step. Bits beyond the nine known ones are dropped in
 * either direction.
 */
#include "cry/field/cry_x509_key_usage.h"
#include <openssl/asn1.h>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(cry, X509KeyUsage, PB_NAME(CRY_X509_KEY_USAGE_DIGITAL_SIGNATURE),
                PB_NAME(CRY_X509_KEY_USAGE_NON_REPUDIATION), PB_NAME(CRY_X509_KEY_USAGE_KEY_ENCIPHERMENT),
                PB_NAME(CRY_X509_KEY_USAGE_DATA_ENCIPHERMENT), PB_NAME(CRY_X509_KEY_USAGE_KEY_AGREEMENT),
                PB_NAME(CRY_X509_KEY_USAGE_KEY_CERT_SIGN), PB_NAME(CRY_X509_KEY_USAGE_CRL_SIGN),
                PB_NAME(CRY_X509_KEY_USAGE_ENCIPHER_ONLY), PB_NAME(CRY_X509_KEY_USAGE_DECIPHER_ONLY));

// Keeps the nine flags from 1 to 256, so 0x201 becomes 1. A new flag needs a wider mask here and a
// new short name.
int64_t cryX509KeyUsageNormalize(int64_t flags) { return flags & 0x1FF; }

// One for each bit.
static constexpr const char* shortNames[] = {"digitalSignature", "nonRepudiation", "keyEncipherment",
                                             "dataEncipherment", "keyAgreement",   "keyCertSign",
                                             "cRLSign",          "encipherOnly",   "decipherOnly"};
static constexpr int bitCount = std::size(shortNames);

int64_t cry___X509KeyUsageFromOpensslKeyUsage(const ASN1_BIT_STRING* bits) {
    PB_CHECK( bits );
    int64_t flags = 0;
    // OpenSSL reports a bit past the end of the string as 0, so a short encoding needs no check of
    // its length. Bits 0 and 2 give 1 | 4 = 5.
    for (int bit = 0; bit < bitCount; ++bit)
        if (ASN1_BIT_STRING_get_bit(bits, bit)) flags |= 1 << bit;
    return flags;
}

ASN1_BIT_STRING* cry___X509KeyUsageToOpensslKeyUsage(int64_t flags) {
    ASN1_BIT_STRING* bits = ASN1_BIT_STRING_new();
    PB_CHECK( bits );
    // The shift binds tighter than the &, so the test is flags & (1 << bit).
    for (int bit = 0; bit < bitCount; ++bit)
        if (flags & 1 << bit) PB_CHECK( ASN1_BIT_STRING_set_bit( bits, bit, 1 ) );
    return bits;
}

New<PbString> cry___X509KeyUsageToOpensslSn(int64_t flags) {
    Ref<PbString> names = pbStringCreate();
    for (int bit = 0; bit < bitCount; ++bit)
        if (flags & 1 << bit) pbStringDelimitedAppendCstr(&names, shortNames[bit], -1, ",", -1);
    return names;
}
