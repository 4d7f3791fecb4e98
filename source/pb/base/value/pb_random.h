// Random bytes and numbers of the operating system, good enough for secrets. Any thread may ask for them.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
void pbRandomBytes(uint8_t* bytes, int64_t byteCount);
void pbRandom(PbBuffer** buffer, int64_t byteCount);  // appends them
uint8_t pbRandomByte();
int64_t pbRandomInt();
int64_t pbRandomNonNegativeInt();
int64_t pbRandomNonNegativeIntRange(int64_t lowVal, int64_t highVal);  // both included, in any order
int64_t pbRandomBit();
int64_t pbRandomBits(int64_t bitCount);
void pb___RandomStartup();
void pb___RandomShutdown();
}
