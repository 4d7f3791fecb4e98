#include <netinet/tcp.h>
#include <sys/resource.h>
#include <latch>
#include <map>
#include "in/channels.h"
#include "support/probe.h"

static Ref<InTcpChannel> connectTo(InStack* stack, int port, int64_t localPort = -1, int64_t flags = 0) {
    Ref<InTcpAddress> remote = inTcpAddressCreate(Ref(inStackAddress(stack)), port);
    return inTcpChannelTryCreate(stack, nullptr, nullptr, nullptr, localPort, remote, flags, nullptr);
}

static Ref<InTcpChannelListener> listenOn(InStack* stack, int64_t port = -1, InFilter* filter = nullptr) {
    return inTcpChannelListenerTryCreate(stack, nullptr, nullptr, filter, port, 0, nullptr);
}

static Ref<InStack> stackWithRange(int firstPort, int count) {
    return loopbackStack("127.0.0.1", "tcpOptions { portRange { firstPort " + std::to_string(firstPort) + "; count " +
                                          std::to_string(count) + "; }; }");
}

static int64_t send(InTcpChannel* channel, std::string_view data) {
    return inTcpChannelSendBytes(channel, bytesOf(data), int64_t(data.size()));
}

struct Tcp : SocketTest {};

// An established channel, and its far end.
struct Connection {
    Socket server = Socket::listen();
    Ref<InTcpChannel> channel;
    Socket far;

    explicit Connection(int64_t flags = 0)
        : channel(connectTo(loopbackStack(), server.port(), -1, flags)), far(server.accept()) {
        EXPECT_TRUE(becomes(channel, inTcpChannelActiveAddSignalable));
    }
};

TEST_F(Tcp, CarriesBytesBothWaysOnBothVersions) {
    NEEDS_IPV6();
    for (std::string address : {"127.0.0.1", "::1"}) {
        Socket server = Socket::listen(0, address);
        Ref<InTcpChannel> channel = connectTo(loopbackStack(address), server.port());
        ASSERT_TRUE(channel);
        Socket far = server.accept();
        ASSERT_TRUE(becomes(channel, inTcpChannelActiveAddSignalable));
        EXPECT_TRUE(becomes(channel, inTcpChannelMappedAddSignalable));
        EXPECT_EQ(printed(inTcpChannelMappedLocalAddress(channel)), printed(tcpAddress(address, portOf(channel))));
        EXPECT_EQ(printed(inTcpChannelRemoteAddress(channel)), printed(tcpAddress(address, server.port())));

        EXPECT_EQ(inTcpChannelSend(channel, Ref(pb::buffer("a question")), 2, 8), 8);
        EXPECT_EQ(far.receive(8), "question");
        far.send("answer");
        EXPECT_EQ(receiveFrom(channel, 2), "an") << "a call takes no more than its own limit";
        EXPECT_EQ(receiveFrom(channel, 4), "swer");

        channel = nullptr;
        EXPECT_TRUE(far.waitForClose());
    }
}

TEST_F(Tcp, WakesTheSenderWhenThereIsRoomAgain) {
    Connection connection;
    std::string block(1 << 16, 'x');
    size_t total = 0;
    while (int64_t sent = send(connection.channel, block)) total += size_t(sent);
    EXPECT_FALSE(inTcpChannelEnd(connection.channel));

    Watch room;
    inTcpChannelSendAddAlertable(connection.channel, room);
    EXPECT_EQ(connection.far.receive(total).size(), total);
    EXPECT_TRUE(room.wait());
}

TEST_F(Tcp, EndsWithoutErrorWhenBothSidesHaveClosed) {
    auto [server, channel, far] = Connection();
    inTcpChannelTerminate(channel);
    EXPECT_TRUE(far.waitForClose());
    far.send("last");
    far.finishSending();
    EXPECT_EQ(receiveFrom(channel, 4), "last");

    uint8_t byte;
    EXPECT_EQ(inTcpChannelReceiveBytes(channel, &byte, 0), 0);
    EXPECT_FALSE(inTcpChannelEnd(channel)) << "asking for nothing must not look like a close";

    Watch end;
    inTcpChannelEndAddSignalable(channel, end);
    EXPECT_EQ(receiveFrom(channel, 1), "");
    EXPECT_TRUE(end.isTold());
    EXPECT_FALSE(inTcpChannelError(channel));
    EXPECT_EQ(send(channel, "late"), 0);

    Watch alert;
    inTcpChannelReceiveAddAlertable(channel, alert);
    inTcpChannelSendAddAlertable(channel, alert);
    EXPECT_FALSE(alert.isTold());
}

TEST_F(Tcp, ShowsTheErrorOfAResetToWhoeverHearsOfTheEnd) {
    Connection connection;
    int errorAtEnd = -1;
    Ref<PbObj> observer = probe([&] { errorAtEnd = inTcpChannelError(connection.channel); });
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignalFunc(call, observer);
    inTcpChannelEndAddSignalable(connection.channel, signalable);

    connection.far.reset();
    EXPECT_EQ(receiveFrom(connection.channel, 1), "");
    EXPECT_EQ(errorAtEnd, 1);
}

TEST_F(Tcp, FailsWhenItSendsToAPeerThatIsGone) {
    Connection connection;
    connection.far = Socket();
    EXPECT_TRUE(eventually([&] { return send(connection.channel, "x") == 0; }));
    EXPECT_TRUE(inTcpChannelError(connection.channel));
}

// A peer that sends its messages and closes answers the first write with a reset.
TEST_F(Tcp, DeliversWhatHadArrivedBeforeAFailedWrite) {
    for (bool isReset : {false, true}) {
        Connection connection;
        connection.far.send("all that");
        connection.far.send(" was sent");
        if (isReset) connection.far.reset();
        else connection.far = Socket();
        Watch end;
        inTcpChannelEndAddSignalable(connection.channel, end);
        EXPECT_TRUE(eventually([&] { return send(connection.channel, "x") == 0; }));
        EXPECT_TRUE(end.isTold());
        EXPECT_TRUE(inTcpChannelError(connection.channel));

        EXPECT_EQ(receiveFrom(connection.channel, 8), "all that");
        Watch more;
        inTcpChannelReceiveAddAlertable(connection.channel, more);
        EXPECT_TRUE(more.isTold());
        EXPECT_EQ(receiveFrom(connection.channel, 20), " was sent");

        EXPECT_EQ(receiveFrom(connection.channel, 1), "");
        Watch nothingMore;
        inTcpChannelReceiveAddAlertable(connection.channel, nothingMore);
        EXPECT_FALSE(nothingMore.isTold());
    }
}

TEST_F(Tcp, LosesNoSignalableThatIsAddedAsTheConnectionEnds) {
    Ref<InStack> stack = loopbackStack();
    Socket server = Socket::listen();
    Ref<InTcpChannel> channel;
    std::optional<Watch> end;
    auto before = [&] {
        channel = connectTo(stack, server.port());
        server.accept().reset();
        end.emplace();
    };
    auto after = [&] { EXPECT_TRUE(end->wait()); };
    race(
        300, before, after, [&] { receiveFrom(channel, 1); }, [&] { inTcpChannelEndAddSignalable(channel, *end); });
}

// A listener with a full queue lets further attempts wait for the first repetition, a second later.
struct BusyServer {
    Socket server = Socket::listen();
    Socket first;

    BusyServer() {
        listen(server.descriptor(), 0);
        first = Socket::connect(server.port());
    }
};

TEST_F(Tcp, FollowsAnAttemptThatTakesItsTime) {
    Ref<InStack> stack = loopbackStack();
    BusyServer accepting;
    BusyServer closing;
    Ref<InTcpChannel> accepted = connectTo(stack, accepting.server.port());
    Ref<InTcpChannel> refused = connectTo(stack, closing.server.port());
    Ref<InTcpChannel> abandoned = connectTo(stack, closing.server.port());
    EXPECT_FALSE(inTcpChannelActive(accepted));
    EXPECT_FALSE(inTcpChannelEnd(refused));
    EXPECT_EQ(send(accepted, "early"), 0);

    int abandonedPort = portOf(abandoned);
    abandoned = nullptr;
    EXPECT_TRUE(eventually([&] { return socketsOn(abandonedPort).empty(); }));

    accepting.server.accept();
    closing.server = Socket();
    EXPECT_TRUE(becomes(accepted, inTcpChannelActiveAddSignalable));
    EXPECT_FALSE(inTcpChannelEnd(accepted));
    EXPECT_TRUE(becomes(refused, inTcpChannelErrorAddSignalable));
    EXPECT_FALSE(inTcpChannelActive(refused));
}

// While it lives, no process of low priority that is scheduled runs.
class BusyWorkers {
    std::shared_ptr<std::latch> gate = std::make_shared<std::latch>(1);

public:
    BusyWorkers() {
        Ref<PbProcessDomain> workers = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
        Ref<PbObj> waiter = probe([gate = gate] { gate->wait(); });
        for (int64_t idx = 0; idx < pbProcessDomainThreadCount(workers); ++idx)
            pbProcessSchedule(Ref(pb___ProcessCreateOnThread(workers, idx, call, waiter, "busy")));
    }

    ~BusyWorkers() { gate->count_down(); }
};

TEST_F(Tcp, BecomesActiveEvenIfItsUserHasFilledTheSocketFirst) {
    Ref<InStack> stack = loopbackStack();
    BusyServer busy;
    std::optional<BusyWorkers> workers(std::in_place);
    Ref<InTcpChannel> channel = connectTo(stack, busy.server.port());
    busy.server.accept();
    Socket far = busy.server.accept();
    ASSERT_TRUE(far.isOpen());

    std::string block(1 << 16, 'x');
    while (send(channel, block) > 0) continue;
    workers.reset();
    EXPECT_TRUE(becomes(channel, inTcpChannelActiveAddSignalable));
}

TEST_F(Tcp, BlacklistsOnlyAPeerThatWasNeverReached) {
    TraceRecord trace;
    Ref<InStack> stack = loopbackStack("127.0.0.1", "tcpOptions { blacklistEnabled true; }");
    Ref<InTcpChannel> channel = connectTo(stack, 4001);
    ASSERT_TRUE(becomes(channel, inTcpChannelErrorAddSignalable));
    EXPECT_TRUE(trace.waitFor(
        "! [in___TcpChannelUnixClosureProcessFunc()] unixFilePollError(): true, error: Connection refused"));
    EXPECT_FALSE(in___StackTcpIsBlacklisted(stack, tcpAddress("127.0.0.1", 4001))) << "only when it is freed";
    channel = nullptr;
    EXPECT_FALSE(connectTo(stack, 4001));

    Socket server = Socket::listen();
    channel = connectTo(stack, server.port());
    ASSERT_TRUE(becomes(channel, inTcpChannelActiveAddSignalable));
    server.accept().reset();
    receiveFrom(channel, 1);
    ASSERT_TRUE(inTcpChannelError(channel));
    channel = nullptr;
    EXPECT_TRUE(connectTo(stack, server.port()));
}

TEST_F(Tcp, TellsTheTraceWhyItCannotConnect) {
    TraceRecord trace;
    Ref<InStack> stack = loopbackStack();
    Socket server = Socket::listen();
    auto create = [&](InStack* from, InFilter* filter, int64_t localPort, InTcpAddress* remote) {
        return Ref(inTcpChannelTryCreate(from, nullptr, nullptr, filter, localPort, remote, 0, nullptr));
    };
    Ref<InTcpAddress> remote = tcpAddress("127.0.0.1", 4001);

    EXPECT_FALSE(create(stack, filterAdmitting("192.0.2.1"), -1, remote));
    EXPECT_TRUE(trace.has("inFilteredTcpAddress = 127.0.0.1:4001"));
    EXPECT_FALSE(create(stackThatIsDown(), nullptr, -1, remote));
    EXPECT_TRUE(trace.has("! [in___TcpChannelUnixTryCreate()] inStackConfiguration(), up: false, localAddress: null"));
    EXPECT_FALSE(create(stack, nullptr, server.port(), remote));
    EXPECT_TRUE(trace.has("! [in___TcpChannelUnixClosureTryBindSocket()] bind(): -1, error: Address already in use"));
    EXPECT_FALSE(create(stack, nullptr, -1, tcpAddress("::1", 4001)));
    EXPECT_TRUE(trace.has("! [in___TcpChannelUnixClosureTryConnectSocket()] connect(): -1, error: Address family"));
    EXPECT_FALSE(create(stackWithRange(5060, 0), nullptr, -1, remote));
    EXPECT_TRUE(trace.has("! [in___TcpChannelUnixClosureTrySetupOutgoing()] port range exhausted (5060-5059)"));
}

TEST_F(Tcp, NeverConnectsToItself) {
    EXPECT_FALSE(connectTo(loopbackStack(), 4002, 4002));
    for (int i = 0; i < 20; ++i) {
        Ref<InTcpChannel> channel = connectTo(stackWithRange(4004, 2), 4004);
        ASSERT_TRUE(channel);
        EXPECT_EQ(portOf(channel), 4005);
    }
}

TEST_F(Tcp, GivesEachConnectionAPortOfTheRangeForItself) {
    Ref<InStack> stack = stackWithRange(65533, 10);
    Socket servers[] = {Socket::listen(), Socket::listen(), Socket::listen(), Socket::listen()};
    std::map<int, Ref<InTcpChannel>> channels;
    for (int i = 0; i < 3; ++i) {
        Ref<InTcpChannel> channel = connectTo(stack, servers[i].port());
        ASSERT_TRUE(channel);
        channels[portOf(channel)] = channel;
    }
    EXPECT_EQ(channels.size(), 3u);
    EXPECT_EQ(channels.begin()->first, 65533);
    EXPECT_FALSE(connectTo(stack, servers[3].port()));

    channels.erase(65534);
    Ref<InTcpChannel> next;
    ASSERT_TRUE(eventually([&] { return next = connectTo(stack, servers[3].port()); }));
    EXPECT_EQ(portOf(next), 65534);
}

TEST_F(Tcp, PassesOverAPortThatAnotherProgramUsesForTheSamePeer) {
    Socket server = Socket::listen();
    Program other(
        "exec python3 -c \"import socket, sys; s = socket.socket(); s.setsockopt(1, 2, 1);"
        "s.bind(('127.0.0.1', 4010)); s.connect(('127.0.0.1', " +
        std::to_string(server.port()) +
        "));"
        "sys.stdin.read()\"");
    Socket far = server.accept();
    Ref<InStack> stack = stackWithRange(4010, 2);
    for (int i = 0; i < 20; ++i) {
        ASSERT_TRUE(eventually([] { return pbSortObjects(in___TcpChannelUnixClosureSort()) == 0; }));
        Ref<InTcpChannel> channel = connectTo(stack, server.port());
        ASSERT_TRUE(channel);
        EXPECT_EQ(portOf(channel), 4011);
        server.accept().reset();
        receiveFrom(channel, 1);  // up to the reset, which frees the port at once
    }
    EXPECT_FALSE(connectTo(stack, server.port(), 4010)) << "a port that was asked for has no alternative";
}

TEST_F(Tcp, KeepsAPortTakenUntilItsLastAcceptedConnectionIsGone) {
    Ref<InStack> stack = stackWithRange(4020, 1);
    Ref<InTcpChannelListener> listener = listenOn(stack);
    Socket clients[] = {Socket::connect(4020), Socket::connect(4020)};
    Ref<InTcpChannel> first = inTcpChannelProposalAccept(nextProposal(listener));
    Ref<InTcpChannel> second = inTcpChannelProposalAccept(nextProposal(listener));
    listener = nullptr;

    Socket server = Socket::listen();
    first = nullptr;
    EXPECT_FALSE(connectTo(stack, server.port()));
    second = nullptr;
    EXPECT_TRUE(connectTo(stack, server.port()));
}

TEST_F(Tcp, AConnectionMayOutliveTheModulesShutdown) {
    auto closeAfterShutdown = [] {
        Connection connection;
        in___ModuleShutdown();
        connection.channel = nullptr;
        bool isFreed = eventually([] { return pbSortObjects(in___TcpChannelUnixClosureSort()) == 0; });
        _exit(isFreed ? 0 : 1);
    };
    EXPECT_EXIT(closeAfterShutdown(), testing::ExitedWithCode(0), "");
}

TEST_F(Tcp, SetsTheOptionsOfItsSocket) {
    NEEDS_IPV6();
    Socket server = Socket::listen(0, "::1");
    Ref<InTcpAddress> remote = tcpAddress("::1", server.port());

    const struct {
        const char* keepAliveTime;
        int seconds;
        int timeout;  // in milliseconds, for a server that has vanished
    } cases[] = {{"1", 1, 32'000}, {"10001", 11, 33'000}, {"36000000", 32767, 98'301'000}};

    for (auto [milliseconds, seconds, timeout] : cases) {
        Ref<InStack> stack = loopbackStack("::1", std::string("tcpOptions { keepAliveTime ") + milliseconds + "; }");
        Ref<InTcpChannel> channel =
            inTcpChannelTryCreate(stack, qosWithTosB8AndPriority5(), nullptr, nullptr, -1, remote,
                                  IN_TCP_FLAG_NO_DELAY | IN_TCP_FLAG_KEEP_ALIVE | 8, nullptr);
        int port = portOf(channel);
        EXPECT_EQ(inTcpChannelFlags(channel), 3);
        EXPECT_EQ(socketOption(port, IPPROTO_TCP, TCP_NODELAY), 1);
        EXPECT_EQ(socketOption(port, SOL_SOCKET, SO_KEEPALIVE), 1);
        EXPECT_EQ(socketOption(port, IPPROTO_TCP, TCP_KEEPIDLE), seconds);
        EXPECT_EQ(socketOption(port, IPPROTO_TCP, TCP_KEEPINTVL), seconds);
        EXPECT_EQ(socketOption(port, IPPROTO_TCP, TCP_USER_TIMEOUT), timeout);
        EXPECT_EQ(socketOption(port, IPPROTO_IPV6, IPV6_TCLASS), 0xB8);
        EXPECT_EQ(socketOption(port, SOL_SOCKET, SO_PRIORITY), 5);
    }

    Ref<InTcpChannel> plain = connectTo(loopbackStack("::1"), server.port());
    EXPECT_EQ(socketOption(portOf(plain), IPPROTO_TCP, TCP_NODELAY), 0);
    EXPECT_EQ(socketOption(portOf(plain), SOL_SOCKET, SO_KEEPALIVE), 0);
    EXPECT_EQ(socketOption(portOf(plain), IPPROTO_TCP, TCP_USER_TIMEOUT), 32000) << "a server may vanish silently";
}

TEST_F(Tcp, KeepsSecretBytesOutOfTheTrace) {
    TraceRecord trace(true);
    Connection open;
    Connection secret(IN_TCP_FLAG_SUPPRESS_TRACE);
    send(open.channel, "postcard");
    in___TcpChannelSendBytes(open.channel, bytesOf("password1"), 9, PB_TRUE);
    send(secret.channel, "password22");
    secret.far.send("password333");
    receiveFrom(secret.channel, 11);

    EXPECT_TRUE(trace.has("postcard"));
    EXPECT_TRUE(trace.has("[inTcpChannelSendBytes()] bytesSent: 10/10"));
    EXPECT_TRUE(trace.has("[inTcpChannelReceiveBytes()] bytesReceived: 11/11"));
    EXPECT_FALSE(trace.has("password"));
}

TEST_F(Tcp, AcceptsAProposalOnceAndHandsOnTheListenersSettings) {
    Ref<InQosStack> qos = qosWithTosB8AndPriority5();
    Ref<InTcpChannelListener> listener =
        inTcpChannelListenerTryCreate(loopbackStack(), qos, nullptr, nullptr, 4030, IN_TCP_FLAG_NO_DELAY, nullptr);
    EXPECT_TRUE(isNull(inTcpChannelListenerListen(listener)));
    Socket client = Socket::connect(4030, "127.0.0.1", "127.0.0.2");
    Ref<InTcpChannelProposal> proposal = nextProposal(listener);
    listener = nullptr;
    ASSERT_TRUE(proposal);
    EXPECT_EQ(printed(inTcpChannelProposalLocalAddress(proposal)), "127.0.0.1:4030");
    EXPECT_EQ(printed(inTcpChannelProposalRemoteAddress(proposal)), printed(tcpAddress("127.0.0.2", client.port())));

    Ref<InTcpChannel> channel = inTcpChannelProposalAccept(proposal);
    EXPECT_TRUE(isNull(inTcpChannelProposalAccept(proposal)));
    proposal = nullptr;
    EXPECT_TRUE(inTcpChannelActive(channel));
    EXPECT_EQ(Ref(inTcpChannelQosStack(channel)), qos);
    EXPECT_EQ(socketOption(4030, IPPROTO_IP, IP_TOS), 0xB8);
    EXPECT_EQ(socketOption(4030, IPPROTO_TCP, TCP_NODELAY), 1);
    client.send("hello");
    EXPECT_EQ(receiveFrom(channel, 5), "hello");
}

TEST_F(Tcp, ClosesAProposalThatIsDroppedOrCannotBeAccepted) {
    Ref<InStack> stack = loopbackStack();
    Ref<InTcpChannelListener> listener = listenOn(stack);
    Socket dropped = Socket::connect(portOf(listener));
    EXPECT_TRUE(nextProposal(listener));
    EXPECT_TRUE(dropped.waitForClose());

    Socket unlucky = Socket::connect(portOf(listener));
    Ref<InTcpChannelProposal> proposal = nextProposal(listener);
    inStackSetOptions(stack, Ref(inStackOptions(stackThatIsDown())));
    ASSERT_TRUE(eventually([&] { return !inStackUp(stack); }));
    EXPECT_TRUE(isNull(inTcpChannelProposalAccept(proposal)));
    EXPECT_TRUE(unlucky.waitForClose());
}

TEST_F(Tcp, ListenPassesOverRejectedAndResetConnections) {
    Ref<InTcpChannelListener> listener = listenOn(loopbackStack(), 4040, filterAdmitting("127.0.0.2"));
    Socket rejected = Socket::connect(4040, "127.0.0.1", "127.0.0.3");
    Socket::connect(4040, "127.0.0.1", "127.0.0.2").reset();
    Socket admitted = Socket::connect(4040, "127.0.0.1", "127.0.0.2");

    Ref<InTcpChannelProposal> proposal = inTcpChannelListenerListen(listener);
    ASSERT_TRUE(proposal);
    EXPECT_EQ(inTcpAddressPort(Ref(inTcpChannelProposalRemoteAddress(proposal))), admitted.port());
    EXPECT_TRUE(rejected.waitForClose());
}

TEST_F(Tcp, AFloodOfRejectedConnectionsDoesNotHoldTheListener) {
    Ref<InTcpChannelListener> listener = listenOn(loopbackStack(), 4050, filterAdmitting("127.0.0.2"));
    for (int i = 0; i < 100; ++i) Socket::connect(4050, "127.0.0.1", "127.0.0.3");
    Socket admitted = Socket::connect(4050, "127.0.0.1", "127.0.0.2");
    EXPECT_TRUE(isNull(inTcpChannelListenerListen(listener)));

    Watch more;
    inTcpChannelListenerListenAddAlertable(listener, more);
    EXPECT_TRUE(more.isTold());
    EXPECT_FALSE(isNull(inTcpChannelListenerListen(listener)));
}

TEST_F(Tcp, ListenersShareOutARangeEvenWhenTheyRace) {
    Ref<InStack> stack = stackWithRange(4060, 2);
    Ref<InTcpChannelListener> one;
    Ref<InTcpChannelListener> other;
    int failures = 0;
    race(
        2000, [&] { one = other = nullptr; }, [&] { failures += !one + !other; }, [&] { one = listenOn(stack); },
        [&] { other = listenOn(stack); });
    EXPECT_EQ(failures, 0);

    TraceRecord trace;
    EXPECT_FALSE(listenOn(stack));
    EXPECT_TRUE(trace.has("TryCreateSocketAndListen()] bind(): -1, portRange: 4060-4061"));
    EXPECT_FALSE(listenOn(stack, 4060));
}

TEST_F(Tcp, ListensOnAPairOfPorts) {
    Ref<InStack> stack = stackWithRange(4071, 4);
    Ref<InTcpChannelListener> rtp;
    Ref<InTcpChannelListener> rtcp;
    for (int i = 0; i < 10; ++i) {  // each round needs the ports that the variables still hold
        ASSERT_TRUE(inTcpChannelListenerTryCreateRtpRtcp(&rtp, &rtcp, stack, nullptr, nullptr, nullptr, 1, nullptr));
        EXPECT_EQ(portOf(rtp), 4072);
        EXPECT_EQ(portOf(rtcp), 4073);
        EXPECT_EQ(inTcpChannelListenerFlags(rtcp), 1);
    }
    EXPECT_FALSE(inTcpChannelListenerTryCreateRtpRtcp(&rtp, &rtcp, stackWithRange(4071, 2), nullptr, nullptr, nullptr,
                                                      0, nullptr));
    EXPECT_FALSE(rtp);
    EXPECT_FALSE(rtcp);
}

TEST_F(Tcp, ServesEighteenThousandConnectionsWithoutAProcessForAny) {
    constexpr size_t count = 18000;
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    if (limit.rlim_cur < count + 100) GTEST_SKIP() << "too few descriptors are allowed";

    // The clients wait for each greeting, so that the listener's queue never overflows.
    Ref<InTcpChannelListener> listener = listenOn(loopbackStack(), 4080);
    Program clients(
        "exec python3 -c \"import socket\nall = []\n"
        "for _ in range(180):\n"
        "  all += [socket.socket() for _ in range(100)]\n"
        "  for s in all[-100:]: s.connect(('127.0.0.1', 4080))\n"
        "  for s in all[-100:]: s.recv(1)\n"
        "input()\nfor s in all: s.send(b'b')\"");
    int64_t processesBefore = pbSortObjects(pbProcessSort());
    std::vector<Ref<InTcpChannel>> channels;
    while (channels.size() < count) {
        Ref<InTcpChannelProposal> proposal = nextProposal(listener);
        ASSERT_TRUE(proposal) << clients.output();
        channels.push_back(inTcpChannelProposalAccept(proposal));
        ASSERT_EQ(send(channels.back(), "a"), 1);
    }
    EXPECT_LE(pbSortObjects(pbProcessSort()), processesBefore);

    clients.write("\n");
    for (const Ref<InTcpChannel>& channel : channels) ASSERT_EQ(receiveFrom(channel, 1), "b");
}

TEST_F(HostWithCable, TcpWorksOnALinkLocalAddress) {
    NEEDS_IPV6();
    arrange("link set a0 up; link set b0 up; addr add fe80::a/64 dev a0 nodad");
    Ref<InStack> stack = loopbackStack("fe80::a");
    Ref<InTcpChannelListener> listener = listenOn(stack);
    ASSERT_TRUE(listener);
    Ref<InTcpChannel> channel = connectTo(stack, portOf(listener));
    ASSERT_TRUE(channel);
    EXPECT_TRUE(becomes(channel, inTcpChannelActiveAddSignalable));
}
