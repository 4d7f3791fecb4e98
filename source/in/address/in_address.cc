#include "in/address/in_address.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include "pb/base/value/pb_buffer.h"
#include "pb/object/pb_record.h"

using Bytes = std::array<uint8_t, 16>;

struct InAddress : pb::Object<InAddress, in___sort_IN_ADDRESS> {
    int64_t version;
    Bytes bytes = {};  // IPv4 leaves all but the first four zero

    explicit InAddress(int64_t version) : version(version) {}

    int64_t length() const { return version == IN_ADDRESS_VERSION_4 ? 4 : 16; }

    std::strong_ordering operator<=>(const InAddress& other) const {
        if (version != other.version) return version <=> other.version;
        return memcmp(bytes.data(), other.bytes.data(), bytes.size()) <=> 0;
    }

    New<PbString> toString() const { return inAddressToStringShrink(const_cast<InAddress*>(this)); }
};

PB_DEFINE_TYPE(InAddress, inAddress, in, IN_ADDRESS);

New<InAddress> inAddressCreate(int64_t version) {
    PB_CHECK_MESSAGE("invalid address version", IN_ADDRESS_VERSION_OK( version ));
    return pb::make<InAddress>(version);
}

static New<InAddress> createFromBytes(int64_t version, const uint8_t* bytes) {
    PB_CHECK( bytes );
    Ref<InAddress> address = pb::make<InAddress>(version);
    std::copy_n(bytes, address->length(), address->bytes.begin());
    return address;
}

New<InAddress> inAddressCreateV4(const uint8_t* bytes) { return createFromBytes(IN_ADDRESS_VERSION_4, bytes); }

New<InAddress> inAddressCreateV6(const uint8_t* bytes) { return createFromBytes(IN_ADDRESS_VERSION_6, bytes); }

New<InAddress> inAddressCreateFrom(InAddress* source) {
    PB_CHECK( source );
    return pb::make<InAddress>(*source);
}

New<InAddress> inAddressCreateV6FromV4(InAddress* address) {
    PB_CHECK( inAddressIsV4( address ) );
    Bytes bytes = {};
    std::copy_n(address->bytes.begin(), 4, bytes.begin() + 12);
    return inAddressCreateV6(bytes.data());
}

New<InAddress> inAddressTryCreateFromBuffer(PbBuffer* buffer) {
    PB_CHECK( buffer );
    if (pbBufferLength(buffer) == 4) return inAddressCreateV4(pbBufferBacking(buffer));
    if (pbBufferLength(buffer) == 16) return inAddressCreateV6(pbBufferBacking(buffer));
    return nullptr;
}

PB_GET(inAddress, address, Version, version);

int inAddressIsV4(InAddress* address) { return inAddressVersion(address) == IN_ADDRESS_VERSION_4; }

int inAddressIsV6(InAddress* address) { return inAddressVersion(address) == IN_ADDRESS_VERSION_6; }

int64_t inAddressLength(InAddress* address) {
    PB_CHECK( address );
    return address->length();
}

const uint8_t* inAddressBacking(InAddress* address) {
    PB_CHECK( address );
    return address->bytes.data();
}

New<PbBuffer> inAddressToBuffer(InAddress* address) {
    PB_CHECK( address );
    return pbBufferCreateFromBytesCopy(address->bytes.data(), address->length());
}

int64_t inAddressByteAt(InAddress* address, int64_t index) {
    PB_CHECK( index >= 0 );
    PB_CHECK( index < inAddressLength( address ) );
    return address->bytes[index];
}

void inAddressSetByteAt(Ref<InAddress>* address, int64_t index, uint8_t byte) {
    PB_CHECK( address );
    PB_CHECK( index >= 0 );
    PB_CHECK( index < inAddressLength( *address ) );
    pb::edit(address).bytes[index] = byte;
}

static int64_t matchingBits(const Bytes& a, const Bytes& b, int64_t byteCount) {
    for (int64_t i = 0; i < byteCount; ++i)
        if (a[i] != b[i]) return 8 * i + std::countl_zero(uint8_t(a[i] ^ b[i]));
    return 8 * byteCount;
}

int64_t inAddressMatchingBits(InAddress* addressA, InAddress* addressB) {
    PB_CHECK( addressA );
    PB_CHECK( addressB );
    if (addressA->version != addressB->version) return 0;
    return matchingBits(addressA->bytes, addressB->bytes, addressA->length());
}

namespace {
// A range of addresses that is set aside for a purpose.
struct Range {
    int64_t version;
    Bytes prefix;
    int64_t prefixLength;
};

constexpr int64_t v4 = IN_ADDRESS_VERSION_4, v6 = IN_ADDRESS_VERSION_6;

constexpr Range allZero[] = {{v4, {}, 32}, {v6, {}, 128}};
constexpr Range loopback[] = {{v4, {127}, 8}, {v6, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}, 128}};
constexpr Range privateUse[] = {{v4, {10}, 8}, {v4, {172, 16}, 12}, {v4, {192, 168}, 16}, {v6, {0xFC}, 7}};
constexpr Range multicast[] = {{v4, {224}, 4}, {v6, {0xFF}, 8}};
constexpr Range linkLocal[] = {{v4, {169, 254}, 16}, {v6, {0xFE, 0x80}, 10}};
constexpr Range documentation[] = {
    {v4, {192, 0, 2}, 24}, {v4, {198, 51, 100}, 24}, {v4, {203, 0, 113}, 24}, {v6, {0x20, 0x01, 0x0D, 0xB8}, 32}};
}  // namespace

static bool liesIn(InAddress* address, std::span<const Range> ranges) {
    PB_CHECK( address );
    return std::ranges::any_of(ranges, [address](const Range& range) {
        return range.version == address->version &&
               matchingBits(range.prefix, address->bytes, address->length()) >= range.prefixLength;
    });
}

int inAddressIsAllZero(InAddress* address) { return liesIn(address, allZero); }

int inAddressIsLoopback(InAddress* address) { return liesIn(address, loopback); }

int inAddressIsPrivate(InAddress* address) { return liesIn(address, privateUse); }

int inAddressIsMulticast(InAddress* address) { return liesIn(address, multicast); }

int inAddressIsLinkLocalUnicast(InAddress* address) { return liesIn(address, linkLocal); }

int inAddressIsDocumentation(InAddress* address) { return liesIn(address, documentation); }

int inAddressIsAllOne(InAddress* address) {
    return std::ranges::all_of(in::bytes(address), [](uint8_t byte) { return byte == 0xFF; });
}

int inAddressIsUnicast(InAddress* address) { return !inAddressIsAllZero(address) && !inAddressIsMulticast(address); }

int inAddressIsGlobalUnicast(InAddress* address) {
    return inAddressIsUnicast(address) && !inAddressIsLinkLocalUnicast(address) && !inAddressIsLoopback(address);
}
