// An HMAC over bytes that come in pieces. It is used as a CryHash is, and the same mistakes end the process.
//
// Compare the result with CRYPTO_memcmp: pbBufferEquals tells by its time how far two buffers agree.
#pragma once
#include "cry/hash/cry_hash_algorithm.h"
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(CryMac, cryMac, cry, CRY_MAC);
void cry___MacStartup();
void cry___MacShutdown();

// The key may be empty. These return null when OpenSSL is configured without the algorithm.
New<CryMac> cryMacTryCreateHmac(int64_t alg, PbBuffer* key);
New<PbBuffer> cryMacTryComputeHmac(int64_t alg, PbBuffer* key, PbBuffer* data);

void cryMacUpdate(CryMac* mac, PbBuffer* data);
void cryMacUpdateByte(CryMac* mac, int byte);
void cryMacUpdateBytes(CryMac* mac, const uint8_t* data, int64_t byteCount);
void cryMacUpdateLeading(CryMac* mac, PbBuffer* data, int64_t byteCount);
void cryMacUpdateTrailing(CryMac* mac, PbBuffer* data, int64_t byteCount);
void cryMacUpdateInner(CryMac* mac, PbBuffer* data, int64_t byteOffset, int64_t byteCount);
void cryMacUpdateOuter(CryMac* mac, PbBuffer* data, int64_t byteOffset, int64_t byteCount);

New<PbBuffer> cryMacFinal(CryMac* mac);
}
