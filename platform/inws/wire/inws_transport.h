// The TCP or TLS channel under a WebSocket connection, for this module only. Each function is that of the channel.
#pragma once
#include <span>
#include <string_view>
#include "in/tcp/in_tcp_channel.h"
#include "ins/tls/ins_tls_channel.h"

namespace inws {
struct Transport {
    Ref<InTcpChannel> tcp;
    Ref<InsTlsChannel> tls;  // over that TCP channel; null for ws

    bool isActive() const { return tls ? insTlsChannelActive(tls) : inTcpChannelActive(tcp); }

    bool hasEnded() const { return tls ? insTlsChannelEnd(tls) : inTcpChannelEnd(tcp); }

    void traceCompleteAnchor(TrAnchor* anchor) const;
    void wakeWhenActiveOrEnded(PbSignalable* signalable) const;

    size_t send(std::string_view bytes) const;
    std::span<char> receive(std::span<char> room) const;
    void terminate() const;

    void wakeToSend(PbAlertable* alertable) const;
    void wakeToReceive(PbAlertable* alertable) const;
    void cancelWakeToReceive(PbAlertable* alertable) const;
};
}  // namespace inws
