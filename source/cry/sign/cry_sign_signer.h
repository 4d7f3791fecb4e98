// Signs bytes that come in pieces: with RSASSA-PKCS1-v1_5 for an RSA key, with ECDSA in DER for an EC key. It is used
// as a CryHash is, and the same mistakes end the process; but with a count of 0 the buffer may be null.
#pragma once
#include "cry/hash/cry_hash_algorithm.h"
#include "cry/pkey/cry_pkey_private.h"

extern "C" {
PB_TYPE(CrySignSigner, crySignSigner, cry, CRY_SIGN_SIGNER);
New<CrySignSigner> crySignSignerTryCreate(int64_t alg, CryPkeyPrivate* key);  // null when OpenSSL lacks the digest

void crySignSignerUpdate(CrySignSigner* signer, PbBuffer* data);
void crySignSignerUpdateBytes(CrySignSigner* signer, const uint8_t* data, int64_t byteCount);
void crySignSignerUpdateLeading(CrySignSigner* signer, PbBuffer* data, int64_t byteCount);
void crySignSignerUpdateTrailing(CrySignSigner* signer, PbBuffer* data, int64_t byteCount);
void crySignSignerUpdateInner(CrySignSigner* signer, PbBuffer* data, int64_t byteOffset, int64_t byteCount);
void crySignSignerUpdateOuter(CrySignSigner* signer, PbBuffer* data, int64_t byteOffset, int64_t byteCount);

// Null when the key can't sign this digest; an Ed25519 key can sign none.
New<PbBuffer> crySignSignerFinal(CrySignSigner* signer);

// All in one call. Null when one of the steps gives null.
New<PbBuffer> crySignTrySign(int64_t alg, CryPkeyPrivate* key, PbBuffer* data);
}
