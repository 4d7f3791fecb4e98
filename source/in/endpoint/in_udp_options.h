// The UDP settings of a network stack. A socket reads them once, when it is opened. They are a value: any thread may
// read them, and a setter copies shared options first. A null argument ends the process.
#pragma once
#include "in/endpoint/in_udp_port_range.h"

extern "C" {
PB_TYPE(InUdpOptions, inUdpOptions, in, IN_UDP_OPTIONS);
New<InUdpOptions> inUdpOptionsCreate();
New<InUdpOptions> inUdpOptionsCreateFrom(InUdpOptions* source);
New<PbStore> inUdpOptionsStore(InUdpOptions* opt);
New<InUdpOptions> inUdpOptionsRestore(PbStore* store);  // an invalid range is left out

// The local ports of channels that are given no port. Null lets the system choose.
New<InUdpPortRange> inUdpOptionsPortRange(InUdpOptions* opt);
int inUdpOptionsHasPortRange(InUdpOptions* opt);
void inUdpOptionsSetPortRange(Ref<InUdpOptions>* opt, InUdpPortRange* range);
void inUdpOptionsDelPortRange(Ref<InUdpOptions>* opt);
}
