// Tests a signature, as CrySignSigner makes it, over bytes that come in pieces. It is used as a signer is, and the
// same mistakes end the process. Key and signature may be a stranger's.
#pragma once
#include "cry/hash/cry_hash_algorithm.h"
#include "cry/pkey/cry_pkey_public.h"

extern "C" {
PB_TYPE(CrySignVerifier, crySignVerifier, cry, CRY_SIGN_VERIFIER);
// Null when OpenSSL lacks the digest.
New<CrySignVerifier> crySignVerifierTryCreate(int64_t alg, CryPkeyPublic* key, PbBuffer* signature);

void crySignVerifierUpdate(CrySignVerifier* verifier, PbBuffer* data);
void crySignVerifierUpdateBytes(CrySignVerifier* verifier, const uint8_t* data, int64_t byteCount);
void crySignVerifierUpdateLeading(CrySignVerifier* verifier, PbBuffer* data, int64_t byteCount);
void crySignVerifierUpdateTrailing(CrySignVerifier* verifier, PbBuffer* data, int64_t byteCount);
void crySignVerifierUpdateInner(CrySignVerifier* verifier, PbBuffer* data, int64_t byteOffset, int64_t byteCount);
void crySignVerifierUpdateOuter(CrySignVerifier* verifier, PbBuffer* data, int64_t byteOffset, int64_t byteCount);

int crySignVerifierFinal(CrySignVerifier* verifier);  // whether the signature holds

// All in one call.
int crySignVerify(int64_t alg, CryPkeyPublic* key, PbBuffer* signature, PbBuffer* data);
}
