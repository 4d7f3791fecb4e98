// Random bytes for keys and other secrets, from OpenSSL's generator. When that fails they come from the kernel. Any
// thread may call. A negative count ends the process.
#pragma once
#include "pb/base/value/pb_buffer.h"

extern "C" {
void cryRandomBytes(uint8_t* bytes, int64_t byteCount);
void cryRandom(Ref<PbBuffer>* buffer, int64_t byteCount);  // appends them

// At least one byte. With strict, the result is null when OpenSSL's generator fails.
New<PbBuffer> cryTryRandomData(int64_t bytes, int strict);
}
