// A running digest, as hashes, signers and verifiers have one.
#pragma once
#include "cry/base/cry_openssl.h"
#include "cry/hash/cry_feed.h"
#include "cry/hash/cry_hash_algorithm.h"

namespace cry {
struct Digest {
    Owned<EVP_MD_CTX> context;
    bool isFinal = false;

    // False when OpenSSL lacks the algorithm.
    bool tryBegin(int64_t alg) {
        const EVP_MD* digest = digestOf(alg);
        if (!digest) return false;
        context.reset(EVP_MD_CTX_new());
        PB_CHECK_AS("hash->mdCtx", context);
        return EVP_DigestInit_ex(context.get(), digest, nullptr) == 1;
    }

    void feed(Bytes bytes) {
        PB_CHECK_AS("EVP_DigestUpdate( hash->mdCtx, data, (size_t)bytesToHash )",
                    EVP_DigestUpdate(context.get(), bytes.data(), bytes.size()));
    }
};
}  // namespace cry
