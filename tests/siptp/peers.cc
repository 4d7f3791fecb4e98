// Programs that are not ours at the other end, and peers that get stuck.
#include "ins/fixtures.h"
#include "inws/fixtures.h"
#include "siptp/fixtures.h"

struct PeerTest : SiptpTest {};

TEST_F(PeerTest, AnswersSipp) {
    Directory directory("sipp");
    writeFile(directory / "options.xml", R"(<?xml version="1.0"?>
<scenario name="options">
  <send><![CDATA[
    OPTIONS sip:[remote_ip] SIP/2.0
    Via: SIP/2.0/[transport] [local_ip]:[local_port];branch=[branch]
    From: <sip:sipp@[local_ip]>;tag=[call_number]
    To: <sip:[remote_ip]>
    Call-ID: [call_id]
    CSeq: 1 OPTIONS
    Content-Length: 0
  ]]></send>
  <recv response="200"/>
</scenario>)");
    Component component;
    Answerer answerer(component);
    for (std::string transport : {"u1", "t1", "tn -max_socket 500"})
        outputOf("sipp 127.0.0.1:5060 -sf " + (directory / "options.xml").string() + " -t " + transport +
                 " -i 127.0.0.1 -m 200 -r 2000 -l 50 -nostdin -timeout 20 -timeout_error");
    EXPECT_TRUE(eventually([&] { return answerer.count == 600; })) << answerer.count;
}

// All kinds at once, since each takes the full 32 s.
TEST_F(PeerTest, GetsRidOfConnectionsThatAreStuck) {
    closeTrace();
    CertificateAuthority authority;
    WebSocketStack webSockets;
    Ref<SiptpOptions> options = optionsWith("overrideHost a.test; maxFlows 4; maxReceiveQueueLength 2000");
    siptpOptionsSetInwsStack(&options, webSockets);
    siptpOptionsSetInsStack(&options, tlsStack(authority.issue("a", "DNS:a.test"), authority));
    Component component(options);

    Socket neverShakesHands = Socket::connect(sipsPort);

    Socket listener = Socket::listen(5070);
    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
    Socket neverCloses = listener.accept();
    ASSERT_TRUE(becomesActive(flowOf(owner)));
    siptpFlowOwnerTerminate(owner);
    auto begin = std::chrono::steady_clock::now();

    Socket neverReadsFrames = connectWebSocket();
    neverReadsFrames.send(clientFrame(requestText("WS a.test")));
    Ref<SiptpFlow> webSocket = component.receive().flow();
    for (int i = 0; i < 1000; ++i) component.send(requestTo("sip:a.test", "1", 10'000), {.preferredFlow = webSocket});

    Socket neverReads = Socket::connect(sipPort);
    neverReads.send(requestText("TCP a.test:1"));
    Ref<SiptpFlow> flooded = component.receive().flow();
    Answerer answerer(component);
    std::jthread flood([&] {
        std::string request = requestText("TCP a.test:1", std::string(1000, 'x'));
        for (int i = 0; i < 1'000'000 && neverReads.send(request);) ++i;
    });

    std::this_thread::sleep_until(begin + 25s);
    EXPECT_FALSE(siptpFlowEnd(flooded));
    EXPECT_FALSE(siptpFlowEnd(flowOf(owner)));
    EXPECT_FALSE(siptpFlowEnd(webSocket));
    int64_t waitingJobs = pbSortObjects(siptp___FlowSendJobSort());
    EXPECT_GT(waitingJobs, 1000);
    EXPECT_LT(waitingJobs, 5000) << "a peer that does not read must not be read";

    EXPECT_TRUE(ends(flooded));
    EXPECT_TRUE(siptpFlowError(flooded));
    EXPECT_TRUE(ends(flowOf(owner)));
    EXPECT_TRUE(ends(webSocket));
    EXPECT_TRUE(neverShakesHands.waitForClose());
    neverReads.finishSending();

    Socket next = Socket::connect(sipPort);
    next.send(requestText("TCP a.test", "next"));
    EXPECT_EQ(idOf(receiveMessage(next)), "next");
}

// The requests don't come by the connection that is stuck, so it does not help to stop reading that.
TEST_F(PeerTest, BoundsTheAnswersThatWaitForAPeerThatDoesNotRead) {
    closeTrace();
    Component component("overrideHost a.test; maxReceiveQueueLength 100");
    Socket listener = Socket::listen(5070);
    Socket phone = Socket::udp(5070);
    phone.sendTo(requestText(viaOf("UDP", phone)), sipPort);
    Incoming request = component.receive();
    ASSERT_TRUE(request.incoming);
    Ref<SipsnMessage> tooLargeForUdp = sipbnConstructResponse(request.message(), 200);
    sipsnMessageSetBody(&tooLargeForUdp, Ref(pb::buffer(std::string(500'000, 'x'))));

    Outgoing first = component.send(tooLargeForUdp, {.requestFlow = request.flow()});
    Socket neverReads = listener.accept();
    ASSERT_TRUE(first.isSent());
    for (int i = 0; i < 300; ++i) component.send(tooLargeForUdp, {.requestFlow = request.flow()});
    EXPECT_LT(pbSortObjects(siptp___FlowSendJobSort()), 100) << "80 MiB are 83 of them, each with its encoded form";
    EXPECT_FALSE(siptpFlowEnd(first.flow()));
    listener = {};
}

// If both ends stopped reading, neither could ever go on.
TEST_F(PeerTest, ReadsTheAnswersOfAPeerThatIsBehindWithOurRequests) {
    closeTrace();
    Component component("overrideHost a.test");
    Socket listener = Socket::listen(5070);
    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
    Socket server = listener.accept();
    listener = {};
    ASSERT_TRUE(becomesActive(flowOf(owner)));
    Ref<SipsnMessage> request = requestTo("sip:127.0.0.1:5070;transport=tcp", "1", 10'000);
    for (int i = 0; i < 3000; ++i) component.send(request, {.preferredFlow = flowOf(owner)});

    for (const char* id : {"1", "2", "3"}) {
        server.send(responseText("TCP a.test", id));
        ASSERT_EQ(component.receive().id(), id);
    }
}
