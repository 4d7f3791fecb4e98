/*
 * Keeps a private key, a certificate and a list of further certificates as one record, and turns
 * it into a store and back. Both directions use the same three names and leave the parts to the
 * functions of their own types. Restoring then tests whether key and certificate match, which the
 * setters do not.
 */
#include "cry/identity/cry_x509_identity.h"
#include "pb/base/store/pb_store.h"

struct CryX509Identity : pb::Object<CryX509Identity, cry___sort_CRY_X509_IDENTITY> {
    Ref<CryPkeyPrivate> privateKey;
    Ref<CryX509Certificate> certificate;
    // Starts as an empty list, not as null, because storing asks for its length without a test.
    Ref<CryX509Certificates> extraCertificates = cryX509CertificatesCreate();

    auto operator<=>(const CryX509Identity&) const = default;
};

PB_DEFINE_TYPE(CryX509Identity, cryX509Identity, cry, CRY_X509_IDENTITY);

New<CryX509Identity> cryX509IdentityCreate() { return pb::make<CryX509Identity>(); }

New<CryX509Identity> cryX509IdentityCreateFrom(CryX509Identity* source) {
    PB_CHECK( source );
    return pb::make<CryX509Identity>(*source);
}

// Without the key the store can still be restored: a certificate alone passes the test for a pair.
New<PbStore> cryX509IdentityStore(CryX509Identity* identity, int includePrivateKey) {
    PB_CHECK( identity );
    Ref<PbStore> store = pbStoreCreate();
    if (includePrivateKey) pb::put(&store, "privateKey", identity->privateKey, cryPkeyPrivateStore);
    pb::put(&store, "certificate", identity->certificate, cryX509CertificateStore);
    // An empty list leaves no entry in the store.
    if (cryX509CertificatesCertificatesLength(identity->extraCertificates) > 0)
        pb::put(&store, "extraCertificates", identity->extraCertificates, cryX509CertificatesStore);
    return store;
}

New<CryX509Identity> cryX509IdentityRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CryX509Identity> identity = cryX509IdentityCreate();
    pb::restore(store, "privateKey", identity->privateKey, cryPkeyPrivateTryRestore);
    pb::restore(store, "certificate", identity->certificate, cryX509CertificateTryRestore);
    pb::restore(store, "extraCertificates", identity->extraCertificates, cryX509CertificatesRestore);

    // Only two parts that are both present can fail to match. A mismatch is reported under
    // "privateKey", but the identity returned still holds both.
    bool isPair = !identity->privateKey || !identity->certificate ||
                  cryX509CertificateCheckPrivateKey(identity->certificate, identity->privateKey);
    if (!isPair) pb___StoreReadingExplain("it does not match the certificate");
    pb___StoreReadingResultCstr(store, "privateKey", -1, isPair);
    return identity;
}

PB_OPTIONAL(cryX509Identity, identity, PrivateKey, privateKey, key, key);
PB_OPTIONAL(cryX509Identity, identity, Certificate, certificate, cert, cert);
// The list is never absent, so it gets no Has and Del functions as the two optional parts do.
PB_FIELD(cryX509Identity, identity, ExtraCertificates, extraCertificates, certs, certs);
