/*
 * Checks the capture files that a writer makes of TCP segments, UDP datagrams and plain IP
 * packets, either byte by byte or as tcpdump prints them. Channels turn payload into packets and
 * pass them to their writer, which several may share. Its output goes to a buffer in memory, from
 * which the fixture gives raw bytes, hexadecimal digits or tcpdump's text. The last tests cover
 * the two ways a writer ends: at its size limit and through a failing sink.
 */
#include "in/channels.h"
#include "support/files.h"

// A writer for which timestamp 5000 is 2001-09-09 01:46:40, a billion seconds after 1970.
struct Capture : testing::Test {
    // Writers from writer() all append here, so the output of one must be checked before another
    // writes, as the test of the limit does.
    Ref<PbBufferByteSink> sink = pbBufferByteSinkCreate();

    static Ref<InPcapWriter> writerTo(PbByteSink* bytes, int64_t sizeLimit) {
        return inPcapWriterCreate(bytes, 5000, Ref(pbTimeTryCreateFromTimeT(1'000'000'000)), sizeLimit);
    }

    Ref<InPcapWriter> writer(int64_t sizeLimit = -1) {
        return writerTo(Ref(pbBufferByteSinkByteSink(sink)), sizeLimit);
    }

    std::string written() { return std::string(pb::bytes(Ref(pbBufferByteSinkBuffer(sink)))); }

    std::string writtenInHex() {
        std::string digits;
        for (uint8_t byte : written()) digits += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
        return digits;
    }

    // When root starts tcpdump, it changes its user, which root of a user namespace may not. In one more it isn't root.
    std::string asTcpdumpReadsIt() {
        Directory directory("capture");
        writeFile(directory / "x.pcap", written());
        // -S keeps sequence numbers as they are in the file, and -tt prints plain seconds. Error
        // messages are dropped, so a failing tcpdump shows only as output that lacks lines.
        return outputOf("$(unshare -U true 2>/dev/null && echo unshare -U) tcpdump -Z $(id -un) -tt -nn -S -r - <" +
                        (directory / "x.pcap").string() + " 2>/dev/null");
    }

    static int writeIp(InPcapWriter* to, size_t length) {
        Ref<InAddress> address = ipAddress("192.0.2.1");
        return inPcapWriterWriteIp(to, 0, 253, address, address, bytesOf(std::string(length, 'x')), int64_t(length));
    }
};

TEST_F(Capture, WritesEveryFieldBigEndian) {
    Ref<InPcapTcpChannel> tcp =
        inPcapTcpChannelCreate(writer(), tcpAddress("192.0.2.1", 5060), tcpAddress("192.0.2.2", 80));
    inPcapTcpChannelSentData(tcp, 6250, bytesOf("hi"), 2);
    std::string fileHeader = "a1b2c3d40002000400000000000000000000ffff00000065";
    // 6250 is 1250 ms after the writer's 5000: one second more than the billion, and 0x3d090 =
    // 250000 microseconds. Both lengths are 0x2a = 42, for 20 bytes of IP header, 20 of TCP header
    // and 2 of payload.
    std::string recordHeader = "3b9aca010003d0900000002a0000002a";
    std::string ipHeader = "4500002a00000000ff060000c0000201c0000202";
    std::string tcpHeader = "13c4005000000001000000005000ffff00000000";
    EXPECT_EQ(writtenInHex(), fileHeader + recordHeader + ipHeader + tcpHeader + "6869");
}

TEST_F(Capture, NumbersTcpSegmentsByDirection) {
    Ref<InPcapWriter> shared = writer();
    Ref<InPcapTcpChannel> v4 =
        inPcapTcpChannelCreate(shared, tcpAddress("192.0.2.1", 1001), tcpAddress("192.0.2.2", 1002));
    Ref<InPcapTcpChannel> mixed =
        inPcapTcpChannelCreate(shared, tcpAddress("192.0.2.1", 1001), tcpAddress("2001:db8::1", 1002));
    std::string data(65500, 'x');
    // A packet has at most 65535 bytes. The 40 of headers leave 65495 for payload, so 5 go into a
    // second segment. The empty send after it leaves no record.
    inPcapTcpChannelSentData(v4, 5000, bytesOf(data), 65500);
    inPcapTcpChannelSentData(v4, 5000, nullptr, 0);
    inPcapTcpChannelReceivedData(v4, 5001, bytesOf(data), 3);
    inPcapTcpChannelSentData(v4, 5002, bytesOf(data), 1);
    // With one IPv6 end, the packets are IPv6 and the IPv4 address becomes ::192.0.2.1. Headers of
    // 60 bytes leave 65475, so one byte is left over.
    inPcapTcpChannelReceivedData(mixed, 4999, bytesOf(data), 65476);
    EXPECT_EQ(
        asTcpdumpReadsIt(),
        "1000000000.000000 IP 192.0.2.1.1001 > 192.0.2.2.1002: Flags [none], seq 1:65496, win 65535, length 65495\n"
        "1000000000.000000 IP 192.0.2.1.1001 > 192.0.2.2.1002: Flags [none], seq 65496:65501, win 65535, length 5\n"
        "1000000000.001000 IP 192.0.2.2.1002 > 192.0.2.1.1001: Flags [none], seq 1:4, win 65535, length 3\n"
        "1000000000.002000 IP 192.0.2.1.1001 > 192.0.2.2.1002: Flags [none], seq 65501:65502, win 65535, length 1\n"
        "999999999.999000 IP6 2001:db8::1.1002 > ::192.0.2.1.1001: Flags [none], seq 1:65476, win 65535, length 65475\n"
        "999999999.999000 IP6 2001:db8::1.1002 > ::192.0.2.1.1001: Flags [none], seq 65476:65477, win 65535, length "
        "1\n");
}

TEST_F(Capture, CutsADatagramToWhatFitsIntoAPacket) {
    Ref<InPcapUdpChannel> udp = inPcapUdpChannelCreate(writer(), udpAddress("192.0.2.1", 1001));
    std::string data(65535, 'x');
    // Headers take 28 bytes with IPv4 and 48 with IPv6, which leaves 65507 and 65487. The rest is
    // dropped, not sent on in another packet. Unlike with TCP, an empty datagram has its record.
    inPcapUdpChannelSentData(udp, 5000, udpAddress("192.0.2.2", 1002), bytesOf(data), 65535);
    inPcapUdpChannelSentData(udp, 5000, udpAddress("2001:db8::1", 1002), bytesOf(data), 65535);
    inPcapUdpChannelReceivedData(udp, 5000, udpAddress("192.0.2.2", 1002), nullptr, 0);
    EXPECT_EQ(asTcpdumpReadsIt(),
              "1000000000.000000 IP 192.0.2.1.1001 > 192.0.2.2.1002: UDP, length 65507\n"
              "1000000000.000000 IP6 ::192.0.2.1.1001 > 2001:db8::1.1002: UDP, length 65487\n"
              "1000000000.000000 IP 192.0.2.2.1002 > 192.0.2.1.1001: UDP, length 0\n");
}

TEST_F(Capture, EndsWithTheRecordThatReachesTheLimit) {
    Ref<InPcapWriter> limited = writer(137);
    EXPECT_TRUE(writeIp(limited, 100)) << "136 bytes: the file header does not count";
    // This record has 16 + 20 + 64 = 100 bytes, which makes 236 in all and passes 137. It is still
    // written whole although the result is false; the next one is not written at all.
    EXPECT_FALSE(writeIp(limited, 64));
    EXPECT_FALSE(writeIp(limited, 1));
    EXPECT_EQ(written().size(), 24u + 136 + 100);
    EXPECT_TRUE(becomes(limited, inPcapWriterEndAddSignalable));
    EXPECT_FALSE(inPcapWriterError(limited));
    EXPECT_FALSE(writeIp(writer(100), 64)) << "exactly the limit";
}

TEST_F(Capture, EndsWithAnErrorWhenTheSinkFails) {
    auto failToWrite = [](PbObj*, const uint8_t*, int64_t) { return PB_FALSE; };
    auto flush = [](PbObj*) { return PB_TRUE; };
    Ref<InPcapWriter> failing = writerTo(Ref(pb___ByteSinkCreate(failToWrite, flush, pbBufferByteSinkObj(sink))), -1);
    // The failure shows with the first record, not before, and sets the error as well as the end.
    EXPECT_FALSE(inPcapWriterEnd(failing));
    EXPECT_FALSE(writeIp(failing, 1));
    EXPECT_TRUE(inPcapWriterEnd(failing));
    EXPECT_TRUE(inPcapWriterError(failing));
}
