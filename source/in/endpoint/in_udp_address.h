// The source or destination of a datagram: an IP address and a port. It prints as 192.0.2.1:5060 or [2001:DB8::1]:5060,
// and is ordered by address, then by port. It is a value: any thread may read it, and a setter copies a shared one
// first. A null argument or a port outside 1..65535 ends the process.
#pragma once
#include "in/endpoint/in_endpoint.h"

struct PbStore;

constexpr int64_t IN_UDP_PORT_INVALID = -1;  // stands for "no port"

constexpr bool IN_UDP_PORT_OK(int64_t port) { return port >= 1 && port <= 65535; }

extern "C" {
PB_TYPE(InUdpAddress, inUdpAddress, in, IN_UDP_ADDRESS);
New<InUdpAddress> inUdpAddressCreate(InAddress* ina, int64_t port);
New<InUdpAddress> inUdpAddressCreateFrom(InUdpAddress* source);
New<PbStore> inUdpAddressStore(InUdpAddress* ua);
New<InUdpAddress> inUdpAddressTryRestore(PbStore* store);  // null unless "address" and "port" are valid

New<InAddress> inUdpAddressAddress(InUdpAddress* ua);
void inUdpAddressSetAddress(Ref<InUdpAddress>* ua, InAddress* ina);
int64_t inUdpAddressPort(InUdpAddress* ua);
void inUdpAddressSetPort(Ref<InUdpAddress>* ua, int64_t port);

// To and from plain bytes.
InEndpoint in___UdpAddressEndpoint(InUdpAddress* ua);
New<InUdpAddress> in___UdpAddressCreateFromEndpoint(const InEndpoint* endpoint);

// Fills a socket address, for which 28 bytes are enough, and stores its length. Both may be null.
void in___UdpAddressConvertToSockaddr(InUdpAddress* ua, void* sa, int64_t* salen);

// Replaces the caller's address, which may be null, by that of a socket address. For port 0 and for a family other than
// AF_INET and AF_INET6 it stores null and returns false.
int in___UdpAddressTryConvertFromSockaddr(Ref<InUdpAddress>* ua, const void* sa, int64_t salen);
}
