/*
 * Keeps a token as a value and converts it to a store and back. eachField() is the one list of
 * names and converters, and both directions go through it, so a new field must be added there to
 * survive a store. The accessors come from macros over the same members; setters take a Ref*
 * because they may put a copy in the place of a shared token.
 */
#include "cry/trust/cry_trust_token.h"
#include "pb/base/store/pb_store_fields.h"

static constexpr const char* signatureLabel = "TOKEN SIGNATURE";

static New<PbStore> storeSignature(PbBuffer* signature) {
    return cryPemStore(Ref(cry::createPem(signatureLabel, signature)));
}

// A PEM with another label, such as a certificate's, counts as no signature and gives null, like
// one that can't be read.
static New<PbBuffer> tryRestoreSignature(PbStore* store) {
    Ref<CryPem> pem = cryPemTryRestore(store);
    bool isSignature = pem && pbStringEqualsCstr(Ref(cryPemLabel(pem)), signatureLabel, -1);
    return isSignature ? cryPemData(pem) : nullptr;
}

struct CryTrustToken : pb::Object<CryTrustToken, cry___sort_CRY_TRUST_TOKEN> {
    Ref<CryX509Certificate> certificate;
    Ref<CryX509Certificates> extraCertificates;
    Ref<PbTime> time;
    Ref<PbStore> metaData = pbStoreCreate();
    int64_t hashAlgorithm = CRY_HASH_ALGORITHM_SHA2_512;
    Ref<PbBuffer> signature;

    // This is what is signed: a change to it makes all existing tokens invalid.
    void eachField(auto with) {
        // Each entry gives the name in the store, the member, and the converters to the store and
        // back.
        with("certificate", certificate, cryX509CertificateStore, cryX509CertificateTryRestore);
        with("extraCertificates", extraCertificates, cryX509CertificatesStore, cryX509CertificatesRestore);
        with("time", time, pbTimeToString, pbTimeTryCreateFromString);
        // Already a store, so both directions merely take another reference.
        with("metaData", metaData, pbStoreRetain, pbStoreRetain);
        with("hashAlgorithm", hashAlgorithm, cryHashAlgorithmToString, cryHashAlgorithmFromString);
        with("signature", signature, storeSignature, tryRestoreSignature);
    }
};

PB_DEFINE_TYPE(CryTrustToken, cryTrustToken, cry, CRY_TRUST_TOKEN);

New<CryTrustToken> cryTrustTokenCreate() { return pb::make<CryTrustToken>(); }

New<CryTrustToken> cryTrustTokenCreateFrom(CryTrustToken* source) {
    PB_CHECK( source );
    return pb::make<CryTrustToken>(*source);
}

New<PbStore> cryTrustTokenStore(CryTrustToken* token) {
    PB_CHECK( token );
    return pb::storeFields(token);
}

New<CryTrustToken> cryTrustTokenRestore(PbStore* store) { return pb::restoreFields<CryTrustToken>(store); }

PB_OPTIONAL(cryTrustToken, token, Certificate, certificate, cert, cert);
PB_OPTIONAL(cryTrustToken, token, ExtraCertificates, extraCertificates, certs, certs);
PB_OPTIONAL(cryTrustToken, token, Time, time, time, time);
// This field and the next can't be deleted, so the defaults in the struct see to it that a new
// token has a value for both.
PB_FIELD(cryTrustToken, token, MetaData, metaData, metaData, metaData);
PB_FIELD(cryTrustToken, token, HashAlgorithm, hashAlgorithm, alg, CRY_HASH_ALGORITHM_OK( alg ));
PB_OPTIONAL(cryTrustToken, token, Signature, signature, signature, signature);

void cryTrustTokenSetTimeNow(Ref<CryTrustToken>* token) { cryTrustTokenSetTime(token, Ref(pbTimeNow())); }
