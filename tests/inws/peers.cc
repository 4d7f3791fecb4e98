// Both roles, plain and over TLS, against the websockets library of Python; and the client against bad answers.
#include "ins/fixtures.h"
#include "inws/channels.h"

namespace {
// The parameter is the protocol.
class Peer : public testing::TestWithParam<int64_t> {
protected:
    CertificateAuthority authority;
    Credentials credentials = authority.issue("server", "DNS:localhost");
    std::optional<WebSocketStack> stack;
    bool isSecure = GetParam() == INWS_PROTOCOL_WSS;

    void SetUp() override {
        NEEDS_OWN_NETWORK();
        stack.emplace(loopbackStack(), tlsStack(credentials, authority, withoutClientCertificates));
    }

    // Listens on port 5080, greets with what it was asked for, and echoes.
    std::string echoServer() const {
        std::string script = "context = None\n";
        if (isSecure) {
            script += "context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)\n";
            script +=
                "context.load_cert_chain(\"" + credentials.certificateFile + "\", \"" + credentials.keyFile + "\")\n";
            script += "context.sni_callback = lambda socket, name, context: print(\"asked for\", name)\n";
        }
        return websocketsScript(script + R"(
async def serve(peer):
    await peer.send(peer.request_headers["Host"] + peer.path)
    async for message in peer: await peer.send(message)
    print("closed with", peer.close_code)
await server.serve(serve, "127.0.0.1", 5080, ssl=context, subprotocols=["sip"])
print("listening")
await asyncio.Future())");
    }

    Ref<InwsChannel> connectWith(InwsParameters* parameters) {
        return inwsChannelTryCreate(*stack, parameters, tcpAddress("127.0.0.1", 5080), nullptr);
    }
};

class SecurePeer : public Peer {};
}  // namespace

INSTANTIATE_TEST_SUITE_P(, Peer, testing::Values(INWS_PROTOCOL_WS, INWS_PROTOCOL_WSS));
INSTANTIATE_TEST_SUITE_P(, SecurePeer, testing::Values(INWS_PROTOCOL_WSS));

TEST_P(Peer, ItsClientTalksToOurServer) {
    Ref<InwsChannelListener> listener = inwsChannelListenerTryCreate(*stack, nullptr);
    std::string target = "\"ws://127.0.0.1:5062\"";
    if (isSecure) {
        target = "\"wss://127.0.0.1:5063\", server_hostname=\"localhost\", ssl=ssl.create_default_context(cafile=\"" +
                 authority.own.certificateFile + "\")";
    }
    Program client(websocketsScript("async with client.connect(" + target + R"(, subprotocols=["x", "sip"]) as peer:
    await peer.send(["one ", "two ", "three"])
    await (await peer.ping())
    await peer.send(bytes(1024 * 1024))
    print(peer.subprotocol, repr(await peer.recv()), len(await peer.recv()))
print("closed with", peer.close_code))"));

    Ref<InwsChannelProposal> proposal = nextProposal(listener);
    ASSERT_TRUE(proposal) << client.output();
    Ref<InwsChannel> channel = inwsChannelProposalAccept(proposal, text("sip"));
    Ref<InwsChannelState> state = inwsChannelState(channel);
    EXPECT_EQ(inwsParametersProtocol(Ref(inwsChannelStateParameters(state))), GetParam());
    EXPECT_EQ(inws___ChannelIsAnonymousClient(channel), isSecure);
    EXPECT_EQ(nextMessage(channel), "one two three");
    EXPECT_EQ(nextMessage(channel).size(), 1024 * 1024);
    EXPECT_TRUE(sendMessage(channel, "text"));
    EXPECT_TRUE(sendMessage(channel, std::string(1'000'000, '\xFF')));
    EXPECT_EQ(nextMessage(channel), "(end)");
    EXPECT_EQ(client.waitForEnd(), 0);
    EXPECT_EQ(client.output(), "sip 'text' 1000000\nclosed with 1000\n");
}

TEST_P(Peer, OurClientTalksToItsServer) {
    Program server(echoServer());
    ASSERT_TRUE(server.waitForOutput("listening")) << server.output();
    for (auto [offered, agreed] : {std::pair("sip", "sip"), {"other", "(null)"}}) {
        Ref<InwsParameters> parameters = inwsParametersCreate(GetParam(), text("localhost"), 5080);
        inwsParametersSetPath(&parameters, text("/path"));
        inwsParametersSetQuery(&parameters, text("a=b"));
        inwsParametersAppendSubprotocolCstr(&parameters, offered, -1);
        Ref<InwsChannel> channel = connectWith(parameters);
        Watch early;
        inwsChannelReceiveAddAlertable(channel, early);
        EXPECT_TRUE(early.wait());

        EXPECT_EQ(nextMessage(channel), "localhost:5080/path?a=b");
        EXPECT_EQ(printed(inwsChannelStateActiveSubprotocol(Ref(inwsChannelState(channel)))), agreed);
        EXPECT_EQ(inwsChannelCheckSans(channel, sansOf({"localhost"})), isSecure);
        EXPECT_FALSE(isNull(inws___ChannelTcpChannel(channel)));
        EXPECT_FALSE(inwsChannelCheckSans(channel, sansOf({"other.test"})));
        std::string large(300'000, 'x');
        EXPECT_TRUE(sendMessage(channel, large));
        EXPECT_TRUE(nextMessage(channel) == large);
        inwsChannelTerminate(channel);
        EXPECT_EQ(nextMessage(channel), "(end)");
        EXPECT_TRUE(eventually([&] { return isNull(inws___ChannelTcpChannel(channel)); }));
    }
    EXPECT_TRUE(server.waitForOutput("closed with 1000")) << server.output();
}

TEST_P(SecurePeer, TheCertificateMustShowTheHostOrAGivenName) {
    Program server(echoServer());
    ASSERT_TRUE(server.waitForOutput("listening")) << server.output();
    for (const char* host : {"other.test", "127.0.0.1"}) {
        Ref<InwsParameters> parameters = inwsParametersCreate(INWS_PROTOCOL_WSS, text(host), 443);
        EXPECT_EQ(nextMessage(connectWith(parameters)), "(error)") << host;
        inwsParametersSetSans(&parameters, sansOf({"localhost"}));
        EXPECT_EQ(nextMessage(connectWith(parameters)), std::string(host) + "/");
    }
    EXPECT_TRUE(server.waitForOutput("asked for other.test"));
    EXPECT_FALSE(connectWith(Ref(inwsParametersCreate(INWS_PROTOCOL_WSS, text("no..name"), 443))));
}

TEST(Client, RefusesAnswersThatGrantSomethingElse) {
    Ref<InwsParameters> parameters = inwsParametersCreate(INWS_PROTOCOL_WS, text("a.test"), 80);
    inwsParametersAppendSubprotocolCstr(&parameters, "sip", -1);
    auto accepts = [&](const std::string& part, const std::string& replacement) {
        std::string answer =
            "HTTP/1.1 101 OK\r\nUpgrade: websocket\r\nConnection: upgrade\r\n"
            "Sec-WebSocket-Accept: proof\r\nSec-WebSocket-Protocol: sip\r\n\r\n";
        answer.replace(answer.find(part), part.size(), replacement);
        Ref<PbString> subprotocol;
        return inws___HandshakeReadAnswer(answer, parameters, "proof", &subprotocol);
    };
    EXPECT_TRUE(accepts(" OK", ""));
    EXPECT_FALSE(accepts("101", "200"));
    EXPECT_FALSE(accepts("websocket", "h2c"));
    EXPECT_FALSE(accepts("proof", "guess"));
    EXPECT_FALSE(accepts("sip", "chat"));
    EXPECT_FALSE(accepts("Protocol", "Extensions"));
}

TEST(Client, EndsWithAnErrorWhenTheServerDoesNotPlayAlong) {
    NEEDS_OWN_NETWORK();
    WebSocketStack stack;
    Ref<InwsParameters> parameters = inwsParametersCreate(INWS_PROTOCOL_WS, text("a.test"), 80);
    Socket listener = Socket::listen();
    for (const std::string& answer :
         {std::string("HTTP/1.1 404 Not Found\r\n\r\n"), std::string(9000, 'x'), std::string()}) {
        Ref<InwsChannel> channel =
            inwsChannelTryCreate(stack, parameters, tcpAddress("127.0.0.1", listener.port()), nullptr);
        Socket server = listener.accept();
        EXPECT_EQ(server.receiveUntil("Upgrade"), "GET / HTTP/1.1\r\nHost: a.test\r\nUpgrade");
        EXPECT_FALSE(sendMessage(channel, "too early"));
        if (answer.empty()) server.finishSending();
        else server.send(answer);
        Ref<InwsChannelState> state = stateWhen(channel, inwsChannelStateActive);
        EXPECT_TRUE(inwsChannelStateError(state));
        EXPECT_FALSE(inwsChannelStateActive(state));
    }
}
