// The six bytes of an interface's MAC address, written "00:1A:2B:3C:4D:5E". It is a value: any thread may read it, and
// the setter copies a shared address first. A null argument or an index outside 0..5 ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
PB_TYPE(InNwMacAddress, inNwMacAddress, in, IN_NW_MAC_ADDRESS);
New<InNwMacAddress> inNwMacAddressCreate();  // all bytes are zero
New<InNwMacAddress> inNwMacAddressCreateFrom(InNwMacAddress* source);
New<InNwMacAddress> inNwMacAddressCreateFromBytes(const uint8_t* bytes);
New<InNwMacAddress> inNwMacAddressTryCreateFromBuffer(PbBuffer* buffer);  // its first six bytes; null with fewer
// Reads six hexadecimal numbers that are all separated by ":" or all by "-". Null for any other text.
New<InNwMacAddress> inNwMacAddressTryCreateFromString(PbString* pbs);

int64_t inNwMacAddressLength(InNwMacAddress* mac);          // always 6
const uint8_t* inNwMacAddressBacking(InNwMacAddress* mac);  // valid while the caller holds the address
New<PbBuffer> inNwMacAddressToBuffer(InNwMacAddress* mac);
int inNwMacAddressByteAt(InNwMacAddress* mac, int64_t byteIdx);
void inNwMacAddressSetByteAt(Ref<InNwMacAddress>* mac, int64_t byteIdx, int byte);  // takes the low 8 bits
}
