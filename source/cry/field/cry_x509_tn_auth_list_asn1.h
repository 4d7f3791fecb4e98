// The ASN.1 of the extension that cry_x509_tn_auth_list.h decodes (RFC 8226), for programs that make or read it with
// OpenSSL. Each type has the functions that OpenSSL's own types have, such as d2i_TNEntry, i2d_TNEntry, TNEntry_new,
// TNEntry_free and TNEntry_it. Freeing a value frees what it points to.
#pragma once
#include <openssl/asn1.h>

extern "C" {
struct TelephoneNumberRange {
    ASN1_IA5STRING* start;
    ASN1_INTEGER* count;
};

struct TNEntry {
    enum { SPC, RANGE, ONE };  // spc is the code of a service provider, and one a single number

    int type;

    union {
        ASN1_IA5STRING* spc;
        TelephoneNumberRange* range;
        ASN1_IA5STRING* one;
    } d;
};

DEFINE_STACK_OF(TNEntry)
typedef STACK_OF(TNEntry) TNAuthorizationList;

DECLARE_ASN1_FUNCTIONS(TelephoneNumberRange)
DECLARE_ASN1_FUNCTIONS(TNEntry)
DECLARE_ASN1_FUNCTIONS(TNAuthorizationList)
}
