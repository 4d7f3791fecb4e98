// One end of a SIP transport: a transport, an IP address and a port, and ordered by these three. It is a value: any
// thread may read it, and a setter first replaces the caller's reference by a copy when others hold the address too.
//
// A null argument, a transport that is no SIPBN_TRANSPORT_* and a port outside 1 to 65535 end the process. Port -1
// stands for the default port of the transport.
#pragma once
#include "pb/object/pb_object.h"

struct InAddress;
struct InEndpoint;
struct PbStore;

extern "C" {
PB_TYPE(SiptpAddress, siptpAddress, siptp, SIPTP_ADDRESS);  // prints as "192.0.2.1:5060;transport=udp"
New<SiptpAddress> siptpAddressCreate(int64_t tp, InAddress* ina, int64_t port);
New<SiptpAddress> siptpAddressCreateFrom(SiptpAddress* source);
New<PbStore> siptpAddressStore(SiptpAddress* addr);
New<SiptpAddress> siptpAddressTryRestore(PbStore* store);  // null when a member is missing or not valid

int64_t siptpAddressTransport(SiptpAddress* addr);
void siptpAddressSetTransport(Ref<SiptpAddress>* addr, int64_t tp);  // the port stays as it is
New<InAddress> siptpAddressInAddress(SiptpAddress* addr);
void siptpAddressSetInAddress(Ref<SiptpAddress>* addr, InAddress* ina);
int64_t siptpAddressPort(SiptpAddress* addr);
void siptpAddressSetPort(Ref<SiptpAddress>* addr, int64_t port);
}

namespace siptp {
InEndpoint endpointOf(SiptpAddress* addr);  // its IP address and port as plain bytes
}
