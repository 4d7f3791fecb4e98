#include "in/endpoint/in_tcp_port_range.h"
#include "in/endpoint/in_endpoint_records.h"

struct InTcpPortRange : in::PortRangeRecord<InTcpPortRange, in___sort_IN_TCP_PORT_RANGE> {
    using PortRangeRecord::PortRangeRecord;
};

PB_DEFINE_TYPE(InTcpPortRange, inTcpPortRange, in, IN_TCP_PORT_RANGE);

New<InTcpPortRange> inTcpPortRangeCreate(int64_t firstPort, int64_t count) {
    PB_CHECK( IN_TCP_PORT_OK( firstPort ) );
    PB_CHECK( count >= 0 && count <= 65535 );
    return pb::make<InTcpPortRange>(firstPort, count);
}

New<InTcpPortRange> inTcpPortRangeCreateFrom(InTcpPortRange* source) {
    PB_CHECK( source );
    return pb::make<InTcpPortRange>(*source);
}

New<PbStore> inTcpPortRangeStore(InTcpPortRange* range) {
    PB_CHECK( range );
    return range->store();
}

New<InTcpPortRange> inTcpPortRangeTryRestore(PbStore* store) {
    PB_CHECK( store );
    return InTcpPortRange::tryRestore(store);
}

PB_FIELD(inTcpPortRange, range, FirstPort, firstPort, firstPort, IN_TCP_PORT_OK( firstPort ));
PB_FIELD(inTcpPortRange, range, Count, count, count, count >= 0 && count <= 65535);
