#include "in/endpoint/in_udp_port_range.h"
#include "in/endpoint/in_endpoint_records.h"

struct InUdpPortRange : in::PortRangeRecord<InUdpPortRange, in___sort_IN_UDP_PORT_RANGE> {
    using PortRangeRecord::PortRangeRecord;
};

PB_DEFINE_TYPE(InUdpPortRange, inUdpPortRange, in, IN_UDP_PORT_RANGE);

New<InUdpPortRange> inUdpPortRangeCreate(int64_t firstPort, int64_t count) {
    PB_CHECK( IN_UDP_PORT_OK( firstPort ) );
    PB_CHECK( count >= 0 && count <= 65535 );
    return pb::make<InUdpPortRange>(firstPort, count);
}

New<InUdpPortRange> inUdpPortRangeCreateFrom(InUdpPortRange* source) {
    PB_CHECK( source );
    return pb::make<InUdpPortRange>(*source);
}

New<PbStore> inUdpPortRangeStore(InUdpPortRange* range) {
    PB_CHECK( range );
    return range->store();
}

New<InUdpPortRange> inUdpPortRangeTryRestore(PbStore* store) {
    PB_CHECK( store );
    return InUdpPortRange::tryRestore(store);
}

PB_FIELD(inUdpPortRange, range, FirstPort, firstPort, firstPort, IN_UDP_PORT_OK( firstPort ));
PB_FIELD(inUdpPortRange, range, Count, count, count, count >= 0 && count <= 65535);
