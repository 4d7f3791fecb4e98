/*
 * Hashes data piece by piece and signs the digest with a private key at the end. The order is
 * create, then any number of updates, then one final call. The update functions differ only in how
 * they choose the bytes, and pass through one gate that ends the process once the signer is final.
 * The call that does it all at once takes the same path.
 */
#include "cry/sign/cry_sign_signer.h"
#include <vector>
#include "cry/hash/cry_digest.h"

struct CrySignSigner : pb::Object<CrySignSigner, cry___sort_CRY_SIGN_SIGNER> {
    // Held until the signer goes, because the key is first used in the final step.
    Ref<CryPkeyPrivate> key;
    cry::Digest digest;

    explicit CrySignSigner(CryPkeyPrivate* key) : key(key) {}
};

PB_DEFINE_TYPE(CrySignSigner, crySignSigner, cry, CRY_SIGN_SIGNER);

New<CrySignSigner> crySignSignerTryCreate(int64_t alg, CryPkeyPrivate* key) {
    PB_CHECK( key );
    Ref<CrySignSigner> signer = pb::make<CrySignSigner>(key);
    if (!signer->digest.tryBegin(alg)) return nullptr;
    return signer;
}

// The way to the digest for updates and for the final call, so a second final call ends the
// process too.
static cry::Digest& running(CrySignSigner* signer) {
    PB_CHECK( signer );
    PB_CHECK_AS("!signer->final", !signer->digest.isFinal);
    return signer->digest;
}

void crySignSignerUpdate(CrySignSigner* signer, PbBuffer* data) { running(signer).feed(cry::whole(data)); }

void crySignSignerUpdateBytes(CrySignSigner* signer, const uint8_t* data, int64_t byteCount) {
    running(signer).feed(cry::bytesAt(data, byteCount));
}

void crySignSignerUpdateLeading(CrySignSigner* signer, PbBuffer* data, int64_t byteCount) {
    // With a count of 0 the buffer may be null, so it is replaced before a part of it is chosen.
    running(signer).feed(cry::leading(cry::emptyIfUnused(data, byteCount), byteCount));
}

void crySignSignerUpdateTrailing(CrySignSigner* signer, PbBuffer* data, int64_t byteCount) {
    running(signer).feed(cry::trailing(cry::emptyIfUnused(data, byteCount), byteCount));
}

void crySignSignerUpdateInner(CrySignSigner* signer, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    running(signer).feed(cry::inner(cry::emptyIfUnused(data, byteCount), byteOffset, byteCount));
}

void crySignSignerUpdateOuter(CrySignSigner* signer, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    Ref<PbBuffer> buffer = cry::emptyIfUnused(data, byteCount);
    // The parts are hashed one after the other, with the same result as if they were joined.
    for (cry::Bytes part : cry::outer(buffer, byteOffset, byteCount)) running(signer).feed(part);
}

New<PbBuffer> crySignSignerFinal(CrySignSigner* signer) {
    // Set before anything can fail, so a signer that gave null is used up as well.
    running(signer).isFinal = true;
    cry::ErrorMark mark;
    EVP_PKEY* pkey = cry___PkeyPrivatePeekOpensslEvpPkey(signer->key);
    // This is an upper limit. An RSA key of 2048 bits needs 256 bytes, but an ECDSA signature in
    // DER varies in length, so only the length that OpenSSL reports is copied.
    int maxLength = EVP_PKEY_get_size(pkey);
    if (maxLength <= 0) return nullptr;

    std::vector<uint8_t> signature(maxLength);
    unsigned length;
    if (!EVP_SignFinal(signer->digest.context.get(), signature.data(), &length, pkey)) return nullptr;
    return pbBufferCreateFromBytesCopy(signature.data(), length);
}

New<PbBuffer> crySignTrySign(int64_t alg, CryPkeyPrivate* key, PbBuffer* data) {
    // Tested first, so that null data ends the process even when the digest is lacking and nothing
    // would be hashed.
    PB_CHECK( data );
    Ref<CrySignSigner> signer = crySignSignerTryCreate(alg, key);
    if (!signer) return nullptr;
    crySignSignerUpdate(signer, data);
    return crySignSignerFinal(signer);
}
