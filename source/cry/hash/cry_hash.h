// A message digest over bytes that come in pieces. One thread at a time may use it, and only once: an update or a
// second call after Final ends the process. So do a null argument and a range that does not lie in its buffer.
#pragma once
#include "cry/hash/cry_hash_algorithm.h"
#include "pb/base/value/pb_buffer.h"

extern "C" {
PB_TYPE(CryHash, cryHash, cry, CRY_HASH);

// These return null when OpenSSL is configured without the algorithm, as it is without MD5 for FIPS.
New<CryHash> cryHashTryCreate(int64_t alg);
New<PbBuffer> cryHashTryCompute(int64_t alg, PbBuffer* data);

void cryHashUpdate(CryHash* hash, PbBuffer* data);
void cryHashUpdateByte(CryHash* hash, int byte);
void cryHashUpdateBytes(CryHash* hash, const uint8_t* data, int64_t byteCount);  // null is allowed for no bytes
void cryHashUpdateLeading(CryHash* hash, PbBuffer* data, int64_t byteCount);
void cryHashUpdateTrailing(CryHash* hash, PbBuffer* data, int64_t byteCount);
void cryHashUpdateInner(CryHash* hash, PbBuffer* data, int64_t byteOffset, int64_t byteCount);
void cryHashUpdateOuter(CryHash* hash, PbBuffer* data, int64_t byteOffset, int64_t byteCount);  // all but the range

New<PbBuffer> cryHashFinal(CryHash* hash);
int cry___HashIsFinal(CryHash* hash);
}
