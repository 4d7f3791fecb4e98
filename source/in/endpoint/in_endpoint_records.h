// What the addresses and port ranges of TCP have in common with those of UDP. Only their own files include this.
#pragma once
#include "in/address/in_address_sockaddr.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"

namespace in {
constexpr bool isPort(int64_t port) { return port >= 1 && port <= 65535; }

// The record of InTcpAddress and InUdpAddress.
template <class T, PbSort& sortOfT> struct AddressRecord : pb::Object<T, sortOfT> {
    // The defaulted comparison follows the order of the members, so the address must stay before
    // the port for records to sort by address first.
    Ref<InAddress> address;
    int64_t port;

    // Tests nothing; whoever calls it must bring an address that is not null and a port in
    // 1..65535.
    AddressRecord(InAddress* address, int64_t port) : address(address), port(port) {}

    auto operator<=>(const AddressRecord&) const = default;

    New<PbString> toString() const {
        return pbStringCreateFromFormatCstr("%~s:%i", -1, inAddressToHost(address).obj, port);
    }

    New<PbStore> store() const {
        Ref<PbStore> result = pbStoreCreate();
        pb::put(&result, "address", address, inAddressToString);
        pb::put(&result, "port", port);
        return result;
    }

    static New<T> tryRestore(PbStore* store) {
        Ref<InAddress> address;
        // Starts outside the valid range, so that a store without a port is turned down below.
        int64_t port = -1;
        pb::restore(store, "address", address, inAddressTryCreateFromString);
        pb::take(store, "port", port);
        if (!address || !isPort(port)) return nullptr;
        return pb::make<T>(address, port);
    }

    // Changes the caller's object only where it differs, so that the same peer costs no allocation.
    static bool tryConvertFromSockaddr(Ref<T>* result, const void* sa, int64_t salen) {
        // Passes in the address already held, so that the conversion can keep it when the peer is
        // the same.
        Ref<InAddress> address = *result ? (*result)->address : nullptr;
        int64_t port;
        // The conversion has to come first: port has no value before it, and || skips isPort when
        // it fails. A socket address with port 0 may convert, but still ends in null and false.
        if (!in___AddressTryConvertFromSockaddr(&address, sa, salen, &port) || !isPort(port)) {
            *result = nullptr;
            return false;
        }

        if (!*result) {
            *result = pb::make<T>(address, port);
        } else if ((*result)->address != address || (*result)->port != port) {
            T& changed = pb::edit(result);
            changed.address = address;
            changed.port = port;
        }
        return true;
    }
};

// The record of InTcpPortRange and InUdpPortRange.
template <class T, PbSort& sortOfT> struct PortRangeRecord : pb::Object<T, sortOfT> {
    int64_t firstPort;
    int64_t count;

    PortRangeRecord(int64_t firstPort, int64_t count) : firstPort(firstPort), count(count) {}

    auto operator<=>(const PortRangeRecord&) const = default;

    New<PbString> toString() const {
        return pbStringCreateFromFormatCstr("firstPort=%i, count=%i", -1, firstPort, count);
    }

    New<PbStore> store() const {
        Ref<PbStore> result = pbStoreCreate();
        pb::put(&result, "firstPort", firstPort);
        pb::put(&result, "count", count);
        return result;
    }

    static New<T> tryRestore(PbStore* store) {
        // Both start at -1, which the test below rejects, so a missing key gives null. A stored
        // count of 0 is accepted.
        int64_t firstPort = -1;
        int64_t count = -1;
        pb::take(store, "firstPort", firstPort);
        pb::take(store, "count", count);
        if (!isPort(firstPort) || count < 0 || count > 65535) return nullptr;
        return pb::make<T>(firstPort, count);
    }
};
}  // namespace in
