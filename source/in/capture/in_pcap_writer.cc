// The sink's function runs inside the monitor.
#include "in/capture/in_pcap_writer.h"
#include "in/capture/in_pcap_packet.h"
#include "pb/base/sync/pb_latch.h"
#include "pb/base/time/pb_time.h"
#include "pb/io/pb_byte_sink.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

// What is added to a timestamp to get the milliseconds since 1970; 0 if that does not fit into 64 bits.
static int64_t offsetToCalendar(int64_t timestamp, PbTime* time) {
    int64_t seconds;
    if (!pbTimeDeltaSeconds(Ref(pbTimeTryCreateFromTimeT(0)), time, &seconds)) return 0;
    if (!PB_INT_MUL_OK(seconds, 1000) || !PB_INT_SUB_OK(seconds * 1000, timestamp)) return 0;
    return seconds * 1000 - timestamp;
}

struct InPcapWriter : pb::Object<InPcapWriter, in___sort_IN_PCAP_WRITER> {
    int64_t timeSyncTimestamp;
    Ref<PbTime> timeSyncTime;
    int64_t timeOffset = offsetToCalendar(timeSyncTimestamp, timeSyncTime);
    int64_t sizeLimit;
    pb::Latch end;
    pb::Latch error;  // set before the end

    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbByteSink> sink PB_GUARDED_BY(monitor);
    int64_t bytesWritten PB_GUARDED_BY(monitor) = 0;  // without the file header

    InPcapWriter(PbByteSink* sink, int64_t timeSyncTimestamp, PbTime* timeSyncTime, int64_t sizeLimit)
        : timeSyncTimestamp(timeSyncTimestamp), timeSyncTime(timeSyncTime), sizeLimit(sizeLimit), sink(sink) {}

    bool writeRecord(std::initializer_list<std::span<const uint8_t>> pieces);
};

PB_DEFINE_TYPE(InPcapWriter, inPcapWriter, in, IN_PCAP_WRITER);

static in::PacketHeader fileHeader() {
    constexpr int64_t linkTypeRawIp = 101;
    in::PacketHeader header;
    header.put32(0xA1B2C3D4);
    header.put16(2);  // version 2.4
    header.put16(4);
    header.put32(0);  // time zone
    header.put32(0);  // accuracy of the times
    header.put32(in::maxIpPacketLength);
    header.put32(linkTypeRawIp);
    return header;
}

New<InPcapWriter> inPcapWriterCreate(PbByteSink* byteSink, int64_t timeSyncTimestamp, PbTime* timeSyncTime,
                                     int64_t optionalSizeLimit) {
    PB_CHECK( byteSink );
    PB_CHECK( timeSyncTimestamp >= 0 );
    PB_CHECK( timeSyncTime );
    PB_CHECK( optionalSizeLimit >= -1 );

    // A sink's error stays, so the first record finds it.
    in::PacketHeader header = fileHeader();
    pbByteSinkWriteBytes(byteSink, header.bytes(), header.length());
    return pb::make<InPcapWriter>(byteSink, timeSyncTimestamp, timeSyncTime, optionalSizeLimit);
}

PB_GET(inPcapWriter, writer, TimeSyncTimestamp, timeSyncTimestamp);
PB_GET(inPcapWriter, writer, TimeSyncTime, timeSyncTime);
PB_GET(inPcapWriter, writer, SizeLimit, sizeLimit);
PB_HAS(inPcapWriter, writer, SizeLimit, sizeLimit);
PB_EVENT(inPcapWriter, writer, End, end);
PB_EVENT(inPcapWriter, writer, Error, error);

// Returns whether the writer goes on.
bool InPcapWriter::writeRecord(std::initializer_list<std::span<const uint8_t>> pieces) {
    pb::Guard guard(monitor);
    if (end.isSet()) return false;
    for (std::span<const uint8_t> piece : pieces) {
        if (!piece.empty()) pbByteSinkWriteBytes(sink, piece.data(), int64_t(piece.size()));
        bytesWritten = pbIntAddSaturating(bytesWritten, int64_t(piece.size()));
    }
    if (pbByteSinkError(sink)) error.set();
    if (error.isSet() || (sizeLimit != -1 && bytesWritten >= sizeLimit)) end.set();
    return !end.isSet();
}

static void putRecordHeader(in::PacketHeader& header, int64_t milliseconds, int64_t totalLength) {
    int64_t seconds = milliseconds / 1000;
    int64_t fraction = milliseconds % 1000;
    if (fraction < 0) {  // before 1970
        seconds -= 1;
        fraction += 1000;
    }
    header.put32(seconds);
    header.put32(fraction * 1000);
    header.put32(totalLength);  // as captured
    header.put32(totalLength);  // as on the wire
}

static void putIpHeader(in::PacketHeader& header, int64_t protocol, InAddress* source, InAddress* destination,
                        int64_t totalLength) {
    constexpr int64_t hopLimit = 255;
    if (inAddressIsV4(source)) {
        header.put16(0x4500);  // version 4, five words long, no type of service
        header.put16(totalLength);
        header.put32(0);  // not a fragment
        header.put8(hopLimit);
        header.put8(protocol);
        header.put16(0);  // no checksum
    } else {
        header.put32(0x60000000);  // version 6, no traffic class, no flow label
        header.put16(totalLength - in::ipHeaderLength(source));
        header.put8(protocol);
        header.put8(hopLimit);
    }
    header.put(source);
    header.put(destination);
}

int inPcapWriterWriteIp(InPcapWriter* writer, int64_t timestamp, int64_t protocol, InAddress* sourceAddress,
                        InAddress* destinationAddress, const uint8_t* payload, int64_t payloadLength) {
    return in___PcapWriterWriteIp(writer, timestamp, protocol, sourceAddress, destinationAddress, nullptr, 0, payload,
                                  payloadLength);
}

int in___PcapWriterWriteIp(InPcapWriter* writer, int64_t timestamp, int64_t protocol, InAddress* sourceAddress,
                           InAddress* destinationAddress, const uint8_t* header, int64_t headerLength,
                           const uint8_t* payload, int64_t payloadLength) {
    PB_CHECK( writer );
    PB_CHECK( timestamp >= 0 );
    PB_CHECK( sourceAddress );
    PB_CHECK( destinationAddress );
    PB_CHECK( inAddressVersion( sourceAddress ) == inAddressVersion( destinationAddress ) );
    PB_CHECK( header || !headerLength );
    PB_CHECK( headerLength >= 0 );
    PB_CHECK( payload || !payloadLength );
    PB_CHECK( payloadLength >= 0 );
    int64_t totalLength =
        pbIntAddSaturating(in::ipHeaderLength(sourceAddress), pbIntAddSaturating(headerLength, payloadLength));
    PB_CHECK( totalLength <= 65535 );

    int64_t milliseconds = PB_INT_ADD_OK(timestamp, writer->timeOffset) ? timestamp + writer->timeOffset : 0;
    in::PacketHeader front;
    putRecordHeader(front, milliseconds, totalLength);
    putIpHeader(front, protocol, sourceAddress, destinationAddress, totalLength);
    return writer->writeRecord(
        {{front.bytes(), size_t(front.length())}, {header, size_t(headerLength)}, {payload, size_t(payloadLength)}});
}
