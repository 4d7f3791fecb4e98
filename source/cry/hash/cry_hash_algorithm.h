// The message digests. An algorithm that is none of these ends the process, wherever it is passed.
#pragma once
#include <openssl/types.h>
#include "pb/object/pb_object.h"

enum : int64_t {
    CRY_HASH_ALGORITHM_MD5,
    CRY_HASH_ALGORITHM_SHA1,
    CRY_HASH_ALGORITHM_SHA2_224,
    CRY_HASH_ALGORITHM_SHA2_256,
    CRY_HASH_ALGORITHM_SHA2_384,
    CRY_HASH_ALGORITHM_SHA2_512,
    CRY_HASH_ALGORITHM_SHA3_224,
    CRY_HASH_ALGORITHM_SHA3_256,
    CRY_HASH_ALGORITHM_SHA3_384,
    CRY_HASH_ALGORITHM_SHA3_512,
};

constexpr bool CRY_HASH_ALGORITHM_OK(int64_t alg) { return alg >= 0 && alg <= CRY_HASH_ALGORITHM_SHA3_512; }

extern "C" {
void cry___HashAlgorithmStartup();
void cry___HashAlgorithmShutdown();
int64_t cryHashAlgorithmFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> cryHashAlgorithmToString(int64_t alg);

int64_t cryHashAlgorithmDigestSizeBits(int64_t alg);
int64_t cryHashAlgorithmBlockSizeBits(int64_t alg);
const char* cry___HashAlgorithmOpensslDigestName(int64_t alg);

// OpenSSL's implementations are fetched once: looking one up takes longer than the digest of a short text.
void cry___HashDigestsStartup();
void cry___HashDigestsShutdown();
}

namespace cry {
const EVP_MD* digestOf(int64_t alg);  // null when OpenSSL is configured without it
}
