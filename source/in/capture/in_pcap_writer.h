// Writes IP packets to a sink as a pcap file, which packet analysers open. It makes up the IP headers itself. Any
// thread may call, and records never interleave. A null argument or a negative timestamp or length ends the process.
#pragma once
#include "in/address/in_address.h"

struct PbByteSink;
struct PbSignalable;
struct PbTime;

extern "C" {
PB_TYPE(InPcapWriter, inPcapWriter, in, IN_PCAP_WRITER);

// Writes the file header at once. Timestamps are milliseconds of pbTimestamp(); the two sync values name the same
// moment, and turn them into calendar time. The size limit counts the bytes of all records; -1 is none.
New<InPcapWriter> inPcapWriterCreate(PbByteSink* byteSink, int64_t timeSyncTimestamp, PbTime* timeSyncTime,
                                     int64_t optionalSizeLimit);
int64_t inPcapWriterTimeSyncTimestamp(InPcapWriter* writer);
New<PbTime> inPcapWriterTimeSyncTime(InPcapWriter* writer);
int64_t inPcapWriterSizeLimit(InPcapWriter* writer);
int inPcapWriterHasSizeLimit(InPcapWriter* writer);

// The writer ends for good when the size limit is reached, or with an error when the sink fails. A signalable is
// signalled once, at once if that has happened.
int inPcapWriterEnd(InPcapWriter* writer);
void inPcapWriterEndAddSignalable(InPcapWriter* writer, PbSignalable* signalable);
void inPcapWriterEndDelSignalable(InPcapWriter* writer, PbSignalable* signalable);
int inPcapWriterError(InPcapWriter* writer);
void inPcapWriterErrorAddSignalable(InPcapWriter* writer, PbSignalable* signalable);
void inPcapWriterErrorDelSignalable(InPcapWriter* writer, PbSignalable* signalable);

// These write one packet, the second with a transport header before the payload, and return whether the writer goes on.
// The packet that reaches the size limit is still written whole. Addresses of different versions, and a packet of more
// than 65535 bytes with its IP header, end the process.
int inPcapWriterWriteIp(InPcapWriter* writer, int64_t timestamp, int64_t protocol, InAddress* sourceAddress,
                        InAddress* destinationAddress, const uint8_t* payload, int64_t payloadLength);
int in___PcapWriterWriteIp(InPcapWriter* writer, int64_t timestamp, int64_t protocol, InAddress* sourceAddress,
                           InAddress* destinationAddress, const uint8_t* header, int64_t headerLength,
                           const uint8_t* payload, int64_t payloadLength);
}
