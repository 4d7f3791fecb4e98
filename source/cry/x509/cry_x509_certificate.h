// An X.509 certificate that could be parsed; nothing says that it is valid or trusted. It never changes, so any thread
// may use it. Two are equal when their DER is. The Try functions return null for what is no certificate. A null
// argument ends the process.
#pragma once
#include "cry/field/cry_x509_info.h"
#include "cry/field/cry_x509_tn_auth_list.h"
#include "cry/hash/cry_hash_algorithm.h"
#include "cry/pkey/cry_pkey_private.h"

extern "C" {
PB_TYPE(CryX509Certificate, cryX509Certificate, cry, CRY_X509_CERTIFICATE);
New<CryX509Certificate> cryX509CertificateTryCreateFromPem(CryPem* pem);
New<CryX509Certificate> cryX509CertificateTryCreateFromDer(PbBuffer* der);  // ignores bytes after the certificate
New<CryX509Certificate> cryX509CertificateTryRestore(PbStore* store);
New<CryPem> cryX509CertificatePem(CryX509Certificate* cert);
New<PbStore> cryX509CertificateStore(CryX509Certificate* cert);

New<CryPkeyPublic> cryX509CertificatePublicKey(CryX509Certificate* cert);  // null when OpenSSL can't decode it
int cryX509CertificateCheckPrivateKey(CryX509Certificate* cert, CryPkeyPrivate* key);  // whether it is the one
// The digest of the DER. Null when OpenSSL lacks the algorithm.
New<PbBuffer> cryX509CertificateTryFingerprint(CryX509Certificate* cert, int64_t alg);

// These decode anew at each call.
New<CryX509Info> cryX509CertificateInfo(CryX509Certificate* cert);
New<CryX509TNAuthList> cryX509CertificateTNAuthList(CryX509Certificate* cert);  // null when it has none

// Use takes over the caller's reference, also when it fails. With UpRef and Copy the caller keeps its own; both share
// the object, since parsing it again would cost as much as a signature, and nobody may change it after that. Peek lends
// it for as long as the certificate is held.
New<CryX509Certificate> cry___X509CertificateTryCreateFromOpensslX509Use(X509* x509);
New<CryX509Certificate> cry___X509CertificateTryCreateFromOpensslX509UpRef(X509* x509);
New<CryX509Certificate> cry___X509CertificateTryCreateFromOpensslX509Copy(X509* x509);
X509* cry___X509CertificatePeekOpensslX509(CryX509Certificate* cert);
}
