// The content of a PKCS#12 file: a private key, its certificate, and further certificates in the order of the file. It
// never changes, so any thread may use it. A null argument ends the process, unless it is called optional.
#pragma once
#include "cry/x509/cry_x509_certificates.h"

extern "C" {
PB_TYPE(CryPkcs12, cryPkcs12, cry, CRY_PKCS12);
// Null when the key is not the certificate's.
New<CryPkcs12> cryPkcs12TryCreate(CryX509Certificate* cert, CryPkeyPrivate* key, CryX509Certificates* optionalCerts);

// These return null for a damaged file, a wrong password, a file that lacks the key or its certificate, and one that is
// encrypted with RC2-40, as old programs do. Only then is *optionalDiagnostics replaced, by the reason. *optionalCode
// is OpenSSL's error code, or 0. They empty the thread's OpenSSL error queue. How long they take is up to the file,
// which names the iterations for its password.
New<CryPkcs12> cryPkcs12TryCreateFromBuffer(PbBuffer* buffer, PbString* optionalPassword);
New<CryPkcs12> cryPkcs12TryCreateFromBufferWithDiagnostics(PbBuffer* buffer, PbString* optionalPassword,
                                                           Ref<PbString>* optionalDiagnostics);
New<CryPkcs12> cryPkcs12TryCreateFromBufferWithDiagnosticsAndCode(PbBuffer* buffer, PbString* optionalPassword,
                                                                  Ref<PbString>* optionalDiagnostics,
                                                                  int64_t* optionalCode);

// A file with OpenSSL's default algorithms, or null when it refuses.
New<PbBuffer> cryPkcs12TryEncode(CryPkcs12* pkcs12, PbString* optionalPassword);
New<PbStore> cryPkcs12Store(CryPkcs12* pkcs12);  // holds the key in the clear

New<CryPkeyPrivate> cryPkcs12PrivateKey(CryPkcs12* pkcs12);
New<CryX509Certificate> cryPkcs12Certificate(CryPkcs12* pkcs12);
New<CryX509Certificates> cryPkcs12Certificates(CryPkcs12* pkcs12);
}
