// The component: its ports, the objects that it follows, and its own name.
#include "cs/cs.h"
#include "in/name_server.h"
#include "siptp/fixtures.h"

// The tests put a component on loopback stacks, drive it with options, plain sockets and a private
// name server, and look at the IRI that it shows and the messages that it takes in. Changed
// options work their way in by and by, so setOptions() waits until they are in effect, and
// awaitIri() and eventually() poll for what follows from them. Port numbers are fixed, and a test
// relies on the fixture's destructor to have waited until the objects of the test before it are
// freed.
struct ComponentTest : SiptpTest {};

TEST_F(ComponentTest, NamesItselfByItsPortsAndFlags) {
    NameServer server("--host-record=localhost,127.0.0.1");  // the name that /etc/hosts has for the address
    // One component goes through these rows in order, so a row also tests the change from the row
    // before. The port shows when it is asked for or is not 5060, and a transport shows when the
    // other one is disabled. With both disabled there is no IRI.
    const std::pair<const char*, const char*> cases[] = {
        {"", "sip:localhost"},
        {"flags SIPTP_FLAG_IRI_PORT", "sip:localhost:5060"},
        {"flags SIPTP_FLAG_IRI_ADDRESS", "sip:127.0.0.1"},
        {"overrideHost own.test", "sip:own.test;maddr=127.0.0.1"},
        {"overrideHost own.test; flags SIPTP_FLAG_IRI_OMIT_MADDR", "sip:own.test"},
        {"flags SIPTP_FLAG_DISABLE_TCP", "sip:localhost;transport=udp"},
        {"flags SIPTP_FLAG_DISABLE_UDP; port 5070", "sip:localhost:5070;transport=tcp"},
        {"flags SIPTP_FLAG_DISABLE_UDP|SIPTP_FLAG_DISABLE_TCP", "(null)"},
    };
    Ref<InStack> stack = loopbackStack();
    Component component(optionsWith("", stack));
    for (auto [configuration, iri] : cases) {
        component.setOptions(optionsWith(configuration, stack));
        EXPECT_EQ(component.awaitIri(iri), iri) << configuration;
    }
}

TEST_F(ComponentTest, ShowsANameOnlyWithTheAddressThatItLeadsTo) {
    NEEDS_IPV6();
    NameServer server(
        "--ptr-record=2.0.0.127.in-addr.arpa,two.test --host-record=two.test,192.0.2.1 "
        "--host-record=two.test,192.0.2.2 "
        "--ptr-record=3.0.0.127.in-addr.arpa,nowhere.test");
    outputOf(
        "ip address replace 127.0.0.2/8 dev lo; ip address replace 127.0.0.3/8 dev lo; "
        "ip address replace 127.0.0.4/8 dev lo");
    // The addresses were added from outside the program, so its picture of the interfaces has to
    // be renewed before stacks are put on them.
    rereadInterfaces();
    const std::pair<const char*, const char*> cases[] = {
        {"127.0.0.2", "sip:two.test;maddr=127.0.0.2"},
        {"127.0.0.3", "sip:127.0.0.3"},
        {"127.0.0.4", "sip:127.0.0.4"},
        {"::1", "sip:[::1]"},
    };
    for (auto [address, iri] : cases) {
        Component component(optionsWith("", loopbackStack(address)));
        EXPECT_EQ(component.awaitIri(iri), iri);
    }
    // Failed expectations don't leave the test early, so this is reached after them and lo is as
    // before for the tests that follow.
    outputOf("for a in 2 3 4; do ip address del 127.0.0.$a/8 dev lo; done");
}

TEST_F(ComponentTest, ShowsTheMappedAddress) {
    Ref<InMapStaticOptions> mapping = inMapStaticOptionsRestore(store("host 192.0.2.7"));
    Ref<InMapStaticStack> backend = inMapStaticStackCreate(mapping, nullptr);
    Ref<InMapOptions> mapOptions = inMapOptionsCreate();
    inMapOptionsSetBackendStack(&mapOptions, inMapStaticStackObj(backend));
    Ref<SiptpOptions> options = optionsWith("flags SIPTP_FLAG_IRI_ADDRESS; overrideHost own.test");
    siptpOptionsSetInMapStack(&options, Ref(inMapStackCreate(mapOptions, nullptr)));
    Component component(options);
    EXPECT_EQ(component.awaitIri("sip:192.0.2.7;maddr=192.0.2.7"), "sip:192.0.2.7;maddr=192.0.2.7");

    Socket phone = Socket::udp();
    phone.sendTo(requestText(viaOf("UDP", phone)), sipPort);
    Incoming request = component.receive();
    ASSERT_TRUE(request.incoming);
    EXPECT_EQ(printed(siptpFlowLocalAddress(request.flow())), "192.0.2.7:5060;transport=udp");
}

TEST_F(ComponentTest, WaitsForAllObjectsThatItsOptionsName) {
    TraceRecord trace;
    // Neither name is in the object table yet, so the first try to open the ports fails and a
    // retry is set for 1000 ms later.
    Component component(Ref(siptpOptionsRestore(store("inStackName net; inFilterName filter; overrideHost a.test"))));
    EXPECT_TRUE(trace.has("IN_UDP_CHANNEL: configuration invalid"));
    EXPECT_TRUE(trace.waitFor("starting timer: 1000 ms"));

    Ref<InStack> stack = loopbackStack();
    // The stack alone is not enough. The next try still lacks the filter, and the delay doubles
    // from 1000 to 2000 ms.
    csObjectTableSet(Ref(csObjectRecordCreate(text("net"), inStackObj(stack))));
    EXPECT_TRUE(trace.waitFor("starting timer: 2000 ms"));
    EXPECT_FALSE(Socket::connect(sipPort).isOpen()) << "a filter that is asked for and missing must not admit all";

    Watch update;
    // The watch is in place before the filter appears, so that the update that it brings can't
    // slip by unseen.
    siptpComponentUpdateAddSignalable(component, update);
    Ref<InFilter> filter = inFilterCreate(Ref(inFilterOptionsCreate()), nullptr);
    csObjectTableSet(Ref(csObjectRecordCreate(text("filter"), inFilterObj(filter))));
    EXPECT_TRUE(update.wait());
    EXPECT_EQ(component.awaitIri("sip:a.test;maddr=127.0.0.1"), "sip:a.test;maddr=127.0.0.1");

    // Removing the names is a change that the component follows too: it gives up its ports and its
    // IRI. It also leaves the table without these names for later tests.
    csObjectTableDelByName(text("net"));
    csObjectTableDelByName(text("filter"));
    EXPECT_EQ(component.awaitIri("(null)"), "(null)");
}

TEST_F(ComponentTest, TakesAPortSoonWhenItComesFree) {
    // The captured port is counted up by each call, from 6001 on, so a try that was too slow
    // leaves nothing behind for the next one.
    auto isSoon = [port = 6000]() mutable {
        Socket occupant = Socket::udp(++port);
        std::string iri = "sip:127.0.0.1:" + std::to_string(port);
        Component component("flags SIPTP_FLAG_IRI_ADDRESS; port " + std::to_string(port));
        // The occupant holds the UDP port alone. TCP is open, and the IRI says so; the parameter
        // goes when UDP has joined it.
        EXPECT_EQ(component.iri(), iri + ";transport=tcp");
        occupant = {};
        auto begin = std::chrono::steady_clock::now();
        EXPECT_EQ(component.awaitIri(iri), iri);
        // The limit is half of the 1000 ms that the first regular retry takes, so waiting for that
        // retry would fail here.
        return std::chrono::steady_clock::now() - begin < 500ms;
    };
    EXPECT_TRUE(eventually(isSoon)) << "a socket that is just closing must not cost a second";
}

TEST_F(ComponentTest, ReopensItsListenerOnTheSamePortAtOnce) {
    Component component("flags SIPTP_FLAG_DISABLE_UDP");
    Socket phone = Socket::connect(sipPort);
    phone.send(requestText("TCP a.test", "before"));
    EXPECT_EQ(component.receive().id(), "before");

    component.setOptions(optionsWith("flags SIPTP_FLAG_DISABLE_UDP"));  // another stack
    // Connecting is tried until the new listener is there. The phone's own connection stays
    // untouched, and it is the one that sends "after".
    EXPECT_TRUE(eventually([] { return Socket::connect(sipPort).isOpen(); }));
    phone.send(requestText("TCP a.test", "after"));
    EXPECT_EQ(component.receive().id(), "after") << "a connection outlives its listener";
}

TEST_F(ComponentTest, KeepsAFormerUdpChannelForTheFlowsThatAreHeld) {
    // The old flow and the stranger's flow fill the limit of 2, so the phone's new flow on port
    // 5070 needs one of them to go.
    Component component("maxFlows 2");
    Socket phone = Socket::udp();
    Socket stranger = Socket::udp();
    phone.sendTo(requestText(viaOf("UDP", phone)), sipPort);
    Incoming held = component.receive();
    Ref<SiptpFlow> oldFlow = held.flow();

    Ref<SiptpOptions> moved = component.options();
    siptpOptionsSetPort(&moved, 5070);
    component.setOptions(moved);
    EXPECT_TRUE(siptpFlowTerminateDesired(oldFlow));

    // The stranger sends first, but the next message comes from the phone: the former port serves
    // the flows that it has and starts no new ones.
    stranger.sendTo(requestText("UDP a.test", "stale"), sipPort);
    phone.sendTo(requestText("UDP a.test", "old"), sipPort);
    EXPECT_EQ(component.receive().flow(), oldFlow);
    stranger.sendTo(requestText("UDP a.test"), 5070);
    component.receive();
    phone.sendTo(requestText("UDP a.test", "new"), 5070);
    Ref<SiptpFlow> newFlow = component.receive().flow();
    EXPECT_NE(newFlow, oldFlow);
    EXPECT_FALSE(siptpFlowEnd(oldFlow)) << "the stranger's flow must give way";

    EXPECT_EQ(component.answer(held).flow(), newFlow) << "an answer is located, and so takes the current channel";
    EXPECT_EQ(phone.receiveFrom().port, 5070);

    // The old flow was in use through the incoming message. The reference in oldFlow does not
    // count as a use, so the flow ends now.
    held = {};
    EXPECT_TRUE(ends(oldFlow));
    phone.sendTo(requestText("UDP a.test"), 5070);
    EXPECT_EQ(component.receive().flow(), newFlow);
    Ref<InStack> stack = loopbackStack();
    // The test opens the port itself, on a stack of its own, which fails for as long as the
    // component's former channel exists.
    auto isPortFree = [&] {
        return !isNull(inUdpChannelTryCreate(stack, nullptr, nullptr, nullptr, sipPort, 0, nullptr));
    };
    EXPECT_TRUE(eventually(isPortFree)) << "a flow that has ended must not keep its channel";
}

// The IN_STACK of a machine that loses its address and gets it back.
static void setAddress(InStack* stack, const char* address) {
    Ref<InOptions> options = inStackOptions(stack);
    inOptionsSetAddress(&options, ipAddress(address));
    inStackSetOptions(stack, options);
}

TEST_F(ComponentTest, ReopensItsUdpPortAtOnceThoughAFlowIsHeld) {
    Ref<InStack> stack = loopbackStack();
    Component component(optionsWith("overrideHost a.test", stack));
    Socket phone = Socket::udp(5070);
    phone.sendTo(requestText(viaOf("UDP", phone), "before"), sipPort);
    Incoming held = component.receive();
    ASSERT_EQ(held.id(), "before");

    // One whole round: a request in and its answer out. Datagrams sent while the port is closed
    // are lost, so the waits are short and eventually() sends again.
    auto isServed = [&] {
        phone.sendTo(requestText(viaOf("UDP", phone), "after"), sipPort);
        Incoming request = component.receive(50ms);
        return request.incoming && component.answer(request).isSent() && phone.isReadable(50ms);
    };
    setAddress(stack, "192.0.2.1");
    EXPECT_EQ(component.awaitIri("(null)"), "(null)");
    EXPECT_FALSE(siptpFlowEnd(held.flow())) << "its port is in nobody's way";
    setAddress(stack, "127.0.0.1");
    EXPECT_TRUE(eventually(isServed, 15s));
    // The request "before" has not been answered, so the first datagram that the phone reads
    // answers an "after".
    EXPECT_EQ(idOf(decoded(phone.receiveFrom().bytes)), "after");

    phone.sendTo(requestText(viaOf("UDP", phone), "held"), sipPort);
    held = component.receive();
    ASSERT_TRUE(held.incoming);
    component.setOptions(optionsWith("overrideHost a.test"));  // another stack
    EXPECT_TRUE(eventually(isServed, 15s));
    // This request came in on the former stack, and its answer must still find a way out.
    EXPECT_TRUE(component.answer(held).isSent());
}

TEST_F(ComponentTest, GoesByItsAddressWhileNameServersAreSilent) {
    ManualNameServer server;
    Socket silent = Socket::listen(53);
    Component component;
    Socket udp = Socket::udp();
    Socket tcp = Socket::connect(sipPort);
    udp.sendTo(requestText("UDP a.test", "1"), sipPort);
    tcp.send(requestText("TCP a.test", "1"));
    // The truncated answer sends the resolver to TCP, where the listener takes the connection and
    // says nothing. The accept() proves that the look-up hangs there before messages are expected.
    server.answerTruncated(server.nextQuestion());  // over TCP, the resolver waits for a minute
    Socket connection = silent.accept();
    // UDP and TCP may deliver in either order, so both requests carry the same Call-ID.
    EXPECT_EQ(component.receive().id(), "1");
    EXPECT_EQ(component.receive().id(), "1");
}

TEST_F(ComponentTest, LetsOnlyTheFirstPeerWaitForItsOwnName) {
    // The socket is bound and not read, so questions are neither answered nor refused.
    Socket silentNameServer = Socket::udp(53);
    ResolverFile resolver({"127.0.0.1"});  // gives up a name after 10 s
    // Without a negative cache, a failed look-up is not remembered by the stack, and the component
    // itself has to spare later peers the wait.
    Ref<InOptions> uncached = inStackOptions(loopbackStack());
    inOptionsSetDnsOptions(&uncached, Ref(inDnsOptionsRestore(store("negativeCacheTimeout 0"))));
    Component component(optionsWith("", inStackCreate(uncached, nullptr)));
    Socket first = Socket::udp();
    first.sendTo(requestText("UDP a.test", "1"), sipPort);
    first.sendTo(requestText("UDP a.test", "2"), sipPort);
    EXPECT_EQ(component.receive().id(), "1");
    EXPECT_EQ(component.receive().id(), "2");

    std::this_thread::sleep_for(1100ms);  // the name has grown old
    Socket second = Socket::udp();
    second.sendTo(requestText("UDP a.test", "3"), sipPort);
    // The limit is below the 4 s that the first peer waited. If the second had to wait as long,
    // nothing would come in time and the id would be "(null)".
    EXPECT_EQ(component.receive(3500ms).id(), "3") << "the first has waited for 4 s";
}
