#include "in/interface/in_nw_address.h"
#include "pb/base/store/pb_store.h"

struct InNwAddress : pb::Object<InNwAddress, in___sort_IN_NW_ADDRESS> {
    int64_t type = IN_NW_ADDRESS_TYPE_MAC;
    Ref<InNwMacAddress> mac;

    explicit InNwAddress(InNwMacAddress* mac) : mac(mac) {}

    auto operator<=>(const InNwAddress&) const = default;
};

PB_DEFINE_TYPE(InNwAddress, inNwAddress, in, IN_NW_ADDRESS);

New<InNwAddress> inNwAddressCreateMac(InNwMacAddress* mac) {
    PB_CHECK( mac );
    return pb::make<InNwAddress>(mac);
}

New<PbStore> inNwAddressStore(InNwAddress* address) {
    PB_CHECK( address );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "type", address->type, inNwAddressTypeToString);
    pb::put(&store, "mac", address->mac, inNwMacAddressToString);
    return store;
}

New<InNwAddress> inNwAddressTryRestore(PbStore* store) {
    PB_CHECK( store );
    int64_t type = -1;
    Ref<InNwMacAddress> mac;
    pb::restore(store, "type", type, inNwAddressTypeFromString);
    pb::restore(store, "mac", mac, inNwMacAddressTryCreateFromString);
    if (type != IN_NW_ADDRESS_TYPE_MAC || !mac) return nullptr;
    return inNwAddressCreateMac(mac);
}

PB_GET(inNwAddress, address, Type, type);
PB_GET(inNwAddress, address, Mac, mac);
PB_HAS(inNwAddress, address, Mac, mac);
