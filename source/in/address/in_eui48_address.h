// A 48-bit IEEE address (EUI-48), written "00:1a:2b:3c:4d:5e". It is a value that any thread may read. A null argument
// ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
PB_TYPE(InEui48Address, inEui48Address, in, IN_EUI48_ADDRESS);

// The first octet is the most significant. A number outside 48 bits ends the process.
New<InEui48Address> inEui48AddressCreate(int64_t source);
New<InEui48Address> inEui48AddressCreateFromBytes(const uint8_t* bytes);
New<InEui48Address> inEui48AddressTryCreateFromBuffer(PbBuffer* buffer);  // its first six bytes; null with fewer
// Reads from the first hexadecimal digit up to a character that is no digit, "-" or ":". Null unless that gives twelve
// digits.
New<InEui48Address> inEui48AddressTryCreateFromString(PbString* pbs);

int64_t inEui48AddressValue(InEui48Address* address);
int64_t inEui48AddressOui(InEui48Address* address);  // the first three octets, which name the maker

int inEui48AddressUnicast(InEui48Address* address);
int inEui48AddressMulticast(InEui48Address* address);  // the broadcast address is one, too
int inEui48AddressBroadcast(InEui48Address* address);
int inEui48AddressGloballyUnique(InEui48Address* address);
int inEui48AddressLocallyAdministered(InEui48Address* address);

New<PbString> inEui48AddressManufacturerPrefix(InEui48Address* address);  // "001a2b"
New<PbString> inEui48AddressToStringShrink(InEui48Address* address);      // "001a2b3c4d5e"
// "00-1a-2b-3c-4d-5e" for "-". A separator that is no code point ends the process.
New<PbString> inEui48AddressToStringExpand(InEui48Address* address, uint32_t separator);
}
