// The short roads, where wake-ups could get lost and locks could cross: each aimed at, and then all of them under load.
#include <future>
#include <set>
#include "siptp/fixtures.h"
#include "support/stepper.h"

struct RaceTest : SiptpTest {};

// Stops one thread at each step of its code in turn, while this thread does the other thing.
static void atEachStepOf(int stride, std::function<void()> prepare, std::function<void()> stepped,
                         std::function<void()> other, std::function<void()> check) {
    std::jthread thread;
    auto start = [&] {
        prepare();
        thread = std::jthread([&] {
            stepper::begin();
            stepped();
            stepper::end();
        });
    };
    stepper::atEachStep(stride, start, other, [&] {
        thread.join();
        check();
    });
}

// The same, and then with their parts exchanged.
static void atEachStepOfEither(int stride, std::function<void()> prepare, std::function<void()> first,
                               std::function<void()> second, std::function<void()> check) {
    atEachStepOf(stride, prepare, first, second, check);
    atEachStepOf(stride, prepare, second, first, check);
}

TEST_F(RaceTest, NoMessageWaitsWithoutAnAlert) {
    closeTrace();
    Component component("overrideHost a.test");
    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_UDP, 5070));
    Ref<SiptpFlow> flow = flowOf(owner);
    auto packetOf = [](const std::string& bytes) {
        return Ref(inUdpPacketCreateWithPayload(udpAddress("127.0.0.1", 5070), Ref(pb::buffer(bytes))));
    };
    Ref<InUdpPacket> rubbish = packetOf("");
    Ref<InUdpPacket> response = packetOf(responseText("UDP a"));

    Incoming taken;
    atEachStepOfEither(
        7, [&] { siptp___FlowVirtualUdpReceived(flow, rubbish); }, [&] { taken = {siptpComponentReceive(component)}; },
        [&] { siptp___FlowVirtualUdpReceived(flow, response); },
        [&] {
            if (!taken.incoming) taken = component.receive(0ms);
            EXPECT_TRUE(taken.incoming);
            EXPECT_FALSE(component.waitForAlert(0ms));
            taken = {};
        });
}

TEST_F(RaceTest, TheLastUserIsSeenToLeave) {
    closeTrace();
    Component component("overrideHost a.test; flowMaxTerminateDesiredTime -1");
    Ref<SiptpFlow> flow;
    auto prepare = [&] {
        flow = flowOf(component.own(locationAt(SIPBN_TRANSPORT_UDP, 5070)));
        siptp___FlowUserRegister(flow);
    };
    auto leave = [&] { siptp___FlowUserUnregister(flow); };

    atEachStepOfEither(
        3, prepare, leave, [&] { siptp___FlowSetTerminateDesired(flow); }, [&] { ASSERT_TRUE(ends(flow, 5s)); });

    std::optional<Watch> unused;
    atEachStepOfEither(
        3,
        [&] {
            prepare();
            unused.emplace();
        },
        leave, [&] { siptpFlowUnusedAddAlertable(flow, *unused); },
        [&] {
            EXPECT_TRUE(unused->isTold());
            siptp___FlowTerminate(flow);
        });
}

// The peer's rhythm is that of the idle timer, so its datagrams and our requests meet flows that are just closing.
TEST_F(RaceTest, AFlowThatClosesForIdlenessLosesNothing) {
    Component component("overrideHost a.test; flowMinIdleTime 0; flowMaxIdleTime 1");
    Socket phone = Socket::udp(5070);
    Ref<SiptpFlow> previous;
    int flowCount = 0;
    constexpr int enoughFlows = 20;  // which takes more rounds on a loaded machine, where timers are late
    for (int i = 0; i < 1000 || (flowCount < enoughFlows && i < 20'000); ++i) {
        std::this_thread::sleep_for(std::chrono::microseconds(i * 37 % 1500));
        if (i % 2) {
            ASSERT_TRUE(component.send(requestTo("sip:127.0.0.1:5070")).isSent()) << i;
        } else {
            phone.sendTo(requestText("UDP a.test:5070"), sipPort);
            Incoming request = component.receive();
            ASSERT_TRUE(request.incoming) << i;
            EXPECT_FALSE(siptpFlowEnd(request.flow())) << i;
            ASSERT_TRUE(component.answer(request).isSent()) << i;
            flowCount += std::exchange(previous, request.flow()) != request.flow();
        }
        ASSERT_EQ(phone.receiveFrom().port, sipPort) << i;
    }
    EXPECT_GE(flowCount, enoughFlows) << "the test is meant to have flows close all the time";
}

// While a received message waits, writes go through the senders.
static void keepBusy(const Component& component) {
    Socket::udp().sendTo(requestText("UDP a.test"), sipPort);
    ASSERT_TRUE(component.waitForAlert());
}

TEST_F(RaceTest, AWriteThatIsLeftToASenderEndsAndKeepsItsPlace) {
    closeTrace();
    Component component("overrideHost a.test");
    keepBusy(component);
    Socket listener = Socket::listen(5070);
    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
    Socket peer = listener.accept();
    ASSERT_TRUE(becomesActive(flowOf(owner)));

    Hints hints = {.preferredFlow = flowOf(owner)};
    Ref<SipsnMessage> before = decoded(responseText("TCP a", "before"));
    Ref<SipsnMessage> stepped = decoded(responseText("TCP a", "stepped"));
    Ref<SipsnMessage> other = decoded(responseText("TCP a", "other"));
    Outgoing sent[2];
    atEachStepOf(
        11, [&] { component.send(before, hints); }, [&] { sent[0] = component.send(stepped, hints); },
        [&] { sent[1] = component.send(other, hints); },
        [&] {
            ASSERT_TRUE(sent[0].isSent());
            ASSERT_TRUE(sent[1].isSent());
            EXPECT_EQ(idOf(receiveMessage(peer)), "before");
            EXPECT_NE(idOf(receiveMessage(peer)), idOf(receiveMessage(peer)));
        });
}

TEST_F(RaceTest, AWriteThatFailsInASenderIsAnErrorOfItsMessage) {
    Component component("overrideHost a.test");
    keepBusy(component);
    Socket listener = Socket::listen(5070);
    for (int round = 0; round < 50; ++round) {
        Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
        Socket peer = listener.accept();
        ASSERT_TRUE(becomesActive(flowOf(owner)));

        std::vector<Outgoing> sent;
        for (int i = 0; i < 100; ++i) {
            if (i == round) siptpFlowOwnerTerminate(owner);
            sent.push_back(component.send(requestTo("tel:+1", std::to_string(i)), {.preferredFlow = flowOf(owner)}));
        }
        std::set<std::string> arrived;
        while (Ref<SipsnMessage> message = receiveMessage(peer)) arrived.insert(idOf(message));
        for (int i = 0; i < 100; ++i) {
            ASSERT_TRUE(sent[size_t(i)].waitForEnd());
            EXPECT_EQ(sent[size_t(i)].isSent(), arrived.contains(std::to_string(i))) << round << " " << i;
        }
    }
}

// As a SIP stack does. A sender is woken only when the run of the process is over.
static void runInProcess(std::function<void()> work) {
    Watch end;
    auto run = [&] {
        work();
        pbSignalAssert(end.signal);
    };
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, call, Ref(probe(run)), "test");
    pbProcessSchedule(process);
    pbSignalWait(end.signal);
    pbProcessHalt(process);
    pb___ProcessEndWait(process);
}

TEST_F(RaceTest, WhatIsLeftToASenderGoesBeforeWhatFollows) {
    Component component("overrideHost a.test");
    keepBusy(component);
    Socket listener = Socket::listen(5070);
    for (int round = 0; round < 20; ++round) {
        Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
        Socket peer = listener.accept();
        ASSERT_TRUE(becomesActive(flowOf(owner)));
        bool isMessageNext = round % 2;
        Outgoing first, second;
        runInProcess([&] {
            first = component.send(requestTo("tel:+1", "first"), {.preferredFlow = flowOf(owner)});
            if (isMessageNext)
                second = component.send(requestTo("tel:+1", "second"),
                                        {.preferredFlow = flowOf(owner), .filters = Filters{{pass}}});
            else siptpFlowOwnerTerminate(owner);
            peer.isReadable(moment);  // meanwhile the flow may run
        });
        ASSERT_EQ(idOf(receiveMessage(peer)), "first") << round;
        EXPECT_TRUE(first.isSent());
        if (isMessageNext) EXPECT_EQ(idOf(receiveMessage(peer)), "second");
        else EXPECT_TRUE(peer.waitForClose());
    }
}

TEST_F(RaceTest, DatagramsPassNoBusySender) {
    Component component("overrideHost a.test");
    Socket phone = Socket::udp(5070);
    Hints hints = {.location = locationAt(SIPBN_TRANSPORT_UDP, 5070)};
    for (int round = 0; round < 200; ++round) {
        keepBusy(component);
        for (int i = 0; i < 40; ++i) {
            if (i == round % 40) component.receive();  // from here on they could be sent at once
            component.send(requestTo("sip:a", std::to_string(i)), hints);
        }
        for (int i = 0; i < 40; ++i) ASSERT_EQ(idOf(decoded(phone.receiveFrom().bytes)), std::to_string(i));
    }
}

// Each client keeps a window of requests in flight and wants every answer, in order.
TEST_F(RaceTest, AnswersManyPeersInOrderUnderLoad) {
    constexpr int window = 20;
    constexpr int count = 2000;
    Component component("overrideHost a.test; rfc3581Incoming true; rfc3581Outgoing true; maxFlows 50");
    auto client = [](bool isUdp) {
        Socket socket = isUdp ? Socket::udp() : Socket::connect(sipPort);
        for (int i = 0; i < count + window; ++i) {
            std::string request = requestText(isUdp ? "UDP a.test;rport" : "TCP a.test", std::to_string(i));
            if (i < count && isUdp) socket.sendTo(request, sipPort);
            if (i < count && !isUdp) socket.send(request);
            if (i < window) continue;
            Ref<SipsnMessage> answer = isUdp ? decoded(socket.receiveFrom().bytes) : receiveMessage(socket);
            ASSERT_EQ(idOf(answer), std::to_string(i - window)) << (isUdp ? "UDP" : "TCP");
        }
    };

    std::optional<Answerer> answerer(std::in_place, component);
    std::vector<std::future<void>> clients;
    for (int i = 0; i < 8; ++i) clients.push_back(std::async(std::launch::async, client, i % 2));

    // Meanwhile the taker moves from worker to worker, and the reader after it.
    for (auto& running : clients) {
        while (running.wait_for(10ms) != std::future_status::ready) {
            answerer.emplace(component);
            component.setOptions(Ref(siptpOptionsCreateFrom(component.options())));
        }
    }
}

TEST_F(RaceTest, AComponentCanGoInTheMidstOfTraffic) {
    Ref<InStack> stack = loopbackStack();
    for (int port = 6000; port < 6030; ++port) {
        Socket udp = Socket::udp();
        Component component(optionsWith("overrideHost a.test; port " + std::to_string(port), stack));
        Socket tcp = Socket::connect(port);
        Answerer first(component), second(component);
        for (int i = 0; i < 100; ++i) {
            udp.sendTo(requestText(viaOf("UDP", udp)), port);
            tcp.send(requestText("TCP a.test:1"));
        }
    }
}
