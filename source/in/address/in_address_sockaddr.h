// Converts between addresses and the socket addresses of the operating system. Any thread may call.
#pragma once
#include "in/address/in_address.h"

extern "C" {
// These fill a sockaddr_in or a sockaddr_in6 and store its length. The buffer must have room for the latter, 28 bytes.
// Buffer and length may be null. The scope id, an interface index, is written for link-local IPv6 addresses only. A
// port outside 0..65535 or a scope id outside 32 bits ends the process.
void in___AddressConvertToSockaddr(InAddress* address, void* sa, int64_t* salen, int64_t port);
void in___AddressConvertToSockaddrWithScopeId(InAddress* address, void* sa, int64_t* salen, int64_t port,
                                              int64_t scopeId);

// Replaces the caller's address, which may be null, by that of a socket address. An equal address is kept, so a caller
// who holds on to the last one allocates nothing for a known peer. For a family other than AF_INET and AF_INET6 it
// returns false and stores a null address and port -1. port may be null. A length below 16, or below 28 for AF_INET6,
// ends the process.
int in___AddressTryConvertFromSockaddr(Ref<InAddress>* address, const void* sa, int64_t salen, int64_t* port);
}
