/*
 * Computes an HMAC through OpenSSL's MAC interface. Startup fetches the one implementation that
 * new contexts are made from; without it, creation gives null. The updates reduce their arguments
 * to byte ranges and go through feed() and running(), so a finished MAC ends the process at the
 * next update or second final call. The one-shot function takes the same path with an object of
 * its own.
 */
#include "cry/hash/cry_mac.h"
#include <openssl/core_names.h>
#include "cry/base/cry_openssl.h"
#include "cry/hash/cry_feed.h"

struct CryMac : pb::Object<CryMac, cry___sort_CRY_MAC> {
    cry::Owned<EVP_MAC_CTX> context;
    bool isFinal = false;
};

PB_DEFINE_TYPE(CryMac, cryMac, cry, CRY_MAC);

static EVP_MAC* hmac;  // null when OpenSSL has none

void cry___MacStartup() {
    cry::ErrorMark mark;
    hmac = EVP_MAC_fetch(nullptr, "HMAC", nullptr);
}

void cry___MacShutdown() { EVP_MAC_free(std::exchange(hmac, nullptr)); }

New<CryMac> cryMacTryCreateHmac(int64_t alg, PbBuffer* key) {
    PB_CHECK( key );
    // The name is looked up before the null test, so an unknown algorithm ends the process even
    // where HMAC is lacking. The cast is for OSSL_PARAM, which takes a char* though this string is
    // only read.
    auto* digestName = const_cast<char*>(cry___HashAlgorithmOpensslDigestName(alg));
    if (!hmac) return nullptr;

    cry::ErrorMark mark;
    Ref<CryMac> mac = pb::make<CryMac>();
    mac->context.reset(EVP_MAC_CTX_new(hmac));
    if (!mac->context) return nullptr;

    // OpenSSL takes a null pointer for "no key given", not for an empty key.
    static constexpr uint8_t emptyKey = 0;
    cry::Bytes keyBytes = cry::whole(key);
    const uint8_t* keyData = keyBytes.empty() ? &emptyKey : keyBytes.data();
    // A length of 0 lets OpenSSL measure the name itself.
    OSSL_PARAM parameters[] = {OSSL_PARAM_construct_utf8_string(OSSL_MAC_PARAM_DIGEST, digestName, 0), OSSL_PARAM_END};
    // A digest that OpenSSL lacks shows up here, as the name is not resolved earlier.
    if (!EVP_MAC_init(mac->context.get(), keyData, keyBytes.size(), parameters)) return nullptr;
    return mac;
}

static EVP_MAC_CTX* running(CryMac* mac) {
    PB_CHECK( mac );
    PB_CHECK_AS("!mac->final", !mac->isFinal);
    return mac->context.get();
}

static void feed(CryMac* mac, cry::Bytes bytes) {
    PB_CHECK_AS("EVP_MAC_update( mac->macCtx, data, (size_t)bytes )",
                EVP_MAC_update(running(mac), bytes.data(), bytes.size()));
}

void cryMacUpdate(CryMac* mac, PbBuffer* data) { feed(mac, cry::whole(data)); }

void cryMacUpdateByte(CryMac* mac, int byte) {
    auto lowBits = uint8_t(byte);
    cryMacUpdateBytes(mac, &lowBits, 1);
}

void cryMacUpdateBytes(CryMac* mac, const uint8_t* data, int64_t byteCount) {
    feed(mac, cry::bytesAt(data, byteCount));
}

void cryMacUpdateLeading(CryMac* mac, PbBuffer* data, int64_t byteCount) { feed(mac, cry::leading(data, byteCount)); }

void cryMacUpdateTrailing(CryMac* mac, PbBuffer* data, int64_t byteCount) { feed(mac, cry::trailing(data, byteCount)); }

void cryMacUpdateInner(CryMac* mac, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    feed(mac, cry::inner(data, byteOffset, byteCount));
}

void cryMacUpdateOuter(CryMac* mac, PbBuffer* data, int64_t byteOffset, int64_t byteCount) {
    // With 8 bytes, offset 0 and count 3, the first part is empty and the second holds bytes 3 to
    // 7.
    for (cry::Bytes part : cry::outer(data, byteOffset, byteCount)) feed(mac, part);
}

New<PbBuffer> cryMacFinal(CryMac* mac) {
    uint8_t result[EVP_MAX_MD_SIZE];
    size_t length;
    PB_CHECK_AS("EVP_MAC_final( mac->macCtx, out, &outl, outsize )",
                EVP_MAC_final(running(mac), result, &length, sizeof result));
    mac->isFinal = true;
    return pbBufferCreateFromBytesCopy(result, int64_t(length));
}

New<PbBuffer> cryMacTryComputeHmac(int64_t alg, PbBuffer* key, PbBuffer* data) {
    // Tested first, so that null data ends the process even when no MAC can be made.
    PB_CHECK( data );
    Ref<CryMac> mac = cryMacTryCreateHmac(alg, key);
    if (!mac) return nullptr;
    cryMacUpdate(mac, data);
    return cryMacFinal(mac);
}
