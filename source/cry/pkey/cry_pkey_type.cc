/*
 * Maps the key types to and from their names and OpenSSL's NIDs.
 */
#include "cry/pkey/cry_pkey_type.h"
#include <openssl/obj_mac.h>
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(cry, PkeyType, type, CRY_PKEY_TYPE_OK( type ), PB_NAME(CRY_PKEY_TYPE_RSA), PB_NAME(CRY_PKEY_TYPE_EC));

int64_t cry___PkeyTypeFromOpensslNid(int nid) {
    if (nid == NID_rsaEncryption) return CRY_PKEY_TYPE_RSA;
    if (nid == NID_X9_62_id_ecPublicKey) return CRY_PKEY_TYPE_EC;
    // An Ed25519 key ends here, for example, and CryPkeyInfo then counts its type as absent.
    return -1;
}

int cry___PkeyTypeToOpensslNid(int64_t type) {
    PB_CHECK( CRY_PKEY_TYPE_OK( type ) );
    // The check leaves EC as the only other type; a third one would need its own branch.
    return type == CRY_PKEY_TYPE_RSA ? NID_rsaEncryption : NID_X9_62_id_ecPublicKey;
}
