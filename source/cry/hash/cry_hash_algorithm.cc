/*
 * Turns an algorithm's number into its name, its sizes and OpenSSL's implementation of it. The
 * number is the index into two parallel arrays, and lookups test its range first. The
 * implementations are fetched at startup and freed at shutdown; outside that span digestOf gives
 * null, as it does for an algorithm that OpenSSL lacks.
 */
#include "cry/hash/cry_hash_algorithm.h"
#include "cry/base/cry_openssl.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(cry, HashAlgorithm, alg, CRY_HASH_ALGORITHM_OK( alg ),
               PB_NAME(CRY_HASH_ALGORITHM_MD5), PB_NAME(CRY_HASH_ALGORITHM_SHA1),
               PB_NAME(CRY_HASH_ALGORITHM_SHA2_224), PB_NAME(CRY_HASH_ALGORITHM_SHA2_256),
               PB_NAME(CRY_HASH_ALGORITHM_SHA2_384), PB_NAME(CRY_HASH_ALGORITHM_SHA2_512),
               PB_NAME(CRY_HASH_ALGORITHM_SHA3_224), PB_NAME(CRY_HASH_ALGORITHM_SHA3_256),
               PB_NAME(CRY_HASH_ALGORITHM_SHA3_384), PB_NAME(CRY_HASH_ALGORITHM_SHA3_512));

// The rows stand in the order of the enum, since its values are the indices. A SHA-3 block is 1600
// bits less twice the digest: 1600 - 2 * 256 = 1088.
static constexpr struct Algorithm {
    const char* opensslName;
    int64_t digestBits;
    int64_t blockBits;
} algorithms[] = {
    {"MD5", 128, 512},       {"SHA1", 160, 512},      {"SHA2-224", 224, 512},  {"SHA2-256", 256, 512},
    {"SHA2-384", 384, 1024}, {"SHA2-512", 512, 1024}, {"SHA3-224", 224, 1152}, {"SHA3-256", 256, 1088},
    {"SHA3-384", 384, 832},  {"SHA3-512", 512, 576},
};

static const Algorithm& algorithm(int64_t alg) {
    PB_CHECK( CRY_HASH_ALGORITHM_OK( alg ) );
    return algorithms[alg];
}

int64_t cryHashAlgorithmDigestSizeBits(int64_t alg) { return algorithm(alg).digestBits; }

int64_t cryHashAlgorithmBlockSizeBits(int64_t alg) { return algorithm(alg).blockBits; }

const char* cry___HashAlgorithmOpensslDigestName(int64_t alg) { return algorithm(alg).opensslName; }

static EVP_MD* digests[std::size(algorithms)];

void cry___HashDigestsStartup() {
    cry::ErrorMark mark;
    for (size_t i = 0; i < std::size(digests); ++i)
        digests[i] = EVP_MD_fetch(nullptr, algorithms[i].opensslName, nullptr);
}

void cry___HashDigestsShutdown() {
    // The null left behind keeps digestOf from handing out a freed digest.
    for (EVP_MD*& digest : digests) EVP_MD_free(std::exchange(digest, nullptr));
}

const EVP_MD* cry::digestOf(int64_t alg) {
    PB_CHECK( CRY_HASH_ALGORITHM_OK( alg ) );
    return digests[alg];
}
