// Signing and verifying. The signature covers the token's store without the signature, in the legacy binary encoding,
// and then the data.
#include "cry/sign/cry_sign_signer.h"
#include "cry/sign/cry_sign_verifier.h"
#include "cry/trust/cry_trust_stream.h"
#include "cry/trust/cry_trust_token.h"
#include "cry/x509/cry_x509_chain.h"
#include "pb/deprecated/pb_store_legacy_binary.h"

static constexpr const char* anchorText =
#include "cry_trust_anchor.inc"  // the build makes it of the file TRUST_ANCHOR
    ;

New<CryX509Certificate> cry___TrustAnchor() {
    Ref<PbVector> lines = pbStringSplitChar(Ref(pb::string(anchorText)), '|', -1);
    Ref<CryPem> pem = cryPemTryDecodeFromStringVector(lines);
    return pem ? cryX509CertificateTryCreateFromPem(pem) : nullptr;
}

// Feeds a signer or verifier. False when the source fails.
template <class T>
static bool feedSignedBytes(T* fed, void (*update)(T*, PbBuffer*), Ref<CryTrustToken> token, PbByteSource* data) {
    cryTrustTokenDelSignature(&token);
    update(fed, Ref(pbStoreLegacyBinaryEncodeToBuffer(Ref(cryTrustTokenStore(token)))));
    return cry::readInPieces(data, [&](PbBuffer* piece) {
        update(fed, piece);
        return true;
    });
}

int cryTrustTokenTrySign(Ref<CryTrustToken>* token, CryPkeyPrivate* key, PbByteSource* data) {
    PB_CHECK( token );
    PB_CHECK( *token );
    PB_CHECK( data );
    Ref<CrySignSigner> signer = crySignSignerTryCreate(cryTrustTokenHashAlgorithm(*token), key);
    if (!signer || !feedSignedBytes<CrySignSigner>(signer, crySignSignerUpdate, *token, data)) return PB_FALSE;

    Ref<PbBuffer> signature = crySignSignerFinal(signer);
    if (!signature) return PB_FALSE;
    cryTrustTokenSetSignature(token, signature);
    return PB_TRUE;
}

int cryTrustTokenTrySignWithBuffer(Ref<CryTrustToken>* token, CryPkeyPrivate* key, PbBuffer* data) {
    return cryTrustTokenTrySign(token, key, cry::sourceOf(data));
}

static bool isIssuedUnder(CryX509Certificate* anchor, CryX509Certificate* cert, CryTrustToken* token) {
    Ref<CryX509Certificates> trusted = cryX509CertificatesCreate();
    cryX509CertificatesAppendCertificate(&trusted, anchor);
    Ref<PbTime> time = cryTrustTokenHasTime(token) ? cryTrustTokenTime(token) : pbTimeNow();
    Ref<CryX509Certificates> chain =
        cry___X509CertificateChainTryVerifyCertificate(cert, Ref(cryTrustTokenExtraCertificates(token)), trusted, time);
    return chain && cryX509CertificatesCertificatesLength(chain) >= 2;
}

int cry___TrustTokenTryVerifyWithAnchor(CryTrustToken* token, PbByteSource* data, CryX509Certificate* anchor) {
    PB_CHECK( token );
    PB_CHECK( data );
    PB_CHECK( anchor );
    Ref<CryX509Certificate> cert = cryTrustTokenCertificate(token);
    Ref<CryPkeyPublic> key = cert ? cryX509CertificatePublicKey(cert) : nullptr;
    Ref<PbBuffer> signature = cryTrustTokenSignature(token);
    if (!key || !signature || !isIssuedUnder(anchor, cert, token)) return PB_FALSE;

    Ref<CrySignVerifier> verifier = crySignVerifierTryCreate(cryTrustTokenHashAlgorithm(token), key, signature);
    if (!verifier || !feedSignedBytes<CrySignVerifier>(verifier, crySignVerifierUpdate, token, data)) return PB_FALSE;
    return crySignVerifierFinal(verifier);
}

int cryTrustTokenTryVerify(CryTrustToken* token, PbByteSource* data) {
    Ref<CryX509Certificate> anchor = cry___TrustAnchor();
    return anchor && cry___TrustTokenTryVerifyWithAnchor(token, data, anchor);
}

int cryTrustTokenTryVerifyWithBuffer(CryTrustToken* token, PbBuffer* data) {
    return cryTrustTokenTryVerify(token, cry::sourceOf(data));
}
