// All that module in asks and tells the Linux kernel about network interfaces. Nothing here has a lock.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>
#include "in/address/in_address.h"
#include "in/interface/in_nw_mac_address.h"

struct ifreq;
struct TrStream;

namespace in::kernel {
// Closes a descriptor when it goes. It holds -1 when the call that was to open one has failed.
class Descriptor {
    int descriptor;

public:
    explicit Descriptor(int descriptor) : descriptor(descriptor) {}

    Descriptor(const Descriptor&) = delete;
    ~Descriptor();

    operator int() const { return descriptor; }

    void reset(int newDescriptor);
};

// The names of all interfaces, and the labels of IPv4 addresses ("eth0:1"), which count as interfaces of their own.
// Returns nothing, with errno set, when the kernel can't be asked, as when no descriptor is free.
std::optional<std::set<std::string>> interfaceNames();

struct AssignedAddress {
    Ref<InAddress> address;
    int64_t prefixLength;  // -1 when the netmask is missing or is no prefix
};

// The interface that has a name now. One thread at a time may call. A question that the kernel does not answer gives
// -1, null or nothing. A change that fails returns false and leaves a notable line in the trace.
class Link {
public:
    Link(std::string name, TrStream* trace) : name(std::move(name)), trace(trace) {}

    // Opens the socket that the other functions need, unless it is open. Returns false with errno set.
    bool open();

    int64_t index() const;
    int64_t status() const;  // IN_NW_INTERFACE_STATUS_*
    New<InNwMacAddress> macAddress() const;
    int64_t mtu() const;
    int64_t bitsPerSecond() const;
    std::optional<std::vector<AssignedAddress>> addresses() const;  // sets errno when it returns nothing

    bool setStatus(int64_t newStatus);
    bool addAddress(InAddress* address, int64_t prefixLength);
    bool deleteAddress(InAddress* address, int64_t prefixLength);  // IPv6 wants the length that the address has

    // Tells the neighbours by three ARP requests that an IPv4 address is here now. It sleeps for 10 ms.
    void announce(InAddress* address, InNwMacAddress* mac);

private:
    std::string name;
    Ref<TrStream> trace;
    Descriptor controlSocket{-1};

    bool hasValidName() const;
    bool control(unsigned long command, ifreq& request) const;
    bool modifyAddress(uint16_t type, uint16_t extraFlags, InAddress* address, int64_t prefixLength);
};
}  // namespace in::kernel
