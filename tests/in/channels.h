// What the tests of TCP, UDP and mapping share.
#pragma once
#include <netinet/in.h>
#include <filesystem>
#include "in/host.h"
#include "support/socket.h"
#include "support/trace.h"

inline const uint8_t* bytesOf(std::string_view data) { return reinterpret_cast<const uint8_t*>(data.data()); }

inline Ref<InFilter> filterAdmitting(const std::string& address) {
    Ref<PbStore> configuration = store("entries [ { host \"" + address + "\"; flags IN_FILTER_ENTRY_FLAG_ADDRESS; } ]");
    return inFilterCreate(Ref(inFilterOptionsRestore(configuration)), nullptr);
}

// Its type of service would make the priority 4 if it were set last.
inline Ref<InQosStack> qosWithTosB8AndPriority5() {
    Ref<InQosOptions> options = inQosOptionsCreate();
    inQosOptionsSetLayer3Tos(&options, 0xB8);
    inQosOptionsSetLayer2Pcp(&options, 5);
    return inQosStackCreate(options, nullptr);
}

// No interface has its address.
inline Ref<InStack> stackThatIsDown() { return loopbackStack("192.0.2.99"); }

// The descriptors of this process's IP sockets that are bound to a port, or to any with -1.
inline std::vector<int> socketsOn(int64_t port) {
    std::vector<int> descriptors;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
        int descriptor = std::stoi(entry.path().filename());
        sockaddr_in6 address = {};
        socklen_t length = sizeof address;
        if (getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &length) != 0) continue;
        bool isIp = address.sin6_family == AF_INET || address.sin6_family == AF_INET6;
        if (isIp && (port == -1 || ntohs(address.sin6_port) == port)) descriptors.push_back(descriptor);
    }
    return descriptors;
}

// A test that may use any port, and must leave no socket open, whatever has failed in it.
struct SocketTest : testing::Test {
    const size_t socketsBefore = socketCount();

    static size_t socketCount() { return socketsOn(-1).size(); }

    void SetUp() override { NEEDS_OWN_NETWORK(); }

    void TearDown() override {
        EXPECT_TRUE(eventually([&] { return socketCount() <= socketsBefore; }));
    }
};

// An option of the one socket that is bound to a port. A listener closes its own a little after it is released.
inline int socketOption(int64_t port, int level, int name) {
    std::vector<int> descriptors;
    EXPECT_TRUE(eventually([&] { return (descriptors = socketsOn(port)).size() == 1; }));
    int value = -1;
    socklen_t length = sizeof value;
    if (!descriptors.empty()) getsockopt(descriptors.front(), level, name, &value, &length);
    return value;
}

inline int portOf(InTcpChannel* channel) { return int(inTcpAddressPort(Ref(inTcpChannelLocalAddress(channel)))); }

inline int portOf(InTcpChannelListener* listener) {
    return int(inTcpAddressPort(Ref(inTcpChannelListenerLocalAddress(listener))));
}

inline int portOf(InUdpChannel* channel) { return int(inUdpAddressPort(Ref(inUdpChannelLocalAddress(channel)))); }

// Whether a state comes about, and a signalable hears of it: becomes(channel, inTcpChannelEndAddSignalable)
template <class T> bool becomes(const Ref<T>& object, void (*addSignalable)(T*, PbSignalable*)) {
    Watch watch;
    addSignalable(object, watch);
    return watch.wait();
}

// Calls a function after each alert until its result is true. It gives up when an alert fails to come.
template <class T, class Attempt>
auto whenAlerted(const Ref<T>& object, void (*addAlertable)(T*, PbAlertable*), Attempt attempt) {
    while (true) {
        if (auto result = attempt()) return result;
        Watch watch;
        addAlertable(object, watch);
        if (!watch.wait()) return decltype(attempt())();
    }
}

inline Ref<InTcpChannelProposal> nextProposal(const Ref<InTcpChannelListener>& listener) {
    return whenAlerted(listener, inTcpChannelListenerListenAddAlertable,
                       [&] { return Ref(inTcpChannelListenerListen(listener)); });
}

// Fewer bytes only at the end of the connection.
inline std::string receiveFrom(const Ref<InTcpChannel>& channel, int64_t count) {
    Ref<PbBuffer> buffer = pbBufferCreate();
    eventually([&] {
        inTcpChannelReceive(channel, &buffer, count - pbBufferLength(buffer));
        return pbBufferLength(buffer) == count || inTcpChannelEnd(channel);
    });
    return std::string(pb::bytes(buffer));
}

inline Ref<InUdpPacket> nextPacket(const Ref<InUdpChannel>& channel, int64_t maxByteCount = -1) {
    return whenAlerted(channel, inUdpChannelReceiveAddAlertable,
                       [&] { return Ref(inUdpChannelReceive(channel, maxByteCount)); });
}

inline std::string payloadOf(InUdpPacket* packet) {
    return packet ? std::string(pb::bytes(Ref(inUdpPacketPayload(packet)))) : "(null)";
}

// What in___UdpChannelReceiveDatagrams lends next: "payload from 127.0.0.1:5060", or "nothing".
inline std::string receivePlain(InUdpChannel* channel) {
    std::string received;
    auto note = [&](const InEndpoint& source, std::string_view bytes) {
        received += std::string(bytes) + " from " + printed(in___UdpAddressCreateFromEndpoint(&source));
    };
    while (received.empty() && in___UdpChannelReceiveDatagrams(channel, note) > 0) {
    }
    return received.empty() ? "nothing" : received;
}
