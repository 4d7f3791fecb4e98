/*
 * Turns the extension's bit string into flags by way of a table, because the extension has a
 * reserved bit in the middle and the flags have no gap.
 */
#include "cry/field/cry_x509_netscape_cert_type.h"
#include <openssl/asn1.h>
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(cry, X509NetscapeCertType, PB_NAME(CRY_X509_NETSCAPE_CERT_TYPE_SSL_CLIENT),
                PB_NAME(CRY_X509_NETSCAPE_CERT_TYPE_SSL_SERVER), PB_NAME(CRY_X509_NETSCAPE_CERT_TYPE_SMIME),
                PB_NAME(CRY_X509_NETSCAPE_CERT_TYPE_OBJSIGN), PB_NAME(CRY_X509_NETSCAPE_CERT_TYPE_SSL_CA),
                PB_NAME(CRY_X509_NETSCAPE_CERT_TYPE_SMIME_CA), PB_NAME(CRY_X509_NETSCAPE_CERT_TYPE_OBJSIGN_CA));

// Keeps the seven flags from 1 to 64, so 0x81 becomes 1.
int64_t cryX509NetscapeCertTypeNormalize(int64_t flags) { return flags & 0x7F; }

int64_t cry___X509NetscapeCertTypeFromOpensslNetscapeCertType(const ASN1_BIT_STRING* bits) {
    PB_CHECK( bits );
    // The index is the bit number in the extension. Up to bit 3 the flag is 1 << bit, and after
    // the reserved bit it is one place lower: bit 5 gives 16, not 32.
    constexpr int64_t flagOfBit[] = {
        CRY_X509_NETSCAPE_CERT_TYPE_SSL_CLIENT,
        CRY_X509_NETSCAPE_CERT_TYPE_SSL_SERVER,
        CRY_X509_NETSCAPE_CERT_TYPE_SMIME,
        CRY_X509_NETSCAPE_CERT_TYPE_OBJSIGN,
        0,  // reserved
        CRY_X509_NETSCAPE_CERT_TYPE_SSL_CA,
        CRY_X509_NETSCAPE_CERT_TYPE_SMIME_CA,
        CRY_X509_NETSCAPE_CERT_TYPE_OBJSIGN_CA,
    };
    int64_t flags = 0;
    for (int bit = 0; bit < std::ssize(flagOfBit); ++bit)
        if (ASN1_BIT_STRING_get_bit(bits, bit)) flags |= flagOfBit[bit];
    return flags;
}
