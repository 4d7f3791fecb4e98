#include "in/address/in_eui48_address.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/object/pb_record.h"
#include "pb/unicode/pb_unicode_properties.h"

constexpr int64_t octetCount = 6;
constexpr int64_t groupBit = 0x0100'0000'0000;
constexpr int64_t localBit = 0x0200'0000'0000;
constexpr int64_t broadcast = 0xFFFF'FFFF'FFFF;

struct InEui48Address : pb::Object<InEui48Address, in___sort_IN_EUI48_ADDRESS> {
    int64_t value;

    explicit InEui48Address(int64_t value) : value(value) {}

    auto operator<=>(const InEui48Address&) const = default;

    New<PbString> toString() const { return inEui48AddressToStringExpand(const_cast<InEui48Address*>(this), ':'); }
};

PB_DEFINE_TYPE(InEui48Address, inEui48Address, in, IN_EUI48_ADDRESS);

New<InEui48Address> inEui48AddressCreate(int64_t source) {
    PB_CHECK( source >= 0 && source <= 0xffffffffffff );
    return pb::make<InEui48Address>(source);
}

New<InEui48Address> inEui48AddressCreateFromBytes(const uint8_t* bytes) {
    PB_CHECK( bytes );
    int64_t value = 0;
    for (int64_t i = 0; i < octetCount; ++i) value = value << 8 | bytes[i];
    return inEui48AddressCreate(value);
}

New<InEui48Address> inEui48AddressTryCreateFromBuffer(PbBuffer* buffer) {
    PB_CHECK( buffer );
    if (pbBufferLength(buffer) < octetCount) return nullptr;
    return inEui48AddressCreateFromBytes(pbBufferBacking(buffer));
}

New<InEui48Address> inEui48AddressTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    int64_t value = 0, digitCount = 0;
    for (uint32_t ch : pb::chars(pbs)) {
        int64_t digit = pbUnicodeHexadecimalDigitValue(ch);
        if (digit < 0 && (digitCount == 0 || ch == '-' || ch == ':')) continue;
        if (digit < 0) break;
        if (++digitCount > 2 * octetCount) return nullptr;
        value = value << 4 | digit;
    }
    return digitCount == 2 * octetCount ? inEui48AddressCreate(value) : nullptr;
}

PB_GET(inEui48Address, address, Value, value);

int64_t inEui48AddressOui(InEui48Address* address) { return inEui48AddressValue(address) >> 24; }

int inEui48AddressUnicast(InEui48Address* address) { return !inEui48AddressMulticast(address); }

int inEui48AddressMulticast(InEui48Address* address) { return (inEui48AddressValue(address) & groupBit) != 0; }

int inEui48AddressBroadcast(InEui48Address* address) { return inEui48AddressValue(address) == broadcast; }

int inEui48AddressGloballyUnique(InEui48Address* address) { return !inEui48AddressLocallyAdministered(address); }

int inEui48AddressLocallyAdministered(InEui48Address* address) {
    return (inEui48AddressValue(address) & localBit) != 0;
}

New<PbString> inEui48AddressManufacturerPrefix(InEui48Address* address) {
    return pbStringCreateFromFormatCstr("%06!16i", -1, inEui48AddressOui(address));
}

New<PbString> inEui48AddressToStringShrink(InEui48Address* address) {
    return pbStringCreateFromFormatCstr("%012!16i", -1, inEui48AddressValue(address));
}

New<PbString> inEui48AddressToStringExpand(InEui48Address* address, uint32_t separator) {
    PB_CHECK( PB_CHAR_OK( separator ) );
    Ref<PbString> text = inEui48AddressToStringShrink(address);
    for (int64_t octet = octetCount - 1; octet > 0; --octet) pbStringInsertChar(&text, 2 * octet, separator);
    return text;
}
