// A certificate revocation list. It never changes, so any thread may use it. Two are equal when their DER is. The Try
// functions return null for what is no such list. A null argument ends the process.
//
// A list answers by serial number alone, whoever issued the certificate, and its signature is not tested: the caller
// must know where it came from. The validation of peers uses none.
#pragma once
#include "cry/x509/cry_x509_certificate.h"
#include "pb/base/value/pb_dict.h"

extern "C" {
PB_TYPE(CryX509Crl, cryX509Crl, cry, CRY_X509_CRL);
New<CryX509Crl> cryX509CrlTryCreateFromPem(CryPem* pem);
New<CryX509Crl> cryX509CrlTryRestore(PbStore* store);
New<CryPem> cryX509CrlPem(CryX509Crl* crl);
New<PbStore> cryX509CrlStore(CryX509Crl* crl);

// Null for what is absent or does not decode.
New<PbString> cryX509CrlIssuer(CryX509Crl* crl);
New<PbTime> cryX509CrlLastUpdate(CryX509Crl* crl);
New<PbTime> cryX509CrlNextUpdate(CryX509Crl* crl);

New<PbDict> cryX509CrlRevokedSerials(CryX509Crl* crl);  // each BnInt is key and value
int cryX509CrlRevokedBySerial(CryX509Crl* crl, BnInt* serial);
int cryX509CrlRevokedByCertificate(CryX509Crl* crl, CryX509Certificate* cert);

// Use takes over the caller's object, also when it fails. Peek lends it for as long as the list is held.
New<CryX509Crl> cry___X509CrlTryCreateFromOpensslX509CrlUse(X509_CRL* x509Crl);
New<CryX509Crl> cry___X509CrlTryCreateFromOpensslX509CrlCopy(X509_CRL* x509Crl);
X509_CRL* cry___X509CrlPeekOpensslX509Crl(CryX509Crl* crl);
}
