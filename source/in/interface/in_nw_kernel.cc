#include "in/interface/in_nw_kernel.h"
#include <ifaddrs.h>
#include <linux/ethtool.h>
#include <linux/rtnetlink.h>
#include <linux/sockios.h>
#include <net/ethernet.h>
#include <net/if.h>
#include <net/if_arp.h>
#include <netinet/if_ether.h>
#include <netinet/in.h>
#include <netpacket/packet.h>
#include <sys/ioctl.h>
#include <unistd.h>
#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>
#include <fstream>
#include <memory>
#include "in/address/in_address_sockaddr.h"
#include "in/interface/in_nw_interface_status.h"
#include "pb/base/sync/pb_signal.h"
#include "tr/tr_stream.h"
#include "unix/unix_error.h"

namespace in::kernel {
Descriptor::~Descriptor() { reset(-1); }

void Descriptor::reset(int newDescriptor) {
    if (descriptor != -1) close(descriptor);
    descriptor = newDescriptor;
}

// Tells of the system call that has just failed. The format takes the text of errno.
static bool failWithErrno(TrStream* trace, const char* format) {
    tr::fail(trace, format, unixErrorErrnoToString());
    return false;
}

// The reading.

// Null for none, and for a family that is not IP.
static New<InAddress> addressOf(const sockaddr* sa) {
    if (!sa) return nullptr;
    Ref<InAddress> address;
    int64_t length = sa->sa_family == AF_INET6 ? sizeof(sockaddr_in6) : sizeof(sockaddr);
    in___AddressTryConvertFromSockaddr(&address, sa, length, nullptr);
    return address;
}

// The number of leading ones, or -1 when another one follows a zero.
static int64_t prefixLengthOf(InAddress* netmask) {
    int64_t ones = 0, leadingOnes = 0, bitsBefore = 0;
    for (uint8_t byte : in::bytes(netmask)) {
        ones += std::popcount(byte);
        if (leadingOnes == bitsBefore) leadingOnes += std::countl_one(byte);
        bitsBefore += 8;
    }
    return ones == leadingOnes ? ones : -1;
}

static int64_t statusOf(unsigned flags) {
    return flags & IFF_UP ? IN_NW_INTERFACE_STATUS_UP : IN_NW_INTERFACE_STATUS_DOWN;
}

// After two lines of headings, each line is like "  eth0: 1234 56 0 0".
static void addNamesFromStatistics(Reading& reading) {
    std::ifstream file("/proc/net/dev");
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        if (number <= 2 || std::ranges::count(line, ':') != 1) continue;
        size_t begin = line.find_first_not_of(" \t");
        reading.entries[line.substr(begin, line.find(':') - begin)];
    }
}

// Each line has the 32 digits of an address, the interface's index, the prefix length, the scope and the flags, all in
// hexadecimal, and the interface's name.
static void markDuplicates(Reading& reading) {
    std::ifstream file("/proc/net/if_inet6");
    std::string digits, name;
    unsigned index, prefixLength, scope, flags;
    while (file >> std::hex >> digits >> index >> prefixLength >> scope >> flags >> name) {
        if (!(flags & IFA_F_DADFAILED)) continue;
        for (size_t at = 4; at < digits.size(); at += 5) digits.insert(at, 1, ':');
        Ref<InAddress> duplicate = inAddressTryCreateFromCstr(digits.c_str(), -1);
        for (AssignedAddress& assigned : reading.entries[name].addresses)
            if (inAddressEquals(assigned.address, duplicate)) assigned.isDuplicate = true;
    }
}

std::optional<Reading> takeReading() {
    static std::atomic<int64_t> lastNumber = 0;
    Reading reading = {++lastNumber, {}};
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return std::nullopt;
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> list(first, freeifaddrs);
    for (ifaddrs* ifaa = first; ifaa; ifaa = ifaa->ifa_next) {
        PB_CHECK( ifaa->ifa_name );
        Reading::Entry& entry = reading.entries[ifaa->ifa_name];
        entry.status = statusOf(ifaa->ifa_flags);
        Ref<InAddress> address = addressOf(ifaa->ifa_addr);
        if (!address) continue;
        Ref<InAddress> netmask = addressOf(ifaa->ifa_netmask);
        entry.addresses.push_back({address, netmask ? prefixLengthOf(netmask) : -1});
    }
    addNamesFromStatistics(reading);
    markDuplicates(reading);
    return reading;
}

// What ioctl tells and changes.

bool Link::open() {
    if (controlSocket == -1) controlSocket.reset(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    return controlSocket != -1;
}

bool Link::hasValidName() const { return name.size() < IFNAMSIZ; }

// Puts the name into a request and makes it. Returns false with errno set.
bool Link::control(unsigned long command, ifreq& request) const {
    if (!hasValidName()) {
        errno = ENAMETOOLONG;
        return false;
    }
    memcpy(request.ifr_name, name.c_str(), name.size() + 1);
    return ioctl(controlSocket, command, &request) == 0;
}

int64_t Link::index() const {
    ifreq request = {};
    return control(SIOCGIFINDEX, request) && request.ifr_ifindex >= 0 ? request.ifr_ifindex : -1;
}

int64_t Link::status() const {
    ifreq request = {};
    return control(SIOCGIFFLAGS, request) ? statusOf(request.ifr_flags) : -1;
}

New<InNwMacAddress> Link::macAddress() const {
    ifreq request = {};
    if (!control(SIOCGIFHWADDR, request) || request.ifr_hwaddr.sa_family != ARPHRD_ETHER) return nullptr;
    return inNwMacAddressCreateFromBytes(reinterpret_cast<const uint8_t*>(request.ifr_hwaddr.sa_data));
}

int64_t Link::mtu() const {
    ifreq request = {};
    return control(SIOCGIFMTU, request) && request.ifr_mtu > 0 ? request.ifr_mtu : -1;
}

int64_t Link::bitsPerSecond() const {
    ethtool_cmd settings = {};
    settings.cmd = ETHTOOL_GSET;
    ifreq request = {};
    request.ifr_data = reinterpret_cast<char*>(&settings);
    if (!control(SIOCETHTOOL, request)) return -1;
    uint32_t megabits = uint32_t(settings.speed_hi) << 16 | settings.speed;
    return megabits == uint32_t(SPEED_UNKNOWN) ? -1 : megabits * int64_t(1'000'000);
}

bool Link::setStatus(int64_t newStatus) {
    const char* failure = "[in___NwInterfaceImpTrySetStatus()] ioctl(): %~s";
    ifreq request = {};
    if (!control(SIOCGIFFLAGS, request)) return failWithErrno(trace, failure);
    if (statusOf(request.ifr_flags) == newStatus) return true;
    request.ifr_flags ^= IFF_UP;
    if (!control(SIOCSIFFLAGS, request)) return failWithErrno(trace, failure);
    return status() == newStatus;
}

// Addresses are added and deleted through rtnetlink.

// The error code with which a datagram answers a request: 0 or a negative errno value. Nothing when it has no answer.
static std::optional<int> findAnswer(std::span<const char> datagram) {
    while (datagram.size() >= sizeof(nlmsghdr)) {
        nlmsghdr header;
        memcpy(&header, datagram.data(), sizeof header);
        if (header.nlmsg_len < sizeof header || header.nlmsg_len > datagram.size()) break;
        if (header.nlmsg_type == NLMSG_ERROR) {
            int error = -EBADMSG;
            if (header.nlmsg_len >= sizeof header + sizeof error)
                memcpy(&error, &datagram[sizeof header], sizeof error);
            return error;
        }
        datagram = datagram.subspan(std::min<size_t>(NLMSG_ALIGN(header.nlmsg_len), datagram.size()));
    }
    return std::nullopt;
}

static bool receiveAcknowledgement(int netlinkSocket, TrStream* trace) {
    for (;;) {
        char datagram[2048];
        ssize_t length = TEMP_FAILURE_RETRY(recv(netlinkSocket, datagram, sizeof datagram, MSG_TRUNC));
        if (length < 0) return failWithErrno(trace, "[in___NwInterfaceImpRtnetlinkTalk()] recvmsg(): %~s");
        if (size_t(length) > sizeof datagram) {
            tr::fail(trace, "[in___NwInterfaceImpRtnetlinkTalk()] MSG_TRUNC");
            return false;
        }
        std::optional<int> error = findAnswer({datagram, size_t(length)});
        if (!error) continue;
        if (*error == 0) return true;
        tr::fail(trace, "[in___NwInterfaceImpRtnetlinkTalk()] NLMSG_ERROR: %~s", unixErrorToString(-int64_t(*error)));
        return false;
    }
}

static bool talk(const void* request, size_t length, TrStream* trace) {
    Descriptor netlinkSocket(socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_ROUTE));
    if (netlinkSocket == -1) return failWithErrno(trace, "[in___NwInterfaceImpRtnetlinkTalk()] socket(): %~s");
    sockaddr_nl portZero = {};  // as our own it lets the kernel choose a port, as the peer's it is the kernel
    portZero.nl_family = AF_NETLINK;
    auto* address = reinterpret_cast<const sockaddr*>(&portZero);
    if (bind(netlinkSocket, address, sizeof portZero) != 0)
        return failWithErrno(trace, "[in___NwInterfaceImpRtnetlinkTalk()] bind(): %~s");
    if (sendto(netlinkSocket, request, length, 0, address, sizeof portZero) < 0)
        return failWithErrno(trace, "[in___NwInterfaceImpRtnetlinkTalk()] sendmsg(): %~s");
    return receiveAcknowledgement(netlinkSocket, trace);
}

namespace {
struct AddressRequest {
    nlmsghdr header;
    ifaddrmsg message;
    rtattr attribute;
    uint8_t address[16];  // only as many are sent as the address has
};
}  // namespace

bool Link::modifyAddress(uint16_t type, uint16_t extraFlags, InAddress* address, int64_t prefixLength) {
    if (controlSocket == -1) {
        tr::fail(trace, "[in___NwInterfaceImpRtnetlinkTryModifyAddress()] fixSockfd: null");
        return false;
    }
    if (!hasValidName()) {
        tr::fail(trace, "[in___NwInterfaceImpRtnetlinkTryModifyAddress()] fixIfname: invalid");
        return false;
    }
    int64_t interfaceIndex = index();
    if (interfaceIndex == -1)
        return failWithErrno(trace, "[in___NwInterfaceImpRtnetlinkTryModifyAddress()] ioctl(): %~s");

    std::span<const uint8_t> bytes = in::bytes(address);
    AddressRequest request = {};
    request.header.nlmsg_len = uint32_t(offsetof(AddressRequest, address) + bytes.size());
    request.header.nlmsg_type = type;
    request.header.nlmsg_flags = NLM_F_REQUEST | NLM_F_ACK | extraFlags;
    request.message.ifa_family = inAddressIsV4(address) ? AF_INET : AF_INET6;
    request.message.ifa_prefixlen = uint8_t(prefixLength);
    request.message.ifa_index = uint32_t(interfaceIndex);
    request.attribute.rta_len = uint16_t(RTA_LENGTH(bytes.size()));
    request.attribute.rta_type = IFA_LOCAL;
    std::ranges::copy(bytes, request.address);
    return talk(&request, request.header.nlmsg_len, trace);
}

bool Link::addAddress(InAddress* address, int64_t prefixLength) {
    return modifyAddress(RTM_NEWADDR, NLM_F_REPLACE | NLM_F_CREATE, address, prefixLength);
}

bool Link::deleteAddress(InAddress* address, int64_t prefixLength) {
    return modifyAddress(RTM_DELADDR, 0, address, prefixLength);
}

// Announcements.

namespace {
struct ArpFrame {
    ether_header ethernet;
    ether_arp arp;
};

static_assert(sizeof(ArpFrame) == 42);
}  // namespace

// A request to everybody for our own address, from which the neighbours learn its MAC address.
static ArpFrame gratuitousArp(InAddress* address, InNwMacAddress* mac) {
    ArpFrame frame = {};
    memset(frame.ethernet.ether_dhost, 0xFF, ETH_ALEN);
    memcpy(frame.ethernet.ether_shost, inNwMacAddressBacking(mac), ETH_ALEN);
    frame.ethernet.ether_type = htons(ETHERTYPE_ARP);
    frame.arp.arp_hrd = htons(ARPHRD_ETHER);
    frame.arp.arp_pro = htons(ETHERTYPE_IP);
    frame.arp.arp_hln = ETH_ALEN;
    frame.arp.arp_pln = sizeof frame.arp.arp_spa;
    frame.arp.arp_op = htons(ARPOP_REQUEST);
    memcpy(frame.arp.arp_sha, inNwMacAddressBacking(mac), ETH_ALEN);
    memcpy(frame.arp.arp_spa, inAddressBacking(address), sizeof frame.arp.arp_spa);
    memcpy(frame.arp.arp_tpa, inAddressBacking(address), sizeof frame.arp.arp_tpa);
    return frame;
}

void Link::announce(InAddress* address, InNwMacAddress* mac) {
    sockaddr_ll destination = {};
    destination.sll_family = AF_PACKET;
    destination.sll_halen = ETH_ALEN;
    destination.sll_ifindex = int(if_nametoindex(name.c_str()));
    if (destination.sll_ifindex == 0) {
        failWithErrno(trace, "[in___NwInterfaceImpTrySendGratuitousArp()] if_nametoindex(): %~s");
        return;
    }
    // With protocol 0 the socket only sends. Any other would have it collect the host's traffic meanwhile.
    Descriptor packetSocket(socket(AF_PACKET, SOCK_RAW | SOCK_CLOEXEC, 0));
    if (packetSocket == -1) {
        failWithErrno(trace, "[in___NwInterfaceImpTrySendGratuitousArp()] socket(): %~s");
        return;
    }

    ArpFrame frame = gratuitousArp(address, mac);
    auto* to = reinterpret_cast<const sockaddr*>(&destination);
    for (int i = 0; i < 3; ++i) {
        if (i > 0) pbSleepTimed(nullptr, 5);
        if (sendto(packetSocket, &frame, sizeof frame, 0, to, sizeof destination) < 0)
            failWithErrno(trace, "[in___NwInterfaceImpTrySendGratuitousArp()] sendto(): %~s");
    }
}
}  // namespace in::kernel
