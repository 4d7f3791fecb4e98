/*
 * Reads type, size and curve from an OpenSSL key into a small record. The three are found
 * independently, so one that is missing or unknown stays -1 without spoiling the others. The
 * macros at the end make the accessors, with the condition that a number must meet.
 */
#include "cry/pkey/cry_pkey_info.h"
#include "cry/base/cry_openssl.h"
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_record.h"

struct CryPkeyInfo : pb::Object<CryPkeyInfo, cry___sort_CRY_PKEY_INFO> {
    int64_t type = -1;
    int64_t bits = -1;
    int64_t curve = -1;
};

PB_DEFINE_TYPE(CryPkeyInfo, cryPkeyInfo, cry, CRY_PKEY_INFO);

New<CryPkeyInfo> cryPkeyInfoCreate() { return pb::make<CryPkeyInfo>(); }

New<CryPkeyInfo> cryPkeyInfoCreateFrom(CryPkeyInfo* source) {
    PB_CHECK( source );
    return pb::make<CryPkeyInfo>(*source);
}

New<CryPkeyInfo> cry___PkeyInfoCreateFromOpensslEvpPkey(EVP_PKEY* pkey) {
    PB_CHECK( pkey );
    cry::ErrorMark mark;
    Ref<CryPkeyInfo> info = cryPkeyInfoCreate();
    info->type = cry___PkeyTypeFromOpensslNid(EVP_PKEY_get_base_id(pkey));
    if (int bits = EVP_PKEY_get_bits(pkey); bits > 0) info->bits = bits;

    // The last byte is kept from OpenSSL and stays zero, so the name is terminated in any case. A
    // key without a group, such as an RSA key, fails the query and keeps the curve at -1.
    char group[64] = {};
    if (EVP_PKEY_get_utf8_string_param(pkey, "group", group, sizeof group - 1, nullptr))
        info->curve = cry___PkeyEcNamedCurveFromOpensslSn(Ref(pb::string(group)));
    return info;
}

PB_OPTIONAL(cryPkeyInfo, info, Type, type, type, CRY_PKEY_TYPE_OK( type ));
PB_OPTIONAL(cryPkeyInfo, info, Bits, bits, bits, bits >= 0);
PB_OPTIONAL(cryPkeyInfo, info, EcNamedCurve, curve, curve, CRY_PKEY_EC_NAMED_CURVE_OK( curve ));
