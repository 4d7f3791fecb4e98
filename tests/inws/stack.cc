// The stack as a configured object, and its ports.
#include "inws/channels.h"

TEST(StackOptions, KeepWhatIsValid) {
    Ref<InwsStackOptions> options = inwsStackOptionsRestore(store("inStackName net; host a@b; port -1; tlsPort 0"));
    EXPECT_FALSE(inwsStackOptionsHasPort(options));
    EXPECT_EQ(shown(Ref(inwsStackOptionsStore(options, PB_FALSE))), shown(store("inStackName net; port -1")));
    EXPECT_EQ(shown(Ref(inwsStackOptionsStore(Ref(inwsStackOptionsCreate()), PB_TRUE))),
              shown(store("port 80; tlsPort 443")));
}

TEST(Parameters, PathAndQuery) {
    for (const char* path : {"/", "/a/b;c=%20:@"}) EXPECT_TRUE(inwsValidatePath(text(path))) << path;
    for (const char* path : {"", "a", "/a?b", "/a b", "/%2", "/ä", "/\r\n"})
        EXPECT_FALSE(inwsValidatePath(text(path))) << path;
    EXPECT_TRUE(inwsValidateQuery(text("a=b&c=/?")));
    EXPECT_FALSE(inwsValidateQuery(text("a#b")));
}

TEST(Stack, FollowsItsConfiguration) {
    NEEDS_OWN_NETWORK();
    NEEDS_IPV6();
    auto configure = [](const std::string& net, const std::string& port) {
        csConfigSetConfig(store("objects { " + net + " ws { sort INWS_STACK; config { inStackName net; host ws.test; " +
                                port + "; }; }; }"));
    };
    auto netOn = [](const std::string& address) {
        return "net { sort IN_STACK; config { address " + address + "; }; };";
    };
    configure("", "port 5062");
    Ref<InwsStack> stack = inwsStackFrom(Ref(csObjectTableLookupObjectByName(text("ws"))));
    auto listensOn = [&](const std::string& address) {
        while (true) {
            Watch watch;
            inwsStackUpdateAddSignalable(stack, watch);
            if (printed(inwsStackStateWsAddress(Ref(inwsStackState(stack)))) == address) return true;
            if (!watch.wait()) return false;
        }
    };
    Ref<InwsParameters> parameters = inwsParametersCreate(INWS_PROTOCOL_WS, text("a.test"), 80);
    EXPECT_TRUE(isNull(inwsChannelTryCreate(stack, parameters, tcpAddress("127.0.0.1", 80), nullptr)));

    configure(netOn("127.0.0.1"), "port 5062");
    ASSERT_TRUE(listensOn("127.0.0.1:5062"));
    Ref<InwsStackState> state = inwsStackState(stack);
    EXPECT_EQ(printed(inwsStackStateWsHost(state)), "ws.test");
    EXPECT_TRUE(isNull(inwsStackStateWssAddress(state))) << "no TLS stack is named";
    EXPECT_TRUE(Socket::connect(5062).isOpen());
    EXPECT_EQ(Ref(inwsStackState(stack)), state) << "nothing has changed";

    configure(netOn("::1"), "port 5064");
    EXPECT_TRUE(listensOn("[::1]:5064"));
    EXPECT_FALSE(Socket::connect(5062).isOpen());
    csConfigSetConfig(store(""));
    EXPECT_TRUE(listensOn("(null)"));
}

TEST(Stack, TakesAPortThatComesFree) {
    NEEDS_OWN_NETWORK();
    WebSocketStack stack;
    Socket squatter = Socket::listen(5070);
    Ref<InwsStackOptions> options = inwsStackOptions(stack);
    inwsStackOptionsSetPort(&options, 5070);
    inwsStackSetOptions(stack, options);
    ASSERT_TRUE(eventually([&] { return !stack.wsAddress(); }));

    squatter = Socket();
    EXPECT_TRUE(eventually([&] { return printed(stack.wsAddress()) == "127.0.0.1:5070"; }));
}

TEST(Stack, HasOneListenerAndAnswers503WithoutIt) {
    NEEDS_OWN_NETWORK();
    WebSocketStack stack;
    Ref<InwsChannelListener> listener = inwsChannelListenerTryCreate(stack, nullptr);
    EXPECT_TRUE(isNull(inwsChannelListenerTryCreate(stack, nullptr)));
    Socket waiting = Socket::connect(wsPort);
    waiting.send(websocketRequest());
    Watch proposed;
    inwsChannelListenerListenAddAlertable(listener, proposed);
    ASSERT_TRUE(proposed.wait());

    listener = nullptr;
    EXPECT_EQ(waiting.receiveUntil("\r\n"), "HTTP/1.1 503 Service Unavailable\r\n");
    Socket late = Socket::connect(wsPort);
    late.send(websocketRequest());
    EXPECT_EQ(late.receiveUntil("\r\n"), "HTTP/1.1 503 Service Unavailable\r\n");
    EXPECT_FALSE(isNull(inwsChannelListenerTryCreate(stack, nullptr)));
}

TEST(Stack, ClosesUnfinishedHandshakesAtItsEnd) {
    NEEDS_OWN_NETWORK();
    ASSERT_TRUE(eventually([] { return pbSortObjects(inws___ConnectionSort()) == 0; }));
    Socket silent;
    {
        WebSocketStack stack;
        silent = Socket::connect(wsPort);
        ASSERT_TRUE(eventually([] { return pbSortObjects(inws___ConnectionSort()) == 1; }));
    }
    EXPECT_TRUE(silent.waitForClose(std::chrono::seconds(5)));
}
