/*
 * Wraps OpenSSL's certificate request together with its PEM, and gives access to the public key in
 * it. Creation goes through the same helpers as for other parsed types, driven by the format
 * constant. Nothing is changed after creation, so the functions read the object without a lock.
 */
#include "cry/x509/cry_x509_csr.h"
#include "cry/base/cry_parsed.h"

struct CryX509Csr : pb::Object<CryX509Csr, cry___sort_CRY_X509_CSR> {
    static constexpr cry::Format<X509_REQ> format = {"CERTIFICATE REQUEST", PEM_read_bio_X509_REQ, i2d_X509_REQ};
    cry::Owned<X509_REQ> object;
    Ref<CryPem> pem;

    // The OpenSSL object is left out, since its address would differ between equal requests.
    auto operator<=>(const CryX509Csr& other) const { return pem <=> other.pem; }
};

PB_DEFINE_TYPE(CryX509Csr, cryX509Csr, cry, CRY_X509_CSR);

New<CryX509Csr> cryX509CsrTryCreateFromPem(CryPem* pem) { return cry::tryParse<CryX509Csr>(pem); }

New<CryX509Csr> cryX509CsrTryRestore(PbStore* store) { return cry::tryRestore<CryX509Csr>(store); }

New<CryX509Csr> cry___X509CsrTryCreateFromOpensslX509ReqUse(X509_REQ* req) {
    PB_CHECK( req );
    return cry::tryAdopt<CryX509Csr>(req);
}

New<CryX509Csr> cry___X509CsrTryCreateFromOpensslX509ReqCopy(X509_REQ* req) {
    PB_CHECK( req );
    cry::ErrorMark mark;
    // The duplicate belongs to the new object, and the caller keeps req.
    return cry::tryAdopt<CryX509Csr>(X509_REQ_dup(req));
}

X509_REQ* cry___X509CsrPeekOpensslX509Req(CryX509Csr* csr) {
    PB_CHECK( csr );
    return csr->object.get();
}

PB_GET(cryX509Csr, csr, Pem, pem);

New<PbStore> cryX509CsrStore(CryX509Csr* csr) { return cryPemStore(Ref(cryX509CsrPem(csr))); }

New<CryPkeyPublic> cryX509CsrPublicKey(CryX509Csr* csr) {
    cry::ErrorMark mark;
    EVP_PKEY* pkey = X509_REQ_get0_pubkey(cry___X509CsrPeekOpensslX509Req(csr));
    // The request only lends its key. UpRef adds a reference, so the result may outlive the
    // request.
    return pkey ? cry___PkeyPublicTryCreateFromOpensslEvpPkeyUpRef(pkey) : nullptr;
}

int cryX509CsrCheckPrivateKey(CryX509Csr* csr, CryPkeyPrivate* key) {
    X509_REQ* req = cry___X509CsrPeekOpensslX509Req(csr);
    EVP_PKEY* pkey = cry___PkeyPrivatePeekOpensslEvpPkey(key);
    cry::ErrorMark mark;
    // A request whose key does not decode gives 0 before any comparison. Only 1 means a match;
    // other results of OpenSSL count as none.
    return X509_REQ_get0_pubkey(req) && X509_REQ_check_private_key(req, pkey) == 1;
}
