// A request for a certificate (PKCS#10); its signature is not tested. It never changes, so any thread may use it. Two
// are equal when their DER is. The Try functions return null for what is no request. A null argument ends the process.
#pragma once
#include <openssl/x509.h>
#include "cry/pkey/cry_pkey_private.h"

extern "C" {
PB_TYPE(CryX509Csr, cryX509Csr, cry, CRY_X509_CSR);
New<CryX509Csr> cryX509CsrTryCreateFromPem(CryPem* pem);
New<CryX509Csr> cryX509CsrTryRestore(PbStore* store);
New<CryPem> cryX509CsrPem(CryX509Csr* csr);
New<PbStore> cryX509CsrStore(CryX509Csr* csr);

New<CryPkeyPublic> cryX509CsrPublicKey(CryX509Csr* csr);              // null when OpenSSL can't decode it
int cryX509CsrCheckPrivateKey(CryX509Csr* csr, CryPkeyPrivate* key);  // whether it is the one

// Use takes over the caller's object, also when it fails. Peek lends it for as long as the request is held.
New<CryX509Csr> cry___X509CsrTryCreateFromOpensslX509ReqUse(X509_REQ* req);
New<CryX509Csr> cry___X509CsrTryCreateFromOpensslX509ReqCopy(X509_REQ* req);
X509_REQ* cry___X509CsrPeekOpensslX509Req(CryX509Csr* csr);
}
