// The type, size and curve of a key. Each is -1 when it is absent: an Ed25519 key has only a size. It is a value: any
// thread may read it, and setters copy a shared one first. A null argument or an invalid number ends the process.
#pragma once
#include <openssl/types.h>
#include "cry/pkey/cry_pkey_ec_named_curve.h"
#include "cry/pkey/cry_pkey_type.h"

extern "C" {
PB_TYPE(CryPkeyInfo, cryPkeyInfo, cry, CRY_PKEY_INFO);
New<CryPkeyInfo> cryPkeyInfoCreate();
New<CryPkeyInfo> cryPkeyInfoCreateFrom(CryPkeyInfo* source);
New<CryPkeyInfo> cry___PkeyInfoCreateFromOpensslEvpPkey(EVP_PKEY* pkey);

int64_t cryPkeyInfoType(CryPkeyInfo* info);
int cryPkeyInfoHasType(CryPkeyInfo* info);
void cryPkeyInfoSetType(Ref<CryPkeyInfo>* info, int64_t type);
void cryPkeyInfoDelType(Ref<CryPkeyInfo>* info);

// Of the modulus for RSA, of the group's order for EC.
int64_t cryPkeyInfoBits(CryPkeyInfo* info);
int cryPkeyInfoHasBits(CryPkeyInfo* info);
void cryPkeyInfoSetBits(Ref<CryPkeyInfo>* info, int64_t bits);
void cryPkeyInfoDelBits(Ref<CryPkeyInfo>* info);

int64_t cryPkeyInfoEcNamedCurve(CryPkeyInfo* info);
int cryPkeyInfoHasEcNamedCurve(CryPkeyInfo* info);
void cryPkeyInfoSetEcNamedCurve(Ref<CryPkeyInfo>* info, int64_t curve);
void cryPkeyInfoDelEcNamedCurve(Ref<CryPkeyInfo>* info);
}
