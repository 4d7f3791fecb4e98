// What comes in over UDP and TCP, good and bad, and the receive queue.
#include "siptp/fixtures.h"

struct ReceiveTest : SiptpTest {};

// The Call-IDs of all messages up to the one with the ID "last".
static std::string idsUntilLast(const Component& component) {
    std::string ids;
    for (std::string id; (id = component.receive().id()) != "last" && id != "(null)";) ids += id + " ";
    return ids;
}

// Returns true when the component has read it all.
static bool sendAndHangUp(const std::string& bytes) {
    Socket phone = Socket::connect(sipPort);
    phone.send(bytes);
    phone.finishSending();
    return phone.waitForClose();
}

TEST_F(ReceiveTest, NotesTheSourceInTheViaOfARequest) {
    Socket udp = Socket::udp(5070);

    const struct {
        const char *configuration, *sent, *received;
    } cases[] = {
        {"", "UDP a.test;x=y", "SIP/2.0/UDP a.test;x=y;received=127.0.0.1"},
        {"", "udp a.test;received=192.0.2.1;rport", "SIP/2.0/udp a.test;received=127.0.0.1"},
        {"rfc3581Incoming true", "UDP a.test;rport=1;received=::1", "SIP/2.0/UDP a.test;received=127.0.0.1;rport=5070"},
        {"rfc3581Incoming true", "UDP a.test, SIP/2.0/TCP b.test",
         "SIP/2.0/UDP a.test;received=127.0.0.1, SIP/2.0/TCP b.test"},
    };

    int port = 6000;
    for (auto [configuration, sent, received] : cases) {
        Component component(configuration + ("; port " + std::to_string(++port)));
        udp.sendTo(requestText(sent), port);
        EXPECT_EQ(component.receive().via(), received);
    }

    Component component;
    Socket tcp = Socket::connect(sipPort);
    tcp.send(requestText("TCP a.test;rport"));
    EXPECT_EQ(component.receive().via(), "SIP/2.0/TCP a.test;rport;received=127.0.0.1");
    udp.sendTo(responseText("UDP a.test;rport"), sipPort);
    EXPECT_EQ(component.receive().via(), "SIP/2.0/UDP a.test;rport");
}

TEST_F(ReceiveTest, DropsBadDatagramsOneByOne) {
    TraceRecord trace;
    Component component("receiveMaxMessageSize 200");
    Socket phone = Socket::udp();
    for (const std::string& bad : {
             std::string(),
             std::string("\r\n\r\n"),
             std::string("\xff\xfe rubbish"),
             withCrlf("OPTIONS sip:a.test SIP/2.0\nCall-ID: no-via\n\n"),
             withCrlf("OPTIONS sip:a.test SIP/2.0\nVia: XIP/2.0/UDP a.test\nCall-ID: version\n\n"),
             requestText("UDP a.test:0", "port"),
             requestText("TCP a.test", "transport"),
             responseText("TCP a.test", "response"),
             requestText("UDP a.test", "cut") + std::string(200, 'x'),
         })
        phone.sendTo(bad, sipPort);
    for (int i = 0; i < 100; ++i) phone.sendTo("more than one call drops", sipPort);
    phone.sendTo(requestText("UDP a.test", "good"), sipPort);
    phone.sendTo(requestText("UDP a.test", "last"), sipPort);
    EXPECT_EQ(idsUntilLast(component), "good ");

    const std::string failure = "! dropping: [siptp___FlowImpStateActiveUdp()] ";
    for (const char* reason : {"sipsnMessageTryDecode(): null", "sipsnHeaderViaTryDecode(): null",
                               "sipsnViaTransport() != SIPBN_TRANSPORT_UDP", "Message size ("})
        EXPECT_TRUE(trace.has(failure + reason)) << reason;
    EXPECT_FALSE(trace.has(failure + "Received"));
}

TEST_F(ReceiveTest, TakesLineEndsForNoFailure) {
    TraceRecord trace;
    Component component;
    Socket phone = Socket::udp();
    phone.sendTo("\r\n\r\n", sipPort);
    phone.sendTo(requestText("UDP a.test", "last"), sipPort);
    EXPECT_EQ(idsUntilLast(component), "");
    EXPECT_TRUE(trace.has("sipsnMessageTryDecode(): null"));
    EXPECT_FALSE(trace.has("! dropping: [siptp___FlowImpStateActive"));
}

TEST_F(ReceiveTest, SurvivesADatagramFromPortZero) {
    Component component;
    outputOf(R"(python3 -c '
import socket, struct
m = b"OPTIONS sip:a SIP/2.0\r\nVia: SIP/2.0/UDP a\r\nCall-ID: zero\r\n\r\n"
s = socket.socket(socket.AF_INET, socket.SOCK_RAW, socket.IPPROTO_UDP)
s.sendto(struct.pack("!HHHH", 0, 5060, 8 + len(m), 0) + m, ("127.0.0.1", 0))')");
    Socket::udp().sendTo(requestText("UDP a.test", "last"), sipPort);
    EXPECT_EQ(idsUntilLast(component), "");
}

TEST_F(ReceiveTest, CutsAStreamIntoMessagesAndDropsOnlyTheBadOnes) {
    Component component("receiveMaxMessageSize 200");
    Socket phone = Socket::connect(sipPort);
    std::string split = requestText("TCP a.test", "split", "body");
    phone.send("\r\n\r\n" + requestText("TCP a.test", "first") + split.substr(0, 30));
    EXPECT_EQ(component.receive().id(), "first");
    phone.send(split.substr(30) + requestText("UDP a.test", "udp-request") +
               responseText("UDP a.test", "udp-response") + responseText("TLS a.test", "tls-response") +
               withCrlf("OPTIONS sip:a.test SIP/2.0\nno header\n\n") + requestText("TCP a.test", "last"));
    EXPECT_EQ(idsUntilLast(component), "split udp-response ") << "the limit is for each message, not for each read";
}

TEST_F(ReceiveTest, FailsAConnectionThatCantBeFramed) {
    Component component("receiveMaxMessageSize 200");
    for (const std::string& bad :
         {std::string("GET / HTTP/1.1\r\n\r\n"), requestText("TCP a", "1", std::string(200, 'x')),
          "OPTIONS sip:a SIP/2.0\r\nEndless: " + std::string(200, 'x')}) {
        Socket phone = Socket::connect(sipPort);
        phone.send(requestText("TCP a.test", "before") + bad);
        Incoming before = component.receive();
        ASSERT_EQ(before.id(), "before");
        EXPECT_TRUE(ends(before.flow())) << bad;
        EXPECT_TRUE(siptpFlowError(before.flow()));
        EXPECT_TRUE(phone.waitForClose());
    }
}

TEST_F(ReceiveTest, LosesNothingOfAPeerThatHangsUpAtOnce) {
    Component component("maxFlows 1000");
    constexpr int count = 200;
    for (int i = 0; i < count; ++i) Socket::connect(sipPort).send(responseText("TCP a.test"));
    for (int i = 0; i < count; ++i) {
        Incoming response = component.receive();
        ASSERT_TRUE(response.incoming) << i;
        EXPECT_TRUE(ends(response.flow()));
        EXPECT_FALSE(siptpFlowError(response.flow()));
    }
}

// The first answer to a peer that has closed is refused, and the next one finds the connection broken.
TEST_F(ReceiveTest, LosesNothingWhenAnAnswerFails) {
    closeTrace();
    Component component("maxReceiveQueueLength 1000; overrideHost a.test");
    Socket phone = Socket::connect(sipPort);
    phone.send(requestText("TCP 127.0.0.1:9", "first"));
    Incoming first = component.receive();
    for (int i = 0; i < 5; ++i) phone.send(requestText("TCP a.test", "huge", std::string(900'000, 'x')));
    std::this_thread::sleep_for(moment);  // from here on the connection is not read until some of these are taken
    for (int i = 0; i < 100; ++i) phone.send(requestText("TCP a.test", "small"));
    ASSERT_TRUE(eventually([&] { return phone.unacknowledgedCount() == 0; }));
    phone = {};

    EXPECT_TRUE(eventually([&] { return component.answer(first).hasFailed(); }));
    for (int i = 0; i < 105; ++i) ASSERT_EQ(component.receive().id(), i < 5 ? "huge" : "small") << i;
    EXPECT_TRUE(ends(first.flow()));
}

TEST_F(ReceiveTest, DropsWhatExceedsTheQueueLimit) {
    TraceRecord trace;
    Component component("maxReceiveQueueLength 1; overrideHost a.test");
    Socket first = Socket::udp();
    Socket second = Socket::udp(5070);
    first.sendTo(requestText("UDP a.test", "1"), sipPort);
    first.sendTo(requestText("UDP a.test", "2"), sipPort);
    second.sendTo(requestText("UDP a.test", "3"), sipPort);
    ASSERT_TRUE(
        trace.waitFor("! [siptp___ComponentFlowsProcessFunc()] Receive queue limit exceeded, dropping message from "
                      "127.0.0.1:5070;transport=udp"));
    EXPECT_EQ(component.receive().id(), "1");
    EXPECT_FALSE(component.waitForAlert(0ms));

    second.sendTo(requestText("UDP a.test", "4"), sipPort);
    EXPECT_EQ(component.receive().id(), "4");
}

TEST_F(ReceiveTest, KeepsTheTraceOfAFloodShort) {
    TraceRecord trace;
    Component component("flags SIPTP_FLAG_NO_FLOWS; overrideHost a.test");
    auto begin = std::chrono::steady_clock::now();
    Socket flooder = Socket::udp();
    Socket phone = Socket::udp(0, "127.0.0.2");
    for (int i = 0; i < 2000; ++i) {
        flooder.sendTo("flood", sipPort);
        if (i % 100 == 0) std::this_thread::sleep_for(1ms);
    }
    phone.sendTo("phone", sipPort);
    EXPECT_TRUE(trace.waitFor(", dropping packet from 127.0.0.2")) << "a flood must not hide whom else it keeps out";
    auto seconds = (std::chrono::steady_clock::now() - begin) / 1s + 2;
    EXPECT_LE(trace.countOf(", dropping packet from 127.0.0.1"), 100 * seconds);
}

TEST_F(ReceiveTest, LeavesRoomForOthersWhenOnePeerFillsTheQueue) {
    TraceRecord trace;
    Component component("maxReceiveQueueLength 4; overrideHost a.test");
    Socket flooder = Socket::udp();
    Socket phone = Socket::udp(5070);
    for (int i = 0; i < 10; ++i) flooder.sendTo(requestText("UDP a.test", "flood"), sipPort);
    for (const char* id : {"phone", "last", "dropped"}) phone.sendTo(requestText("UDP a.test", id), sipPort);
    ASSERT_TRUE(trace.waitFor("dropping message from 127.0.0.1:5070"));
    EXPECT_EQ(idsUntilLast(component), "flood flood flood flood phone ");
    EXPECT_FALSE(component.waitForAlert(0ms));
}

TEST_F(ReceiveTest, LeavesRoomForOthersWhenSeveralPeersFillALongQueue) {
    closeTrace();
    Component component("maxReceiveQueueLength 1000; overrideHost a.test");
    std::string burst;
    for (int i = 0; i < 1000; ++i) burst += requestText("TCP a.test", "flood");
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(sendAndHangUp(burst));
    ASSERT_TRUE(sendAndHangUp(requestText("TCP a.test", "phone")));

    std::string lastId;
    while (component.waitForAlert(0ms)) lastId = component.receive().id();
    EXPECT_EQ(lastId, "phone");
}

TEST_F(ReceiveTest, StopsReadingAConnectionWhoseBytesAreNotTaken) {
    closeTrace();
    Component component("maxReceiveQueueLength 1000; overrideHost a.test");
    constexpr int count = 200;
    std::atomic<int> sentCount = 0;
    std::jthread sender([&] {
        std::string huge = requestText("TCP a.test", "huge", std::string(500'000, 'x'));
        for (Socket phone = Socket::connect(sipPort); sentCount < count && phone.send(huge);) ++sentCount;
    });
    ASSERT_TRUE(component.waitForAlert());
    std::this_thread::sleep_for(10 * moment);
    EXPECT_LT(sentCount, count / 2);

    int receivedCount = 0;
    while (receivedCount < count && component.receive().incoming) ++receivedCount;
    EXPECT_EQ(receivedCount, count) << "a connection that is held back loses nothing";
}

TEST_F(ReceiveTest, BoundsTheBytesOfALimitedQueue) {
    closeTrace();
    Component component("maxReceiveQueueLength 1000; overrideHost a.test");
    std::string huge = requestText("TCP a.test", "x", std::string(1'000'000, 'x'));
    for (int i = 0; i < 100; ++i) ASSERT_TRUE(sendAndHangUp(huge));
    ASSERT_TRUE(sendAndHangUp(requestText("TCP a.test", "small")));
    ASSERT_TRUE(sendAndHangUp(requestText("TCP a.test", "last")));

    std::string ids = idsUntilLast(component);
    EXPECT_EQ(std::ranges::count(ids, 'x'), 68) << "the one that passes 64 MiB is the last";
    EXPECT_TRUE(ids.ends_with("small "));
}

TEST_F(ReceiveTest, ServesOthersDuringFloods) {
    Component component("maxReceiveQueueLength 1000; overrideHost a.test");
    Answerer answerer(component);
    std::string burst;
    for (int i = 0; i < 500; ++i) burst += responseText("WS dropped.test");
    auto deadline = std::chrono::steady_clock::now() + patience;
    auto goesOn = [=](std::stop_token stop) {
        return !stop.stop_requested() && std::chrono::steady_clock::now() < deadline;
    };
    std::jthread tcpFlood([&](std::stop_token stop) {
        for (Socket flooder = Socket::connect(sipPort); goesOn(stop);) flooder.send(burst);
    });
    std::jthread udpFlood([&](std::stop_token stop) {
        for (Socket flooder = Socket::udp(); goesOn(stop);) flooder.sendTo("rubbish", sipPort);
    });

    // The phone repeats its request, as phones do.
    Socket phone = Socket::connect(sipPort);
    for (int i = 0; i < 20; ++i) {
        EXPECT_TRUE(eventually([&] { return phone.send(requestText("TCP a.test")) && phone.isReadable(50ms); }));
        phone.receiveSome();
        component.setFlags(i % 2 ? SIPTP_FLAG_IRI_PORT : 0);
    }
    EXPECT_LT(std::chrono::steady_clock::now(), deadline) << "nothing was served while the floods lasted";
}
