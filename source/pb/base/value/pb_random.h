// Random bytes and numbers from the operating system, good enough for secrets. Any thread may call, and none waits for
// another. A negative count or bound ends the process, and so does a system that gives no random bytes.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
void pbRandomBytes(uint8_t* bytes, int64_t byteCount);
void pbRandom(Ref<PbBuffer>* buffer, int64_t byteCount);  // appends the bytes to the buffer
uint8_t pbRandomByte();
int64_t pbRandomInt();  // any int64_t, negative ones too
int64_t pbRandomNonNegativeInt();
int64_t pbRandomNonNegativeIntRange(int64_t lowVal, int64_t highVal);  // both bounds included, in either order
int64_t pbRandomBit();
int64_t pbRandomBits(int64_t bitCount);  // 0 to 64 bits, as the lowest of the result

void pb___RandomStartup();
void pb___RandomShutdown();
}
