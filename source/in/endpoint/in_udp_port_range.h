// Consecutive UDP ports, from which a socket takes its local one. The count may be 0, and a range that reaches beyond
// port 65535 is cut there by its users. It is a value: any thread may read it, and a setter copies a shared one first.
// A null argument, a first port outside 1..65535 or a count outside 0..65535 ends the process.
#pragma once
#include "in/endpoint/in_udp_address.h"

extern "C" {
PB_TYPE(InUdpPortRange, inUdpPortRange, in, IN_UDP_PORT_RANGE);
New<InUdpPortRange> inUdpPortRangeCreate(int64_t firstPort, int64_t count);
New<InUdpPortRange> inUdpPortRangeCreateFrom(InUdpPortRange* source);
New<PbStore> inUdpPortRangeStore(InUdpPortRange* range);
New<InUdpPortRange> inUdpPortRangeTryRestore(PbStore* store);  // null unless "firstPort" and "count" are valid

int64_t inUdpPortRangeFirstPort(InUdpPortRange* range);
void inUdpPortRangeSetFirstPort(Ref<InUdpPortRange>* range, int64_t firstPort);
int64_t inUdpPortRangeCount(InUdpPortRange* range);
void inUdpPortRangeSetCount(Ref<InUdpPortRange>* range, int64_t count);
}
