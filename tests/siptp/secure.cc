// TLS and WebSockets, against openssl, a WebSocket library and a second component.
#include <sys/socket.h>
#include "ins/fixtures.h"
#include "inws/fixtures.h"
#include "siptp/fixtures.h"

struct SecureTest : SiptpTest {
    CertificateAuthority authority;
    Credentials credentials = authority.issue("a", "DNS:a.test,IP:127.0.0.1");
    Ref<InStack> stack = loopbackStack();
    Ref<CryX509Stack> x509 = cryX509StackCreate(x509Options(credentials, {authority.own}), nullptr);
    Ref<InsStack> tls = tlsStack(x509, withoutClientCertificates);

    Ref<SiptpOptions> secureOptions(const std::string& configuration = "", InwsStack* optionalWebSockets = nullptr) {
        Ref<SiptpOptions> options = optionsWith(configuration, stack);
        siptpOptionsSetInsStack(&options, tls);
        if (optionalWebSockets) siptpOptionsSetInwsStack(&options, optionalWebSockets);
        return options;
    }

    std::string opensslClient() const {
        return "exec openssl s_client -quiet -verify_return_error -verify_hostname a.test -connect 127.0.0.1:5061 "
               "-CAfile " +
               authority.own.certificateFile;
    }
};

static Ref<SiptpLocation> locationOf(int64_t transport, int port, const char* acceptableName) {
    Ref<SiptpLocation> location = locationAt(transport, port);
    siptpLocationSetSans(&location, sansOf({acceptableName}));
    return location;
}

TEST_F(SecureTest, AnswersOpenssl) {
    Component component(secureOptions("flags SIPTP_FLAG_DISABLE_UDP|SIPTP_FLAG_DISABLE_TCP|SIPTP_FLAG_IRI_SIPS"));
    EXPECT_EQ(component.awaitIri("sips:127.0.0.1;transport=tls"), "sips:127.0.0.1;transport=tls");
    Answerer answerer(component);
    Program client(opensslClient());
    std::string requests = requestText("TCP a.test", "wrong-transport");
    for (int i = 0; i < 500; ++i) requests += requestText("TLS a.test", std::to_string(i));
    client.write(requests + requestText("TLS a.test", "large", std::string(100'000, 'x')));
    EXPECT_TRUE(client.waitForOutput("Call-ID: large")) << client.output();
    EXPECT_TRUE(eventually([&] { return answerer.count == 501; })) << answerer.count;
}

TEST_F(SecureTest, SendsOnlyToAServerThatHasTheName) {
    NameServer names("--host-record=a.test,127.0.0.1 --host-record=b.test,127.0.0.1");
    Program server("exec openssl s_server -accept 5071 -cert " + credentials.certificateFile + " -key " +
                   credentials.keyFile);
    ASSERT_TRUE(server.waitForOutput("ACCEPT"));
    Component component(secureOptions());

    EXPECT_TRUE(component.send(requestTo("sips:b.test:5071", "on-a-new-flow")).hasFailed());
    EXPECT_TRUE(component.send(requestTo("sips:a.test:5071", "by-name")).isSent());
    EXPECT_TRUE(component.send(requestTo("sips:b.test:5071", "on-an-open-flow")).hasFailed());
    EXPECT_TRUE(component.send(requestTo("sips:127.0.0.1:5071", "by-address")).isSent());
    ASSERT_TRUE(server.waitForOutput("by-address"));
    EXPECT_TRUE(server.waitForOutput("by-name"));
    EXPECT_EQ(server.output().find("-flow"), std::string::npos);
}

TEST_F(SecureTest, ChecksTheNamesOfAnOwnedFlowInTheHandshake) {
    WebSocketStack webSockets(stack, tls);
    Component component(secureOptions("", webSockets));
    for (auto [transport, port] : {std::pair(SIPBN_TRANSPORT_TLS, sipsPort), std::pair(SIPBN_TRANSPORT_WSS, wssPort)}) {
        Ref<SiptpFlowOwner> wrong = component.own(locationOf(transport, port, "b.test"));
        EXPECT_TRUE(ends(flowOf(wrong)));
        EXPECT_FALSE(siptpFlowActive(flowOf(wrong)));

        Ref<SiptpFlowOwner> right = component.own(locationOf(transport, port, "a.test"));
        ASSERT_TRUE(becomesActive(flowOf(right)));
        EXPECT_TRUE(
            component.send(requestTo("sip:a"), {.location = locationOf(transport, port, "b.test")}).hasFailed());
        EXPECT_EQ(component.send(requestTo("sip:a"), {.preferredFlow = flowOf(right)}).flow(), flowOf(right));
        component.answer(component.receive());
        EXPECT_EQ(component.receive().flow(), flowOf(right));
    }
}

TEST_F(SecureTest, DoesNotTakeAClientWithoutCertificateForADomain) {
    Component component(secureOptions("flags SIPTP_FLAG_INCOMING_FLOW_ACQUIRABLE"));
    Program client(opensslClient());
    client.write(requestText("TLS a.test"));
    Incoming request = component.receive();
    ASSERT_TRUE(request.incoming);
    int port = int(siptpAddressPort(Ref(siptpFlowRemoteAddress(request.flow()))));
    EXPECT_TRUE(
        component.send(requestTo("sip:a"), {.location = locationOf(SIPBN_TRANSPORT_TLS, port, "a.test")}).hasFailed());
    EXPECT_TRUE(component.send(requestTo("sips:127.0.0.1:" + std::to_string(port))).isSent());
}

TEST_F(SecureTest, AnswersAChangeOfIdentityOrTrustAsItsOptionsSay) {
    Component server(secureOptions("flowChangeResponseIdentity 0; flowChangeResponseTrust 0"));
    Ref<CryX509Stack> clientX509 = cryX509StackCreate(x509Options(credentials, {authority.own}), nullptr);
    Ref<SiptpOptions> options =
        optionsWith("flags SIPTP_FLAG_EXPLICIT_FLOWS_ONLY; port 5070; flowChangeResponseTrust 3");
    siptpOptionsSetInsStack(&options, tlsStack(clientX509));
    Component client(options);

    Ref<SiptpFlowOwner> owners[4];
    for (int64_t response = 0; response < 4; ++response) {
        siptpOptionsSetFlowChangeResponseIdentity(&options, response);
        client.setOptions(options);
        owners[response] = client.own(locationAt(SIPBN_TRANSPORT_TLS, sipsPort));
        ASSERT_TRUE(becomesActive(flowOf(owners[response])));
    }
    Ref<SiptpFlow> unmoved = flowOf(owners[SIPTP_FLOW_CHANGE_RESPONSE_NONE]);
    Ref<SiptpFlow> withdrawn = flowOf(owners[SIPTP_FLOW_CHANGE_RESPONSE_UNACQUIRABLE]);
    Ref<SiptpFlow> desired = flowOf(owners[SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE_DESIRED]);

    Credentials renewed = authority.issue("renewed", "DNS:a.test");
    cryX509StackSetOptions(clientX509, x509Options(renewed, {authority.own}));
    EXPECT_TRUE(ends(flowOf(owners[SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE])));
    EXPECT_TRUE(eventually([&] { return siptpFlowTerminateDesired(desired); }));
    EXPECT_TRUE(eventually([&] { return !siptp___FlowAcquirable(withdrawn); }));
    EXPECT_TRUE(client.send(requestTo("tel:+1"), {.preferredFlow = withdrawn}).isSent());
    EXPECT_TRUE(siptp___FlowAcquirable(unmoved));

    CertificateAuthority other("other");
    cryX509StackSetOptions(clientX509, x509Options(renewed, {other.own}));
    EXPECT_TRUE(ends(unmoved));
}

TEST_F(SecureTest, KeepsAConnectionThatIsInUseWhenItsIdentityChanges) {
    Component component(secureOptions("flowMinIdleTime 500"));
    Answerer answerer(component);
    Socket listener = Socket::listen(5070);
    Program client("exec openssl s_client -quiet -connect 127.0.0.1:5070 2>&1");
    Socket near = listener.accept();
    Socket far = Socket::connect(sipsPort);
    far.send(near.receiveSome());
    near.send(far.receiveSome());

    // The certificate is renewed in the midst of the handshake.
    Ref<CryX509Session> former = cryX509SessionCreate(x509, nullptr);
    Watch renewed;
    cryX509SessionIdentityChangedAddSignalable(former, renewed);
    cryX509StackSetOptions(x509, x509Options(authority.issue("renewed", "DNS:a.test"), {authority.own}));
    ASSERT_TRUE(renewed.wait());

    auto relay = [&] {
        if (near.isReadable(0ms)) far.send(near.receiveSome());
        if (far.isReadable(0ms)) near.send(far.receiveSome());
    };
    for (const char* id : {"1", "2", "3", "4", "5", "6", "7", "8", "9", "10"}) {
        client.write(requestText("TLS a.test", id));
        ASSERT_TRUE(eventually([&] {
            relay();
            return client.waitForOutput(std::string("Call-ID: ") + id + "\r\n", 0ms);
        })) << id;
        std::this_thread::sleep_for(moment);
    }
    EXPECT_TRUE(far.waitForClose()) << "once it is idle, it makes way for one with the new certificate";
}

// A datagram's source may be forged, and a connection that stays silent costs next to nothing.
TEST_F(SecureTest, KeepsItsConnectionsWhenStrangersWantTheirPlaces) {
    closeTrace();
    constexpr int maxFlows = 50;
    Component component(
        secureOptions("maxFlows 50; flowMinIdleTime 0; overrideHost a.test; sendUdpMaxMessageSize 500"));
    Answerer answerer(component);
    std::vector<Socket> phones;
    for (int i = 0; i < maxFlows; ++i) {
        phones.push_back(Socket::connect(sipPort));
        phones.back().send(requestText("TCP a.test"));
        ASSERT_TRUE(receiveMessage(phones.back()));
    }
    auto isServed = [] {
        Socket phone = Socket::udp();
        phone.sendTo(requestText(viaOf("UDP", phone)), sipPort);
        return phone.isReadable(500ms);
    };
    auto isClosed = [](const Socket& phone) { return phone.isReadable(0ms); };

    for (int i = 0; i < 10 * maxFlows; ++i) Socket::udp().sendTo("x", sipPort);
    EXPECT_TRUE(eventually(isServed));
    EXPECT_LE(std::ranges::count_if(phones, isClosed), maxFlows / 10);

    Socket stranger = Socket::udp();
    for (int i = 0; i < 10 * maxFlows; ++i) {
        stranger.sendTo(requestText("UDP a.test:" + std::to_string(10'000 + i)), sipPort);
        std::this_thread::sleep_for(1ms);  // each answer makes a flow
    }
    Socket silentNat = Socket::listen(5070, "0.0.0.0");
    ::listen(silentNat.descriptor(), 0);
    Socket lastThatIsAnswered = Socket::connect(5070);
    for (int i = 1; i < 250; ++i) {
        std::string largeId(600, 'x');
        Socket::udp(5070, "127.0.1." + std::to_string(i)).sendTo(requestText("UDP a.test:5070", largeId), sipPort);
        std::this_thread::sleep_for(1ms);  // each answer would like to go by TCP
    }
    EXPECT_TRUE(eventually(isServed));
    EXPECT_LE(std::ranges::count_if(phones, isClosed), maxFlows / 10);

    std::vector<Socket> silent;
    for (int i = 0; i < 3 * maxFlows; ++i) silent.push_back(Socket::connect(sipsPort));
    EXPECT_TRUE(eventually(isServed));
    EXPECT_LE(std::ranges::count_if(phones, isClosed), 2 * maxFlows / 10);
}

// As when a building has its power back, and one phone is slow to shake hands.
TEST_F(SecureTest, MakesRoomForManyPhonesThatConnectAtOnce) {
    Component component(secureOptions("maxFlows 20; flowMinIdleTime 500; overrideHost a.test"));
    Answerer answerer(component);
    std::vector<Socket> phones;
    auto connectPhones = [&](int count) {
        for (int i = 0; i < count; ++i) {
            phones.push_back(Socket::connect(sipPort));
            phones.back().send(requestText("TCP a.test"));
            EXPECT_TRUE(receiveMessage(phones.back())) << i;
        }
    };
    connectPhones(20);
    std::this_thread::sleep_for(600ms);
    Socket slow = Socket::connect(sipsPort);
    EXPECT_TRUE(phones[0].waitForClose()) << "the first has made room";
    connectPhones(10);
}

TEST_F(SecureTest, AnswersAWebSocketLibrary) {
    WebSocketStack webSockets(stack, tls, "host ws.test");
    Component component(
        secureOptions("flags SIPTP_FLAG_DISABLE_UDP|SIPTP_FLAG_DISABLE_TCP|SIPTP_FLAG_DISABLE_TLS", webSockets));
    EXPECT_EQ(component.awaitIri("sip:ws.test:5062;transport=ws"), "sip:ws.test:5062;transport=ws");
    Answerer answerer(component);
    Program client(websocketsScript(R"(def request(transport, id):
    return f"OPTIONS sip:a SIP/2.0\r\nVia: SIP/2.0/{transport} x.invalid\r\nCall-ID: {id}\r\n\r\n"
context = ssl.create_default_context(cafile=")" +
                                    authority.own.certificateFile + R"(")
for own, other, url, more in (("WS", "WSS", "ws://127.0.0.1:5062", {}), ("WSS", "WS", "wss://127.0.0.1:5063", {"ssl": context})):
    for offered in (["x", "sip"], None):
        async with client.connect(url, subprotocols=offered, **more) as socket:
            await socket.send("rubbish")
            await socket.send(request(other, "dropped"))
            await socket.send([request(own, "whole")[:9], request(own, "whole")[9:]])
            answer = await socket.recv()
            print(own, socket.subprotocol, "whole" in answer, "received=127.0.0.1" in answer))"));
    EXPECT_EQ(client.waitForEnd(), 0);
    EXPECT_EQ(client.output(), "WS sip True True\nWS None True True\nWSS sip True True\nWSS None True True\n");
}

// The status of the Close that a client gets; -1 when its request is taken instead.
static int refusalOf(const Component& component, const std::string& subprotocol, const std::string& from) {
    Socket client = Socket::connect(wsPort, "127.0.0.1", from);
    client.send(websocketRequest("Sec-WebSocket-Protocol: " + subprotocol + "\r\n"));
    client.receiveUntil("\r\n\r\n");
    client.send(clientFrame(requestText("WS a.test")));
    Answerer answerer(component);
    return receiveServerFrame(client).closeStatus();
}

TEST_F(SecureTest, RefusesWebSocketsThatItDoesNotWant) {
    WebSocketStack webSockets(stack, tls);
    Ref<InFilterOptions> onlyOwnAddress = inFilterOptionsCreate();
    inFilterOptionsSetStack(&onlyOwnAddress, stack);
    inFilterOptionsSetStackAddressPermitted(&onlyOwnAddress, true);
    Ref<InFilter> filter = inFilterCreate(onlyOwnAddress, nullptr);
    ASSERT_TRUE(eventually([&] { return inFilterCheck(filter, ipAddress("127.0.0.1")); }));
    Ref<SiptpOptions> options = secureOptions("", webSockets);
    siptpOptionsSetInFilter(&options, filter);
    Component component(options);

    EXPECT_EQ(refusalOf(component, "sip", "127.0.0.1"), -1);
    EXPECT_EQ(refusalOf(component, "chat", "127.0.0.1"), 1002);
    EXPECT_TRUE(Socket::connect(wsPort, "127.0.0.1", "127.0.0.2").waitForClose(5s)) << "the filter asks for no request";
    EXPECT_TRUE(component.send(requestTo("sip:127.0.0.2;transport=udp")).hasFailed()) << "the filter holds both ways";
    component.setFlags(SIPTP_FLAG_DISABLE_WS);
    EXPECT_EQ(refusalOf(component, "sip", "127.0.0.1"), 1002);
}

TEST_F(SecureTest, LosesNothingOfABurstOverAWebSocket) {
    WebSocketStack webSockets(stack);
    Component component(secureOptions("", webSockets));
    Socket phone = connectWebSocket();
    phone.send(clientFrame(requestText("WS a.test")));
    Ref<SiptpFlow> flow = component.receive().flow();
    std::vector<Outgoing> requests;
    for (int i = 0; i < 1000; ++i)
        requests.push_back(component.send(requestTo("sip:a.test", std::to_string(i), 10'000), {.preferredFlow = flow}));
    for (int i = 0; i < 1000; ++i) ASSERT_EQ(idOf(decoded(receiveServerFrame(phone).payload)), std::to_string(i));
    for (const Outgoing& request : requests) ASSERT_TRUE(request.isSent());
}

TEST_F(SecureTest, LosesNothingWhenAnAnswerOverAWebSocketFails) {
    WebSocketStack webSockets(stack);
    Component component(secureOptions("maxReceiveQueueLength 1000; overrideHost a.test", webSockets));
    Socket phone = connectWebSocket();
    phone.send(clientFrame(requestText("WS 127.0.0.1:9", "first")));
    Incoming first = component.receive();
    for (int i = 0; i < 5; ++i) phone.send(clientFrame(requestText("WS a.test", "huge", std::string(900'000, 'x'))));
    std::this_thread::sleep_for(moment);  // from here on the connection is not read until some of these are taken
    for (int i = 0; i < 100; ++i) phone.send(clientFrame(requestText("WS a.test", "small")));
    ASSERT_TRUE(eventually([&] { return phone.unacknowledgedCount() == 0; }));
    phone = {};

    EXPECT_TRUE(eventually([&] { return component.answer(first).hasFailed(); }));
    for (int i = 0; i < 105; ++i) ASSERT_EQ(component.receive().id(), i < 5 ? "huge" : "small") << i;
}

TEST_F(SecureTest, LosesNothingOfAWebSocketThatClosesWhileMuchWaitsForIt) {
    WebSocketStack webSockets(stack);
    Component component(secureOptions("overrideHost a.test", webSockets));
    Socket phone = connectWebSocket();
    phone.send(clientFrame(requestText("WS a.test")));
    Ref<SiptpFlow> flow = component.receive().flow();
    std::vector<Outgoing> unread;
    for (int i = 0; i < 20; ++i)
        unread.push_back(component.send(requestTo("sip:a.test", "unread", 900'000), {.preferredFlow = flow}));

    std::string last;
    for (int i = 0; i < 150; ++i) last += clientFrame(requestText("WS a.test"));
    phone.send(last + clientFrame("", frameFinal | frameClose));
    for (int i = 0; i < 150; ++i) ASSERT_TRUE(component.receive().incoming) << i;
}

TEST_F(SecureTest, RefusesALargeWebSocketMessageBeforeItComes) {
    WebSocketStack webSockets(stack);
    Component component(secureOptions("receiveMaxMessageSize 200", webSockets));
    for (const std::string& announcement :
         {clientFrameHeader(frameFinal | frameText, 201),
          clientFrame(std::string(150, 'x'), frameText) + clientFrameHeader(frameContinuation, 51)}) {
        Socket phone = connectWebSocket();
        phone.send(announcement);
        EXPECT_EQ(receiveServerFrame(phone).closeStatus(), 1009);
    }
}

TEST_F(SecureTest, OpensAWebSocketAtThePathOfItsLocation) {
    WebSocketStack webSockets(stack);
    Component component(secureOptions("receiveMaxMessageSize 200", webSockets));
    Program server(websocketsScript(R"(async def serve(socket):
    print(socket.path, socket.request_headers["Host"], socket.subprotocol, (await socket.recv()).split()[4])
    await socket.send("x" * 201)
    await socket.wait_closed()
async with server.serve(serve, "127.0.0.1", 5080, subprotocols=["sip"]):
    print("ready")
    await asyncio.Future())"));
    ASSERT_TRUE(server.waitForOutput("ready")) << server.output();

    Ref<SiptpLocation> location = locationAt(SIPBN_TRANSPORT_WS, 5080);
    siptpLocationSetHost(&location, text("a.test"));
    siptpLocationSetInwsPath(&location, text("/sip"));
    siptpLocationSetInwsQuery(&location, text("a=b"));
    Ref<SiptpFlowOwner> owner = component.own(location);
    EXPECT_TRUE(component.send(requestTo("tel:+1"), {.preferredFlow = flowOf(owner)}).isSent());
    EXPECT_TRUE(server.waitForOutput("/sip?a=b a.test:5080 sip SIP/2.0/WS")) << server.output();
    EXPECT_TRUE(ends(flowOf(owner)));
    EXPECT_TRUE(siptpFlowError(flowOf(owner))) << "the server's message is too large";
}
