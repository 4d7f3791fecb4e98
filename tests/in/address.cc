#include <arpa/inet.h>
#include <sys/un.h>
#include "in/fixtures.h"

TEST(Address, IsReadFromText) {
    const std::pair<const char*, const char*> cases[] = {
        {"192.0.2.1", "192.0.2.1"},
        {" 192.0.2.1\t", "192.0.2.1"},
        {"010.+0. 00000100 .255", "10.0.100.255"},
        {"2001:0db8:0000:0000:0000:0000:0000:0001", "2001:DB8::1"},
        {" :: ", "::"},
        {"1::", "1::"},
        {"1:0:0:2:0:0:0:3", "1:0:0:2::3"},
        {"1:0:0:2:0:0:3:4", "1::2:0:0:3:4"},
        {"1:0:2:3:4:5:6:7", "1::2:3:4:5:6:7"},
        {"1:2:3:4:5:6:7:0", "1:2:3:4:5:6:7::"},
        {"::ffff:192.0.2.128", "::FFFF:C000:280"},
        {"1:2:3:4:5:6:0.7.0.8", "1:2:3:4:5:6:7:8"},
        {"::000000f", "::F"},
    };
    for (auto [given, expected] : cases) EXPECT_EQ(printed(ipAddress(given)), expected) << given;

    for (const char* bad : {"",
                            "host.test",
                            "192.0.2",
                            "192.0.2.",
                            "192.0.2.1.5",
                            "256.0.0.1",
                            "-1.0.0.0",
                            "1.2.3.a",
                            "1.2.3.18446744073709551617",
                            ":",
                            ":::",
                            "1::2::3",
                            ":1:2:3:4:5:6:7",
                            "1:2:3:4:5:6:7:",
                            "1:2:3:4:5:6:7",
                            "1:2:3:4:5:6:7:8:9",
                            "1:2:3:4::5:6:7:8",
                            "::10000",
                            "fe80::1%eth0",
                            "1.2.3.4::",
                            "::1.2.3.4:5",
                            "1:2:3:4:5:6:7:1.2.3.4",
                            "[::1]"})
        EXPECT_FALSE(ipAddress(bad)) << bad;
    EXPECT_TRUE(isNull(inAddressTryCreateV4FromString(text("::1"))));
    EXPECT_TRUE(isNull(inAddressTryCreateV6FromString(text("192.0.2.1"))));
}

TEST(Address, ReadsWhatItPrintsWhereverTheZerosAre) {
    for (int pattern = 0; pattern < 256; ++pattern) {
        uint8_t bytes[16] = {}, readByLibc[16] = {};
        for (int group = 0; group < 8; ++group) bytes[2 * group + group % 2] = pattern >> group & 1 ? 0xAB : 0;
        Ref<InAddress> address = inAddressCreateV6(bytes);
        for (std::string written : {printed(address), printed(inAddressToStringExpand(address))}) {
            Ref<InAddress> read = ipAddress(written);
            ASSERT_TRUE(read) << written;
            EXPECT_TRUE(inAddressEquals(read, address)) << written;
            ASSERT_EQ(inet_pton(AF_INET6, written.c_str(), readByLibc), 1) << written;
            EXPECT_TRUE(std::ranges::equal(readByLibc, bytes)) << written;
        }
    }
}

TEST(Address, HasOtherForms) {
    EXPECT_EQ(printed(inAddressToStringExpand(ipAddress("2001:db8::1"))), "2001:0DB8:0000:0000:0000:0000:0000:0001");
    EXPECT_EQ(printed(inAddressToHost(ipAddress("::1"))), "[::1]");
    EXPECT_EQ(printed(inAddressToHost(ipAddress("192.0.2.1"))), "192.0.2.1");
    EXPECT_EQ(printed(inAddressTryCreateFromHost(text("[2001:db8::1]"))), "2001:DB8::1");
    EXPECT_EQ(printed(inAddressTryCreateFromHost(text("192.0.2.1"))), "192.0.2.1");
    for (const char* bad : {"host.test", "::1", "[::1", "[192.0.2.1]", " 192.0.2.1", ""})
        EXPECT_TRUE(isNull(inAddressTryCreateFromHost(text(bad)))) << bad;

    EXPECT_EQ(printed(inAddressCreateV6FromV4(ipAddress("192.0.2.1"))), "::C000:201");
    for (const char* written : {"192.0.2.1", "2001:DB8::1"})
        EXPECT_EQ(printed(inAddressTryCreateFromBuffer(Ref(inAddressToBuffer(ipAddress(written))))), written);
    EXPECT_TRUE(isNull(inAddressTryCreateFromBuffer(Ref(pb::buffer("12345")))));
}

TEST(Address, IsAnOrderedValue) {
    EXPECT_EQ(inAddressCompare(ipAddress("255.0.0.0"), ipAddress("::")), -1);
    EXPECT_EQ(inAddressCompare(ipAddress("128.0.0.0"), ipAddress("127.0.0.9")), 1);
    EXPECT_EQ(inAddressMatchingBits(ipAddress("10.0.0.1"), ipAddress("10.0.0.3")), 30);
    EXPECT_EQ(inAddressMatchingBits(ipAddress("10.0.0.1"), ipAddress("10.0.0.1")), 32);
    EXPECT_EQ(inAddressMatchingBits(ipAddress("0.0.0.0"), ipAddress("::")), 0);

    Ref<InAddress> address = ipAddress("10.0.0.1"), shared = address;
    inAddressSetByteAt(&address, 3, 200);
    EXPECT_EQ(inAddressByteAt(address, 3), 200);
    EXPECT_EQ(printed(shared), "10.0.0.1");
    EXPECT_DEATH(inAddressByteAt(address, 4), "index < ");
}

TEST(Address, IsClassified) {
    const std::pair<const char*, int (*)(InAddress*)> kinds[] = {
        {"zero ", inAddressIsAllZero},          {"one ", inAddressIsAllOne},
        {"loopback ", inAddressIsLoopback},     {"private ", inAddressIsPrivate},
        {"multicast ", inAddressIsMulticast},   {"link ", inAddressIsLinkLocalUnicast},
        {"example ", inAddressIsDocumentation}, {"global ", inAddressIsGlobalUnicast},
        {"unicast ", inAddressIsUnicast},
    };
    const std::pair<std::string, std::vector<const char*>> cases[] = {
        {"zero ", {"0.0.0.0", "::"}},
        {"one global unicast ", {"255.255.255.255"}},
        {"one multicast ", {"ffff:ffff:ffff:ffff:ffff:ffff:ffff:ffff"}},
        {"loopback unicast ", {"127.255.0.9", "::1"}},
        {"private global unicast ", {"10.9.9.9", "172.16.0.0", "172.31.255.255", "192.168.0.1", "fc00::", "fdff::1"}},
        {"multicast ", {"224.0.0.0", "239.255.255.255", "ff02::1"}},
        {"link unicast ", {"169.254.1.1", "fe80::1", "febf::1"}},
        {"example global unicast ", {"192.0.2.255", "198.51.100.7", "203.0.113.1", "2001:db8:ffff::1"}},
        {"global unicast ",
         {"0.0.0.1", "172.32.0.0", "198.51.101.7", "240.0.0.0", "::2", "fec0::1", "7f00::", "a00::"}},
    };
    for (const auto& [expected, addresses] : cases) {
        for (const char* address : addresses) {
            std::string found;
            for (auto [name, isOfKind] : kinds) found += isOfKind(ipAddress(address)) ? name : "";
            EXPECT_EQ(found, expected) << address;
        }
    }
}

TEST(Address, BecomesASocketAddress) {
    sockaddr_in v4;
    sockaddr_in6 v6;
    int64_t length;
    in___AddressConvertToSockaddr(ipAddress("192.0.2.1"), &v4, &length, 5060);
    EXPECT_EQ(length, 16);
    EXPECT_EQ(v4.sin_family, AF_INET);
    EXPECT_EQ(ntohs(v4.sin_port), 5060);
    EXPECT_EQ(ntohl(v4.sin_addr.s_addr), 0xC0000201);

    in___AddressConvertToSockaddrWithScopeId(ipAddress("2001:db8::1"), &v6, &length, 5061, 3);
    EXPECT_EQ(length, 28);
    EXPECT_EQ(v6.sin6_scope_id, 0u);
    in___AddressConvertToSockaddrWithScopeId(ipAddress("fe80::1"), &v6, nullptr, 5061, 3);
    EXPECT_EQ(v6.sin6_scope_id, 3u);

    Ref<InAddress> known = ipAddress("192.0.2.1"), address = known;
    int64_t port;
    EXPECT_TRUE(in___AddressTryConvertFromSockaddr(&address, &v4, sizeof v4, &port));
    EXPECT_EQ(address, known) << "an equal address is kept";
    EXPECT_EQ(port, 5060);
    EXPECT_TRUE(in___AddressTryConvertFromSockaddr(&address, &v6, sizeof v6, &port));
    EXPECT_EQ(printed(address), "FE80::1");
    EXPECT_EQ(port, 5061);
    sockaddr_un local = {AF_UNIX, ""};
    EXPECT_FALSE(in___AddressTryConvertFromSockaddr(&address, &local, sizeof local, &port));
    EXPECT_FALSE(address);
    EXPECT_EQ(port, -1);
}

TEST(Network, IsReadAndMasked) {
    const std::pair<const char*, const char*> cases[] = {
        {"10.1.2.3/8", "10.0.0.0/8"},   {"10.255.2.3/13", "10.248.0.0/13"},
        {"10.0.0.1/32", "10.0.0.1/32"}, {"10.0.0.1/-1", "10.0.0.1"},
        {"10.0.0.1", "10.0.0.1"},       {"2001:db8:1:2:3:4:5:6/112", "2001:DB8:1:2:3:4:5::/112"},
    };
    for (auto [given, expected] : cases) {
        EXPECT_EQ(printed(ipNetwork(given)), expected);
        EXPECT_EQ(printed(ipNetwork(expected)), expected);
    }
    for (const char* bad : {"10.0.0.0/33", "::/129", "10.0.0.0/-2", "10.0.0.0/x", "10.0.0.0/", "10.0.0.0/8/1", "/8"})
        EXPECT_FALSE(ipNetwork(bad)) << bad;
    EXPECT_DEATH(isNull(inNetworkCreate(ipAddress("10.0.0.0"), 33)), "optionalPrefixLength <= length");
}

TEST(Network, Contains) {
    const struct {
        const char *outer, *inner;
        bool contains;
    } cases[] = {
        {"10.0.0.0/8", "10.200.0.1", true}, {"10.0.0.0/8", "11.0.0.1", false},   {"0.0.0.0/0", "::1", true},
        {"0.0.0.0/1", "::1", false},        {"10.0.0.0", "10.0.0.0", true},      {"10.0.0.0", "10.0.0.1", false},
        {"10.0.0.0/8", "10.0.0.0/8", true}, {"10.0.0.0/8", "10.0.0.0/7", false}, {"10.0.0.1", "10.0.0.1/32", true},
    };

    for (auto [outer, inner, contains] : cases) {
        EXPECT_EQ(inNetworkContainsNetwork(ipNetwork(outer), ipNetwork(inner)), contains) << outer << ' ' << inner;
        if (!ipAddress(inner)) continue;
        EXPECT_EQ(inNetworkContainsAddress(ipNetwork(outer), ipAddress(inner)), contains) << outer << ' ' << inner;
    }
}

static Ref<InEui48Address> eui48(const char* written) { return inEui48AddressTryCreateFromString(text(written)); }

TEST(Eui48Address, IsReadAndWritten) {
    for (const char* given : {"00:1A:2B:3C:4D:5E", "001a2b3c4d5e", "is: 00:1a-2b3c:4d5e and more", "００1a2b3c4d5e"})
        EXPECT_EQ(printed(eui48(given)), "00:1a:2b:3c:4d:5e") << given;
    for (const char* bad : {"", "MAC 00:1a:2b:3c:4d:5e", "00:1a:2b:3c:4d:5", "00:1a:2b:3c:4d:5e:6f"})
        EXPECT_FALSE(eui48(bad)) << bad;
    EXPECT_EQ(printed(inEui48AddressTryCreateFromBuffer(Ref(pb::buffer("1234567")))), "31:32:33:34:35:36");
    EXPECT_TRUE(isNull(inEui48AddressTryCreateFromBuffer(Ref(pb::buffer("12345")))));

    Ref<InEui48Address> address = inEui48AddressCreate(0x001A2B3C4D5E);
    EXPECT_EQ(inEui48AddressOui(address), 0x001A2B);
    EXPECT_EQ(printed(inEui48AddressManufacturerPrefix(address)), "001a2b");
    EXPECT_EQ(printed(inEui48AddressToStringShrink(address)), "001a2b3c4d5e");
    EXPECT_EQ(printed(inEui48AddressToStringExpand(address, '-')), "00-1a-2b-3c-4d-5e");
}

TEST(Eui48Address, IsClassified) {
    const struct {
        const char* address;
        bool isMulticast, isLocal, isBroadcast;
    } cases[] = {
        {"ff:ff:ff:ff:ff:ff", true, true, true},
        {"02:00:00:00:00:01", false, true, false},
        {"01:00:5e:00:00:01", true, false, false},
    };

    for (auto [address, isMulticast, isLocal, isBroadcast] : cases) {
        SCOPED_TRACE(address);
        EXPECT_EQ(inEui48AddressMulticast(eui48(address)), isMulticast);
        EXPECT_EQ(inEui48AddressUnicast(eui48(address)), !isMulticast);
        EXPECT_EQ(inEui48AddressLocallyAdministered(eui48(address)), isLocal);
        EXPECT_EQ(inEui48AddressGloballyUnique(eui48(address)), !isLocal);
        EXPECT_EQ(inEui48AddressBroadcast(eui48(address)), isBroadcast);
    }
}
