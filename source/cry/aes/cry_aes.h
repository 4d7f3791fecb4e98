// Encrypts or decrypts single blocks of 16 bytes with AES, each on its own: a building block for ciphers, not one for
// messages. One thread at a time may use it. A null argument and an invalid mode, operation or key end the process.
#pragma once
#include "pb/base/value/pb_buffer.h"

enum : int64_t { CRY_AES_MODE_ECB };

enum : int64_t { CRY_AES_OPERATION_ENCRYPT, CRY_AES_OPERATION_DECRYPT };

constexpr bool CRY_AES_MODE_OK(int64_t mode) { return mode == CRY_AES_MODE_ECB; }

constexpr bool CRY_AES_OPERATION_OK(int64_t op) { return op >= 0 && op <= CRY_AES_OPERATION_DECRYPT; }

extern "C" {
PB_TYPE(CryAes, cryAes, cry, CRY_AES);
New<CryAes> cryAesTryCreate(int64_t mode, int64_t op, PbBuffer* key);  // null when OpenSSL refuses
int64_t cryAesMode(CryAes* aes);
int64_t cryAesOperation(CryAes* aes);
New<PbBuffer> cryAesKey(CryAes* aes);
void cryAesProcessBlock(CryAes* aes, uint8_t* dest, const uint8_t* source);  // two different blocks

// A key has 128, 192 or 256 bits.
int cryAesValidateKeyLength(int64_t bits);
int cryAesValidateKey(PbBuffer* key);

void cry___AesModeStartup();
void cry___AesModeShutdown();
int64_t cryAesModeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> cryAesModeToString(int64_t mode);

void cry___AesOperationStartup();
void cry___AesOperationShutdown();
int64_t cryAesOperationFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> cryAesOperationToString(int64_t op);
}
