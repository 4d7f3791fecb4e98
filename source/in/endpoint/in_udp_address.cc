#include "in/endpoint/in_udp_address.h"
#include "in/endpoint/in_endpoint_records.h"

struct InUdpAddress : in::AddressRecord<InUdpAddress, in___sort_IN_UDP_ADDRESS> {
    using AddressRecord::AddressRecord;
};

PB_DEFINE_TYPE(InUdpAddress, inUdpAddress, in, IN_UDP_ADDRESS);

New<InUdpAddress> inUdpAddressCreate(InAddress* ina, int64_t port) {
    PB_CHECK( ina );
    PB_CHECK( IN_UDP_PORT_OK( port ) );
    return pb::make<InUdpAddress>(ina, port);
}

New<InUdpAddress> inUdpAddressCreateFrom(InUdpAddress* source) {
    PB_CHECK( source );
    return pb::make<InUdpAddress>(*source);
}

New<PbStore> inUdpAddressStore(InUdpAddress* ua) {
    PB_CHECK( ua );
    return ua->store();
}

New<InUdpAddress> inUdpAddressTryRestore(PbStore* store) {
    PB_CHECK( store );
    return InUdpAddress::tryRestore(store);
}

PB_FIELD(inUdpAddress, ua, Address, address, ina, ina);
PB_FIELD(inUdpAddress, ua, Port, port, port, IN_UDP_PORT_OK( port ));

InEndpoint in___UdpAddressEndpoint(InUdpAddress* ua) {
    PB_CHECK( ua );
    return {ua->address, ua->port};
}

New<InUdpAddress> in___UdpAddressCreateFromEndpoint(const InEndpoint* endpoint) {
    PB_CHECK( endpoint );
    return inUdpAddressCreate(Ref(endpoint->address()), endpoint->port);
}

void in___UdpAddressConvertToSockaddr(InUdpAddress* ua, void* sa, int64_t* salen) {
    PB_CHECK( ua );
    in___AddressConvertToSockaddr(ua->address, sa, salen, ua->port);
}

int in___UdpAddressTryConvertFromSockaddr(Ref<InUdpAddress>* ua, const void* sa, int64_t salen) {
    PB_CHECK( ua );
    return InUdpAddress::tryConvertFromSockaddr(ua, sa, salen);
}
