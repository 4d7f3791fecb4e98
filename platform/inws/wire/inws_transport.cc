/*
 * Passes each operation to the TLS channel when there is one, and otherwise to the TCP channel.
 * The choice is made anew in each call from the tls field, so that field must be settled before
 * the first use: a wake-up registered with one channel cannot be cancelled at the other.
 */
#include "inws/wire/inws_transport.h"

namespace inws {
void Transport::traceCompleteAnchor(TrAnchor* anchor) const {
    if (tls) insTlsChannelTraceCompleteAnchor(tls, anchor);
    else inTcpChannelTraceCompleteAnchor(tcp, anchor);
}

// One signalable waits for both events, so the waiter must ask isActive() and hasEnded() which of
// them came.
void Transport::wakeWhenActiveOrEnded(PbSignalable* signalable) const {
    if (tls) {
        insTlsChannelActiveAddSignalable(tls, signalable);
        insTlsChannelEndAddSignalable(tls, signalable);
    } else {
        inTcpChannelActiveAddSignalable(tcp, signalable);
        inTcpChannelEndAddSignalable(tcp, signalable);
    }
}

// The result is the channel's own count, and the caller should go by it to know what was taken.
size_t Transport::send(std::string_view bytes) const {
    auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
    if (tls) return size_t(ins___TlsChannelSendBytes(tls, data, std::ssize(bytes), PB_FALSE));
    return size_t(inTcpChannelSendBytes(tcp, data, std::ssize(bytes)));
}

std::span<char> Transport::receive(std::span<char> room) const {
    auto* data = reinterpret_cast<uint8_t*>(room.data());
    int64_t count = tls ? ins___TlsChannelReceiveBytes(tls, data, std::ssize(room))
                        : inTcpChannelReceiveBytes(tcp, data, std::ssize(room));
    // The result is the filled front of the caller's room, so it lives no longer than that memory.
    return room.first(size_t(count));
}

void Transport::terminate() const {
    if (tls) insTlsChannelTerminate(tls);
    else inTcpChannelTerminate(tcp);
}

void Transport::wakeToSend(PbAlertable* alertable) const {
    if (tls) insTlsChannelSendAddAlertable(tls, alertable);
    else inTcpChannelSendAddAlertable(tcp, alertable);
}

void Transport::wakeToReceive(PbAlertable* alertable) const {
    if (tls) insTlsChannelReceiveAddAlertable(tls, alertable);
    else inTcpChannelReceiveAddAlertable(tcp, alertable);
}

void Transport::cancelWakeToReceive(PbAlertable* alertable) const {
    if (tls) insTlsChannelReceiveDelAlertable(tls, alertable);
    else inTcpChannelReceiveDelAlertable(tcp, alertable);
}
}  // namespace inws
