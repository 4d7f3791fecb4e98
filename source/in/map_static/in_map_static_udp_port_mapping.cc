#include "in/map_static/in_map_static_udp_port_mapping.h"
#include "in/map_static/in_map_static_port_mapping_record.h"
#include "pb/sys/pb_int.h"

struct InMapStaticUdpPortMapping
    : in::PortMappingRecord<InMapStaticUdpPortMapping, in___sort_IN_MAP_STATIC_UDP_PORT_MAPPING, InUdpPortRange> {
    using PortMappingRecord::PortMappingRecord;
};

PB_DEFINE_TYPE(InMapStaticUdpPortMapping, inMapStaticUdpPortMapping, in, IN_MAP_STATIC_UDP_PORT_MAPPING);

New<InMapStaticUdpPortMapping> inMapStaticUdpPortMappingCreate(InUdpPortRange* portRange) {
    PB_CHECK( portRange );
    return pb::make<InMapStaticUdpPortMapping>(portRange);
}

New<InMapStaticUdpPortMapping> inMapStaticUdpPortMappingCreateFrom(InMapStaticUdpPortMapping* source) {
    PB_CHECK( source );
    return pb::make<InMapStaticUdpPortMapping>(*source);
}

New<PbStore> inMapStaticUdpPortMappingStore(InMapStaticUdpPortMapping* mapping) {
    PB_CHECK( mapping );
    return mapping->store(inUdpPortRangeStore);
}

New<InMapStaticUdpPortMapping> inMapStaticUdpPortMappingTryRestore(PbStore* store) {
    PB_CHECK( store );
    return InMapStaticUdpPortMapping::tryRestore(store, inUdpPortRangeTryRestore);
}

PB_FIELD(inMapStaticUdpPortMapping, mapping, PortRange, portRange, portRange, portRange);
PB_FIELD(inMapStaticUdpPortMapping, mapping, Offset, offset, offset,
         offset == 0 || IN_UDP_PORT_OK( pbIntAbsSaturating( offset ) ));
