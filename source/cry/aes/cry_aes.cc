/*
 * Runs AES on single blocks through an OpenSSL cipher context that is set up once, at creation,
 * and reused for each block. The key's bit length picks the cipher, so the key is checked before
 * anything is built. In ECB without padding no state passes from one block to the next, so blocks
 * may come in any order.
 */
#include "cry/aes/cry_aes.h"
#include "cry/base/cry_openssl.h"
#include "pb/base/value/pb_enum.h"
#include "pb/object/pb_record.h"

PB_DEFINE_ENUM(cry, AesMode, mode, CRY_AES_MODE_OK( mode ), PB_NAME(CRY_AES_MODE_ECB));
PB_DEFINE_ENUM(cry, AesOperation, op, CRY_AES_OPERATION_OK( op ),
               PB_NAME(CRY_AES_OPERATION_ENCRYPT), PB_NAME(CRY_AES_OPERATION_DECRYPT));

struct CryAes : pb::Object<CryAes, cry___sort_CRY_AES> {
    int64_t mode;
    int64_t operation;
    Ref<PbBuffer> key;
    cry::Owned<EVP_CIPHER_CTX> context{EVP_CIPHER_CTX_new()};

    CryAes(int64_t mode, int64_t operation, PbBuffer* key) : mode(mode), operation(operation), key(key) {}
};

PB_DEFINE_TYPE(CryAes, cryAes, cry, CRY_AES);

int cryAesValidateKeyLength(int64_t bits) { return bits == 128 || bits == 192 || bits == 256; }

int cryAesValidateKey(PbBuffer* key) {
    PB_CHECK( key );
    return cryAesValidateKeyLength(pbBufferBitLength(key));
}

static const EVP_CIPHER* cipherFor(PbBuffer* key) {
    switch (pbBufferBitLength(key)) {
        case 128: return EVP_aes_128_ecb();
        case 192: return EVP_aes_192_ecb();
        // This means 256 bits, as cryAesTryCreate lets no other length get here.
        default: return EVP_aes_256_ecb();
    }
}

New<CryAes> cryAesTryCreate(int64_t mode, int64_t op, PbBuffer* key) {
    PB_CHECK( CRY_AES_MODE_OK( mode ) );
    PB_CHECK( CRY_AES_OPERATION_OK( op ) );
    PB_CHECK( cryAesValidateKey( key ) );

    // When OpenSSL refuses, it leaves entries in the thread's error queue. The mark removes them
    // on every return.
    cry::ErrorMark mark;
    Ref<CryAes> aes = pb::make<CryAes>(mode, op, key);
    EVP_CIPHER_CTX* context = aes->context.get();
    bool encrypts = op == CRY_AES_OPERATION_ENCRYPT;
    // ECB has no initialization vector, hence the null.
    if (!context || !EVP_CipherInit(context, cipherFor(key), pbBufferBacking(key), nullptr, encrypts)) return nullptr;
    EVP_CIPHER_CTX_set_padding(context, 0);  // with padding, a decrypted block would be held back until the next
    return aes;
}

PB_GET(cryAes, aes, Mode, mode);
PB_GET(cryAes, aes, Operation, operation);
PB_GET(cryAes, aes, Key, key);

void cryAesProcessBlock(CryAes* aes, uint8_t* dest, const uint8_t* source) {
    PB_CHECK( aes );
    PB_CHECK( dest );
    PB_CHECK( source );
    PB_CHECK( dest != source );
    int length;
    PB_CHECK_AS("1 == EVP_CipherUpdate( aes->intCipherCtx, dest, &outl, source, 16 )",
                EVP_CipherUpdate(aes->context.get(), dest, &length, source, 16) == 1);
    // Without padding, 16 bytes in give 16 bytes out at once, so no final call is needed.
    PB_CHECK_AS("outl == 16", length == 16);
}
