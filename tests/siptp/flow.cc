// The life of flows: owners, users, idleness, termination and the limit on their number.
#include "siptp/fixtures.h"
#include "support/probe.h"

// The tests bring flows to life by a peer's datagram, by a peer's connection or by an owner, and
// then follow them to their end through signals. A flow is held by its owner, its users and the
// incoming messages that came on it; a plain reference to it does not keep it from ending. The
// tests therefore drop these holders one at a time and check when the flow becomes idle, makes
// room for another or closes. Shutdown, bursts of connections and a flow without a component are
// tried at the end.
struct FlowTest : SiptpTest {};

// The flow that a datagram from the socket comes on; null when it is dropped.
static Ref<SiptpFlow> flowFrom(const Socket& phone, const Component& component,
                               std::chrono::milliseconds limit = patience) {
    phone.sendTo(requestText(viaOf("UDP", phone)), sipPort);
    // The incoming message is released on return, so the flow comes back with no holder and is
    // idle from then on unless the caller gives it one.
    return component.receive(limit).flow();
}

TEST_F(FlowTest, TellsWhatItIs) {
    NameServer server("--host-record=localhost,127.0.0.1");  // the name that /etc/hosts has for the address
    Component component("flags SIPTP_FLAG_VIA_ADDRESS");
    Socket phone = Socket::udp(5070);
    Ref<SiptpFlow> udp = flowFrom(phone, component);
    // A UDP flow has no socket of its own. It shares the component's port, so its local address is
    // port 5060 and its IRI needs no port.
    EXPECT_EQ(siptpFlowType(udp), SIPTP_FLOW_TYPE_VIRTUAL);
    EXPECT_EQ(printed(siptpFlowRemoteAddress(udp)), "127.0.0.1:5070;transport=udp");
    EXPECT_EQ(printed(siptpFlowLocalAddress(udp)), "127.0.0.1:5060;transport=udp");
    EXPECT_EQ(printed(siptpFlowLocalIri(udp)), "sip:localhost;transport=udp");
    // A further datagram from the same address finds the same flow.
    EXPECT_EQ(flowFrom(phone, component), udp);

    Socket listener = Socket::listen(5070);
    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
    ASSERT_TRUE(becomesActive(flowOf(owner)));
    EXPECT_EQ(siptpFlowType(flowOf(owner)), SIPTP_FLOW_TYPE_OUTGOING);
    // The system picks the local port of an outgoing connection, so the expected IRI is built from
    // what the flow reports.
    std::string port = std::to_string(siptpAddressPort(Ref(siptpFlowLocalAddress(flowOf(owner)))));
    EXPECT_EQ(printed(siptpFlowLocalIri(flowOf(owner))), "sip:localhost:" + port + ";transport=tcp");
}

TEST_F(FlowTest, FailsWhenItsConnectionIsRefused) {
    Component component;
    // Nobody listens on 5070, yet the owner is created. The refusal shows later, as an error of
    // the flow.
    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
    ASSERT_TRUE(owner);
    Ref<SiptpFlow> flow = flowOf(owner);

    // A watcher may ask the flow from inside its signal.
    std::atomic<int> sawError = -1;
    // An active flow has to have a local IRI; one that did not become active may lack it.
    auto ask = [&] { sawError = siptpFlowError(flow) && (siptpFlowHasLocalIri(flow) || !siptpFlowActive(flow)); };
    Ref<PbSignalable> asker = pbSignalableCreateWithSignalFunc(call, Ref(probe(ask)));
    siptpFlowEndAddSignalable(flow, asker);
    // The value -1 means that the watcher has not run yet. The wait ends with its first verdict, 0
    // or 1, and the next check tells which.
    ASSERT_TRUE(eventually([&] { return sawError != -1; }));
    EXPECT_EQ(sawError, 1);
    EXPECT_FALSE(siptpFlowActive(flow));
}

TEST_F(FlowTest, HasOneOwnerAndAnyNumberOfUsers) {
    Component component;
    Ref<SiptpLocation> location = locationAt(SIPBN_TRANSPORT_UDP, 5070);
    // The 2 is an extra bit that must be dropped: the flow reports SIPTP_FLOW_FLAG_PRIVATE alone.
    Ref<SiptpFlowOwner> owner = component.own(location, SIPTP_FLOW_FLAG_PRIVATE | 2);
    Ref<SiptpFlow> flow = flowOf(owner);
    ASSERT_TRUE(becomesActive(flow));
    EXPECT_EQ(siptpFlowFlags(flow), SIPTP_FLOW_FLAG_PRIVATE);
    EXPECT_FALSE(component.own(location)) << "there is one UDP flow for each address";
    EXPECT_TRUE(isNull(siptpFlowOwnerTryCreateWithFlow(flow, nullptr)));
    EXPECT_TRUE(component.send(requestTo("sip:a.test"), {.location = location}).hasFailed()) << "it is private";

    Watch update;
    siptpFlowUpdateAddSignalable(flow, update);
    // Setting the flags that the flow already has is no update. Clearing them is one, and it opens
    // the flow to the request that failed before.
    siptpFlowOwnerSetFlags(owner, SIPTP_FLOW_FLAG_PRIVATE);
    EXPECT_FALSE(update.isTold());
    siptpFlowOwnerSetFlags(owner, 0);
    EXPECT_TRUE(update.isTold());
    EXPECT_EQ(component.send(requestTo("sip:a.test"), {.location = location}).flow(), flow);

    Ref<SiptpFlowUser> first = siptpFlowUserCreate(flow, nullptr);
    Ref<SiptpFlowUser> second = siptpFlowUserCreate(flow, nullptr);
    // These two are independent: "unused" looks at users and "unowned" at the owner. The first is
    // told when the second user goes, although the owner is still there.
    Watch unused, unowned;
    siptpFlowUnusedAddAlertable(flow, unused);
    siptpFlowUnownedAddAlertable(flow, unowned);
    first = nullptr;
    EXPECT_FALSE(unused.isTold());
    second = nullptr;
    EXPECT_TRUE(unused.isTold());
    EXPECT_FALSE(unowned.isTold());
    // The flow has no users now, but its owner keeps it from being idle.
    EXPECT_EQ(siptp___FlowIdleTime(flow), 0);
    owner = nullptr;
    EXPECT_TRUE(unowned.isTold());
    // Once the owner has gone, the same flow can be given a new one.
    EXPECT_FALSE(isNull(siptpFlowOwnerTryCreateWithFlow(flow, nullptr)));
}

TEST_F(FlowTest, EndsOnADesiredTerminationWhenItsLastHolderLeaves) {
    Component component;
    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_UDP, 5070));
    Ref<SiptpFlow> flow = flowOf(owner);
    Ref<SiptpFlowUser> user = siptpFlowUserCreate(flow, nullptr);
    // The wish alone ends nothing while the flow is held. The owner goes first and the user keeps
    // the flow for the whole moment; it ends without an error when the user goes too.
    siptpFlowOwnerSetTerminateDesired(owner);
    EXPECT_TRUE(siptpFlowTerminateDesired(flow));
    owner = nullptr;
    EXPECT_FALSE(ends(flow, moment));
    user = nullptr;
    EXPECT_TRUE(ends(flow));
    EXPECT_FALSE(siptpFlowError(flow));
}

TEST_F(FlowTest, EndsOnADesiredTerminationWhenItsTimeIsUp) {
    // The owner stays throughout, so it is the time limit that ends the flow, not a holder that
    // leaves.
    Component component("flowMaxTerminateDesiredTime 50");
    Ref<SiptpLocation> location = locationAt(SIPBN_TRANSPORT_UDP, 5070);
    Ref<SiptpFlowOwner> owner = component.own(location);
    siptpFlowOwnerSetTerminateDesired(owner);
    EXPECT_TRUE(ends(flowOf(owner)));
    EXPECT_TRUE(component.own(location)) << "a flow that has ended is in nobody's way";
}

TEST_F(FlowTest, ClosesWhenIdleButNotWhileAMessageWaitsOrIsHeld) {
    // The maximum is below the minimum on purpose: the flow must still be left open for the
    // minimum of 50 ms. A moment is 100 ms, so a flow that was wrongly idle would close within it.
    Component component("flowMinIdleTime 50; flowMaxIdleTime 10");
    Socket phone = Socket::connect(sipPort);
    phone.send(requestText("TCP a.test"));
    // The message is left in the queue here, so the first check covers a message that waits, and
    // the one after receive() covers a message that is held.
    ASSERT_TRUE(component.waitForAlert());
    EXPECT_FALSE(phone.waitForClose(moment));
    Incoming request = component.receive();
    Ref<SiptpFlow> flow = request.flow();
    EXPECT_FALSE(phone.waitForClose(moment));

    // The clock is read before the release, so the measured time can't come out too short for that
    // reason. The bound of 48 ms leaves 2 ms of play below the 50.
    auto released = std::chrono::steady_clock::now();
    request = {};
    EXPECT_TRUE(eventually([&] { return phone.send("\r\n\r\n") && phone.isReadable(5ms); }))
        << "keep-alives don't count";
    EXPECT_GE(std::chrono::steady_clock::now() - released, 48ms);
    EXPECT_FALSE(siptpFlowEnd(flow)) << "it waits for the peer";

    // The component has closed its own direction only. The phone can still send, and the flow ends
    // when the phone closes as well.
    phone.send(requestText("TCP a.test", "late"));
    EXPECT_EQ(component.receive().id(), "late");
    phone = {};
    EXPECT_TRUE(ends(flow));
    EXPECT_FALSE(siptpFlowError(flow));
}

TEST_F(FlowTest, MakesRoomByEndingTheLongestIdle) {
    TraceRecord trace;
    Component component("maxFlows 3; flowMinIdleTime 30; overrideHost a.test");
    Socket phones[] = {Socket::udp(), Socket::udp(), Socket::udp(), Socket::udp(), Socket::udp()};
    Ref<SiptpFlowUser> users[3];
    Ref<SiptpFlow> flows[3];
    for (int i = 0; i < 3; ++i) {
        flows[i] = flowFrom(phones[i], component);
        // The users keep all three flows from being idle, so the limit of 3 leaves no room: a new
        // datagram, an own flow and a connection are each turned away.
        users[i] = siptpFlowUserCreate(flows[i], nullptr);
    }
    EXPECT_FALSE(flowFrom(phones[3], component, moment)) << "all are in use";
    EXPECT_TRUE(
        trace.waitFor("! [siptp___ComponentFlowsProcessFunc()] siptp___ComponentFlowsTryPrepareRegisterFlow(): false, "
                      "dropping packet from 127.0.0.1:" +
                      std::to_string(phones[3].port())));
    EXPECT_FALSE(component.own(locationAt(SIPBN_TRANSPORT_UDP, 5070)));
    EXPECT_TRUE(Socket::connect(sipPort).waitForClose());

    // Flow 2 is released first and has been idle for over 40 ms when flow 1 follows. Both pass the
    // minimum of 30, and flow 2 stays the longest idle: it goes for phones[3], flow 1 goes for
    // phones[4], and flow 0 stays because it has a user.
    for (int i : {2, 1}) {
        users[i] = nullptr;
        ASSERT_TRUE(eventually([&] { return siptp___FlowIdleTime(flows[i]) > 40; }));
    }
    EXPECT_TRUE(flowFrom(phones[3], component));
    EXPECT_TRUE(ends(flows[2]));
    EXPECT_FALSE(siptpFlowEnd(flows[1]));
    EXPECT_TRUE(flowFrom(phones[4], component));
    EXPECT_TRUE(ends(flows[1]));
    EXPECT_FALSE(siptpFlowEnd(flows[0]));
}

// Keeps each low-priority worker from its work until its signal is asserted.
static std::vector<Ref<PbSignal>> blockWorkers() {
    // The caller has to assert all returned signals, or the workers stay blocked for the rest of
    // the program. The signals are in the order of the workers.
    Ref<PbProcessDomain> workers = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
    std::vector<Ref<PbSignal>> signals;
    for (int64_t worker = 0; worker < pbProcessDomainThreadCount(workers); ++worker) {
        Ref<PbSignal> goOn = signals.emplace_back(pbSignalCreate());
        Ref<PbSignal> isBlocked = pbSignalCreate();
        Ref<PbObj> block = probe([=] {
            pbSignalAssert(isBlocked);
            pbSignalWait(goOn);
        });
        // Each blocker is tied to one worker by number; otherwise a free worker could take two of
        // them in turn and another would get none.
        Ref<PbProcess> process = pb___ProcessCreateOnThread(workers, worker, call, block, "blocker");
        pbProcessSchedule(process);
        // Waiting here makes sure that the worker is really held before the next one is treated,
        // so all of them are blocked on return.
        pbSignalWait(isBlocked);
        pbProcessHalt(process);
    }
    return signals;
}

// The workers go on one by one. When the registry does so before many others, it has to accept some connections itself.
// Its worker is not known, so both orders are tried.
TEST_F(FlowTest, AdmitsNoMoreThanItsLimitOfABurstOfConnections) {
    for (bool isBackwards : {false, true}) {
        int port = isBackwards ? 6000 : 6001;
        // An idle time of 600000 ms keeps admitted flows from giving way to later ones, so the
        // first 150 stay and the count is exact. Each round has a port of its own.
        Component component("maxFlows 150; flowMinIdleTime 600000; overrideHost a.test; port " + std::to_string(port));
        // The workers are blocked after the ports are open. The system completes the 200
        // connections by itself, and they pile up until the workers go on.
        std::vector<Ref<PbSignal>> goOn = blockWorkers();
        std::vector<Socket> phones;
        for (int i = 0; i < 200; ++i) phones.push_back(Socket::connect(port));
        for (size_t i = 0; i < goOn.size(); ++i) {
            pbSignalAssert(goOn[isBackwards ? goOn.size() - 1 - i : i]);
            // The pause gives each worker a head start on the next, which makes the order matter.
            std::this_thread::sleep_for(20ms);
        }

        // The component sends nothing to a phone that it admits, so a readable socket means a
        // connection that was closed.
        auto isRefused = [](Socket& phone) { return phone.isReadable(0ms); };
        // Of 200 connections, 150 are admitted and 50 refused.
        EXPECT_TRUE(eventually([&] { return std::ranges::count_if(phones, isRefused) == 50; }));
        // The phones that are left must be served as well, not just left open: each one gets a
        // request through.
        for (Socket& phone : phones) {
            if (isRefused(phone)) continue;
            phone.send(requestText("TCP a.test"));
            EXPECT_TRUE(component.receive().incoming);
        }
    }
}

TEST_F(FlowTest, AdmitsOnlyOwnedFlowsWhenToldSo) {
    Component component("flags SIPTP_FLAG_EXPLICIT_FLOWS_ONLY");
    // The port is fixed so that the owner below can name the phone's address.
    Socket phone = Socket::udp(5070);
    EXPECT_FALSE(Socket::connect(sipPort).isOpen());
    EXPECT_FALSE(flowFrom(phone, component, moment));
    EXPECT_TRUE(component.send(requestTo("sip:127.0.0.1:5070")).hasFailed());

    Ref<SiptpFlowOwner> owner = component.own(locationAt(SIPBN_TRANSPORT_UDP, 5070));
    EXPECT_EQ(flowFrom(phone, component), flowOf(owner));
    EXPECT_TRUE(component.send(requestTo("sip:127.0.0.1:5070")).isSent());
}

TEST_F(FlowTest, AreAllEndedInTimeForAShutdown) {
    Component component;
    // This peer keeps its end open to the last, so the component can't count on it to finish a
    // termination.
    Socket neverCloses = Socket::connect(sipPort);
    neverCloses.send(requestText("TCP a.test"));
    Incoming held = component.receive();
    Ref<SiptpFlow> idle = flowFrom(Socket::udp(), component);

    // The first stage lets go of idle flows and admits no new ones, but a flow that is held can
    // still send its answer.
    component.setFlags(SIPTP_FLAG_NO_FLOWS);
    EXPECT_TRUE(ends(idle));
    EXPECT_TRUE(component.answer(held).isSent());
    EXPECT_FALSE(flowFrom(Socket::udp(), component, moment));
    EXPECT_FALSE(component.own(locationAt(SIPBN_TRANSPORT_UDP, 5070)));
    EXPECT_TRUE(Socket::connect(sipPort).waitForClose());

    // The second stage ends the held flow too, although the message is not released. As the peer
    // does not close, this may take a while, hence the 20 s.
    component.setFlags(SIPTP_FLAG_NO_FLOWS | SIPTP_FLAG_NO_FLOWS_TERMINATE);
    EXPECT_TRUE(ends(held.flow(), 20s));
}

TEST_F(FlowTest, OutlivesItsComponentUntilItsLastReferenceGoes) {
    Socket listener = Socket::listen(5070);
    // The component is a temporary and is gone after this statement. The owner alone keeps the
    // flow and lets it finish connecting.
    Ref<SiptpFlowOwner> owner = Component().own(locationAt(SIPBN_TRANSPORT_TCP, 5070));
    Socket peer = listener.accept();
    ASSERT_TRUE(becomesActive(flowOf(owner)));
    // Nobody will fetch this message, and it must not bring the connection down.
    peer.send(requestText("TCP nobody.takes.it"));
    EXPECT_FALSE(peer.waitForClose(moment));

    Watch end;
    // The watch is added while the owner still leads to the flow. The test keeps no reference of
    // its own, so the last one goes with the owner, and the end must be signalled all the same.
    siptpFlowEndAddSignalable(flowOf(owner), end);
    owner = nullptr;
    EXPECT_TRUE(peer.waitForClose());
    EXPECT_TRUE(end.wait(20s));
}

TEST_F(FlowTest, WorksWithoutAComponent) {
    Ref<InUdpChannel> channel = inUdpChannelTryCreate(loopbackStack(), nullptr, nullptr, nullptr, 5062, 0, nullptr);
    Ref<SiptpOptions> options = optionsWith("maxReceiveQueueLength 2");
    Ref<SiptpFlow> flow = siptp___FlowCreateUdp(channel, sipAddress(SIPBN_TRANSPORT_UDP, 5070), options, 300, nullptr);
    // The queue holds 2. The rubbish takes one place although it is no message, "1" takes the
    // other, and "2" is dropped. On receiving, the rubbish is skipped, so "1" is all that comes.
    for (const std::string& bytes : {std::string("rubbish"), requestText("UDP a.test", "1"), requestText("UDP a", "2")})
        siptp___FlowVirtualUdpReceived(
            flow, Ref(inUdpPacketCreateWithPayload(udpAddress("127.0.0.1", 5070), Ref(pb::buffer(bytes)))));
    Watch waiting;
    siptp___FlowReceiveAddAlertable(flow, waiting);
    ASSERT_TRUE(waiting.wait());
    EXPECT_EQ(idOf(Ref(siptp___FlowReceive(flow))), "1");
    EXPECT_TRUE(isNull(siptp___FlowReceive(flow)));

    // Each job is waited for to its end, whatever the outcome, since its result counts only then.
    auto resultOf = [&](size_t bodySize) {
        Ref<SiptpFlowSendJob> job =
            siptp___FlowSendJobCreate(requestTo("sip:a", "1", bodySize), nullptr, nullptr, nullptr, nullptr);
        siptp___FlowSend(flow, job);
        eventually([&] { return siptp___FlowSendJobEnd(job); });
        return siptp___FlowSendJobSendResult(job);
    };
    EXPECT_EQ(resultOf(0), SIPTP___FLOW_SEND_RESULT_SENT);
    // The same request passes without a body, and 50 bytes more take it over the size that the
    // flow allows for a datagram.
    EXPECT_EQ(resultOf(50), SIPTP___FLOW_SEND_RESULT_ERROR_MTU);
    siptp___FlowTerminate(flow);
    ASSERT_TRUE(ends(flow));
    // A job that is given to an ended flow must end as well, with an error, and not leave its
    // sender waiting.
    EXPECT_EQ(resultOf(0), SIPTP___FLOW_SEND_RESULT_ERROR_FLOW);
}
