// Consecutive TCP ports, from which a socket takes its local one. The count may be 0, and a range that reaches beyond
// port 65535 is cut there by its users. It is a value: any thread may read it, and a setter copies a shared one first.
// A null argument, a first port outside 1..65535 or a count outside 0..65535 ends the process.
#pragma once
#include "in/endpoint/in_tcp_address.h"

extern "C" {
PB_TYPE(InTcpPortRange, inTcpPortRange, in, IN_TCP_PORT_RANGE);
New<InTcpPortRange> inTcpPortRangeCreate(int64_t firstPort, int64_t count);
New<InTcpPortRange> inTcpPortRangeCreateFrom(InTcpPortRange* source);
New<PbStore> inTcpPortRangeStore(InTcpPortRange* range);
New<InTcpPortRange> inTcpPortRangeTryRestore(PbStore* store);  // null unless "firstPort" and "count" are valid

int64_t inTcpPortRangeFirstPort(InTcpPortRange* range);
void inTcpPortRangeSetFirstPort(Ref<InTcpPortRange>* range, int64_t firstPort);
int64_t inTcpPortRangeCount(InTcpPortRange* range);
void inTcpPortRangeSetCount(Ref<InTcpPortRange>* range, int64_t count);
}
