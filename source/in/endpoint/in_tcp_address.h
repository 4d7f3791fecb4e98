// One end of a TCP connection: an IP address and a port. It prints as 192.0.2.1:5060 or [2001:DB8::1]:5060, and is
// ordered by address, then by port. It is a value: any thread may read it, and a setter copies a shared one first. A
// null argument or a port outside 1..65535 ends the process.
#pragma once
#include "in/endpoint/in_endpoint.h"

struct PbStore;

constexpr int64_t IN_TCP_PORT_INVALID = -1;  // stands for "no port"

constexpr bool IN_TCP_PORT_OK(int64_t port) { return port >= 1 && port <= 65535; }

extern "C" {
PB_TYPE(InTcpAddress, inTcpAddress, in, IN_TCP_ADDRESS);
New<InTcpAddress> inTcpAddressCreate(InAddress* ina, int64_t port);
New<InTcpAddress> inTcpAddressCreateFrom(InTcpAddress* source);
New<PbStore> inTcpAddressStore(InTcpAddress* ta);
New<InTcpAddress> inTcpAddressTryRestore(PbStore* store);  // null unless "address" and "port" are valid

New<InAddress> inTcpAddressAddress(InTcpAddress* ta);
void inTcpAddressSetAddress(Ref<InTcpAddress>* ta, InAddress* ina);
int64_t inTcpAddressPort(InTcpAddress* ta);
void inTcpAddressSetPort(Ref<InTcpAddress>* ta, int64_t port);

// To and from plain bytes.
InEndpoint in___TcpAddressEndpoint(InTcpAddress* ta);
New<InTcpAddress> in___TcpAddressCreateFromEndpoint(const InEndpoint* endpoint);

// Fills a socket address, for which 28 bytes are enough, and stores its length. Both may be null.
void in___TcpAddressConvertToSockaddr(InTcpAddress* ta, void* sa, int64_t* salen);

// Replaces the caller's address, which may be null, by that of a socket address. For port 0 and for a family other than
// AF_INET and AF_INET6 it stores null and returns false.
int in___TcpAddressTryConvertFromSockaddr(Ref<InTcpAddress>* ta, const void* sa, int64_t salen);
}
