#include "in/map_static/in_map_static_tcp_port_mapping.h"
#include "in/map_static/in_map_static_port_mapping_record.h"
#include "pb/sys/pb_int.h"

struct InMapStaticTcpPortMapping
    : in::PortMappingRecord<InMapStaticTcpPortMapping, in___sort_IN_MAP_STATIC_TCP_PORT_MAPPING, InTcpPortRange> {
    using PortMappingRecord::PortMappingRecord;
};

PB_DEFINE_TYPE(InMapStaticTcpPortMapping, inMapStaticTcpPortMapping, in, IN_MAP_STATIC_TCP_PORT_MAPPING);

New<InMapStaticTcpPortMapping> inMapStaticTcpPortMappingCreate(InTcpPortRange* portRange) {
    PB_CHECK( portRange );
    return pb::make<InMapStaticTcpPortMapping>(portRange);
}

New<InMapStaticTcpPortMapping> inMapStaticTcpPortMappingCreateFrom(InMapStaticTcpPortMapping* source) {
    PB_CHECK( source );
    return pb::make<InMapStaticTcpPortMapping>(*source);
}

New<PbStore> inMapStaticTcpPortMappingStore(InMapStaticTcpPortMapping* mapping) {
    PB_CHECK( mapping );
    return mapping->store(inTcpPortRangeStore);
}

New<InMapStaticTcpPortMapping> inMapStaticTcpPortMappingTryRestore(PbStore* store) {
    PB_CHECK( store );
    return InMapStaticTcpPortMapping::tryRestore(store, inTcpPortRangeTryRestore);
}

PB_FIELD(inMapStaticTcpPortMapping, mapping, PortRange, portRange, portRange, portRange);
PB_FIELD(inMapStaticTcpPortMapping, mapping, Offset, offset, offset,
         offset == 0 || IN_TCP_PORT_OK( pbIntAbsSaturating( offset ) ));
