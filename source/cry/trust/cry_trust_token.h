// A signature over some data, with all that is needed to judge it. One that verifies proves that the data was signed
// under the maker's root certificate, which is built into the module. It is a value: any thread may read it, and
// setters copy a shared token first. What is absent is null. A null argument ends the process.
#pragma once
#include "cry/x509/cry_x509_certificates.h"
#include "pb/io/pb_byte_source.h"

extern "C" {
PB_TYPE(CryTrustToken, cryTrustToken, cry, CRY_TRUST_TOKEN);
New<CryTrustToken> cryTrustTokenCreate();
New<CryTrustToken> cryTrustTokenCreateFrom(CryTrustToken* source);
New<PbStore> cryTrustTokenStore(CryTrustToken* token);
New<CryTrustToken> cryTrustTokenRestore(PbStore* store);  // leaves out what does not restore

// The signer's.
New<CryX509Certificate> cryTrustTokenCertificate(CryTrustToken* token);
int cryTrustTokenHasCertificate(CryTrustToken* token);
void cryTrustTokenSetCertificate(Ref<CryTrustToken>* token, CryX509Certificate* cert);
void cryTrustTokenDelCertificate(Ref<CryTrustToken>* token);

// Those between the signer's and the root.
New<CryX509Certificates> cryTrustTokenExtraCertificates(CryTrustToken* token);
int cryTrustTokenHasExtraCertificates(CryTrustToken* token);
void cryTrustTokenSetExtraCertificates(Ref<CryTrustToken>* token, CryX509Certificates* certs);
void cryTrustTokenDelExtraCertificates(Ref<CryTrustToken>* token);

// When the signer says that it signed. The certificates must be valid at this time or, without one, now.
New<PbTime> cryTrustTokenTime(CryTrustToken* token);
int cryTrustTokenHasTime(CryTrustToken* token);
void cryTrustTokenSetTime(Ref<CryTrustToken>* token, PbTime* time);
void cryTrustTokenSetTimeNow(Ref<CryTrustToken>* token);
void cryTrustTokenDelTime(Ref<CryTrustToken>* token);

// Anything that is to be signed along. Never null.
New<PbStore> cryTrustTokenMetaData(CryTrustToken* token);
void cryTrustTokenSetMetaData(Ref<CryTrustToken>* token, PbStore* metaData);

// SHA2-512 by default.
int64_t cryTrustTokenHashAlgorithm(CryTrustToken* token);
void cryTrustTokenSetHashAlgorithm(Ref<CryTrustToken>* token, int64_t alg);

New<PbBuffer> cryTrustTokenSignature(CryTrustToken* token);
int cryTrustTokenHasSignature(CryTrustToken* token);
void cryTrustTokenSetSignature(Ref<CryTrustToken>* token, PbBuffer* signature);
void cryTrustTokenDelSignature(Ref<CryTrustToken>* token);

// Sets the signature, which covers all other fields and the data: set those first. False when the source fails or the
// key can't sign; the token then stays as it is.
int cryTrustTokenTrySign(Ref<CryTrustToken>* token, CryPkeyPrivate* key, PbByteSource* data);
int cryTrustTokenTrySignWithBuffer(Ref<CryTrustToken>* token, CryPkeyPrivate* key, PbBuffer* data);

// Whether the signature holds and the signer's certificate leads to the root, without being the root itself. Key usage
// and revocation are not looked at.
int cryTrustTokenTryVerify(CryTrustToken* token, PbByteSource* data);
int cryTrustTokenTryVerifyWithBuffer(CryTrustToken* token, PbBuffer* data);

// The built-in root, and the same test with another one. The root is null if the build was given no certificate.
New<CryX509Certificate> cry___TrustAnchor();
int cry___TrustTokenTryVerifyWithAnchor(CryTrustToken* token, PbByteSource* data, CryX509Certificate* anchor);
}
