#include "in/address/in_network.h"
#include <algorithm>
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_record.h"

struct InNetwork : pb::Object<InNetwork, in___sort_IN_NETWORK> {
    Ref<InAddress> address;
    int64_t prefixLength = -1;

    auto operator<=>(const InNetwork&) const = default;

    New<PbString> toString() const {
        if (prefixLength == -1) return inAddressToString(address);
        return pbStringCreateFromFormatCstr("%o/%i", -1, inAddressObj(address), prefixLength);
    }
};

PB_DEFINE_TYPE(InNetwork, inNetwork, in, IN_NETWORK);

static int64_t bitLength(InAddress* address) { return 8 * inAddressLength(address); }

static New<InAddress> masked(InAddress* address, int64_t prefixLength) {
    Ref<InAddress> result = address;
    for (int64_t i = prefixLength / 8; i < inAddressLength(address); ++i) {
        int64_t keptBits = std::max<int64_t>(prefixLength - 8 * i, 0);
        inAddressSetByteAt(&result, i, uint8_t(inAddressByteAt(address, i) & (0xFF00 >> keptBits)));
    }
    return result;
}

New<InNetwork> inNetworkCreate(InAddress* address, int64_t optionalPrefixLength) {
    Ref<InNetwork> network = pb::make<InNetwork>();
    inNetworkSetAddressAndPrefixLength(&network, address, optionalPrefixLength);
    return network;
}

void inNetworkSetAddressAndPrefixLength(Ref<InNetwork>* network, InAddress* address, int64_t optionalPrefixLength) {
    PB_CHECK( address );
    PB_CHECK( optionalPrefixLength >= -1 );
    PB_CHECK_AS("optionalPrefixLength <= length", optionalPrefixLength <= bitLength(address));
    InNetwork& edited = PB_EDIT( network );
    if (optionalPrefixLength == -1) edited.address = address;
    else edited.address = masked(address, optionalPrefixLength);
    edited.prefixLength = optionalPrefixLength;
}

New<InNetwork> inNetworkCreateFrom(InNetwork* source) {
    PB_CHECK( source );
    return pb::make<InNetwork>(*source);
}

New<InNetwork> inNetworkTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    int64_t slash = pbStringFindChar(pbs, 0, '/');
    Ref<PbString> addressText = pbStringCreateFromLeading(pbs, slash == -1 ? pbStringLength(pbs) : slash);
    Ref<InAddress> address = inAddressTryCreateFromString(addressText);
    if (!address) return nullptr;
    if (slash == -1) return inNetworkCreate(address, -1);

    int64_t prefixLength, consumed;
    if (!pbStringScanInt(pbs, slash + 1, -1, 10, &prefixLength, &consumed)) return nullptr;
    if (slash + 1 + consumed != pbStringLength(pbs)) return nullptr;
    if (prefixLength < -1 || prefixLength > bitLength(address)) return nullptr;
    return inNetworkCreate(address, prefixLength);
}

PB_GET(inNetwork, network, Address, address);
PB_GET(inNetwork, network, PrefixLength, prefixLength);
PB_HAS(inNetwork, network, PrefixLength, prefixLength);

int inNetworkContainsAddress(InNetwork* network, InAddress* address) {
    PB_CHECK( network );
    PB_CHECK( address );
    if (network->prefixLength == -1) return inAddressEquals(network->address, address);
    return inAddressMatchingBits(network->address, address) >= network->prefixLength;
}

// The number of leading bits that all addresses of a network share.
static int64_t fixedBits(InNetwork* network) {
    return network->prefixLength == -1 ? bitLength(network->address) : network->prefixLength;
}

int inNetworkContainsNetwork(InNetwork* network, InNetwork* other) {
    PB_CHECK( network );
    PB_CHECK( other );
    return fixedBits(other) >= fixedBits(network) && inNetworkContainsAddress(network, other->address);
}
