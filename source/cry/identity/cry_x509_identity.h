// What a TLS or DTLS endpoint presents: a private key, its certificate, and the certificates that lead from there to a
// trusted one. Key and certificate may be absent (null), and nothing tests that they belong together. It is a value:
// any thread may read it, and setters copy a shared identity first. A null argument ends the process.
#pragma once
#include "cry/x509/cry_x509_certificates.h"

extern "C" {
PB_TYPE(CryX509Identity, cryX509Identity, cry, CRY_X509_IDENTITY);
New<CryX509Identity> cryX509IdentityCreate();
New<CryX509Identity> cryX509IdentityCreateFrom(CryX509Identity* source);
New<PbStore> cryX509IdentityStore(CryX509Identity* identity, int includePrivateKey);
New<CryX509Identity> cryX509IdentityRestore(PbStore* store);  // leaves out what does not restore

New<CryPkeyPrivate> cryX509IdentityPrivateKey(CryX509Identity* identity);
int cryX509IdentityHasPrivateKey(CryX509Identity* identity);
void cryX509IdentitySetPrivateKey(Ref<CryX509Identity>* identity, CryPkeyPrivate* key);
void cryX509IdentityDelPrivateKey(Ref<CryX509Identity>* identity);

New<CryX509Certificate> cryX509IdentityCertificate(CryX509Identity* identity);
int cryX509IdentityHasCertificate(CryX509Identity* identity);
void cryX509IdentitySetCertificate(Ref<CryX509Identity>* identity, CryX509Certificate* cert);
void cryX509IdentityDelCertificate(Ref<CryX509Identity>* identity);

// In the order in which they are sent. Never null.
New<CryX509Certificates> cryX509IdentityExtraCertificates(CryX509Identity* identity);
void cryX509IdentitySetExtraCertificates(Ref<CryX509Identity>* identity, CryX509Certificates* certs);
}
