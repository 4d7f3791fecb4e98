#include "in/capture/in_pcap_udp_channel.h"
#include <netinet/in.h>
#include <algorithm>
#include "in/capture/in_pcap_packet.h"
#include "pb/object/pb_record.h"

struct InPcapUdpChannel : pb::Object<InPcapUdpChannel, in___sort_IN_PCAP_UDP_CHANNEL> {
    Ref<InPcapWriter> writer;
    Ref<InUdpAddress> localAddress;

    InPcapUdpChannel(InPcapWriter* writer, InUdpAddress* localAddress) : writer(writer), localAddress(localAddress) {}
};

PB_DEFINE_TYPE(InPcapUdpChannel, inPcapUdpChannel, in, IN_PCAP_UDP_CHANNEL);

New<InPcapUdpChannel> inPcapUdpChannelCreate(InPcapWriter* writer, InUdpAddress* localAddress) {
    PB_CHECK( writer );
    PB_CHECK( localAddress );
    return pb::make<InPcapUdpChannel>(writer, localAddress);
}

PB_GET(inPcapUdpChannel, chan, Writer, writer);
PB_GET(inPcapUdpChannel, chan, LocalAddress, localAddress);

static void writePacket(InPcapWriter* writer, int64_t timestamp, InUdpAddress* from, InUdpAddress* to,
                        const uint8_t* bytes, int64_t bytesLength) {
    PB_CHECK( bytesLength >= 0 );
    PB_CHECK( bytesLength <= 65535 );
    constexpr int64_t udpHeaderLength = 8;
    in::PacketRoute route(in___UdpAddressEndpoint(from), in___UdpAddressEndpoint(to));
    int64_t length = std::min(bytesLength, route.maxPayloadLength(udpHeaderLength));

    in::PacketHeader header;
    header.put16(route.sourcePort);
    header.put16(route.destinationPort);
    header.put16(udpHeaderLength + length);
    header.put16(0);  // no checksum
    in___PcapWriterWriteIp(writer, timestamp, IPPROTO_UDP, route.source, route.destination, header.bytes(),
                           header.length(), bytes, length);
}

void inPcapUdpChannelSentData(InPcapUdpChannel* chan, int64_t timestamp, InUdpAddress* remoteAddress,
                              const uint8_t* bytes, int64_t bytesLength) {
    PB_CHECK( chan );
    PB_CHECK( remoteAddress );
    writePacket(chan->writer, timestamp, chan->localAddress, remoteAddress, bytes, bytesLength);
}

void inPcapUdpChannelReceivedData(InPcapUdpChannel* chan, int64_t timestamp, InUdpAddress* remoteAddress,
                                  const uint8_t* bytes, int64_t bytesLength) {
    PB_CHECK( chan );
    PB_CHECK( remoteAddress );
    writePacket(chan->writer, timestamp, remoteAddress, chan->localAddress, bytes, bytesLength);
}
