// A list of certificates: a chain, or those that are trusted. It is a value: any thread may read it, and changing
// functions copy a shared list first. A null argument and an index outside the list end the process.
#pragma once
#include "cry/base/cry_openssl.h"
#include "cry/x509/cry_x509_certificate.h"

extern "C" {
PB_TYPE(CryX509Certificates, cryX509Certificates, cry, CRY_X509_CERTIFICATES);
New<CryX509Certificates> cryX509CertificatesCreate();
New<CryX509Certificates> cryX509CertificatesCreateFrom(CryX509Certificates* source);
// Null as soon as one element gives no certificate.
New<CryX509Certificates> cryX509CertificatesTryCreateFromPemVector(PbVector* pv);
New<CryX509Certificates> cry___X509CertificatesTryCreateFromOpensslStackOfX509(const STACK_OF(X509) * stack);

New<PbStore> cryX509CertificatesStore(CryX509Certificates* certs);
New<CryX509Certificates> cryX509CertificatesRestore(PbStore* store);           // skips what does not restore
New<PbStore> cry___X509CertificatesStoreSubjects(CryX509Certificates* certs);  // an array, for traces

int64_t cryX509CertificatesCertificatesLength(CryX509Certificates* certs);
New<CryX509Certificate> cryX509CertificatesCertificateAt(CryX509Certificates* certs, int64_t index);
New<PbVector> cryX509CertificatesCertificatesVector(CryX509Certificates* certs);

void cryX509CertificatesSetCertificatesVector(Ref<CryX509Certificates>* certs, PbVector* vec);
// An index of -1 prepends, and the length appends.
void cryX509CertificatesSetCertificateAt(Ref<CryX509Certificates>* certs, int64_t index, CryX509Certificate* cert);
void cryX509CertificatesInsertCertificate(Ref<CryX509Certificates>* certs, int64_t index, CryX509Certificate* cert);
void cryX509CertificatesPrependCertificate(Ref<CryX509Certificates>* certs, CryX509Certificate* cert);
void cryX509CertificatesAppendCertificate(Ref<CryX509Certificates>* certs, CryX509Certificate* cert);
void cryX509CertificatesDelCertificateAt(Ref<CryX509Certificates>* certs, int64_t index);
void cryX509CertificatesClearCertificates(Ref<CryX509Certificates>* certs);

// The source may be the list itself.
void cryX509CertificatesInsert(Ref<CryX509Certificates>* certs, int64_t index, CryX509Certificates* source);
void cryX509CertificatesPrepend(Ref<CryX509Certificates>* certs, CryX509Certificates* source);
void cryX509CertificatesAppend(Ref<CryX509Certificates>* certs, CryX509Certificates* source);

X509_STORE* cry___X509CertificatesCreateOpensslX509Store(CryX509Certificates* certs);  // the caller frees it
}

namespace cry {
Owned<STACK_OF(X509)> opensslStackOf(CryX509Certificates* certs);
}
