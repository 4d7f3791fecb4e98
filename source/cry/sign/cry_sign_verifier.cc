/*
 * Hashes data piece by piece and tests a given signature against the digest with a public key. The
 * signature is handed over at creation but not looked at before the final call, so a malformed one
 * shows up only there, as false. Updates and the final call share one gate, which ends the process
 * once the verifier is final.
 */
#include "cry/sign/cry_sign_verifier.h"
#include <climits>
#include "cry/hash/cry_digest.h"

struct CrySignVerifier : pb::Object<CrySignVerifier, cry___sort_CRY_SIGN_VERIFIER> {
    Ref<CryPkeyPublic> key;
    // Kept by reference from creation to the final call.
    Ref<PbBuffer> signature;
    cry::Digest digest;

    CrySignVerifier(CryPkeyPublic* key, PbBuffer* signature) : key(key), signature(signature) {}
};

PB_DEFINE_TYPE(CrySignVerifier, crySignVerifier, cry, CRY_SIGN_VERIFIER);

New<CrySignVerifier> crySignVerifierTryCreate(int64_t alg, CryPkeyPublic* key, PbBuffer* signature) {
    PB_CHECK( key );
    PB_CHECK( signature );
    Ref<CrySignVerifier> verifier = pb::make<CrySignVerifier>(key, signature);
    // Only the digest can make this fail; whether the key suits the signature is left to the final
    // call.
    if (!verifier->digest.tryBegin(alg)) return nullptr;
    return verifier;
}

static cry::Digest& running(CrySignVerifier* verifier) {
    PB_CHECK( verifier );
    PB_CHECK_AS("!verifier->final", !verifier->digest.isFinal);
    return verifier->digest;
}

void crySignVerifierUpdate(CrySignVerifier* verifier, PbBuffer* data) { running(verifier).feed(cry::whole(data)); }

void crySignVerifierUpdateBytes(CrySignVerifier* verifier, const uint8_t* data, int64_t byteCount) {
    running(verifier).feed(cry::bytesAt(data, byteCount));
}

void crySignVerifierUpdateLeading(CrySignVerifier* verifier, PbBuffer* data, int64_t byteCount) {
    // The replacement for a null buffer applies to a count of 0; the count is still passed on to
    // choose the bytes.
    running(verifier).feed(cry::leading(cry::emptyIfUnused(data, byteCount), byteCount));
}

void crySignVerifierUpdateTrailing(CrySignVerifier* verifier, PbBuffer* data, int64_t byteCount) {
    running(verifier).feed(cry::trailing(cry::emptyIfUnused(data, byteCount), byteCount));
}

void crySignVerifierUpdateInner(CrySignVerifier* verifier, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    running(verifier).feed(cry::inner(cry::emptyIfUnused(data, byteCount), byteOffset, byteCount));
}

void crySignVerifierUpdateOuter(CrySignVerifier* verifier, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    // The buffer is held in a variable because its parts are read throughout the loop.
    Ref<PbBuffer> buffer = cry::emptyIfUnused(data, byteCount);
    for (cry::Bytes part : cry::outer(buffer, byteOffset, byteCount)) running(verifier).feed(part);
}

int crySignVerifierFinal(CrySignVerifier* verifier) {
    // Comes before the tests below, so the verifier is used up even when the signature is rejected
    // for its length.
    running(verifier).isFinal = true;
    cry::Bytes signature = cry::whole(verifier->signature);
    // OpenSSL takes the length as unsigned, and the cast below would cut a larger one: 4294967552
    // bytes would pass as 256.
    if (signature.size() > INT_MAX) return PB_FALSE;

    cry::ErrorMark mark;
    EVP_PKEY* pkey = cry___PkeyPublicPeekOpensslEvpPkey(verifier->key);
    // OpenSSL gives 1 for a match, 0 for a mismatch and a negative number for an error. The
    // comparison is needed because -1 would otherwise count as true.
    return EVP_VerifyFinal(verifier->digest.context.get(), signature.data(), unsigned(signature.size()), pkey) == 1;
}

int crySignVerify(int64_t alg, CryPkeyPublic* key, PbBuffer* signature, PbBuffer* data) {
    PB_CHECK( data );
    Ref<CrySignVerifier> verifier = crySignVerifierTryCreate(alg, key, signature);
    // A missing digest looks like a bad signature here. A caller that must tell them apart has to
    // create the verifier itself.
    if (!verifier) return PB_FALSE;
    crySignVerifierUpdate(verifier, data);
    return crySignVerifierFinal(verifier);
}
