#include "cs/cs.h"
#include "in/host.h"

TEST(StackOptions, AreStored) {
    const char* all = R"(flags IN_FLAG_LOOPBACK_ONLY; interface eth0; network "10.0.0.0/8"; address "2001:DB8::1"
                         addressVersion IN_ADDRESS_VERSION_6)";
    const std::pair<const char*, const char*> cases[] = {
        {"", "flags \"\""},
        {all, all},
        {R"(flags "IN_FLAG_LOOPBACK_ONLY|IN_FLAG_UNKNOWN"; network "10.0.0.0/33"; address x
            addressVersion IN_ADDRESS_VERSION_5; tcpOptions 1)",
         "flags IN_FLAG_LOOPBACK_ONLY"},
        {"dnsOptions {}", "flags \"\"; dnsOptions {}"},
    };
    for (auto [given, stored] : cases)
        EXPECT_EQ(shown(Ref(csSortNormalizeConfig(inStackSort(), store(given), PB_FALSE, PB_FALSE))),
                  shown(store(stored)));

    Ref<PbStore> withDefaults = inOptionsStore(Ref(inOptionsCreate()), PB_TRUE);
    for (const char* key : {"dnsOptions", "tcpOptions", "udpOptions"})
        EXPECT_TRUE(pbStoreHasStoreCstr(withDefaults, key, -1)) << key;
}

TEST(StackOptions, AreValues) {
    Ref<InOptions> options = inOptionsRestore(store("tcpOptions { blacklistTimeout 7 }")), shared = options;
    inOptionsSetTcpOptionsDefault(&options);
    EXPECT_TRUE(inOptionsEquals(options, Ref(inOptionsCreate())));
    EXPECT_EQ(inTcpOptionsBlacklistTimeout(Ref(inOptionsTcpOptions(shared))), 7);
    EXPECT_EQ(inOptionsCompare(shared, options), -1);
    inOptionsSetFlags(&options, -1);
    EXPECT_EQ(inOptionsFlags(options), IN_FLAG_LOOPBACK_ONLY);
}

struct Stack : HostWithCable {
    // "192.0.2.1 on a0 of a0 b0 up"
    static std::string choiceOf(InStack* stack) {
        Ref<InAddress> address;
        Ref<InNwInterface> primary;
        Ref<PbVector> interfaces;
        int up;
        inStackConfiguration(stack, nullptr, &address, &primary, &interfaces, &up);
        return printed(address) + " on " + (primary ? printed(inNwInterfaceIdentifier(primary)) : "(null)") + " of " +
               identifiersOf(interfaces) + (up ? "up" : "down");
    }

    static void add(const char* name, const char* address) {
        EXPECT_TRUE(in___NwInterfaceTrySetLayer3UnicastAddress(interface(name), ipAddress(address), nullptr));
    }

    static void remove(const char* name, const char* address) {
        EXPECT_TRUE(in___NwInterfaceTryDelLayer3UnicastAddress(interface(name), ipAddress(address)));
    }

    static testing::AssertionResult comesToChoose(InStack* stack, const std::string& expected) {
        if (eventually([&] { return choiceOf(stack) == expected; })) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it has " << choiceOf(stack);
    }
};

TEST_F(Stack, ChoosesByItsOptions) {
    NEEDS_IPV6();
    arrange(
        "link set b0 up; addr add 169.254.1.1/16 dev a0; addr add 192.0.2.20/24 dev a0;"
        "addr add 192.0.2.20/24 dev b0; addr add 192.0.2.10/24 dev b0; addr add 2001:db8::1/64 dev a0");
    const std::pair<const char*, const char*> cases[] = {
        {"", "192.0.2.10 on b0 of b0 up"},
        {"addressVersion IN_ADDRESS_VERSION_6", "2001:DB8::1 on a0 of a0 down"},
        {"flags IN_FLAG_LOOPBACK_ONLY", "127.0.0.1 on lo of lo up"},
        {"network \"169.254.0.0/16\"", "169.254.1.1 on a0 of a0 down"},
        {"address \"192.0.2.20\"", "192.0.2.20 on a0 of a0 b0 up"},
        {"address \"192.0.2.20\"; interface b0", "192.0.2.20 on b0 of a0 b0 up"},
        {"interface a0", "192.0.2.20 on a0 of a0 b0 up"},
        {"interface b0; addressVersion IN_ADDRESS_VERSION_6", "(null) on b0 of b0 up"},
        {"interface z0", "(null) on (null) of down"},
        {"address \"192.0.2.99\"", "(null) on (null) of down"},
    };
    for (auto [configuration, choice] : cases) EXPECT_EQ(choiceOf(stackWith(configuration)), choice) << configuration;

    std::string all;
    for (InAddress* address : pb::elements<InAddress>(in___NwUtilGatherLayer3UnicastAddressesVector()))
        all += printed(Ref(address)) + ' ';
    EXPECT_EQ(all, "127.0.0.1 169.254.1.1 192.0.2.10 192.0.2.20 ::1 2001:DB8::1 ");
}

TEST_F(Stack, KeepsItsChoiceUntilABetterKindComes) {
    Ref<InStack> stack = stackWith("");
    EXPECT_EQ(choiceOf(stack), "127.0.0.1 on lo of lo up");
    add("b0", "169.254.1.1");
    EXPECT_TRUE(comesToChoose(stack, "169.254.1.1 on b0 of b0 down"));
    add("b0", "10.0.0.5");
    EXPECT_TRUE(comesToChoose(stack, "10.0.0.5 on b0 of b0 down"));
    add("a0", "10.0.0.3");
    add("a0", "10.0.0.5");
    EXPECT_TRUE(comesToChoose(stack, "10.0.0.5 on b0 of a0 b0 down"));
    remove("b0", "10.0.0.5");
    EXPECT_TRUE(comesToChoose(stack, "10.0.0.5 on a0 of a0 down"));
    remove("a0", "10.0.0.5");
    EXPECT_TRUE(comesToChoose(stack, "10.0.0.3 on a0 of a0 down"));
}

TEST_F(Stack, KeepsNoPrimaryInterfaceThatHasASuccessor) {
    arrange("addr add 10.0.0.5/8 dev a0; addr add 10.0.0.5/8 dev b0");
    Ref<InNwInterface> predecessor = interface("b0"), primary;
    rereadInterfaces();
    Ref<InAddress> address;
    Ref<PbVector> interfaces;
    in___NwUtilFindAddressAndInterface(Ref(inOptionsCreate()), nullptr, predecessor, &address, &primary, &interfaces);
    EXPECT_EQ(primary, interface("a0"));
}

TEST_F(Stack, FollowsInterfacesThatComeAndGoDown) {
    arrange("link set a0 up; addr add 192.0.2.1/24 dev a0");
    Ref<InStack> early = stackWith("interface c0"), running = stackWith("interface a0");
    outputOf("ip link set a0 down && ip link add c0 type bridge && ip addr add 10.0.0.1/8 dev c0");
    EXPECT_TRUE(comesToChoose(early, "10.0.0.1 on c0 of c0 down"));
    EXPECT_TRUE(comesToChoose(running, "192.0.2.1 on a0 of a0 down"));
}

TEST_F(Stack, IsConfiguredAndShowsItsStatus) {
    Ref<PbObj> object = csObjectTryCreateBySortName(text("IN_STACK"), nullptr, nullptr);
    auto item = [&](const char* name) {
        return Ref(csStatusItemsItemCstr(Ref(csStatusItems(Ref(csObjectStatus(object)))), name, -1));
    };
    auto configure = [&](const char* configuration) {
        Watch update;
        inStackUpdateAddSignalable(inStackFrom(object), update);
        csObjectSetConfig(object, store(configuration));
        return update.wait();
    };
    EXPECT_EQ(printed(csStatusItemStringValue(item("inStackAddress"))), "127.0.0.1");
    EXPECT_TRUE(csStatusItemBoolValue(item("csUp")));
    EXPECT_TRUE(configure("")) << "followers are told also when nothing changes";

    ASSERT_TRUE(configure("address \"192.0.2.99\""));
    EXPECT_FALSE(inStackHasAddress(inStackFrom(object)));
    EXPECT_FALSE(item("inStackAddress"));
    EXPECT_FALSE(csStatusItemBoolValue(item("csUp")));
}

TEST_F(Stack, IsNeverBehindItsStatus) {
    NEEDS_IPV6();
    Ref<InStack> stack = loopbackStack();
    Ref<CsStatus> status = inStackCsStatus(stack);
    auto shownAddress = [&] {
        return printed(
            csStatusItemStringValue(Ref(csStatusItemsItemCstr(Ref(csStatusItems(status)), "inStackAddress", -1))));
    };
    for (int i = 0; i < 100; ++i) {
        const char* address = i % 2 ? "127.0.0.1" : "::1";
        Ref<InOptions> options = inOptionsCreate();
        inOptionsSetAddress(&options, ipAddress(address));
        inStackSetOptions(stack, options);
        auto deadline = std::chrono::steady_clock::now() + patience;
        while (shownAddress() != address)
            ASSERT_LT(std::chrono::steady_clock::now(), deadline);  // no pause, to be in time
        ASSERT_EQ(printed(inStackAddress(stack)), address);
    }
}

static Ref<InTcpAddress> peer(int64_t port) { return inTcpAddressCreate(ipAddress("192.0.2.1"), port); }

static void setBlacklist(InStack* stack, bool isEnabled, int64_t timeout) {
    Ref<InTcpOptions> tcpOptions = inTcpOptionsCreate();
    inTcpOptionsSetBlacklistEnabled(&tcpOptions, isEnabled);
    inTcpOptionsSetBlacklistTimeout(&tcpOptions, timeout);
    Ref<InOptions> options = inStackOptions(stack);
    inOptionsSetTcpOptions(&options, tcpOptions);
    inStackSetOptions(stack, options);
}

TEST(StackBlacklist, HoldsAPeerUntilItsLatestTimeIsOver) {
    Ref<InStack> stack = loopbackStack();
    setBlacklist(stack, false, PB_INT_MAX);
    in___StackTcpBlacklist(stack, peer(1));
    EXPECT_FALSE(in___StackTcpIsBlacklisted(stack, peer(1)));

    setBlacklist(stack, true, 200);
    in___StackTcpBlacklist(stack, peer(1));
    setBlacklist(stack, true, PB_INT_MAX);
    in___StackTcpBlacklist(stack, peer(1));
    in___StackTcpBlacklist(stack, peer(2));
    EXPECT_TRUE(in___StackTcpIsBlacklisted(stack, peer(2)));
    EXPECT_FALSE(in___StackTcpIsBlacklisted(stack, peer(3)));

    int64_t begin = pbTimestamp();
    setBlacklist(stack, true, 300);
    in___StackTcpBlacklist(stack, peer(2));
    EXPECT_TRUE(eventually([&] { return !in___StackTcpIsBlacklisted(stack, peer(2)); }));
    EXPECT_GE(pbTimestamp() - begin, 300);
    EXPECT_TRUE(in___StackTcpIsBlacklisted(stack, peer(1))) << "its first time was replaced";
}
