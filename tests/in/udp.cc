/*
 * Runs UDP channels and multicast receivers against plain sockets on fixed ports, so that the
 * system's own calls read what a channel sends and the other way round. Helpers open a channel on
 * a stack bound to one local address, and a raw socket supplies the datagrams that an ordinary one
 * cannot make. The multicast tests also use a cable with the ends a0 and b0, to tell interfaces
 * apart. Several tests queue unwanted datagrams ahead of a wanted one, so the order of sending is
 * part of what they check.
 */
#include <arpa/inet.h>
#include "in/channels.h"

using namespace std::chrono_literals;

// With port -1 the stack chooses the port, from its port range if it has one. Failure gives null,
// which some tests expect, so the result is not checked here.
static Ref<InUdpChannel> openChannel(InStack* stack, int64_t port = -1, InFilter* filter = nullptr, int64_t flags = 0) {
    return inUdpChannelTryCreate(stack, nullptr, nullptr, filter, port, flags, nullptr);
}

// The range runs from firstPort to firstPort + count - 1, so 6001 and 6 give 6001 to 6006. It is
// cut off at 65535, and a count of 0 leaves no port to take.
static Ref<InStack> stackWithRange(int firstPort, int count) {
    return loopbackStack("127.0.0.1", "udpOptions { portRange { firstPort " + std::to_string(firstPort) + "; count " +
                                          std::to_string(count) + "; }; }");
}

static InUdpDatagram datagram(std::string_view address, int port, std::string_view payload) {
    return {{ipAddress(address), port}, bytesOf(payload), int64_t(payload.size())};
}

// No ordinary socket can do this.
static void sendFromPortZero(const char* address, int port) {
    // On a raw socket the system writes the IP header but leaves the UDP header to the caller,
    // which is what makes a source port of 0 possible. Opening one takes special privileges.
    Socket raw(socket(AF_INET, SOCK_RAW, IPPROTO_UDP));
    sockaddr_in to = {};
    to.sin_family = AF_INET;
    inet_pton(AF_INET, address, &to.sin_addr);
    // Ties the socket to loopback, so that a multicast group as destination is also reached there
    // and not through whatever route the host has. The 2 is the length of the name.
    setsockopt(raw.descriptor(), SOL_SOCKET, SO_BINDTODEVICE, "lo", 2);
    // Source port 0, destination port, a length of 8 for a header without payload, and checksum 0,
    // which over IPv4 means that there is none.
    uint16_t header[] = {0, htons(uint16_t(port)), htons(8), 0};
    ASSERT_EQ(sendto(raw.descriptor(), header, sizeof header, 0, reinterpret_cast<sockaddr*>(&to), sizeof to), 8);
}

struct Udp : SocketTest {};

TEST_F(Udp, CarriesDatagramsBothWaysOnBothVersions) {
    NEEDS_IPV6();
    for (std::string address : {"127.0.0.1", "::1"}) {
        Ref<InUdpChannel> channel = openChannel(loopbackStack(address), 5060);
        ASSERT_TRUE(channel);
        EXPECT_TRUE(becomes(channel, inUdpChannelMappedAddSignalable));
        EXPECT_EQ(printed(inUdpChannelMappedLocalAddress(channel)), printed(udpAddress(address, 5060)));
        // Receiving does not block: an empty channel gives null at once.
        EXPECT_TRUE(isNull(inUdpChannelReceive(channel, -1)));

        Socket one = Socket::udp(5001, address);
        Socket other = Socket::udp(5002, address);
        // The most that UDP carries over IPv4: 65535 less 20 bytes of IP header and 8 of UDP
        // header.
        std::string longest(65507, 'x');
        one.sendTo(longest, 5060, address);
        // An empty datagram is still a datagram. It has to come out as a packet with an empty
        // payload, not as null.
        other.sendTo("", 5060, address);
        Ref<InUdpPacket> first = nextPacket(channel);
        Ref<InUdpPacket> second = nextPacket(channel);
        ASSERT_EQ(payloadOf(first), longest);
        ASSERT_EQ(payloadOf(second), "");
        EXPECT_EQ(printed(inUdpPacketRemoteAddress(first)), printed(udpAddress(address, 5001)));

        // The remote address of a received packet is its sender, so sending the same packet again
        // returns it: first goes to 5001 and second to 5002.
        inUdpChannelSend(channel, first);
        inUdpChannelSend(channel, second);
        EXPECT_EQ(one.receiveFrom().bytes, longest);
        EXPECT_EQ(other.receiveFrom().port, 5060);
    }
}

TEST_F(Udp, SendsPartsOfABuffer) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack());
    Socket far = Socket::udp();
    Ref<InUdpAddress> to = udpAddress("127.0.0.1", far.port());
    Ref<PbBuffer> buffer = pb::buffer("abcdef");
    inUdpChannelSendBuffer(channel, to, buffer);
    inUdpChannelSendBufferLeading(channel, to, buffer, 2);
    inUdpChannelSendBufferTrailing(channel, to, buffer, 2);
    // Inner takes an offset and a count, here the 2 bytes from place 1, "bc". Outer takes the same
    // pair and sends what lies around them, "a" and "def", as one datagram.
    inUdpChannelSendBufferInner(channel, to, buffer, 1, 2);
    inUdpChannelSendBufferOuter(channel, to, buffer, 1, 2);
    for (const char* expected : {"abcdef", "ab", "ef", "bc", "adef"}) EXPECT_EQ(far.receiveFrom().bytes, expected);
    // An empty buffer counts as a mistake of the caller and ends the process, whereas packets with
    // an empty payload can be sent.
    EXPECT_DEATH(inUdpChannelSendBuffer(channel, to, Ref(pbBufferCreate())), "byteCount > 0");
}

TEST_F(Udp, KeepsTheLargestMaximumAndDropsWhatIsLonger) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack());
    Socket far = Socket::udp();
    // One byte above the maximum of 1000, exactly at it, and below it. The first must vanish
    // without using up a receive.
    for (size_t length : {1001, 1000, 500}) far.sendTo(std::string(length, 'x'), portOf(channel));
    EXPECT_EQ(payloadOf(nextPacket(channel, 1000)).size(), 1000u);
    // The smaller maximum of 10 does not replace the 1000 given before, so 500 bytes still get
    // through.
    EXPECT_EQ(payloadOf(nextPacket(channel, 10)).size(), 500u);
}

TEST_F(Udp, LeavesASourceAddressAloneThatItHasHandedOut) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack(), 5060);
    Socket::udp(5001).sendTo("a", 5060);
    Socket::udp(5002).sendTo("b", 5060);
    Ref<InUdpAddress> source;
    uint8_t byte;
    int64_t count;
    ASSERT_TRUE(inUdpChannelReceiveBytes(channel, &source, &byte, 1, &count));
    // Holds a second reference to the address. The next receive may therefore not write into that
    // object but must put another one into source.
    Ref<InUdpAddress> first = source;
    ASSERT_TRUE(inUdpChannelReceiveBytes(channel, &source, &byte, 1, &count));
    EXPECT_EQ(printed(first), "127.0.0.1:5001");
    EXPECT_EQ(printed(source), "127.0.0.1:5002");

    // With nothing left, the call also clears source and count, so that no caller takes the values
    // of the previous datagram for new ones.
    EXPECT_FALSE(inUdpChannelReceiveBytes(channel, &source, &byte, 1, &count));
    EXPECT_FALSE(source);
    EXPECT_EQ(count, 0);
}

TEST_F(Udp, DropsADatagramFromPortZero) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack(), 5060);
    Socket far = Socket::udp(5001);
    // Each datagram from port 0 lies ahead of a good one. A receive has to step over it within the
    // same call, because line by line the test expects a result without waiting.
    sendFromPortZero("127.0.0.1", 5060);
    far.sendTo("first", 5060);
    sendFromPortZero("127.0.0.1", 5060);
    far.sendTo("second", 5060);
    EXPECT_EQ(payloadOf(Ref(inUdpChannelReceive(channel, -1))), "first");
    EXPECT_EQ(receivePlain(channel), "second from 127.0.0.1:5001");
}

TEST_F(Udp, FiltersBothDirections) {
    TraceRecord trace(true);
    Ref<InUdpChannel> channel = openChannel(loopbackStack(), 5060, filterAdmitting("127.0.0.2"));
    Socket admitted = Socket::udp(5001, "127.0.0.2");
    Socket rejected = Socket::udp(5001, "127.0.0.3");
    // Two rounds, because two ways of receiving are tried below and each should meet a rejected
    // datagram first.
    for (int i = 0; i < 2; ++i) {
        rejected.sendTo("unwanted", 5060);
        admitted.sendTo("wanted", 5060);
    }
    EXPECT_EQ(payloadOf(Ref(inUdpChannelReceive(channel, -1))), "wanted");
    EXPECT_EQ(receivePlain(channel), "wanted from 127.0.0.2:5001");
    EXPECT_TRUE(trace.has("[inUdpChannelReceiveBytes()] bytesReceived: 8, remoteAddress: 127.0.0.3:5001"));
    EXPECT_TRUE(trace.has("inFilteredUdpAddress"));

    InUdpDatagram block[] = {datagram("127.0.0.3", 5001, "no"), datagram("127.0.0.2", 5001, "yes")};
    // Three ways of sending, each with a destination that the filter rejects. Only the block also
    // holds an admitted one, so "yes" is the single datagram to leave.
    inUdpChannelSendBytes(channel, udpAddress("127.0.0.3", 5001), bytesOf("no"), 2);
    in___UdpChannelSendDatagram(channel, &block[0].destination, bytesOf("no"), 2);
    in___UdpChannelSendDatagrams(channel, block, 2);
    EXPECT_EQ(admitted.receiveFrom().bytes, "yes");
    // The rejected ones were sent before "yes" or in the same block ahead of it, and "yes" has
    // arrived, so a look without waiting is enough.
    EXPECT_FALSE(rejected.isReadable(0ms));
    EXPECT_TRUE(trace.has("[inUdpChannelSendBytes()] bytesSent: 3, remoteAddress: 127.0.0.2:5001"));
}

TEST_F(Udp, AFloodOfRejectedDatagramsDoesNotHoldTheReceiver) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack(), 5060, filterAdmitting("127.0.0.2"));
    Socket rejected = Socket::udp(5001, "127.0.0.3");
    for (int i = 0; i < 150; ++i) rejected.sendTo("x", 5060);
    Socket::udp(5001, "127.0.0.2").sendTo("wanted", 5060);
    // The wanted datagram is waiting behind 150 rejected ones. The call gives up with null before
    // it gets there, so null does not prove that the socket is empty.
    EXPECT_TRUE(isNull(inUdpChannelReceive(channel, -1)));
    // The result counts the datagrams taken from the socket, including rejected ones that the
    // callback never sees. That tells a caller to go on although nothing was delivered.
    int64_t taken = in___UdpChannelReceiveDatagrams(channel, [](auto&&...) { ADD_FAILURE(); });
    EXPECT_GT(taken, 0);
    EXPECT_LT(taken, 64);

    Watch more;
    inUdpChannelReceiveAddAlertable(channel, more);
    // As datagrams are left in the socket, the alertable must be told at once. Otherwise a
    // receiver that got null and then waited would sleep beside a wanted datagram.
    EXPECT_TRUE(more.isTold());
    EXPECT_EQ(receivePlain(channel), "wanted from 127.0.0.2:5001");
}

TEST_F(Udp, ReceivesSeveralAtOnceWithoutTheUnwanted) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack(), 5060, filterAdmitting("127.0.0.1"));
    Socket admitted = Socket::udp(5001);
    // Together with the 30 numbers these make 32 wanted datagrams, behind two unwanted ones. The
    // longest and an empty one come first, so that a mix of lengths falls into one batch.
    std::vector<std::string> sent = {std::string(65507, 'x'), ""};
    for (int i = 0; i < 30; ++i) sent.push_back(std::to_string(i));
    sendFromPortZero("127.0.0.1", 5060);
    Socket::udp(5001, "127.0.0.3").sendTo("unwanted", 5060);
    for (const std::string& bytes : sent) admitted.sendTo(bytes, 5060);

    std::vector<std::string> received;
    auto keep = [&](const InEndpoint& source, std::string_view bytes) {
        EXPECT_EQ(source.port, 5001);
        received.emplace_back(bytes);
    };
    // One call stops at 16 although 34 datagrams wait, so the rest must be announced again.
    EXPECT_EQ(in___UdpChannelReceiveDatagrams(channel, keep), 16);
    Watch more;
    inUdpChannelReceiveAddAlertable(channel, more);
    EXPECT_TRUE(more.isTold());
    // Only 0 means that nothing was taken, which makes it the condition to stop on.
    while (in___UdpChannelReceiveDatagrams(channel, keep) > 0) {
    }
    // EXPECT_EQ would print the contents on failure, 65507 bytes of them.
    EXPECT_TRUE(received == sent);
}

TEST_F(Udp, SendsABlockInOrderAndPastWhatTheSystemRefuses) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack());
    Socket far = Socket::udp(5001);
    std::vector<std::string> numbers;
    for (int i = 0; i < 100; ++i) numbers.push_back(std::to_string(i));
    // One byte more than UDP can carry over IPv4, so the system refuses to send it.
    std::string tooLong(65508, 'x');

    std::vector<InUdpDatagram> block;
    for (const std::string& number : numbers) {
        // Numbers ending in 0 follow an IPv6 destination, and those ending in 9 precede a datagram
        // that is too long. That puts 20 refusals among 100 good datagrams, the first at the very
        // start of the block and the last at its end.
        if (number.ends_with('0')) block.push_back(datagram("::1", 5001, "of the wrong version"));
        block.push_back(datagram("127.0.0.1", 5001, number));
        if (number.ends_with('9')) block.push_back(datagram("127.0.0.1", 5001, tooLong));
    }
    in___UdpChannelSendDatagrams(channel, block.data(), int64_t(block.size()));
    for (const std::string& number : numbers) ASSERT_EQ(far.receiveFrom().bytes, number);
    EXPECT_FALSE(far.isReadable(0ms));
}

TEST_F(Udp, OnlySendsWhenToldNotToReceive) {
    Ref<InUdpChannel> channel = openChannel(loopbackStack(), 5060, nullptr, IN_UDP_FLAG_NO_RECEIVE);
    Socket far = Socket::udp(5001);
    far.sendTo("unheard", 5060);
    Watch readable;
    inUdpChannelReceiveAddAlertable(channel, readable);
    EXPECT_TRUE(isNull(inUdpChannelReceive(channel, -1)));
    EXPECT_EQ(receivePlain(channel), "nothing");
    // Has to wait for a while, since a notice that comes late would otherwise go unseen.
    EXPECT_FALSE(readable.wait(50ms));

    inUdpChannelSendBytes(channel, udpAddress("127.0.0.1", 5001), bytesOf("out"), 3);
    EXPECT_EQ(far.receiveFrom().bytes, "out");
}

TEST_F(Udp, MarksItsPacketsOnBothVersions) {
    NEEDS_IPV6();

    struct {
        const char* address;
        int level;
        int optionToAskForIt;
    } cases[] = {{"127.0.0.1", IPPROTO_IP, IP_RECVTOS}, {"::1", IPPROTO_IPV6, IPV6_RECVTCLASS}};

    for (auto [address, level, optionToAskForIt] : cases) {
        Socket far = Socket::udp(5001, address);
        int on = 1;
        // The system attaches the mark to a received datagram only if it was asked to beforehand,
        // so this precedes the sending.
        setsockopt(far.descriptor(), level, optionToAskForIt, &on, sizeof on);
        Ref<InUdpChannel> channel = inUdpChannelTryCreate(loopbackStack(address), qosWithTosB8AndPriority5(), nullptr,
                                                          nullptr, 5060, 0, nullptr);
        EXPECT_EQ(socketOption(5060, SOL_SOCKET, SO_PRIORITY), 5);
        EXPECT_EQ(socketOption(5060, SOL_SOCKET, SO_BROADCAST), 1);
        // A null pointer is fine with a length of 0. The test needs the mark, not a payload.
        inUdpChannelSendBytes(channel, udpAddress(address, 5001), nullptr, 0);

        alignas(cmsghdr) char control[64] = {};
        msghdr message = {};
        message.msg_control = control;
        message.msg_controllen = sizeof control;
        ASSERT_TRUE(far.isReadable());
        ASSERT_EQ(recvmsg(far.descriptor(), &message, 0), 0);
        // IPv4 delivers the mark as one byte and IPv6 as an int. Reading the first byte serves
        // both on a little-endian machine.
        EXPECT_EQ(*CMSG_DATA(reinterpret_cast<cmsghdr*>(control)), 0xB8) << address;
    }
}

TEST_F(Udp, TakesItsPortFromTheRangeAndSharesItWithNobody) {
    TraceRecord trace;
    Ref<InStack> stack = stackWithRange(65534, 100);
    Ref<InUdpChannel> one = openChannel(stack);
    Ref<InUdpChannel> other = openChannel(stack);
    // Either channel may get either port. The sum of 131069 holds for both orders, and not if one
    // port were given out twice.
    EXPECT_EQ(portOf(one) + portOf(other), 65534 + 65535);
    EXPECT_FALSE(openChannel(stack));
    EXPECT_TRUE(trace.has("! [in___UdpChannelUnixClosureTryCreateSocket()] bind(): -1, portRange: 65534-65535"));
    // Asking for a port by number does not allow sharing it either.
    EXPECT_FALSE(openChannel(stack, 65535));
    EXPECT_TRUE(openChannel(stack, 5060)) << "a port that is asked for need not lie in the range";
    EXPECT_FALSE(openChannel(stackWithRange(5060, 0)));
    EXPECT_FALSE(openChannel(stackThatIsDown()));
}

TEST_F(Udp, OpensAPairOfPorts) {
    Ref<InUdpChannel> rtp;
    Ref<InUdpChannel> rtcp;
    auto openPair = [&](InStack* stack) {
        return inUdpChannelTryCreateRtpRtcp(&rtp, &rtcp, stack, nullptr, nullptr, nullptr, 1, nullptr);
    };
    ASSERT_TRUE(openPair(loopbackStack()));
    EXPECT_EQ(portOf(rtp) % 2, 0);
    EXPECT_EQ(portOf(rtcp), portOf(rtp) + 1);
    EXPECT_EQ(inUdpChannelFlags(rtp), 1);

    // The partners of 6001 and 6006 lie outside the range, and that of 6002 is taken.
    Socket taken = Socket::udp(6003);
    for (int i = 0; i < 10; ++i) {
        ASSERT_TRUE(openPair(stackWithRange(6001, 6)));
        // Of the even ports in 6001 to 6006, only 6004 has a partner that is both free and inside
        // the range.
        EXPECT_EQ(portOf(rtp), 6004);
        // The three are taken, rtp and rtcp. From the second round on, the previous pair holds
        // 6004 and 6005 when the call begins, so it has to be released before ports are tried.
        EXPECT_EQ(socketCount(), socketsBefore + 3) << "the unfit ones are closed";
    }
}

TEST_F(Udp, GivesUpOnAPairAfterAHundredAttempts) {
    std::vector<Socket> oddPorts;
    // Takes the odd ports from 7001 to 7299, which leaves each even port of the range without a
    // partner.
    for (int port = 7001; port < 7300; port += 2) oddPorts.push_back(Socket::udp(port));
    TraceRecord trace;
    // Starts with a channel in rtp, to show that a failure clears what was there before.
    Ref<InUdpChannel> rtp = openChannel(loopbackStack());
    Ref<InUdpChannel> rtcp;
    EXPECT_FALSE(
        inUdpChannelTryCreateRtpRtcp(&rtp, &rtcp, stackWithRange(7000, 300), nullptr, nullptr, nullptr, 0, nullptr));
    EXPECT_FALSE(rtp);
    EXPECT_TRUE(trace.has("! [in___UdpChannelUnixTryCreateRtpRtcp()] Failed to set up consecutive RTP/RTCP ports."));
}

struct Multicast : HostWithCable {
    void SetUp() override {
        HostWithCable::SetUp();
        // A skip in the base class leaves only that function, so it has to be asked about here
        // before the cable is used.
        if (IsSkipped()) return;
        NEEDS_IPV6();
        // Without nodad an IPv6 address is unusable for a while, as the system first looks for
        // duplicates.
        arrange("link set a0 up; link set b0 up; addr add 192.0.2.1/24 dev a0; addr add 2001:db8::1/64 dev a0 nodad");
    }

    static Ref<InUdpMcast> join(const char* localAddress, const char* group, InFilter* filter = nullptr) {
        // The stack's local address decides on which interface the group is joined.
        return inUdpMcastTryCreate(loopbackStack(localAddress), filter, udpAddress(group, 5353), 0, nullptr);
    }

    static void sendOn(const char* interface, const std::string& from, const char* group, const char* payload) {
        Socket sender = Socket::udp(5001, from);
        // Sends through the named interface whatever the routes say.
        setsockopt(sender.descriptor(), SOL_SOCKET, SO_BINDTODEVICE, interface, socklen_t(strlen(interface)));
        sender.sendTo(payload, 5353, group);
    }

    static std::string next(const Ref<InUdpMcast>& receiver) {
        return payloadOf(
            whenAlerted(receiver, inUdpMcastReceiveAddAlertable, [&] { return Ref(inUdpMcastReceive(receiver, -1)); }));
    }
};

TEST_F(Multicast, ReachesEveryReceiverOfAGroup) {
    const std::pair<const char*, const char*> cases[] = {
        {"192.0.2.1", "239.1.2.3"}, {"2001:db8::1", "ff05::123"}, {"2001:db8::1", "ff02::123"}};
    for (auto [local, group] : cases) {
        Ref<InUdpMcast> one = join(local, group);
        Ref<InUdpMcast> other = join(local, group);
        ASSERT_TRUE(one) << group;
        ASSERT_TRUE(other) << group;
        EXPECT_EQ(Ref(inUdpMcastInterface(one)), interface("a0"));
        sendOn("a0", local, group, "to all");
        EXPECT_EQ(next(one), "to all") << group;
        EXPECT_EQ(next(other), "to all") << group;
    }
}

TEST_F(Multicast, HearsOnlyItsOwnInterfaceAndAdmittedSenders) {
    Ref<InUdpMcast> onCable = join("192.0.2.1", "239.1.2.3");
    Ref<InUdpMcast> onLoopback = join("127.0.0.1", "239.1.2.3");
    Ref<InUdpMcast> filtered = join("127.0.0.1", "239.1.2.3", filterAdmitting("127.0.0.2"));
    // Carries no payload. If it were not dropped, the first result of the loopback receivers would
    // be an empty one.
    sendFromPortZero("239.1.2.3", 5353);
    // Each receiver is asked for its first datagram only, so one that heard too much would show a
    // wrong text below.
    sendOn("lo", "127.0.0.3", "239.1.2.3", "from anybody");
    sendOn("lo", "127.0.0.2", "239.1.2.3", "from a friend");
    sendOn("a0", "192.0.2.1", "239.1.2.3", "on the cable");
    EXPECT_EQ(next(onLoopback), "from anybody");
    EXPECT_EQ(next(filtered), "from a friend");
    EXPECT_EQ(next(onCable), "on the cable");
}

TEST_F(Multicast, HearsOnlyItsOwnInterfaceOnVersionSixToo) {
    // Gives b0 a network of its own, so that far joins at the other end of the cable.
    arrange("addr add 2001:db8:b::1/64 dev b0 nodad");
    Ref<InUdpMcast> near = join("2001:db8::1", "ff05::123");
    Ref<InUdpMcast> far = join("2001:db8:b::1", "ff05::123");
    sendOn("a0", "2001:db8::1", "ff05::123", "first");
    EXPECT_EQ(next(near), "first");
    EXPECT_EQ(next(far), "first");
    sendOn("a0", "2001:db8::1", "ff05::123", "second");
    EXPECT_EQ(next(near), "second") << "the first has arrived at both ends of the cable, but counts once";
}

TEST_F(Multicast, FailsForGoodWhenItsInterfaceGoesDown) {
    Ref<InUdpMcast> receiver = join("192.0.2.1", "239.1.2.3");
    // Leaves a datagram waiting in the socket. Once the receiver has failed, not even that is
    // handed out.
    sendOn("a0", "192.0.2.1", "239.1.2.3", "too late");
    EXPECT_FALSE(inUdpMcastError(receiver));
    outputOf("ip link set a0 down");
    EXPECT_TRUE(becomes(receiver, inUdpMcastErrorAddSignalable));
    EXPECT_TRUE(isNull(inUdpMcastReceive(receiver, -1)));
    // No interface has this address, so there is nothing to join on.
    EXPECT_FALSE(join("192.0.2.99", "239.1.2.3"));
}

TEST_F(HostWithCable, UdpWorksOnALinkLocalAddress) {
    NEEDS_IPV6();
    // A link-local address has meaning only together with an interface. Neither the stack nor the
    // destination below names one, so it has to be found from the address.
    arrange("link set a0 up; link set b0 up; addr add fe80::a/64 dev a0 nodad");
    Ref<InUdpChannel> channel = openChannel(loopbackStack("fe80::a"), 5060);
    ASSERT_TRUE(channel);
    inUdpChannelSendBytes(channel, udpAddress("fe80::a", 5060), bytesOf("near"), 4);
    EXPECT_EQ(payloadOf(nextPacket(channel)), "near");
}
