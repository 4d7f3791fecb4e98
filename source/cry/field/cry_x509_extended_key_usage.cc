#include "cry/field/cry_x509_extended_key_usage.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(cry, X509ExtendedKeyUsage, PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_SSL_SERVER),
                PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_SSL_CLIENT), PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_SMIME),
                PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_CODE_SIGN), PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_OCSP_SIGN),
                PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_TIMESTAMP), PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_DVCS),
                PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_ANYEKU), PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_MS_SGC),
                PB_NAME(CRY_X509_EXTENDED_KEY_USAGE_NS_SGC));

int64_t cryX509ExtendedKeyUsageNormalize(int64_t flags) { return flags & 0x3FF; }

static int64_t flagOf(int nid) {
    switch (nid) {
        case NID_server_auth: return CRY_X509_EXTENDED_KEY_USAGE_SSL_SERVER;
        case NID_client_auth: return CRY_X509_EXTENDED_KEY_USAGE_SSL_CLIENT;
        case NID_email_protect: return CRY_X509_EXTENDED_KEY_USAGE_SMIME;
        case NID_code_sign: return CRY_X509_EXTENDED_KEY_USAGE_CODE_SIGN;
        case NID_OCSP_sign: return CRY_X509_EXTENDED_KEY_USAGE_OCSP_SIGN;
        case NID_time_stamp: return CRY_X509_EXTENDED_KEY_USAGE_TIMESTAMP;
        case NID_dvcs: return CRY_X509_EXTENDED_KEY_USAGE_DVCS;
        case NID_anyExtendedKeyUsage: return CRY_X509_EXTENDED_KEY_USAGE_ANYEKU;
        case NID_ms_sgc: return CRY_X509_EXTENDED_KEY_USAGE_MS_SGC;
        case NID_ns_sgc: return CRY_X509_EXTENDED_KEY_USAGE_NS_SGC;
        default: return 0;
    }
}

int64_t cry___X509ExtendedKeyUsageFromOpensslExtendedKeyUsage(const EXTENDED_KEY_USAGE* purposes) {
    PB_CHECK( purposes );
    int64_t flags = 0;
    for (int i = 0; i < sk_ASN1_OBJECT_num(purposes); ++i)
        flags |= flagOf(OBJ_obj2nid(sk_ASN1_OBJECT_value(purposes, i)));
    return flags;
}
