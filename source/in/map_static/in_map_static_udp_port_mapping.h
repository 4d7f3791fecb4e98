// A range of local UDP ports, and the offset by which a NAT shifts them. It is a value: any thread may read it, and a
// setter copies a shared one first. A null argument or an offset outside -65535..65535 ends the process.
#pragma once
#include "in/endpoint/in_udp_port_range.h"

extern "C" {
PB_TYPE(InMapStaticUdpPortMapping, inMapStaticUdpPortMapping, in, IN_MAP_STATIC_UDP_PORT_MAPPING);
New<InMapStaticUdpPortMapping> inMapStaticUdpPortMappingCreate(InUdpPortRange* portRange);  // with offset 0
New<InMapStaticUdpPortMapping> inMapStaticUdpPortMappingCreateFrom(InMapStaticUdpPortMapping* source);
New<PbStore> inMapStaticUdpPortMappingStore(InMapStaticUdpPortMapping* mapping);

// Null without a valid "portRange". An invalid "offset" becomes 0.
New<InMapStaticUdpPortMapping> inMapStaticUdpPortMappingTryRestore(PbStore* store);

New<InUdpPortRange> inMapStaticUdpPortMappingPortRange(InMapStaticUdpPortMapping* mapping);
void inMapStaticUdpPortMappingSetPortRange(Ref<InMapStaticUdpPortMapping>* mapping, InUdpPortRange* portRange);

// A shifted port wraps around within 1..65535.
int64_t inMapStaticUdpPortMappingOffset(InMapStaticUdpPortMapping* mapping);
void inMapStaticUdpPortMappingSetOffset(Ref<InMapStaticUdpPortMapping>* mapping, int64_t offset);
}
