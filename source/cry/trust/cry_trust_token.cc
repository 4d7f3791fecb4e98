#include "cry/trust/cry_trust_token.h"
#include "pb/base/store/pb_store.h"

static constexpr const char* signatureLabel = "TOKEN SIGNATURE";

struct CryTrustToken : pb::Object<CryTrustToken, cry___sort_CRY_TRUST_TOKEN> {
    Ref<CryX509Certificate> certificate;
    Ref<CryX509Certificates> extraCertificates;
    Ref<PbTime> time;
    Ref<PbStore> metaData = pbStoreCreate();
    int64_t hashAlgorithm = CRY_HASH_ALGORITHM_SHA2_512;
    Ref<PbBuffer> signature;
};

PB_DEFINE_TYPE(CryTrustToken, cryTrustToken, cry, CRY_TRUST_TOKEN);

New<CryTrustToken> cryTrustTokenCreate() { return pb::make<CryTrustToken>(); }

New<CryTrustToken> cryTrustTokenCreateFrom(CryTrustToken* source) {
    PB_CHECK( source );
    return pb::make<CryTrustToken>(*source);
}

static New<PbStore> storeSignature(PbBuffer* signature) {
    return cryPemStore(Ref(cry::createPem(signatureLabel, signature)));
}

static New<PbBuffer> tryRestoreSignature(PbStore* store) {
    Ref<CryPem> pem = cryPemTryRestore(store);
    bool isSignature = pem && pbStringEqualsCstr(Ref(cryPemLabel(pem)), signatureLabel, -1);
    return isSignature ? cryPemData(pem) : nullptr;
}

// This is what is signed: a change to it makes all existing tokens invalid.
New<PbStore> cryTrustTokenStore(CryTrustToken* token) {
    PB_CHECK( token );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "certificate", token->certificate, cryX509CertificateStore);
    pb::put(&store, "extraCertificates", token->extraCertificates, cryX509CertificatesStore);
    pb::put(&store, "time", token->time, pbTimeToString);
    pb::put(&store, "metaData", token->metaData);
    pb::put(&store, "hashAlgorithm", token->hashAlgorithm, cryHashAlgorithmToString);
    pb::put(&store, "signature", token->signature, storeSignature);
    return store;
}

New<CryTrustToken> cryTrustTokenRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CryTrustToken> token = cryTrustTokenCreate();
    pb::restore(store, "certificate", token->certificate, cryX509CertificateTryRestore);
    pb::restore(store, "extraCertificates", token->extraCertificates, cryX509CertificatesRestore);
    pb::restore(store, "time", token->time, pbTimeTryCreateFromString);
    pb::restore(store, "metaData", token->metaData, pbStoreRetain);
    pb::restore(store, "hashAlgorithm", token->hashAlgorithm, cryHashAlgorithmFromString);
    pb::restore(store, "signature", token->signature, tryRestoreSignature);
    return token;
}

PB_OPTIONAL(cryTrustToken, token, Certificate, certificate, cert, cert);
PB_OPTIONAL(cryTrustToken, token, ExtraCertificates, extraCertificates, certs, certs);
PB_OPTIONAL(cryTrustToken, token, Time, time, time, time);
PB_FIELD(cryTrustToken, token, MetaData, metaData, metaData, metaData);
PB_FIELD(cryTrustToken, token, HashAlgorithm, hashAlgorithm, alg, CRY_HASH_ALGORITHM_OK( alg ));
PB_OPTIONAL(cryTrustToken, token, Signature, signature, signature, signature);

void cryTrustTokenSetTimeNow(Ref<CryTrustToken>* token) { cryTrustTokenSetTime(token, Ref(pbTimeNow())); }
