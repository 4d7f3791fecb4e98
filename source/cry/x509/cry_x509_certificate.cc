#include "cry/x509/cry_x509_certificate.h"
#include "cry/base/cry_parsed.h"
#include "cry/hash/cry_hash.h"

struct CryX509Certificate : pb::Object<CryX509Certificate, cry___sort_CRY_X509_CERTIFICATE> {
    static constexpr cry::Format<X509> format = {"CERTIFICATE", PEM_read_bio_X509, i2d_X509};
    cry::Owned<X509> object;
    Ref<CryPem> pem;

    auto operator<=>(const CryX509Certificate& other) const { return pem <=> other.pem; }
};

PB_DEFINE_TYPE(CryX509Certificate, cryX509Certificate, cry, CRY_X509_CERTIFICATE);

New<CryX509Certificate> cryX509CertificateTryCreateFromPem(CryPem* pem) {
    return cry::tryParse<CryX509Certificate>(pem);
}

New<CryX509Certificate> cryX509CertificateTryCreateFromDer(PbBuffer* der) {
    PB_CHECK( der );
    cry::ErrorMark mark;
    return cry::tryAdopt<CryX509Certificate>(cry::tryDecodeDer(der, d2i_X509).release());
}

New<CryX509Certificate> cryX509CertificateTryRestore(PbStore* store) {
    return cry::tryRestore<CryX509Certificate>(store);
}

New<CryX509Certificate> cry___X509CertificateTryCreateFromOpensslX509Use(X509* x509) {
    PB_CHECK( x509 );
    return cry::tryAdopt<CryX509Certificate>(x509);
}

New<CryX509Certificate> cry___X509CertificateTryCreateFromOpensslX509UpRef(X509* x509) {
    PB_CHECK( x509 );
    return X509_up_ref(x509) ? cry::tryAdopt<CryX509Certificate>(x509) : nullptr;
}

New<CryX509Certificate> cry___X509CertificateTryCreateFromOpensslX509Copy(X509* x509) {
    return cry___X509CertificateTryCreateFromOpensslX509UpRef(x509);
}

X509* cry___X509CertificatePeekOpensslX509(CryX509Certificate* cert) {
    PB_CHECK( cert );
    return cert->object.get();
}

PB_GET(cryX509Certificate, cert, Pem, pem);

New<PbStore> cryX509CertificateStore(CryX509Certificate* cert) { return cryPemStore(Ref(cryX509CertificatePem(cert))); }

New<CryPkeyPublic> cryX509CertificatePublicKey(CryX509Certificate* cert) {
    cry::ErrorMark mark;
    EVP_PKEY* pkey = X509_get0_pubkey(cry___X509CertificatePeekOpensslX509(cert));
    return pkey ? cry___PkeyPublicTryCreateFromOpensslEvpPkeyUpRef(pkey) : nullptr;
}

int cryX509CertificateCheckPrivateKey(CryX509Certificate* cert, CryPkeyPrivate* key) {
    PB_CHECK( cert );
    cry::ErrorMark mark;
    return X509_check_private_key(cert->object.get(), cry___PkeyPrivatePeekOpensslEvpPkey(key)) == 1;
}

New<PbBuffer> cryX509CertificateTryFingerprint(CryX509Certificate* cert, int64_t alg) {
    PB_CHECK( cert );
    return cryHashTryCompute(alg, Ref(cryPemData(cert->pem)));
}

New<CryX509Info> cryX509CertificateInfo(CryX509Certificate* cert) {
    return cry___X509InfoCreateFromOpensslX509(cry___X509CertificatePeekOpensslX509(cert));
}

New<CryX509TNAuthList> cryX509CertificateTNAuthList(CryX509Certificate* cert) {
    return cry___X509TNAuthListCreateFromOpensslX509(cry___X509CertificatePeekOpensslX509(cert));
}
