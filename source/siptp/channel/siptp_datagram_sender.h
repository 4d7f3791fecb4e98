// Sends the datagrams of all flows on one UDP channel. It lives in a std::shared_ptr. Any thread may call.
#pragma once
#include "in/udp/in_udp_channel.h"
#include "siptp/channel/siptp_sender.h"

namespace siptp {
struct DatagramEntry {
    InEndpoint destination;
    size_t size;
};

class DatagramSender : public Sender<DatagramEntry> {
    void write(Block<DatagramEntry>& block) override;

public:
    const Ref<InUdpChannel> channel;

    explicit DatagramSender(InUdpChannel* channel) : channel(channel) {}

    // Sends at once, unless the caller has more to do or earlier datagrams still wait.
    void send(const InEndpoint& destination, std::string_view datagram, bool isCallerBusy);
};
}  // namespace siptp
