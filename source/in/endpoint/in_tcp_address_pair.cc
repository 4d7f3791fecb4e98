/*
 * Joins a local and a remote TCP address into one value that can be compared, printed, stored and
 * restored. Each end becomes a nested store, written by inTcpAddressStore and read back by
 * inTcpAddressTryRestore, so the stored form of an address is settled there. Neither end may be
 * null: creating ends the process on a null, and restoring returns null before it gets that far.
 */
#include "in/endpoint/in_tcp_address_pair.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"

struct InTcpAddressPair : pb::Object<InTcpAddressPair, in___sort_IN_TCP_ADDRESS_PAIR> {
    // Has to stay the first member, as the defaulted comparison goes by member order.
    Ref<InTcpAddress> localAddress;
    Ref<InTcpAddress> remoteAddress;

    InTcpAddressPair(InTcpAddress* localAddress, InTcpAddress* remoteAddress)
        : localAddress(localAddress), remoteAddress(remoteAddress) {}

    auto operator<=>(const InTcpAddressPair&) const = default;

    New<PbString> toString() const {
        return pbStringCreateFromFormatCstr("%o -> %o", -1, inTcpAddressObj(localAddress),
                                            inTcpAddressObj(remoteAddress));
    }
};

PB_DEFINE_TYPE(InTcpAddressPair, inTcpAddressPair, in, IN_TCP_ADDRESS_PAIR);

New<InTcpAddressPair> inTcpAddressPairCreate(InTcpAddress* localAddress, InTcpAddress* remoteAddress) {
    PB_CHECK( localAddress );
    PB_CHECK( remoteAddress );
    return pb::make<InTcpAddressPair>(localAddress, remoteAddress);
}

New<InTcpAddressPair> inTcpAddressPairCreateFrom(InTcpAddressPair* source) {
    PB_CHECK( source );
    return pb::make<InTcpAddressPair>(*source);
}

New<PbStore> inTcpAddressPairStore(InTcpAddressPair* pair) {
    PB_CHECK( pair );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "localAddress", pair->localAddress, inTcpAddressStore);
    pb::put(&store, "remoteAddress", pair->remoteAddress, inTcpAddressStore);
    return store;
}

New<InTcpAddressPair> inTcpAddressPairTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InTcpAddress> localAddress;
    Ref<InTcpAddress> remoteAddress;
    pb::restore(store, "localAddress", localAddress, inTcpAddressTryRestore);
    pb::restore(store, "remoteAddress", remoteAddress, inTcpAddressTryRestore);
    // An end that is missing or invalid is null here. It must not reach inTcpAddressPairCreate,
    // which would end the process over bad stored data.
    if (!localAddress || !remoteAddress) return nullptr;
    return inTcpAddressPairCreate(localAddress, remoteAddress);
}

PB_FIELD(inTcpAddressPair, pair, LocalAddress, localAddress, localAddress, localAddress);
PB_FIELD(inTcpAddressPair, pair, RemoteAddress, remoteAddress, remoteAddress, remoteAddress);
