// A private key of any type that OpenSSL knows. It never changes, so any thread may use it. Keys are ordered by their
// PEM, which is PKCS#8 under the label "PRIVATE KEY" whatever form they were read from. A null argument ends the
// process.
#pragma once
#include "cry/pkey/cry_pkey_public.h"

extern "C" {
PB_TYPE(CryPkeyPrivate, cryPkeyPrivate, cry, CRY_PKEY_PRIVATE);

// These read PKCS#8 and the traditional forms. They return null for anything else, and for an encrypted key.
New<CryPkeyPrivate> cryPkeyPrivateTryCreateFromPem(CryPem* pem);
New<CryPkeyPrivate> cryPkeyPrivateTryRestore(PbStore* store);

// Both hold the key in the clear: keep them out of traces.
New<CryPem> cryPkeyPrivatePem(CryPkeyPrivate* key);
New<PbStore> cryPkeyPrivateStore(CryPkeyPrivate* key);

New<CryPkeyPublic> cryPkeyPrivatePublicKey(CryPkeyPrivate* key);  // null when OpenSSL can't derive it
New<CryPkeyInfo> cryPkeyPrivateInfo(CryPkeyPrivate* key);

// Null for a key without its private part. Use takes over the caller's reference, also when it fails. UpRef shares the
// object, which nobody may change after that. Peek lends it for as long as the key is held.
New<CryPkeyPrivate> cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUse(EVP_PKEY* pkey);
New<CryPkeyPrivate> cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUpRef(EVP_PKEY* pkey);
New<CryPkeyPrivate> cry___PkeyPrivateTryCreateFromOpensslEvpPkeyCopy(EVP_PKEY* pkey);
EVP_PKEY* cry___PkeyPrivatePeekOpensslEvpPkey(CryPkeyPrivate* key);
}
