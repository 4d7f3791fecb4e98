/*
 * Sends a datagram directly when nothing waits ahead of it, and otherwise queues it for another
 * worker, which hands a whole block to the channel in one call.
 */
#include "siptp/channel/siptp_datagram_sender.h"

namespace siptp {
void DatagramSender::send(const InEndpoint& destination, std::string_view datagram, bool isCallerBusy) {
    if (!isCallerBusy && isIdle()) {
        auto* bytes = reinterpret_cast<const uint8_t*>(datagram.data());
        in___UdpChannelSendDatagram(channel, &destination, bytes, std::ssize(datagram));
        return;
    }
    // With 4 workers, worker 3 gets (3 + 1) % 4 = 0; a thread that is no worker counts as -1 and
    // also gets 0.
    int64_t neighbour = (pb___ProcessSystemThisWorker() + 1) % pb___ProcessSystemWorkerCount();
    add({destination, datagram.size()}, datagram, neighbour);
}

void DatagramSender::write(Block<DatagramEntry>& block) {
    if (block.entries.empty()) return;
    std::vector<InUdpDatagram> datagrams;
    datagrams.reserve(block.entries.size());
    auto* next = reinterpret_cast<const uint8_t*>(block.bytes.data());
    for (const DatagramEntry& entry : block.entries) {
        // Points into the block's bytes, which must stay unchanged until the call below returns.
        datagrams.push_back({entry.destination, next, int64_t(entry.size)});
        next += entry.size;
    }
    in___UdpChannelSendDatagrams(channel, datagrams.data(), std::ssize(datagrams));
}
}  // namespace siptp
