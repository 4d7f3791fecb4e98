/*
 * Feeds bytes into an OpenSSL digest and hands out the result as a buffer. An update turns its
 * arguments into one or two byte ranges and reaches the digest through running(), which ends the
 * process once the result was taken. A hash whose digest failed to begin is not given out, so
 * updates can rely on the context. The one-shot function drives the same digest on the stack and
 * shares finish().
 */
#include "cry/hash/cry_hash.h"
#include "cry/hash/cry_digest.h"

struct CryHash : pb::Object<CryHash, cry___sort_CRY_HASH> {
    cry::Digest digest;
};

PB_DEFINE_TYPE(CryHash, cryHash, cry, CRY_HASH);

New<CryHash> cryHashTryCreate(int64_t alg) {
    Ref<CryHash> hash = pb::make<CryHash>();
    if (!hash->digest.tryBegin(alg)) return nullptr;
    return hash;
}

static cry::Digest& running(CryHash* hash) {
    PB_CHECK( hash );
    PB_CHECK_AS("!hash->final", !hash->digest.isFinal);
    return hash->digest;
}

void cryHashUpdate(CryHash* hash, PbBuffer* data) { running(hash).feed(cry::whole(data)); }

void cryHashUpdateByte(CryHash* hash, int byte) {
    // Bits above the lowest eight are dropped: -1 and 0x1FF both feed 0xFF.
    auto lowBits = uint8_t(byte);
    cryHashUpdateBytes(hash, &lowBits, 1);
}

void cryHashUpdateBytes(CryHash* hash, const uint8_t* data, int64_t byteCount) {
    running(hash).feed(cry::bytesAt(data, byteCount));
}

void cryHashUpdateLeading(CryHash* hash, PbBuffer* data, int64_t byteCount) {
    running(hash).feed(cry::leading(data, byteCount));
}

void cryHashUpdateTrailing(CryHash* hash, PbBuffer* data, int64_t byteCount) {
    running(hash).feed(cry::trailing(data, byteCount));
}

void cryHashUpdateInner(CryHash* hash, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    running(hash).feed(cry::inner(data, byteOffset, byteCount));
}

void cryHashUpdateOuter(CryHash* hash, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    // Of 10 bytes with offset 3 and count 4, bytes 0 to 2 go in first, then 7 to 9. Either part
    // may be empty.
    for (cry::Bytes part : cry::outer(data, byteOffset, byteCount)) running(hash).feed(part);
}

static New<PbBuffer> finish(cry::Digest& digest) {
    digest.isFinal = true;
    // Room for the longest digest; length then tells how much was filled, such as 32 bytes for
    // SHA2-256.
    uint8_t result[EVP_MAX_MD_SIZE];
    unsigned length;
    PB_CHECK( EVP_DigestFinal_ex( digest.context.get(), result, &length ) );
    return pbBufferCreateFromBytesCopy(result, length);
}

New<PbBuffer> cryHashFinal(CryHash* hash) { return finish(running(hash)); }

int cry___HashIsFinal(CryHash* hash) {
    PB_CHECK( hash );
    return hash->digest.isFinal;
}

New<PbBuffer> cryHashTryCompute(int64_t alg, PbBuffer* data) {
    PB_CHECK( data );
    cry::Digest digest;
    if (!digest.tryBegin(alg)) return nullptr;
    digest.feed(cry::whole(data));
    return finish(digest);
}
