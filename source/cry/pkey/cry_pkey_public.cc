/*
 * Keeps an OpenSSL public key together with its PEM, and describes it on request. PEM, store and
 * OpenSSL object are the three ways in, and they lead through helpers shared with private keys.
 * What differs is the format: its own reader accepts a single PEM label, and i2d_PUBKEY encodes
 * the DER.
 */
#include "cry/pkey/cry_pkey_public.h"
#include "cry/base/cry_parsed.h"

// PEM_read_bio_PUBKEY would also take the PKCS#1 form of an RSA key.
static EVP_PKEY* readPem(BIO* bio, EVP_PKEY**, pem_password_cb* passPhrase, void*) {
    // Gives d2i_PUBKEY the untyped signature that PEM_ASN1_read_bio calls. The target argument can
    // be ignored, since the caller below passes null for it.
    auto decode = [](void**, const uint8_t** bytes, long length) -> void* {
        return d2i_PUBKEY(nullptr, bytes, length);
    };
    // Blocks with another label are passed over, so "RSA PUBLIC KEY" never reaches the decoder.
    return static_cast<EVP_PKEY*>(PEM_ASN1_read_bio(decode, PEM_STRING_PUBLIC, bio, nullptr, passPhrase, nullptr));
}

struct CryPkeyPublic : pb::Object<CryPkeyPublic, cry___sort_CRY_PKEY_PUBLIC> {
    static constexpr cry::Format<EVP_PKEY> format = {"PUBLIC KEY", readPem, i2d_PUBKEY};
    cry::Owned<EVP_PKEY> object;
    Ref<CryPem> pem;

    // Compares the encoded keys, since two objects with the same key have different addresses.
    auto operator<=>(const CryPkeyPublic& other) const { return pem <=> other.pem; }
};

PB_DEFINE_TYPE(CryPkeyPublic, cryPkeyPublic, cry, CRY_PKEY_PUBLIC);

New<CryPkeyPublic> cryPkeyPublicTryCreateFromPem(CryPem* pem) { return cry::tryParse<CryPkeyPublic>(pem); }

New<CryPkeyPublic> cryPkeyPublicTryRestore(PbStore* store) { return cry::tryRestore<CryPkeyPublic>(store); }

New<CryPkeyPublic> cry___PkeyPublicTryCreateFromOpensslEvpPkeyUse(EVP_PKEY* pkey) {
    PB_CHECK( pkey );
    return cry::tryAdopt<CryPkeyPublic>(pkey);
}

New<CryPkeyPublic> cry___PkeyPublicTryCreateFromOpensslEvpPkeyUpRef(EVP_PKEY* pkey) {
    PB_CHECK( pkey );
    // The added reference is the one that tryAdopt consumes. If it can't be added, nothing has
    // been taken from the caller.
    return EVP_PKEY_up_ref(pkey) ? cry::tryAdopt<CryPkeyPublic>(pkey) : nullptr;
}

New<CryPkeyPublic> cry___PkeyPublicTryCreateFromOpensslEvpPkeyCopy(EVP_PKEY* pkey) {
    PB_CHECK( pkey );
    cry::ErrorMark mark;
    // The copy belongs to the new key alone, so later changes to the caller's object don't reach
    // it.
    return cry::tryAdopt<CryPkeyPublic>(EVP_PKEY_dup(pkey));
}

EVP_PKEY* cry___PkeyPublicPeekOpensslEvpPkey(CryPkeyPublic* key) {
    PB_CHECK( key );
    return key->object.get();
}

PB_GET(cryPkeyPublic, key, Pem, pem);

New<PbStore> cryPkeyPublicStore(CryPkeyPublic* key) { return cryPemStore(Ref(cryPkeyPublicPem(key))); }

New<CryPkeyInfo> cryPkeyPublicInfo(CryPkeyPublic* key) {
    return cry___PkeyInfoCreateFromOpensslEvpPkey(cry___PkeyPublicPeekOpensslEvpPkey(key));
}
