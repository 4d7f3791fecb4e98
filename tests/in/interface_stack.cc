#include "cs/cs.h"
#include "in/host.h"

TEST(InterfaceStackOptions, AreStored) {
    const char* all = R"(interfaceIdentifier eth0; csConditionName master; status true
                         layer3UnicastAddress "192.0.2.10"; layer3Network "192.0.2.0/24")";
    const std::pair<const char*, const char*> cases[] = {
        {all, all},
        {R"(csConditionName "a b"; status perhaps; layer3UnicastAddress "224.0.0.1"; layer3Network x)", "status false"},
    };
    for (auto [given, stored] : cases)
        EXPECT_EQ(shown(Ref(csSortNormalizeConfig(inNwStackSort(), store(given), PB_TRUE, PB_TRUE))),
                  shown(store(stored)));
}

struct InterfaceStack : HostWithCable {
    static Ref<InNwOptions> optionsOf(const std::string& configuration) {
        return inNwOptionsRestore(store("interfaceIdentifier a0; status true; " + configuration));
    }

    static Ref<InNwStack> create(const std::string& configuration) {
        return inNwStackCreate(optionsOf(configuration), nullptr);
    }

    // Returns when the stack has acted on them.
    static void setOptions(InNwStack* stack, InNwOptions* options) {
        Watch update;
        inNwStackUpdateAddSignalable(stack, update);
        inNwStackSetOptions(stack, options);
        EXPECT_TRUE(update.wait());
    }

    // Without rules, AND is true and OR is false.
    static void set(CsCondition* condition, bool value) {
        std::string op = value ? "CS_CONDITION_RULESET_OPERATOR_AND" : "CS_CONDITION_RULESET_OPERATOR_OR";
        csObjectSetConfig(csConditionObj(condition), store("ruleset { operator " + op + " }"));
        EXPECT_TRUE(eventually([&] { return bool(csConditionValue(condition)) == value; }));
    }

    static Ref<CsCondition> conditionThatIs(bool value) {
        Ref<CsCondition> condition = csConditionCreate(Ref(csConditionOptionsCreate()), nullptr);
        set(condition, value);
        return condition;
    }

    static bool comesToHave(const std::string& addresses, bool up) {
        return eventually([&] { return addressesOf("a0") == addresses && isUp("a0") == up; });
    }
};

TEST_F(InterfaceStack, HoldsAnAddressWhileItLives) {
    NEEDS_IPV6();
    Ref<InNwStack> stack = create(R"(layer3UnicastAddress "192.0.2.10"; layer3Network "192.0.2.0/24")");
    EXPECT_EQ(addressesOf("a0"), "192.0.2.10/24 ");
    EXPECT_TRUE(isUp("a0"));
    EXPECT_EQ(Ref(inNwStackStateInterface(Ref(inNwStackState(stack)))), interface("a0"));

    setOptions(stack, optionsOf(R"(layer3UnicastAddress "2001:db8::1"; layer3Network "2001:db8::/64")"));
    EXPECT_EQ(addressesOf("a0"), "2001:db8::1/64 ");

    stack = nullptr;
    EXPECT_TRUE(comesToHave("", false));
}

TEST_F(InterfaceStack, SetsAgainAnAddressThatWentWithItsRevert) {
    NEEDS_IPV6();
    arrange("link set a0 up; addr add 2001:db8::1/128 dev a0");
    Ref<InNwStack> stack = create("");
    setOptions(stack, Ref(inNwOptionsRestore(store("interfaceIdentifier a0; layer3UnicastAddress \"2001:db8::1\""))));
    EXPECT_EQ(addressesOf("a0"), "2001:db8::1/128 ");
    EXPECT_FALSE(isUp("a0"));
}

// The kernel drops them when the interface is down only for a moment.
TEST_F(InterfaceStack, LeavesTheHostItsRoutesAndStaticAddresses) {
    NEEDS_IPV6();
    arrange(
        "link set a0 up; addr add 192.0.2.1/24 dev a0; addr add 2001:db8::1/64 dev a0;"
        "route add default via 192.0.2.2");
    Ref<InNwStack> stack = create("csConditionName master; layer3UnicastAddress \"192.0.2.10\"");
    Ref<CsCondition> condition = conditionThatIs(false);
    csObjectTableSet(Ref(csObjectRecordCreate(text("master"), csConditionObj(condition))));
    set(condition, true);
    EXPECT_TRUE(comesToHave("192.0.2.1/24 192.0.2.10/32 2001:db8::1/64 ", true));

    setOptions(stack, optionsOf("csConditionName master; layer3UnicastAddress \"192.0.2.11\""));
    EXPECT_TRUE(comesToHave("192.0.2.1/24 192.0.2.11/32 2001:db8::1/64 ", true));
    EXPECT_NE(outputOf("ip route show default"), "");
    csObjectTableDelByName(text("master"));
}

TEST_F(InterfaceStack, LeavesAloneWhatItIsNotAskedFor) {
    arrange("link set a0 up; addr add 192.0.2.1/24 dev a0");
    Ref<InNwStack> stack = inNwStackCreate(
        Ref(inNwOptionsRestore(store("interfaceIdentifier a0; layer3Network \"192.0.2.0/24\""))), nullptr);
    setOptions(stack, Ref(inNwOptionsRestore(store("interfaceIdentifier z0"))));
    EXPECT_FALSE(inNwStackStateHasInterface(Ref(inNwStackState(stack))));
    EXPECT_EQ(addressesOf("a0"), "192.0.2.1/24 ");
    EXPECT_TRUE(isUp("a0"));
}

TEST_F(InterfaceStack, FollowsItsCondition) {
    arrange("link set a0 up");
    Ref<InNwStack> stack = create("csConditionName master; layer3UnicastAddress \"192.0.2.10\"");
    EXPECT_TRUE(comesToHave("", false)) << "a condition that is missing counts as false";

    Ref<CsCondition> condition = conditionThatIs(true);
    csObjectTableSet(Ref(csObjectRecordCreate(text("master"), csConditionObj(condition))));
    EXPECT_TRUE(comesToHave("192.0.2.10/32 ", true));
    set(condition, false);
    EXPECT_TRUE(comesToHave("", false));

    Ref<InNwOptions> options = inNwStackOptions(stack);
    inNwOptionsSetCsCondition(&options, conditionThatIs(true));
    setOptions(stack, options);
    EXPECT_TRUE(comesToHave("192.0.2.10/32 ", true)) << "a given condition goes before a named one";
    csObjectTableDelByName(text("master"));
}

TEST_F(InterfaceStack, NeverTakesDownAnInterfaceWhoseConditionHolds) {
    arrange("link set a0 up");
    csObjectTableSet(Ref(csObjectRecordCreate(text("master"), csConditionObj(conditionThatIs(true)))));
    TraceRecord trace;
    const char* configuration = "csConditionName master; layer3UnicastAddress \"192.0.2.10\"";
    std::vector<Ref<InNwStack>> stacks;
    for (int i = 0; i < 20; ++i) stacks.push_back(create(configuration));  // each races with its observer
    EXPECT_TRUE(comesToHave("192.0.2.10/32 ", true));

    Ref<InNwStack> stack = stacks.back();
    inNwStackSetOptions(stack, optionsOf(configuration));  // equal options are no change
    EXPECT_TRUE(in___NwInterfaceTryDelLayer3UnicastAddress(interface("a0"), ipAddress("192.0.2.10")));
    EXPECT_TRUE(comesToHave("192.0.2.10/32 ", true)) << "an address that is taken away is set again";
    EXPECT_TRUE(trace.has("[in___NwInterfaceImpTrySetStatus()] IN_NW_INTERFACE_STATUS_UP"));
    EXPECT_FALSE(trace.has("[in___NwInterfaceImpTrySetStatus()] IN_NW_INTERFACE_STATUS_DOWN"));
    csObjectTableDelByName(text("master"));
}

TEST_F(InterfaceStack, RetriesAtDoublingIntervals) {
    outputOf("echo 1 >/proc/sys/net/ipv6/conf/a0/disable_ipv6");
    TraceRecord trace;
    Ref<InNwStack> stack = create("layer3UnicastAddress \"2001:db8::1\"");
    for (const char* interval : {"timer (100 ms)", "timer (200 ms)", "timer (400 ms)"})
        EXPECT_TRUE(trace.waitFor(interval)) << interval;
    outputOf("echo 0 >/proc/sys/net/ipv6/conf/a0/disable_ipv6");
    EXPECT_TRUE(comesToHave("2001:db8::1/128 ", true));

    TraceRecord afterChange;
    setOptions(stack, optionsOf(R"(layer3UnicastAddress "192.0.2.10"; layer3Network "10.0.0.0/8")"));
    EXPECT_TRUE(afterChange.waitFor("timer (100 ms)")) << "a network without the address is a failure like any other";
    EXPECT_EQ(addressesOf("a0"), "");
}
