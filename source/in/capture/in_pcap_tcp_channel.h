// Captures the bytes of one TCP connection as segments with running sequence numbers. Several captures may share a
// writer, and they write nothing once it has ended. Any thread may call. A null argument or a negative timestamp or
// length ends the process.
#pragma once
#include "in/capture/in_pcap_writer.h"
#include "in/endpoint/in_tcp_address.h"

extern "C" {
PB_TYPE(InPcapTcpChannel, inPcapTcpChannel, in, IN_PCAP_TCP_CHANNEL);

// If only one of the addresses is IPv6, the other is written as an IPv6 address that begins with 96 zero bits.
New<InPcapTcpChannel> inPcapTcpChannelCreate(InPcapWriter* writer, InTcpAddress* localAddress,
                                             InTcpAddress* remoteAddress);
New<InPcapWriter> inPcapTcpChannelWriter(InPcapTcpChannel* chan);
New<InTcpAddress> inPcapTcpChannelLocalAddress(InPcapTcpChannel* chan);
New<InTcpAddress> inPcapTcpChannelRemoteAddress(InPcapTcpChannel* chan);

// Any number of bytes, in as many segments as they need. The timestamp is in milliseconds of pbTimestamp().
void inPcapTcpChannelSentData(InPcapTcpChannel* chan, int64_t timestamp, const uint8_t* bytes, int64_t bytesLength);
void inPcapTcpChannelReceivedData(InPcapTcpChannel* chan, int64_t timestamp, const uint8_t* bytes, int64_t bytesLength);
}
