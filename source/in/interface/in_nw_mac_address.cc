#include "in/interface/in_nw_mac_address.h"
#include <algorithm>
#include <array>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_vector.h"

constexpr int64_t macLength = 6;

struct InNwMacAddress : pb::Object<InNwMacAddress, in___sort_IN_NW_MAC_ADDRESS> {
    std::array<uint8_t, macLength> bytes = {};

    auto operator<=>(const InNwMacAddress&) const = default;

    New<PbString> toString() const {
        Ref<PbString> text = pbStringCreate();
        for (int64_t byte : bytes)
            pbStringDelimitedAppendCharDelimiter(&text, Ref(pbStringCreateFromFormatCstr("%^02!16i", -1, byte)), ':');
        return text;
    }
};

PB_DEFINE_TYPE(InNwMacAddress, inNwMacAddress, in, IN_NW_MAC_ADDRESS);

New<InNwMacAddress> inNwMacAddressCreate() { return pb::make<InNwMacAddress>(); }

New<InNwMacAddress> inNwMacAddressCreateFrom(InNwMacAddress* source) {
    PB_CHECK( source );
    return pb::make<InNwMacAddress>(*source);
}

New<InNwMacAddress> inNwMacAddressCreateFromBytes(const uint8_t* bytes) {
    PB_CHECK( bytes );
    Ref<InNwMacAddress> mac = inNwMacAddressCreate();
    std::copy_n(bytes, macLength, mac->bytes.begin());
    return mac;
}

New<InNwMacAddress> inNwMacAddressTryCreateFromBuffer(PbBuffer* buffer) {
    PB_CHECK( buffer );
    if (pbBufferLength(buffer) < macLength) return nullptr;
    return inNwMacAddressCreateFromBytes(pbBufferBacking(buffer));
}

New<InNwMacAddress> inNwMacAddressTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    Ref<PbVector> parts = pbStringSplitChar(pbs, ':', macLength + 1);
    if (pbVectorLength(parts) != macLength) parts = pbStringSplitChar(pbs, '-', macLength + 1);
    if (pbVectorLength(parts) != macLength) return nullptr;

    Ref<InNwMacAddress> mac = inNwMacAddressCreate();
    for (int64_t i = 0; i < macLength; ++i) {
        Ref<PbString> part = pb::stringAt(parts, i);
        int64_t value, consumed;
        if (!pbStringScanInt(part, 0, -1, 16, &value, &consumed) || consumed != pbStringLength(part)) return nullptr;
        if (value < 0 || value > UINT8_MAX) return nullptr;
        mac->bytes[i] = uint8_t(value);
    }
    return mac;
}

int64_t inNwMacAddressLength(InNwMacAddress* mac) {
    PB_CHECK( mac );
    return macLength;
}

const uint8_t* inNwMacAddressBacking(InNwMacAddress* mac) {
    PB_CHECK( mac );
    return mac->bytes.data();
}

New<PbBuffer> inNwMacAddressToBuffer(InNwMacAddress* mac) {
    return pbBufferCreateFromBytesCopy(inNwMacAddressBacking(mac), macLength);
}

static void checkIndex(int64_t byteIdx) {
    PB_CHECK( byteIdx >= 0 );
    PB_CHECK_AS("byteIdx < 6", byteIdx < macLength);
}

int inNwMacAddressByteAt(InNwMacAddress* mac, int64_t byteIdx) {
    PB_CHECK( mac );
    checkIndex(byteIdx);
    return mac->bytes[byteIdx];
}

void inNwMacAddressSetByteAt(Ref<InNwMacAddress>* mac, int64_t byteIdx, int byte) {
    checkIndex(byteIdx);
    PB_EDIT( mac ).bytes[byteIdx] = uint8_t(byte);
}
