/*
 * Puts a checked C interface around AddressRecord, which holds address and port and does the
 * storing, restoring and converting. Arguments are tested here, since the record's constructor
 * tests nothing. Bad data from a store or a socket address gives null instead of ending the
 * process.
 */
#include "in/endpoint/in_tcp_address.h"
#include "in/endpoint/in_endpoint_records.h"

struct InTcpAddress : in::AddressRecord<InTcpAddress, in___sort_IN_TCP_ADDRESS> {
    using AddressRecord::AddressRecord;
};

PB_DEFINE_TYPE(InTcpAddress, inTcpAddress, in, IN_TCP_ADDRESS);

New<InTcpAddress> inTcpAddressCreate(InAddress* ina, int64_t port) {
    PB_CHECK( ina );
    PB_CHECK( IN_TCP_PORT_OK( port ) );
    return pb::make<InTcpAddress>(ina, port);
}

New<InTcpAddress> inTcpAddressCreateFrom(InTcpAddress* source) {
    PB_CHECK( source );
    return pb::make<InTcpAddress>(*source);
}

New<PbStore> inTcpAddressStore(InTcpAddress* ta) {
    PB_CHECK( ta );
    return ta->store();
}

New<InTcpAddress> inTcpAddressTryRestore(PbStore* store) {
    PB_CHECK( store );
    return InTcpAddress::tryRestore(store);
}

PB_FIELD(inTcpAddress, ta, Address, address, ina, ina);
PB_FIELD(inTcpAddress, ta, Port, port, port, IN_TCP_PORT_OK( port ));

InEndpoint in___TcpAddressEndpoint(InTcpAddress* ta) {
    PB_CHECK( ta );
    // InEndpoint narrows the port to 16 bits, which loses nothing for 1..65535.
    return {ta->address, ta->port};
}

New<InTcpAddress> in___TcpAddressCreateFromEndpoint(const InEndpoint* endpoint) {
    PB_CHECK( endpoint );
    // Ref owns the new address until the record holds it too. A default endpoint has port 0 and
    // ends the process in inTcpAddressCreate.
    return inTcpAddressCreate(Ref(endpoint->address()), endpoint->port);
}

void in___TcpAddressConvertToSockaddr(InTcpAddress* ta, void* sa, int64_t* salen) {
    PB_CHECK( ta );
    in___AddressConvertToSockaddr(ta->address, sa, salen, ta->port);
}

int in___TcpAddressTryConvertFromSockaddr(Ref<InTcpAddress>* ta, const void* sa, int64_t salen) {
    PB_CHECK( ta );
    return InTcpAddress::tryConvertFromSockaddr(ta, sa, salen);
}
