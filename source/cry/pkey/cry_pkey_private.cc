/*
 * Keeps an OpenSSL private key together with its PEM, and derives the public key and the key's
 * description from it. The creators hand over to shared helpers, with the type's format naming the
 * PEM label, the reader and the DER encoder. Other code borrows the OpenSSL object through the
 * Peek function, which also does the null check for the functions that call it.
 */
#include "cry/pkey/cry_pkey_private.h"
#include "cry/base/cry_parsed.h"

// Goes through PKCS8_PRIV_KEY_INFO because i2d_PrivateKey would write the traditional form of an
// RSA or EC key. A negative result means failure, as with OpenSSL's own i2d functions.
static int encodePkcs8(const EVP_PKEY* pkey, uint8_t** der) {
    cry::Owned<PKCS8_PRIV_KEY_INFO> info(EVP_PKEY2PKCS8(pkey));
    return info ? i2d_PKCS8_PRIV_KEY_INFO(info.get(), der) : -1;
}

struct CryPkeyPrivate : pb::Object<CryPkeyPrivate, cry___sort_CRY_PKEY_PRIVATE> {
    static constexpr cry::Format<EVP_PKEY> format = {"PRIVATE KEY", PEM_read_bio_PrivateKey, encodePkcs8};
    cry::Owned<EVP_PKEY> object;
    Ref<CryPem> pem;

    // Equal keys can sit in different OpenSSL objects, so their addresses must not count.
    auto operator<=>(const CryPkeyPrivate& other) const { return pem <=> other.pem; }
};

PB_DEFINE_TYPE(CryPkeyPrivate, cryPkeyPrivate, cry, CRY_PKEY_PRIVATE);

New<CryPkeyPrivate> cryPkeyPrivateTryCreateFromPem(CryPem* pem) { return cry::tryParse<CryPkeyPrivate>(pem); }

New<CryPkeyPrivate> cryPkeyPrivateTryRestore(PbStore* store) { return cry::tryRestore<CryPkeyPrivate>(store); }

New<CryPkeyPrivate> cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUse(EVP_PKEY* pkey) {
    PB_CHECK( pkey );
    return cry::tryAdopt<CryPkeyPrivate>(pkey);
}

New<CryPkeyPrivate> cry___PkeyPrivateTryCreateFromOpensslEvpPkeyUpRef(EVP_PKEY* pkey) {
    PB_CHECK( pkey );
    // The helper takes over a reference, so one is added for it first and the caller keeps its
    // own.
    return EVP_PKEY_up_ref(pkey) ? cry::tryAdopt<CryPkeyPrivate>(pkey) : nullptr;
}

New<CryPkeyPrivate> cry___PkeyPrivateTryCreateFromOpensslEvpPkeyCopy(EVP_PKEY* pkey) {
    PB_CHECK( pkey );
    cry::ErrorMark mark;
    // A failed copy arrives as null, so tryAdopt has to accept null here.
    return cry::tryAdopt<CryPkeyPrivate>(EVP_PKEY_dup(pkey));
}

EVP_PKEY* cry___PkeyPrivatePeekOpensslEvpPkey(CryPkeyPrivate* key) {
    PB_CHECK( key );
    return key->object.get();
}

PB_GET(cryPkeyPrivate, key, Pem, pem);

New<PbStore> cryPkeyPrivateStore(CryPkeyPrivate* key) { return cryPemStore(Ref(cryPkeyPrivatePem(key))); }

// By way of the DER, so that the result holds nothing of the private part.
New<CryPkeyPublic> cryPkeyPrivatePublicKey(CryPkeyPrivate* key) {
    cry::ErrorMark mark;
    Ref<PbBuffer> der = cry::tryEncodeDer(cry___PkeyPrivatePeekOpensslEvpPkey(key), i2d_PUBKEY);
    cry::Owned<EVP_PKEY> publicPart = der ? cry::tryDecodeDer(der, d2i_PUBKEY) : nullptr;
    // The reference is released to the Use function, which owns it from then on, even if it fails.
    return publicPart ? cry___PkeyPublicTryCreateFromOpensslEvpPkeyUse(publicPart.release()) : nullptr;
}

New<CryPkeyInfo> cryPkeyPrivateInfo(CryPkeyPrivate* key) {
    return cry___PkeyInfoCreateFromOpensslEvpPkey(cry___PkeyPrivatePeekOpensslEvpPkey(key));
}
