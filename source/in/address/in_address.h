// An IPv4 or IPv6 address. It is a value: any thread may read it, and the one setter copies a shared address first.
// Addresses are ordered by version, IPv4 first, then by their bytes. A null argument ends the process.
#pragma once
#include <span>
#include "in/address/in_address_version.h"

struct PbBuffer;

extern "C" {
PB_TYPE(InAddress, inAddress, in, IN_ADDRESS);

New<InAddress> inAddressCreate(int64_t version);         // all bytes are zero
New<InAddress> inAddressCreateV4(const uint8_t* bytes);  // 4 bytes in network order
New<InAddress> inAddressCreateV6(const uint8_t* bytes);  // 16 bytes in network order
New<InAddress> inAddressCreateFrom(InAddress* source);
// Puts 96 zero bits before an IPv4 address. An IPv6 address ends the process.
New<InAddress> inAddressCreateV6FromV4(InAddress* address);
New<InAddress> inAddressTryCreateFromBuffer(PbBuffer* buffer);  // null unless it has 4 or 16 bytes

// These return null for a text that is no address. IPv6 is read in every form of RFC 4291, without a zone. Each number
// may have leading zeros, a sign and white space around it: "010.0.0.1" is 10.0.0.1.
New<InAddress> inAddressTryCreateFromString(PbString* pbs);
New<InAddress> inAddressTryCreateV4FromString(PbString* pbs);
New<InAddress> inAddressTryCreateV6FromString(PbString* pbs);
New<InAddress> inAddressTryCreateFromChars(const uint32_t* chs, int64_t length);
New<InAddress> inAddressTryCreateFromCstr(const char* text, int64_t length);  // a length of -1 reads up to the NUL
New<InAddress> inAddressTryCreateFromWcstr(const wchar_t* text, int64_t length);
// Reads the host of an IRI, where an IPv6 address stands in brackets. A domain name gives null.
New<InAddress> inAddressTryCreateFromHost(PbString* host);

int64_t inAddressVersion(InAddress* address);
int inAddressIsV4(InAddress* address);
int inAddressIsV6(InAddress* address);
int64_t inAddressLength(InAddress* address);          // 4 or 16 bytes
const uint8_t* inAddressBacking(InAddress* address);  // valid while the caller holds the address
New<PbBuffer> inAddressToBuffer(InAddress* address);
// An index outside the address ends the process.
int64_t inAddressByteAt(InAddress* address, int64_t index);
void inAddressSetByteAt(Ref<InAddress>* address, int64_t index, uint8_t byte);

// IPv4 is always written in dotted decimal, IPv6 in upper case.
New<PbString> inAddressToStringShrink(InAddress* address);  // "2001:DB8::1", as inAddressToString gives it
New<PbString> inAddressToStringExpand(InAddress* address);  // "2001:0DB8:0000:0000:0000:0000:0000:0001"
New<PbString> inAddressToHost(InAddress* address);          // "[2001:DB8::1]"

// The number of equal leading bits; 0 for addresses of different versions.
int64_t inAddressMatchingBits(InAddress* addressA, InAddress* addressB);

int inAddressIsAllZero(InAddress* address);
int inAddressIsAllOne(InAddress* address);
int inAddressIsLoopback(InAddress* address);
int inAddressIsPrivate(InAddress* address);
int inAddressIsMulticast(InAddress* address);
int inAddressIsLinkLocalUnicast(InAddress* address);
int inAddressIsDocumentation(InAddress* address);
// Any address that is not all zero, multicast, link-local or loopback. Private addresses and 255.255.255.255 count.
int inAddressIsGlobalUnicast(InAddress* address);
int inAddressIsUnicast(InAddress* address);  // global, link-local or loopback
}

namespace in {
// What inAddressBacking lends.
inline std::span<const uint8_t> bytes(InAddress* address) {
    return {inAddressBacking(address), size_t(inAddressLength(address))};
}
}  // namespace in
