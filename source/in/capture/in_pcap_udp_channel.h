// Captures the datagrams of one local UDP address. Several captures may share a writer, and they write nothing once it
// has ended. Any thread may call. A null argument, a negative timestamp or a length outside 0..65535 ends the process.
#pragma once
#include "in/capture/in_pcap_writer.h"
#include "in/endpoint/in_udp_address.h"

extern "C" {
PB_TYPE(InPcapUdpChannel, inPcapUdpChannel, in, IN_PCAP_UDP_CHANNEL);
New<InPcapUdpChannel> inPcapUdpChannelCreate(InPcapWriter* writer, InUdpAddress* localAddress);
New<InPcapWriter> inPcapUdpChannelWriter(InPcapUdpChannel* chan);
New<InUdpAddress> inPcapUdpChannelLocalAddress(InPcapUdpChannel* chan);

// One datagram, cut to what fits into an IP packet. The timestamp is in milliseconds of pbTimestamp(). If only one of
// the addresses is IPv6, the other is written as an IPv6 address that begins with 96 zero bits.
void inPcapUdpChannelSentData(InPcapUdpChannel* chan, int64_t timestamp, InUdpAddress* remoteAddress,
                              const uint8_t* bytes, int64_t bytesLength);
void inPcapUdpChannelReceivedData(InPcapUdpChannel* chan, int64_t timestamp, InUdpAddress* remoteAddress,
                                  const uint8_t* bytes, int64_t bytesLength);
}
