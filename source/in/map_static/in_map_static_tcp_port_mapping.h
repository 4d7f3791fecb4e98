// A range of local TCP ports, and the offset by which a NAT shifts them. It is a value: any thread may read it, and a
// setter copies a shared one first. A null argument or an offset outside -65535..65535 ends the process.
#pragma once
#include "in/endpoint/in_tcp_port_range.h"

extern "C" {
PB_TYPE(InMapStaticTcpPortMapping, inMapStaticTcpPortMapping, in, IN_MAP_STATIC_TCP_PORT_MAPPING);
New<InMapStaticTcpPortMapping> inMapStaticTcpPortMappingCreate(InTcpPortRange* portRange);  // with offset 0
New<InMapStaticTcpPortMapping> inMapStaticTcpPortMappingCreateFrom(InMapStaticTcpPortMapping* source);
New<PbStore> inMapStaticTcpPortMappingStore(InMapStaticTcpPortMapping* mapping);

// Null without a valid "portRange". An invalid "offset" becomes 0.
New<InMapStaticTcpPortMapping> inMapStaticTcpPortMappingTryRestore(PbStore* store);

New<InTcpPortRange> inMapStaticTcpPortMappingPortRange(InMapStaticTcpPortMapping* mapping);
void inMapStaticTcpPortMappingSetPortRange(Ref<InMapStaticTcpPortMapping>* mapping, InTcpPortRange* portRange);

// A shifted port wraps around within 1..65535.
int64_t inMapStaticTcpPortMappingOffset(InMapStaticTcpPortMapping* mapping);
void inMapStaticTcpPortMappingSetOffset(Ref<InMapStaticTcpPortMapping>* mapping, int64_t offset);
}
