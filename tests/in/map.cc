#include "cs/cs.h"
#include "in/channels.h"
#include "support/probe.h"

static Ref<InMapStaticStack> staticStack(const std::string& configuration) {
    return inMapStaticStackCreate(Ref(inMapStaticOptionsRestore(store(configuration))), nullptr);
}

static Ref<InMapOptions> optionsWithBackend(PbObj* backend) {
    Ref<InMapOptions> options = inMapOptionsCreate();
    inMapOptionsSetBackendStack(&options, backend);
    return options;
}

static Ref<InMapStack> natWith(const std::string& configuration) {
    return inMapStackCreate(optionsWithBackend(inMapStaticStackObj(staticStack(configuration))), nullptr);
}

// One element of a stored list of port mappings.
static std::string shift(int firstPort, int count, int offset) {
    return "{ portRange { firstPort " + std::to_string(firstPort) + "; count " + std::to_string(count) +
           "; }; offset " + std::to_string(offset) + "; };";
}

static const std::string publicHost = "host \"192.0.2.7\";";

TEST(MapOptions, StoreOnlyAValidName) {
    Ref<InMapOptions> options = inMapOptionsRestore(store("backendStackName nat"));
    inMapOptionsSetBackendStack(&options, pbStringObj(text("any object")));
    EXPECT_EQ(shown(Ref(inMapOptionsStore(options))), shown(store("backendStackName nat")));
    EXPECT_FALSE(inMapOptionsHasBackendStackName(Ref(inMapOptionsRestore(store("backendStackName \"no name\"")))));
}

TEST(MapStaticOptions, SkipWhatIsInvalidAndAlwaysStoreBothLists) {
    const std::pair<std::string, std::string> cases[] = {
        {"host \"a..b\"", "tcpPortMappings [ ]; udpPortMappings [ ]"},
        {"host \"2001:db8::1\"; udpPortMappings [ " + shift(1, 2, -65535) + " ]",
         "host \"2001:db8::1\"; tcpPortMappings [ ]; udpPortMappings [ " + shift(1, 2, -65535) + " ]"},
        {"host \"nat.test\"; tcpPortMappings [ { offset 1; }; word;" + shift(0, 1, 1) + shift(3, 4, 70000) +
             shift(1, 2, 5) + " ]",
         "host \"nat.test\"; tcpPortMappings [ " + shift(3, 4, 0) + shift(1, 2, 5) + " ]; udpPortMappings [ ]"},
    };
    for (auto [given, kept] : cases)
        EXPECT_EQ(shown(Ref(inMapStaticOptionsStore(Ref(inMapStaticOptionsRestore(store(given)))))),
                  shown(store(kept)));
}

TEST(MapStaticOptions, KeepMappingsInTheOrderInWhichTheyAreEdited) {
    auto from = [](int port) { return Ref(inMapStaticUdpPortMappingCreate(Ref(inUdpPortRangeCreate(port, 1)))); };
    Ref<InMapStaticOptions> empty = inMapStaticOptionsCreate();
    Ref<InMapStaticOptions> options = empty;
    inMapStaticOptionsAppendUdpPortMapping(&options, from(3));
    inMapStaticOptionsPrependUdpPortMapping(&options, from(1));
    inMapStaticOptionsInsertUdpPortMapping(&options, 1, from(2));
    inMapStaticOptionsSetUdpPortMappingAt(&options, 2, from(4));
    inMapStaticOptionsDelUdpPortMappingAt(&options, 0);
    ASSERT_EQ(inMapStaticOptionsUdpPortMappingsLength(options), 2);
    EXPECT_EQ(printed(inMapStaticOptionsUdpPortMappingAt(options, 0)), "firstPort=2, count=1, offset=0");
    EXPECT_EQ(printed(inMapStaticOptionsUdpPortMappingAt(options, 1)), "firstPort=4, count=1, offset=0");
    EXPECT_EQ(inMapStaticOptionsUdpPortMappingsLength(empty), 0);
    EXPECT_DEATH(
        inMapStaticOptionsSetTcpPortMappingsVector(&options, Ref(inMapStaticOptionsUdpPortMappingsVector(options))),
        "pbVectorContainsOnly");
}

// The mapped address, or the name of the error without its prefix.
static std::string outcomeOf(const Ref<InMapStaticMapTcp>& map) {
    if (!becomes(map, inMapStaticMapTcpEndAddSignalable)) return "no end";
    if (inMapStaticMapTcpHasMappedLocalAddress(map)) return printed(inMapStaticMapTcpMappedLocalAddress(map));
    return printed(inMapStaticMapResultToString(inMapStaticMapTcpResult(map)))
        .substr(strlen("IN_MAP_STATIC_MAP_RESULT_"));
}

TEST(StaticMapping, ShiftsAPortByTheFirstRangeThatHoldsIt) {
    std::string two = shift(5060, 10, 100) + shift(5000, 100, 1);

    struct {
        std::string mappings;
        int port;
        const char* outcome;
    } cases[] = {
        {"", 5060, "192.0.2.7:5060"},
        {two, 5069, "192.0.2.7:5169"},
        {two, 5070, "192.0.2.7:5071"},
        {two, 5100, "ERROR_PORT"},
        {shift(5060, 0, 1), 5060, "ERROR_PORT"},
        {shift(65000, 1000, 10), 65525, "192.0.2.7:65535"},
        {shift(65000, 1000, 10), 65526, "192.0.2.7:1"},
        {shift(1, 10, -10), 5, "192.0.2.7:65530"},
        {shift(1, 10, -65535), 1, "192.0.2.7:1"},
    };

    Ref<InStack> stack = loopbackStack();
    for (auto [mappings, port, outcome] : cases) {
        Ref<InMapStaticStack> nat = staticStack(publicHost + "tcpPortMappings [ " + mappings + " ]");
        Ref<InMapStaticMapTcp> map = inMapStaticMapTcpCreate(nat, stack, tcpAddress("10.0.0.1", port), nullptr);
        EXPECT_TRUE(inMapStaticMapTcpEnd(map));
        EXPECT_EQ(outcomeOf(map), outcome) << mappings << port;
    }
}

TEST(StaticMapping, TakesTheHostsAddressOfTheLocalVersion) {
    NEEDS_OWN_NETWORK();
    NameServer server("--host-record=both.test,192.0.2.7,2001:db8::7 --host-record=six.test,2001:db8::7");

    struct {
        const char* configuration;
        const char* localAddress;
        const char* outcome;
    } cases[] = {
        {"", "10.0.0.1", "ERROR_HOST"},
        {"host \"192.0.2.7\"", "fd00::1", "ERROR_IN_ADDRESS_VERSION"},
        {"host \"both.test\"", "10.0.0.1", "192.0.2.7:5060"},
        {"host \"both.test\"", "fd00::1", "[2001:DB8::7]:5060"},
        {"host \"six.test\"", "10.0.0.1", "ERROR_IN_ADDRESS_VERSION"},
        {"host \"none.test\"", "10.0.0.1", "ERROR_DNS"},
    };

    Ref<InStack> stack = loopbackStack();
    for (auto [configuration, localAddress, outcome] : cases) {
        Ref<InTcpAddress> local = tcpAddress(localAddress, 5060);
        EXPECT_EQ(outcomeOf(inMapStaticMapTcpCreate(staticStack(configuration), stack, local, nullptr)), outcome)
            << configuration;
    }
}

TEST(MapStack, SignalsANewBackEndAndNewOptionsApart) {
    Ref<InMapStaticStack> first = staticStack("");
    Ref<InMapStack> stack = inMapStackCreate(optionsWithBackend(inMapStaticStackObj(first)), nullptr);
    Ref<InMapStackPeer> peer = inMapStackPeer(stack);
    ASSERT_TRUE(peer);
    Watch newPeer;
    Watch newOptions;
    inMapStackPeerAddSignalable(stack, newPeer);
    in___MapStackConfigurationAddSignalable(stack, newOptions);

    inMapStackSetOptions(stack, optionsWithBackend(inMapStaticStackObj(first)));
    EXPECT_TRUE(newOptions.wait());
    EXPECT_FALSE(newPeer.isTold());
    EXPECT_EQ(Ref(inMapStackPeer(stack)), peer);

    Ref<InMapOptions> unusable = optionsWithBackend(inStackObj(loopbackStack()));
    inMapStackSetOptions(stack, unusable);
    EXPECT_TRUE(newPeer.wait());
    Ref<InMapOptions> applied;
    in___MapStackConfiguration(stack, &applied, &peer);
    EXPECT_EQ(applied, unusable);
    EXPECT_FALSE(peer);
}

TEST(MapStack, FollowsAConfiguredBackEndByName) {
    const std::string map = "map { sort IN_MAP_STACK; config { backendStackName nat; }; };";
    csConfigSetConfig(store("objects { " + map + " }"));
    Ref<InMapStack> stack = inMapStackFrom(Ref(csObjectTableLookupObjectByName(text("map"))));
    ASSERT_TRUE(stack);
    auto open = [&] { return Ref(inUdpChannelTryCreate(loopbackStack(), nullptr, stack, nullptr, -1, 0, nullptr)); };
    EXPECT_FALSE(open());

    auto configureHost = [&](const std::string& host) {
        csConfigSetConfig(
            store("objects { " + map + "nat { sort IN_MAP_STATIC_STACK; config { host \"" + host + "\"; }; }; }"));
    };
    configureHost("192.0.2.7");
    ASSERT_TRUE(eventually([&] { return inMapStackHasPeer(stack); }));
    Ref<InUdpChannel> earlier = open();
    configureHost("192.0.2.8");
    Ref<InUdpChannel> later = open();
    ASSERT_TRUE(becomes(earlier, inUdpChannelMappedAddSignalable));
    ASSERT_TRUE(becomes(later, inUdpChannelMappedAddSignalable));
    EXPECT_EQ(printed(inUdpChannelMappedLocalAddress(earlier)), printed(udpAddress("192.0.2.7", portOf(earlier))));
    EXPECT_EQ(printed(inUdpChannelMappedLocalAddress(later)), printed(udpAddress("192.0.2.8", portOf(later))));
    csConfigSetConfig(store(""));
}

struct MapBackEnd : SocketTest {};

TEST_F(MapBackEnd, IsUsedOnlyWhileItsSortIsRegistered) {
    auto createPeer = [](PbObj*, PbObj* backend) {
        auto refuse = []<class Peer>(PbObj*, Peer*, TrAnchor*) { return New<Peer>(nullptr); };
        return inMapStackPeerCreate(
            backend, [](PbObj*, TrAnchor*) {}, refuse, refuse, refuse);
    };
    Ref<PbObj> backend = probe(nullptr);
    Ref<InMapStackBackend> registration = inMapStackBackendCreate(testProbeSort(), createPeer, nullptr);
    EXPECT_DEATH(Ref(inMapStackBackendCreate(testProbeSort(), createPeer, nullptr)), "pbDictHasSortKey");

    Ref<InMapStack> refusing = inMapStackCreate(optionsWithBackend(backend), nullptr);
    EXPECT_EQ(Ref(inMapStackPeerBackend(Ref(inMapStackPeer(refusing)))), backend);
    EXPECT_TRUE(isNull(inTcpChannelListenerTryCreate(loopbackStack(), nullptr, refusing, nullptr, -1, 0, nullptr)));

    registration = nullptr;
    EXPECT_TRUE(isNull(in___MapStackBackendTryCreatePeer(backend)));
}

struct MappedChannel : SocketTest {
    Ref<InStack> stack = loopbackStack("127.0.0.1", "tcpOptions { blacklistEnabled true; }");

    Ref<InTcpChannel> connectTo(int port, InMapStack* nat) {
        return inTcpChannelTryCreate(stack, nullptr, nat, nullptr, -1, tcpAddress("127.0.0.1", port), 0, nullptr);
    }
};

TEST_F(MappedChannel, EachProtocolHasItsOwnPorts) {
    Ref<InMapStack> nat = natWith(publicHost + "tcpPortMappings [ " + shift(5060, 1, 1) + " ]; udpPortMappings [ " +
                                  shift(5060, 1, 2) + " ]");
    Ref<InUdpChannel> udp = inUdpChannelTryCreate(stack, nullptr, nat, nullptr, 5060, 0, nullptr);
    ASSERT_TRUE(becomes(udp, inUdpChannelMappedAddSignalable));
    EXPECT_EQ(printed(inUdpChannelMappedLocalAddress(udp)), "192.0.2.7:5062");
    EXPECT_EQ(printed(inUdpChannelLocalAddress(udp)), "127.0.0.1:5060");
    Socket::udp().sendTo("datagram", 5060);
    EXPECT_EQ(payloadOf(nextPacket(udp)), "datagram");

    Ref<InTcpChannelListener> listener = inTcpChannelListenerTryCreate(stack, nullptr, nat, nullptr, 5060, 0, nullptr);
    ASSERT_TRUE(becomes(listener, inTcpChannelListenerMappedAddSignalable));
    EXPECT_EQ(printed(inTcpChannelListenerMappedLocalAddress(listener)), "192.0.2.7:5061");

    Socket client = Socket::connect(5060);
    Ref<InTcpChannel> accepted = inTcpChannelProposalAccept(nextProposal(listener));
    ASSERT_TRUE(becomes(accepted, inTcpChannelMappedAddSignalable));
    EXPECT_EQ(printed(inTcpChannelMappedLocalAddress(accepted)), "192.0.2.7:5061");

    client.reset();
    receiveFrom(accepted, 1);
    EXPECT_TRUE(becomes(accepted, inTcpChannelEndAddSignalable));
    EXPECT_TRUE(inTcpChannelError(accepted));
}

TEST_F(MappedChannel, AMappingThatFailsIsAnErrorButBytesStillLeave) {
    Ref<InMapStack> nat = natWith("");
    Socket server = Socket::listen();
    Ref<InTcpChannel> tcp = connectTo(server.port(), nat);
    ASSERT_TRUE(becomes(tcp, inTcpChannelEndAddSignalable));
    EXPECT_TRUE(inTcpChannelError(tcp));
    EXPECT_TRUE(isNull(inTcpChannelMappedLocalAddress(tcp)));
    Socket far = server.accept();
    EXPECT_EQ(inTcpChannelSendBytes(tcp, bytesOf("out"), 3), 3);

    Ref<InTcpChannelListener> listener = inTcpChannelListenerTryCreate(stack, nullptr, nat, nullptr, 5060, 0, nullptr);
    ASSERT_TRUE(becomes(listener, inTcpChannelListenerErrorAddSignalable));
    Socket client = Socket::connect(5060);
    EXPECT_TRUE(isNull(inTcpChannelListenerListen(listener)));

    Ref<InUdpChannel> udp = inUdpChannelTryCreate(stack, nullptr, nat, nullptr, 5060, 0, nullptr);
    ASSERT_TRUE(becomes(udp, inUdpChannelErrorAddSignalable));
    Socket peer = Socket::udp(5001);
    InEndpoint endpoint(ipAddress("127.0.0.1"), 5001);
    in___UdpChannelSendDatagram(udp, &endpoint, bytesOf("out"), 3);
    EXPECT_EQ(peer.receiveFrom().bytes, "out");
    peer.sendTo("in", 5060);
    EXPECT_TRUE(isNull(inUdpChannelReceive(udp, -1)));
    EXPECT_EQ(receivePlain(udp), "nothing");
}

TEST_F(MappedChannel, AConnectionThatEndsDuringTheLookupIsNeverMapped) {
    Socket silentNameServer = Socket::udp(53);
    Ref<InMapStack> nat = natWith("host \"nat.test\"");
    Socket server = Socket::listen();
    Ref<InTcpChannel> closed = connectTo(server.port(), nat);
    server.accept().send("early");
    EXPECT_EQ(receiveFrom(closed, 6), "early");
    EXPECT_TRUE(becomes(closed, inTcpChannelEndAddSignalable));
    EXPECT_FALSE(inTcpChannelError(closed));
    EXPECT_FALSE(inTcpChannelMapped(closed));

    EXPECT_TRUE(becomes(connectTo(4001, nat), inTcpChannelErrorAddSignalable));
    EXPECT_FALSE(in___StackTcpIsBlacklisted(stack, tcpAddress("127.0.0.1", 4001)));
}

// A UDP back end of the test's own, whose errors come and go on demand. It receives what it has sent.
struct OwnBackEnd {
    static inline OwnBackEnd* self;
    Ref<InStack> stack = loopbackStack();
    std::atomic<bool> hasError = false;
    std::atomic<int> registrations = 0;
    Ref<PbSignal> errorSignals[2] = {pbSignalCreate(), pbSignalCreate()};  // for the first error, and for the second
    std::atomic<int> errorCount = 0;
    std::vector<Ref<InUdpPacket>> sent;
    std::atomic<int> halts = 0;

    Ref<InUdpChannelPeer> peer() {
        self = this;
        auto ignore = [](PbObj*, auto*) {};
        auto configuration = [](PbObj*, Ref<InStack>* stack, Ref<InUdpAddress>* local, int64_t*) {
            if (stack) *stack = self->stack;
            if (local) *local = udpAddress("10.0.0.1", 5060);
        };
        auto addForError = [](PbObj*, PbSignalable* signalable) {
            if (self->errorCount < 2) pbSignalAddSignalable(self->errorSignals[self->errorCount], signalable);
            ++self->registrations;
        };
        auto send = [](PbObj*, InUdpAddress* remote, const uint8_t* bytes, int64_t count) {
            self->sent.push_back(inUdpPacketCreateWithPayloadBytes(remote, bytes, count));
        };
        auto receive = [](PbObj*, Ref<InUdpAddress>* remote, uint8_t* bytes, int64_t, int64_t* count) -> int {
            *remote = inUdpPacketRemoteAddress(self->sent.back());
            *count = inUdpPacketPayloadLength(self->sent.back());
            pbBufferReadBytes(Ref(inUdpPacketPayload(self->sent.back())), 0, bytes, *count);
            return true;
        };
        return inUdpChannelPeerCreate(
            nullptr, [](PbObj*) { ++self->halts; }, ignore, configuration, [](PbObj*) -> int { return self->hasError; },
            addForError, ignore, [](PbObj*) { return PB_TRUE; }, ignore, ignore,
            [](PbObj*) { return New<InUdpAddress>(nullptr); }, send, receive, ignore, ignore);
    }

    void signalError() { pbSignalAssert(errorSignals[errorCount++]); }
};

TEST(OwnBackEnd, ItsErrorIsSeenBehindAMappingAfterAnEarlierOneHasPassed) {
    OwnBackEnd backEnd;
    Ref<InUdpChannel> channel =
        in___UdpChannelTryCreate(backEnd.stack, nullptr, natWith(publicHost), nullptr, -1, 0, backEnd.peer(), nullptr);
    ASSERT_TRUE(becomes(channel, inUdpChannelMappedAddSignalable));

    int registrationsBefore = backEnd.registrations;
    backEnd.signalError();
    ASSERT_TRUE(eventually([&] { return backEnd.registrations > registrationsBefore; }));
    EXPECT_FALSE(inUdpChannelError(channel));

    backEnd.hasError = true;
    backEnd.signalError();
    EXPECT_TRUE(becomes(channel, inUdpChannelErrorAddSignalable));
    backEnd.hasError = false;
    EXPECT_TRUE(inUdpChannelError(channel));

    channel = nullptr;
    EXPECT_TRUE(eventually([&] { return backEnd.halts == 1; }));
}

TEST(OwnBackEnd, GetsDatagramsWithPlainAddressesThroughItsTable) {
    OwnBackEnd backEnd;
    Ref<InUdpChannel> channel =
        in___UdpChannelTryCreate(backEnd.stack, nullptr, nullptr, nullptr, -1, 0, backEnd.peer(), nullptr);
    InUdpDatagram block[] = {{{ipAddress("::1"), 1}, bytesOf("one"), 3},
                             {{ipAddress("192.0.2.1"), 2}, bytesOf("two"), 3}};
    in___UdpChannelSendDatagrams(channel, block, 2);
    ASSERT_EQ(backEnd.sent.size(), 2u);
    EXPECT_EQ(payloadOf(backEnd.sent[0]), "one");

    EXPECT_EQ(receivePlain(channel), "two from " + printed(in___UdpAddressCreateFromEndpoint(&block[1].destination)));
}
