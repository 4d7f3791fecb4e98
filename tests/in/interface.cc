#include <arpa/inet.h>
#include <dlfcn.h>
#include <ifaddrs.h>
#include <net/ethernet.h>
#include <net/if.h>
#include <netpacket/packet.h>
#include <sys/resource.h>
#include <bit>
#include <shared_mutex>
#include "in/host.h"
#include "support/probe.h"
#include "support/socket.h"

using namespace std::literals;

TEST(MacAddress, IsReadAndWritten) {
    auto read = [](const char* written) { return printed(inNwMacAddressTryCreateFromString(text(written))); };
    EXPECT_EQ(read("00:1a:2B:3c:4D:5e"), "00:1A:2B:3C:4D:5E");
    EXPECT_EQ(read("0-1-2-3-4-ff"), "00:01:02:03:04:FF");
    for (const char* bad : {"0:1:2:3:4", "0:1:2:3:4:5:6", "0:1:2-3:4:5", "0:1:2:3:4:100", "0:1:2:3:4:-1", "0:1:2:3:4:"})
        EXPECT_EQ(read(bad), "(null)") << bad;
    EXPECT_EQ(printed(inNwMacAddressTryCreateFromBuffer(Ref(pb::buffer("1234567")))), "31:32:33:34:35:36");
    EXPECT_TRUE(isNull(inNwMacAddressTryCreateFromBuffer(Ref(pb::buffer("12345")))));
}

static std::string shown(Ref<InNwInterfaceState> state) { return shown(Ref(inNwInterfaceStateStore(state))); }

static std::string shownState(const std::string& stored) { return shown(inNwInterfaceStateRestore(store(stored))); }

TEST(InterfaceState, IsStored) {
    const char* empty = "end false; flags \"\"; layer2Addresses []; layer3UnicastAddresses []; layer3Networks []";
    const char* full = R"(end true; displayName eth0; status IN_NW_INTERFACE_STATUS_DOWN
        flags "IN_NW_INTERFACE_FLAG_CANNOT_SET_STATUS|IN_NW_INTERFACE_FLAG_HIDE"
        layer2Addresses [ { type IN_NW_ADDRESS_TYPE_MAC; mac "00:1A:2B:3C:4D:5E" } ]
        layer2Mtu 0; layer2SpeedReceive 10; layer2SpeedTransmit 20
        layer3UnicastAddresses [ "192.0.2.1"; "::1" ]; layer3Networks [ "192.0.2.0/24" ])";
    const char* invalid = R"(end perhaps; status 2; layer2Mtu -2; layer2SpeedReceive x
        layer2Addresses [ x; { mac "0:1:2:3:4:5" }; { type IN_NW_ADDRESS_TYPE_MAC; mac x } ]
        layer3UnicastAddresses [ "224.0.0.1"; x; {} ]; layer3Networks [ "10.0.0.0/33"; {} ])";
    EXPECT_EQ(shown(inNwInterfaceStateCreate()), shown(store(empty)));
    EXPECT_EQ(shownState(full), shown(store(full)));
    EXPECT_EQ(shownState(invalid), shown(store(empty)));
}

TEST(InterfaceState, HoldsOrderedSets) {
    Ref<InNwInterfaceState> state = inNwInterfaceStateCreate(), other = state;
    for (const char* address : {"::1", "10.0.0.2", "10.0.0.1", "::1"})
        inNwInterfaceStateLayer3SetUnicastAddress(&state, ipAddress(address));
    for (const char* address : {"10.0.0.1", "10.0.0.2", "::1"})
        inNwInterfaceStateLayer3SetUnicastAddress(&other, ipAddress(address));
    EXPECT_TRUE(inNwInterfaceStateEquals(state, other));

    other = state;
    inNwInterfaceStateLayer3DelUnicastAddress(&state, ipAddress("10.0.0.1"));
    inNwInterfaceStateLayer3DelUnicastAddress(&state, ipAddress("10.0.0.9"));
    EXPECT_EQ(inNwInterfaceStateLayer3UnicastAddressesLength(state), 2);
    EXPECT_EQ(printed(inNwInterfaceStateLayer3UnicastAddressAt(state, 0)), "10.0.0.2");
    EXPECT_TRUE(inNwInterfaceStateLayer3HasUnicastAddress(other, ipAddress("10.0.0.1"))) << "a copy stays as it was";
    EXPECT_DEATH(inNwInterfaceStateLayer3SetUnicastAddress(&state, ipAddress("::")), "inAddressIsUnicast\\( ina \\)");
}

// Whoever asks for addresses waits for a lock of the kernel. A test may hold it, as the start of a container does.
static std::shared_mutex kernelLock;
static std::atomic<int> readings = 0;

// The module calls this one, too, in place of the C library's.
extern "C" int getifaddrs(ifaddrs** list) noexcept {
    static auto original = std::bit_cast<int (*)(ifaddrs**)>(dlsym(RTLD_NEXT, "getifaddrs"));
    ++readings;
    std::shared_lock lock(kernelLock);
    return original(list);
}

struct Interface : HostWithCable {
    static Ref<InNwInterfaceState> stateOf(const char* name) { return inNwInterfaceState(interface(name)); }

    static bool shows(const char* name, const char* address) {
        return inNwInterfaceStateLayer3HasUnicastAddress(stateOf(name), ipAddress(address));
    }
};

TEST_F(Interface, ShowsWhatTheKernelKnows) {
    NEEDS_IPV6();
    arrange(
        "link set a0 mtu 1400 up; addr add 192.0.2.5/25 dev a0; addr add 198.51.100.1/32 dev a0;"
        "addr add 2001:db8::5/64 dev a0; addr add 203.0.113.1/24 dev a0 label a0:1;"
        "addr add 203.0.113.2/24 dev a0 label a0vip; link add c0 type bridge");
    EXPECT_EQ(identifiersOf(inNwInterfacesVector()), "a0 a0:1 a0vip b0 c0 lo ");
    EXPECT_EQ(shown(stateOf("a0")), shownState(R"(displayName a0; status IN_NW_INTERFACE_STATUS_UP
        layer2Addresses [ { type IN_NW_ADDRESS_TYPE_MAC; mac "02:00:00:00:00:0A" } ]
        layer2Mtu 1400; layer2SpeedReceive 10000000000; layer2SpeedTransmit 10000000000
        layer3UnicastAddresses [ "192.0.2.5"; "198.51.100.1"; "2001:db8::5" ]
        layer3Networks [ "192.0.2.0/25"; "2001:db8::/64" ])"));
    for (auto [label, address] : {std::pair("a0:1", "203.0.113.1"), std::pair("a0vip", "203.0.113.2")}) {
        EXPECT_TRUE(shows(label, address));
        EXPECT_EQ(inNwInterfaceStateStatus(stateOf(label)), IN_NW_INTERFACE_STATUS_UP) << label;
    }
    EXPECT_EQ(inNwInterfaceStateStatus(stateOf("b0")), IN_NW_INTERFACE_STATUS_DOWN);
    EXPECT_FALSE(inNwInterfaceStateLayer2HasSpeedReceive(stateOf("c0"))) << "a bridge without ports does not know it";
    EXPECT_EQ(inNwInterfaceStateLayer2AddressesLength(stateOf("lo")), 0);

    int64_t index;
    EXPECT_TRUE(in___NwInterfaceTryResolveInterfaceIndex(interface("a0"), &index));
    EXPECT_EQ(index, if_nametoindex("a0"));
}

TEST_F(Interface, ComesChangesAndGoes) {
    arrange("link add gone0 type bridge");
    Ref<InNwInterface> gone = interface("gone0");
    Watch listChange, change, noChange;
    inNwInterfacesUpdateAddSignalable(listChange);
    inNwInterfaceUpdateAddSignalable(interface("b0"), change);
    inNwInterfaceUpdateAddSignalable(interface("a0"), noChange);
    outputOf("ip link del gone0 && ip link add c0 type bridge && ip link set b0 mtu 1300");

    EXPECT_TRUE(eventually([] { return identifiersOf(inNwInterfacesVector()) == "a0 b0 c0 lo "; }));
    EXPECT_TRUE(listChange.wait());
    EXPECT_TRUE(change.wait());
    EXPECT_EQ(inNwInterfaceStateLayer2Mtu(stateOf("b0")), 1300);
    EXPECT_FALSE(noChange.isTold());

    EXPECT_TRUE(inNwInterfaceStateEnd(Ref(inNwInterfaceState(gone))));
    outputOf("ip link add gone0 type bridge");
    EXPECT_FALSE(in___NwInterfaceTrySetStatus(gone, IN_NW_INTERFACE_STATUS_UP)) << "its successor is not its business";
    EXPECT_FALSE(in___NwInterfaceTryResolveInterfaceIndex(gone, nullptr));
    outputOf("ip link del gone0");
}

TEST_F(Interface, IsReadTogetherWithAllOthers) {
    int before = readings;
    rereadInterfaces();
    EXPECT_EQ(readings - before, 1);
}

TEST_F(Interface, KeepsNoWorkerWaitingForTheKernel) {
    static std::atomic<int64_t> freeWorkers = 0;
    Ref<PbProcessDomain> workers = pb___ProcessSystemDomainForPriority(PB_PROCESS_PRIORITY_LOW);
    Ref<PbObj> counter = probe([] { ++freeWorkers; });
    std::lock_guard lock(kernelLock);
    int before = readings;
    ASSERT_TRUE(eventually([&] { return readings > before; }));
    for (int64_t idx = 0; idx < pbProcessDomainThreadCount(workers); ++idx)
        pbProcessSchedule(Ref(pb___ProcessCreateOnThread(workers, idx, call, counter, "free")));
    EXPECT_TRUE(eventually([&] { return freeWorkers == pbProcessDomainThreadCount(workers); }));
}

TEST_F(Interface, HidesAnAddressThatAnotherMachineHas) {
    NEEDS_IPV6();
    outputOf(
        "ip link set a0 up && ip link set b0 up && ip addr add 2001:db8::5/64 dev b0 nodad &&"
        "ip addr add 2001:db8::5/64 dev a0 && ip addr add 2001:db8::6/64 dev a0");
    ASSERT_TRUE(
        eventually([] { return outputOf("ip addr show dev a0 dadfailed").find("::5/64") != std::string::npos; }));
    rereadInterfaces();
    EXPECT_FALSE(shows("a0", "2001:db8::5"));
    EXPECT_TRUE(shows("a0", "2001:db8::6"));
    EXPECT_TRUE(in___NwInterfaceTryDelLayer3UnicastAddress(interface("a0"), ipAddress("2001:db8::5")));
    EXPECT_EQ(addressesOf("a0"), "2001:db8::6/64 ");
}

TEST_F(Interface, KeepsItsAddressesWhileNoDescriptorIsFree) {
    arrange("addr add 192.0.2.5/24 dev a0");
    Ref<InNwInterface> before = interface("a0");
    TraceRecord trace;
    outputOf("ip link set a0 mtu 1300");
    rlimit usual;
    getrlimit(RLIMIT_NOFILE, &usual);
    rlimit none = {0, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    bool wasScanned = trace.waitFor("[in___NwInterfacesProcessFunc()] getifaddrs()");
    bool wasPolled = eventually([&] { return inNwInterfaceStateLayer2Mtu(Ref(inNwInterfaceState(before))) == 1300; });
    setrlimit(RLIMIT_NOFILE, &usual);

    EXPECT_TRUE(wasScanned);
    EXPECT_TRUE(wasPolled);
    ASSERT_EQ(interface("a0"), before);
    EXPECT_TRUE(shows("a0", "192.0.2.5"));
    EXPECT_EQ(inNwInterfaceStateLayer3NetworksLength(stateOf("a0")), 1);
}

TEST_F(Interface, IsSwitchedOnAndOff) {
    for (bool up : {true, true, false, false}) {
        EXPECT_TRUE(in___NwInterfaceTrySetStatus(interface("a0"), up));
        EXPECT_EQ(isUp("a0"), up);
    }
}

TEST_F(Interface, GetsAndLosesAddresses) {
    NEEDS_IPV6();

    const struct {
        const char *address, *network, *inKernel;
    } cases[] = {
        {"192.0.2.10", "192.0.2.0/24", "192.0.2.10/24 "},
        {"192.0.2.10", "", "192.0.2.10/32 "},
        {"2001:db8::1", "2001:db8::/64", "2001:db8::1/64 "},
        {"2001:db8::1", "2001:db8::1", "2001:db8::1/128 "},
    };

    for (auto [address, network, inKernel] : cases) {
        SCOPED_TRACE(inKernel);
        EXPECT_TRUE(
            in___NwInterfaceTrySetLayer3UnicastAddress(interface("a0"), ipAddress(address), ipNetwork(network)));
        EXPECT_TRUE(shows("a0", address));
        EXPECT_EQ(addressesOf("a0"), inKernel);
        EXPECT_TRUE(in___NwInterfaceTryDelLayer3UnicastAddress(interface("a0"), ipAddress(address)));
        EXPECT_FALSE(shows("a0", address));
        EXPECT_EQ(addressesOf("a0"), "");
    }

    outputOf("ip addr add 192.0.2.11/24 dev a0 && ip addr add 192.0.2.11/16 dev a0");
    EXPECT_TRUE(in___NwInterfaceTryDelLayer3UnicastAddress(interface("a0"), ipAddress("192.0.2.11")));
    EXPECT_EQ(addressesOf("a0"), "") << "also what no poll has seen yet is removed";
    EXPECT_TRUE(in___NwInterfaceTryDelLayer3UnicastAddress(interface("a0"), ipAddress("192.0.2.11")));
    EXPECT_FALSE(in___NwInterfaceTrySetLayer3UnicastAddress(interface("a0"), ipAddress("ff02::5"), nullptr))
        << "the kernel refuses it";
}

TEST_F(Interface, AnnouncesAnIpv4AddressThreeTimes) {
    arrange("link set a0 up; link set b0 up");
    Socket neighbour(socket(AF_PACKET, SOCK_RAW, 0));
    sockaddr_ll arpOnB0 = {AF_PACKET, htons(ETH_P_ARP), int(if_nametoindex("b0")), 0, 0, 0, {}};
    ASSERT_EQ(bind(neighbour.descriptor(), reinterpret_cast<sockaddr*>(&arpOnB0), sizeof arpOnB0), 0);
    ASSERT_TRUE(eventually([] { return outputOf("ip link show a0").find("state UP") != std::string::npos; }));

    EXPECT_TRUE(in___NwInterfaceTrySetLayer3UnicastAddress(interface("a0"), ipAddress("192.0.2.10"), nullptr));
    const std::string mac = "\x02\0\0\0\0\x0A"s, address = "\xC0\0\x02\x0A"s;
    const std::string frame = std::string(6, '\xFF') + mac + "\x08\x06\0\x01\x08\0\x06\x04\0\x01"s + mac + address +
                              std::string(6, '\0') + address;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(neighbour.receiveSome(), frame);
    EXPECT_FALSE(neighbour.isReadable(0ms));
}
