// All that module in asks and tells the Linux kernel about network interfaces. Nothing here has a lock.
#pragma once
#include <map>
#include <optional>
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

struct AssignedAddress {
    Ref<InAddress> address;
    int64_t prefixLength;      // -1 when the netmask is missing or is no prefix
    bool isDuplicate = false;  // another machine has this IPv6 address, and the kernel lets nobody bind it
};

// The addresses of the whole host, as the kernel gave them at one moment.
struct Reading {
    struct Entry {
        int64_t status = -1;  // IN_NW_INTERFACE_STATUS_*
        std::vector<AssignedAddress> addresses;
    };

    int64_t number;  // a reading that was begun later has a higher one
    // By the names of the interfaces, and the labels of IPv4 addresses ("eth0:1"), which count as interfaces too.
    std::map<std::string, Entry> entries;
};

// Returns nothing, with errno set, when the kernel can't be asked, as when no descriptor is free. The cost grows with
// the number of interfaces, so one reading should serve them all.
std::optional<Reading> takeReading();

// The interface that has a name now. One thread at a time may call. A question that the kernel does not answer gives
// -1 or null. A change that fails returns false and leaves a notable line in the trace.
class Link {
public:
    Link(std::string name, TrStream* trace) : name(std::move(name)), trace(trace) {}

    // Opens the socket that the other functions need, unless it is open. Returns false with errno set.
    bool open();

    int64_t status() const;  // IN_NW_INTERFACE_STATUS_*
    New<InNwMacAddress> macAddress() const;
    int64_t mtu() const;
    int64_t bitsPerSecond() const;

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
    int64_t index() const;
    bool modifyAddress(uint16_t type, uint16_t extraFlags, InAddress* address, int64_t prefixLength);
};
}  // namespace in::kernel
