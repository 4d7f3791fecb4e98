// A public key. It never changes, so any thread may use it. Keys are ordered by their PEM, a SubjectPublicKeyInfo under
// the label "PUBLIC KEY"; no other form is read. The Try functions return null for what is no such key. A null argument
// ends the process.
#pragma once
#include "cry/base/cry_pem.h"
#include "cry/pkey/cry_pkey_info.h"

extern "C" {
PB_TYPE(CryPkeyPublic, cryPkeyPublic, cry, CRY_PKEY_PUBLIC);
New<CryPkeyPublic> cryPkeyPublicTryCreateFromPem(CryPem* pem);
New<CryPkeyPublic> cryPkeyPublicTryRestore(PbStore* store);
New<CryPem> cryPkeyPublicPem(CryPkeyPublic* key);
New<PbStore> cryPkeyPublicStore(CryPkeyPublic* key);
New<CryPkeyInfo> cryPkeyPublicInfo(CryPkeyPublic* key);

// Use takes over the caller's reference, also when it fails. UpRef shares the object, which nobody may change after
// that. Peek lends it for as long as the key is held.
New<CryPkeyPublic> cry___PkeyPublicTryCreateFromOpensslEvpPkeyUse(EVP_PKEY* pkey);
New<CryPkeyPublic> cry___PkeyPublicTryCreateFromOpensslEvpPkeyUpRef(EVP_PKEY* pkey);
New<CryPkeyPublic> cry___PkeyPublicTryCreateFromOpensslEvpPkeyCopy(EVP_PKEY* pkey);
EVP_PKEY* cry___PkeyPublicPeekOpensslEvpPkey(CryPkeyPublic* key);
}
