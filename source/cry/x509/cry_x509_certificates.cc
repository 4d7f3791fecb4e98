/*
 * Holds certificates in one vector and offers list functions over it, with conversions from PEM,
 * from stores and to and from OpenSSL's own containers. Lists are built by appending to a fresh
 * object, and a conversion that can fail returns null instead of a part of the list. Functions
 * that change a list take the address of the caller's reference and reach the vector through
 * PB_EDIT, so that other holders of a shared list keep what they had. Each certificate lends its
 * X509 to the OpenSSL containers, which take references of their own.
 */
#include "cry/x509/cry_x509_certificates.h"
#include "pb/base/store/pb_store.h"

struct CryX509Certificates : pb::Object<CryX509Certificates, cry___sort_CRY_X509_CERTIFICATES> {
    Ref<PbVector> vector = pbVectorCreate();

    auto operator<=>(const CryX509Certificates&) const = default;
};

PB_DEFINE_TYPE(CryX509Certificates, cryX509Certificates, cry, CRY_X509_CERTIFICATES);

// Goes through the public getter, which ends the process on a null list. Functions that reach the
// list only through this loop therefore need no check of their own.
static pb::Elements<CryX509Certificate> elementsOf(CryX509Certificates* certs) {
    return pb::elements<CryX509Certificate>(cryX509CertificatesCertificatesVector(certs));
}

New<CryX509Certificates> cryX509CertificatesCreate() { return pb::make<CryX509Certificates>(); }

New<CryX509Certificates> cryX509CertificatesCreateFrom(CryX509Certificates* source) {
    PB_CHECK( source );
    return pb::make<CryX509Certificates>(*source);
}

New<CryX509Certificates> cryX509CertificatesTryCreateFromPemVector(PbVector* pv) {
    // A vector with an element of another sort is a mistake of the caller and ends the process,
    // while a PEM that holds no certificate is ordinary bad input and gives null. The check must
    // precede the loop, which treats every element as a CryPem.
    PB_CHECK( pbVectorContainsOnly( pv, cryPemSort() ) );
    Ref<CryX509Certificates> certs = cryX509CertificatesCreate();
    for (CryPem* pem : pb::elements<CryPem>(pv)) {
        Ref<CryX509Certificate> cert = cryX509CertificateTryCreateFromPem(pem);
        if (!cert) return nullptr;
        cryX509CertificatesAppendCertificate(&certs, cert);
    }
    return certs;
}

New<CryX509Certificates> cry___X509CertificatesTryCreateFromOpensslStackOfX509(const STACK_OF(X509) * stack) {
    PB_CHECK( stack );
    Ref<CryX509Certificates> certs = cryX509CertificatesCreate();
    for (int i = 0; i < sk_X509_num(stack); ++i) {
        // UpRef leaves the stack's own reference alone, so the caller still owns the stack and its
        // entries. An empty stack gives an empty list, not null.
        Ref<CryX509Certificate> cert = cry___X509CertificateTryCreateFromOpensslX509UpRef(sk_X509_value(stack, i));
        if (!cert) return nullptr;
        cryX509CertificatesAppendCertificate(&certs, cert);
    }
    return certs;
}

New<PbStore> cryX509CertificatesStore(CryX509Certificates* certs) {
    PB_CHECK( certs );
    return pb::storeEach(certs->vector, cryX509CertificateStore);
}

New<CryX509Certificates> cryX509CertificatesRestore(PbStore* store) {
    Ref<CryX509Certificates> certs = cryX509CertificatesCreate();
    // Skipped entries leave no gap: if the second of three does not restore, the list has two, and
    // the third is found at index 1.
    certs->vector = pb::restoreEach(store, cryX509CertificateTryRestore);
    return certs;
}

New<PbStore> cry___X509CertificatesStoreSubjects(CryX509Certificates* certs) {
    Ref<PbStore> store = pbStoreCreateArray();
    for (CryX509Certificate* cert : elementsOf(certs)) {
        const X509_NAME* name = X509_get_subject_name(cry___X509CertificatePeekOpensslX509(cert));
        if (Ref<PbString> subject = cry___X509TryDecodeX509Name(name)) pbStoreAppendValue(&store, subject);
        else pbStoreAppendValueNull(&store);
    }
    return store;
}

// The condition is tested when a whole vector is set. The other functions put in certificates
// only, and so the typed loops and CertificateAt can rely on the sort of every element.
PB_FIELD(cryX509Certificates, certs, CertificatesVector, vector, vec,
         pbVectorContainsOnly( vec, cryX509CertificateSort() ));

int64_t cryX509CertificatesCertificatesLength(CryX509Certificates* certs) {
    PB_CHECK( certs );
    return pbVectorLength(certs->vector);
}

New<CryX509Certificate> cryX509CertificatesCertificateAt(CryX509Certificates* certs, int64_t index) {
    PB_CHECK( certs );
    return pb::from<CryX509Certificate>(pbVectorObjAt(certs->vector, index));
}

void cryX509CertificatesSetCertificateAt(Ref<CryX509Certificates>* certs, int64_t index, CryX509Certificate* cert) {
    PB_CHECK( cert );
    pbVectorSetObjAt(&PB_EDIT( certs ).vector, index, cryX509CertificateObj(cert));
}

void cryX509CertificatesInsertCertificate(Ref<CryX509Certificates>* certs, int64_t index, CryX509Certificate* cert) {
    PB_CHECK( cert );
    pbVectorInsertObj(&PB_EDIT( certs ).vector, index, cryX509CertificateObj(cert));
}

void cryX509CertificatesPrependCertificate(Ref<CryX509Certificates>* certs, CryX509Certificate* cert) {
    cryX509CertificatesInsertCertificate(certs, 0, cert);
}

void cryX509CertificatesAppendCertificate(Ref<CryX509Certificates>* certs, CryX509Certificate* cert) {
    PB_CHECK( cert );
    pbVectorAppendObj(&PB_EDIT( certs ).vector, cryX509CertificateObj(cert));
}

void cryX509CertificatesDelCertificateAt(Ref<CryX509Certificates>* certs, int64_t index) {
    pbVectorDelAt(&PB_EDIT( certs ).vector, index);
}

void cryX509CertificatesClearCertificates(Ref<CryX509Certificates>* certs) { pbVectorClear(&PB_EDIT( certs ).vector); }

void cryX509CertificatesInsert(Ref<CryX509Certificates>* certs, int64_t index, CryX509Certificates* source) {
    PB_CHECK( source );
    // When source is the list itself, this extra reference makes its vector shared, so the
    // insertion changes a copy and reads from the old one. Inserting [A, B] into itself at 1 gives
    // [A, A, B, B].
    Ref<PbVector> inserted = source->vector;
    pbVectorInsert(&PB_EDIT( certs ).vector, index, inserted);
}

void cryX509CertificatesPrepend(Ref<CryX509Certificates>* certs, CryX509Certificates* source) {
    cryX509CertificatesInsert(certs, 0, source);
}

void cryX509CertificatesAppend(Ref<CryX509Certificates>* certs, CryX509Certificates* source) {
    // Needed here, since certs is dereferenced for the length before Insert sees it. A list of
    // three inserts at 3, behind its last certificate.
    PB_CHECK( certs );
    cryX509CertificatesInsert(certs, cryX509CertificatesCertificatesLength(*certs), source);
}

X509_STORE* cry___X509CertificatesCreateOpensslX509Store(CryX509Certificates* certs) {
    cry::ErrorMark mark;
    X509_STORE* store = X509_STORE_new();
    PB_CHECK( store );
    // The store takes its own reference to each certificate, so it may outlive the list.
    for (CryX509Certificate* cert : elementsOf(certs))
        PB_CHECK( X509_STORE_add_cert( store, cry___X509CertificatePeekOpensslX509( cert ) ) );
    return store;
}

cry::Owned<STACK_OF(X509)> cry::opensslStackOf(CryX509Certificates* certs) {
    Owned<STACK_OF(X509)> stack(sk_X509_new_null());
    PB_CHECK_AS("x509Extra", stack);
    // Peek only lends the certificate, so the flag gives the stack a reference of its own. Without
    // it, freeing the stack with its entries would release references that the list still counts
    // on. An empty list gives an empty stack, not null.
    for (CryX509Certificate* cert : elementsOf(certs))
        PB_CHECK( X509_add_cert( stack.get(), cry___X509CertificatePeekOpensslX509( cert ), X509_ADD_FLAG_UP_REF ) );
    return stack;
}
