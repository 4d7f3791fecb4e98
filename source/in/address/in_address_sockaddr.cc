#include "in/address/in_address_sockaddr.h"
#include <netinet/in.h>
#include <algorithm>
#include <cstring>

void in___AddressConvertToSockaddr(InAddress* address, void* sa, int64_t* salen, int64_t port) {
    in___AddressConvertToSockaddrWithScopeId(address, sa, salen, port, 0);
}

void in___AddressConvertToSockaddrWithScopeId(InAddress* address, void* sa, int64_t* salen, int64_t port,
                                              int64_t scopeId) {
    PB_CHECK( address );
    PB_CHECK( port >= 0 );
    PB_CHECK( port <= 65535 );
    PB_CHECK( scopeId >= 0 );
    PB_CHECK_AS("scopeId <= PB_INT_FROM( 4294967295 )", scopeId <= UINT32_MAX);
    if (salen) *salen = inAddressIsV4(address) ? sizeof(sockaddr_in) : sizeof(sockaddr_in6);
    if (!sa) return;

    if (inAddressIsV4(address)) {
        sockaddr_in v4 = {};
        v4.sin_family = AF_INET;
        v4.sin_port = htons(uint16_t(port));
        memcpy(&v4.sin_addr, inAddressBacking(address), sizeof v4.sin_addr);
        memcpy(sa, &v4, sizeof v4);
    } else {
        sockaddr_in6 v6 = {};
        v6.sin6_family = AF_INET6;
        v6.sin6_port = htons(uint16_t(port));
        memcpy(&v6.sin6_addr, inAddressBacking(address), sizeof v6.sin6_addr);
        if (inAddressIsLinkLocalUnicast(address)) v6.sin6_scope_id = uint32_t(scopeId);
        memcpy(sa, &v6, sizeof v6);
    }
}

static void replace(Ref<InAddress>* address, New<InAddress> newAddress) { *address = newAddress; }

static void replaceUnlessEqual(Ref<InAddress>* address, const void* rawAddress, size_t length) {
    std::span bytes(static_cast<const uint8_t*>(rawAddress), length);
    if (*address && std::ranges::equal(in::bytes(*address), bytes)) return;
    replace(address, length == 4 ? inAddressCreateV4(bytes.data()) : inAddressCreateV6(bytes.data()));
}

int in___AddressTryConvertFromSockaddr(Ref<InAddress>* address, const void* sa, int64_t salen, int64_t* port) {
    PB_CHECK( address );
    PB_CHECK( sa );
    PB_CHECK_AS("salen >= PB_SIZEOF( lsa->sa )", salen >= int64_t(sizeof(sockaddr)));
    sockaddr_in v4;  // as long as a sockaddr, and with the family in the same place
    memcpy(&v4, sa, sizeof v4);

    if (v4.sin_family == AF_INET) {
        replaceUnlessEqual(address, &v4.sin_addr, sizeof v4.sin_addr);
        if (port) *port = ntohs(v4.sin_port);
        return true;
    }
    if (v4.sin_family == AF_INET6) {
        PB_CHECK_AS("salen >= PB_SIZEOF( lsa->in6 )", salen >= int64_t(sizeof(sockaddr_in6)));
        sockaddr_in6 v6;
        memcpy(&v6, sa, sizeof v6);
        replaceUnlessEqual(address, &v6.sin6_addr, sizeof v6.sin6_addr);
        if (port) *port = ntohs(v6.sin6_port);
        return true;
    }
    replace(address, nullptr);
    if (port) *port = -1;
    return false;
}
