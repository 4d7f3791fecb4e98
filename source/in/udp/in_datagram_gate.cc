/*
 * Filters datagrams and, when the system accepts high-volume messages, traces their bytes.
 * Outgoing datagrams are traced only once admitted. Incoming ones are traced before the filter is
 * asked, so a trace also shows the bytes of those then rejected. Threads share two atomics, the
 * hash of the last rejected address and the largest maximum.
 */
#include "in/udp/in_datagram_gate.h"
#include "tr/tr_system.h"

namespace in {
bool DatagramGate::isAdmitted(const InEndpoint& remote) const {
    return !parts.filter || in___FilterCheckEndpoint(parts.filter, &remote);
}

// A flood from one address sets the property once.
void DatagramGate::showRejected(const InEndpoint& remote) {
    size_t hash = std::hash<InEndpoint>()(remote);
    // The exchange stores and compares in one step, so of several threads that reject the same new
    // address at once, one goes on. Two addresses that take turns set the property each time.
    if (lastRejected.exchange(hash) == hash) return;
    Ref<InUdpAddress> address = in___UdpAddressCreateFromEndpoint(&remote);
    tr::set(parts.trace, "inFilteredUdpAddress", address);
}

bool DatagramGate::admitsOutgoing(const InEndpoint& destination, const uint8_t* bytes, int64_t byteCount) {
    if (!isAdmitted(destination)) {
        tr::line(parts.trace, "[inUdpChannelSendBytes()] inFilterCheckUdpAddress(): false");
        showRejected(destination);
        return false;
    }

    if (trSystemAcceptsHighVolumeMessages()) {
        Ref<InUdpAddress> address = in___UdpAddressCreateFromEndpoint(&destination);
        traceBytes(parts.trace, bytes, byteCount, "[inUdpChannelSendBytes()] bytesSent: %i, remoteAddress: %o",
                   byteCount, inUdpAddressObj(address));
    }
    return true;
}

bool DatagramGate::admitsIncoming(const InEndpoint& source, const uint8_t* bytes, int64_t byteCount) {
    if (trSystemAcceptsHighVolumeMessages()) {
        Ref<InUdpAddress> address = in___UdpAddressCreateFromEndpoint(&source);
        traceBytes(parts.trace, bytes, byteCount, "[%lc()] bytesReceived: %i, remoteAddress: %o", receiveFunction,
                   byteCount, inUdpAddressObj(address));
    }
    if (isAdmitted(source)) return true;

    tr::message(parts.trace, TR_MESSAGE_HIGH_VOLUME, nullptr, "[%lc()] inFilterCheckUdpAddress(): false",
                receiveFunction);
    showRejected(source);
    return false;
}

int64_t DatagramGate::raiseMaximum(int64_t optionalMaxByteCount) {
    PB_CHECK( optionalMaxByteCount >= -1 );
    constexpr int64_t longestDatagram = 65535;
    int64_t wanted = optionalMaxByteCount == -1 ? longestDatagram : std::min(optionalMaxByteCount, longestDatagram);

    // A failed exchange reloads largest, so the loop ends once another thread has raised it far
    // enough. After 1500, a wanted 500 gives 1500; -1 and 100000 both give 65535.
    int64_t largest = largestMaximum;
    while (largest < wanted && !largestMaximum.compare_exchange_weak(largest, wanted)) {
    }
    return std::max(largest, wanted);
}
}  // namespace in
