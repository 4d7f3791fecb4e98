// The monitor keeps the segments of one call in order. The writer's is taken inside it.
#include "in/capture/in_pcap_tcp_channel.h"
#include <netinet/in.h>
#include <algorithm>
#include "in/capture/in_pcap_packet.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/object/pb_record.h"

namespace {
struct Direction {
    const in::PacketRoute route;
    uint32_t sequenceNumber = 1;  // guarded by the channel's monitor

    Direction(InTcpAddress* from, InTcpAddress* to)
        : route(in___TcpAddressEndpoint(from), in___TcpAddressEndpoint(to)) {}
};
}  // namespace

struct InPcapTcpChannel : pb::Object<InPcapTcpChannel, in___sort_IN_PCAP_TCP_CHANNEL> {
    Ref<InPcapWriter> writer;
    Ref<InTcpAddress> localAddress;
    Ref<InTcpAddress> remoteAddress;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Direction sent{localAddress, remoteAddress};
    Direction received{remoteAddress, localAddress};

    InPcapTcpChannel(InPcapWriter* writer, InTcpAddress* localAddress, InTcpAddress* remoteAddress)
        : writer(writer), localAddress(localAddress), remoteAddress(remoteAddress) {}

    void write(Direction& direction, int64_t timestamp, const uint8_t* bytes, int64_t bytesLength);
};

PB_DEFINE_TYPE(InPcapTcpChannel, inPcapTcpChannel, in, IN_PCAP_TCP_CHANNEL);

New<InPcapTcpChannel> inPcapTcpChannelCreate(InPcapWriter* writer, InTcpAddress* localAddress,
                                             InTcpAddress* remoteAddress) {
    PB_CHECK( writer );
    PB_CHECK( localAddress );
    PB_CHECK( remoteAddress );
    return pb::make<InPcapTcpChannel>(writer, localAddress, remoteAddress);
}

PB_GET(inPcapTcpChannel, chan, Writer, writer);
PB_GET(inPcapTcpChannel, chan, LocalAddress, localAddress);
PB_GET(inPcapTcpChannel, chan, RemoteAddress, remoteAddress);

static in::PacketHeader tcpHeader(const Direction& direction) {
    in::PacketHeader header;
    header.put16(direction.route.sourcePort);
    header.put16(direction.route.destinationPort);
    header.put32(direction.sequenceNumber);
    header.put32(0);       // nothing is acknowledged
    header.put16(0x5000);  // five words long, no flags
    header.put16(0xFFFF);  // window
    header.put32(0);       // no checksum, nothing urgent
    return header;
}

void InPcapTcpChannel::write(Direction& direction, int64_t timestamp, const uint8_t* bytes, int64_t bytesLength) {
    PB_CHECK( timestamp >= 0 );
    PB_CHECK( bytes || !bytesLength );
    PB_CHECK( bytesLength >= 0 );
    const in::PacketRoute& route = direction.route;

    pb::Guard guard(monitor);
    for (int64_t done = 0; done < bytesLength;) {
        in::PacketHeader header = tcpHeader(direction);
        int64_t length = std::min(bytesLength - done, route.maxPayloadLength(header.length()));
        bool goesOn = in___PcapWriterWriteIp(writer, timestamp, IPPROTO_TCP, route.source, route.destination,
                                             header.bytes(), header.length(), bytes + done, length);
        if (!goesOn) return;
        direction.sequenceNumber += uint32_t(length);
        done += length;
    }
}

void inPcapTcpChannelSentData(InPcapTcpChannel* chan, int64_t timestamp, const uint8_t* bytes, int64_t bytesLength) {
    PB_CHECK( chan );
    chan->write(chan->sent, timestamp, bytes, bytesLength);
}

void inPcapTcpChannelReceivedData(InPcapTcpChannel* chan, int64_t timestamp, const uint8_t* bytes,
                                  int64_t bytesLength) {
    PB_CHECK( chan );
    chan->write(chan->received, timestamp, bytes, bytesLength);
}
