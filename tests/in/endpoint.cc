#include <netinet/in.h>
#include "in/channels.h"

TEST(Endpoint, PrintsAndOrdersByAddressThenPort) {
    EXPECT_EQ(printed(tcpAddress("192.0.2.1", 5060)), "192.0.2.1:5060");
    EXPECT_EQ(printed(udpAddress("2001:db8::1", 5060)), "[2001:DB8::1]:5060");
    EXPECT_LT(inTcpAddressCompare(tcpAddress("192.0.2.1", 5060), tcpAddress("192.0.2.1", 5061)), 0);
    EXPECT_GT(inUdpAddressCompare(udpAddress("192.0.2.2", 1), udpAddress("192.0.2.1", 5061)), 0);
    EXPECT_TRUE(inUdpAddressEquals(udpAddress("::1", 1), udpAddress("::1", 1)));
    EXPECT_DEATH(tcpAddress("192.0.2.1", 0), "IN_TCP_PORT_OK\\( port \\)");
}

TEST(Endpoint, RestoresOnlyWhatIsValid) {
    const std::pair<const char*, const char*> cases[] = {
        {"address \"192.0.2.1\"; port 65535", "192.0.2.1:65535"},
        {"address \"192.0.2.1\"; port 65536", "(null)"},
        {"address \"192.0.2.1\"; port 0", "(null)"},
        {"address \"192.0.2.1\"; port sip", "(null)"},
        {"address \"192.0.2.1\"", "(null)"},
        {"address \"example.org\"; port 1", "(null)"},
    };
    for (auto [stored, expected] : cases) {
        EXPECT_EQ(printed(inTcpAddressTryRestore(store(stored))), expected) << stored;
        EXPECT_EQ(printed(inUdpAddressTryRestore(store(stored))), expected) << stored;
    }
    EXPECT_EQ(shown(Ref(inUdpAddressStore(udpAddress("::1", 7)))), shown(store("address \"::1\"; port 7")));
}

TEST(Endpoint, ComesBackFromASocketAddressWithoutChangingWhatOthersHold) {
    sockaddr_in6 converted;
    int64_t length;
    in___UdpAddressConvertToSockaddr(udpAddress("2001:db8::1", 5060), &converted, &length);
    EXPECT_EQ(ntohs(converted.sin6_port), 5060);

    Ref<InUdpAddress> held = udpAddress("192.0.2.1", 1);
    Ref<InUdpAddress> address = held;
    EXPECT_TRUE(in___UdpAddressTryConvertFromSockaddr(&address, &converted, length));
    EXPECT_EQ(printed(address), "[2001:DB8::1]:5060");
    EXPECT_EQ(printed(held), "192.0.2.1:1");

    converted.sin6_port = 0;
    EXPECT_FALSE(in___UdpAddressTryConvertFromSockaddr(&address, &converted, length));
    EXPECT_FALSE(address);
}

TEST(Endpoint, PairHasTwoValidEnds) {
    Ref<InTcpAddressPair> pair = inTcpAddressPairCreate(tcpAddress("192.0.2.1", 1), tcpAddress("::1", 2));
    Ref<PbStore> stored = inTcpAddressPairStore(pair);
    EXPECT_EQ(printed(inTcpAddressPairTryRestore(stored)), "192.0.2.1:1 -> [::1]:2");

    Ref<InTcpAddressPair> later = pair;
    inTcpAddressPairSetRemoteAddress(&later, tcpAddress("::1", 3));
    EXPECT_LT(inTcpAddressPairCompare(pair, later), 0);

    pbStoreSetStoreCstr(&stored, "remoteAddress", -1, store("port 2"));
    EXPECT_TRUE(isNull(inTcpAddressPairTryRestore(stored)));
}

TEST(PortRange, RestoresOnlyWhatIsValid) {
    const std::pair<const char*, const char*> cases[] = {
        {"firstPort 65535; count 65535", "firstPort=65535, count=65535"},
        {"firstPort 5060; count 0", "firstPort=5060, count=0"},
        {"firstPort 5060; count 70000", "(null)"},
        {"firstPort 0; count 1", "(null)"},
        {"firstPort 5060", "(null)"},
    };
    for (auto [stored, expected] : cases) {
        EXPECT_EQ(printed(inTcpPortRangeTryRestore(store(stored))), expected) << stored;
        EXPECT_EQ(printed(inUdpPortRangeTryRestore(store(stored))), expected) << stored;
    }
}

TEST(TcpOptions, StoreWhatIsNotDefaultAndIgnoreWhatIsInvalid) {
    Ref<InTcpOptions> fresh = inTcpOptionsCreate();
    EXPECT_EQ(pbStoreLength(Ref(inTcpOptionsStore(fresh, false))), 0);
    EXPECT_EQ(shown(Ref(inTcpOptionsStore(fresh, true))),
              shown(store("blacklistEnabled false; blacklistTimeout 120000; blacklistGranularity 15000;"
                          "keepAliveEnabled false; keepAliveTime 30000")));

    Ref<InTcpOptions> restored = inTcpOptionsRestore(
        store("portRange { firstPort 0; count 1; }; keepAliveTime 0; blacklistTimeout 120000; keepAliveEnabled true"));
    EXPECT_EQ(shown(Ref(inTcpOptionsStore(restored, false))),
              shown(store("blacklistTimeout 120000; keepAliveEnabled true")));
    EXPECT_LT(inTcpOptionsCompare(restored, fresh), 0) << "a setting that is not at its default comes first";

    inTcpOptionsSetPortRange(&restored, Ref(inTcpPortRangeCreate(1, 1)));
    EXPECT_GT(inTcpOptionsCompare(restored, fresh), 0) << "the range counts before the settings";
}

TEST(UdpOptions, KeepTheirRange) {
    Ref<PbStore> stored = store("portRange { firstPort 5060; count 2; }");
    EXPECT_EQ(shown(Ref(inUdpOptionsStore(Ref(inUdpOptionsRestore(stored))))), shown(stored));
    EXPECT_FALSE(inUdpOptionsHasPortRange(Ref(inUdpOptionsRestore(store("portRange 5060")))));
}

TEST(ChannelFlags, DropUnknownBits) {
    EXPECT_EQ(printed(inTcpFlagsToString(13)), "IN_TCP_FLAG_NO_DELAY|IN_TCP_FLAG_SUPPRESS_TRACE");
    EXPECT_EQ(inTcpFlagsFromString(text("IN_TCP_FLAG_KEEP_ALIVE")), 2);
    EXPECT_EQ(printed(inUdpFlagsToString(3)), "IN_UDP_FLAG_NO_RECEIVE");
}

TEST(UdpPacket, TakesPartsOfABuffer) {
    Ref<PbBuffer> buffer = pb::buffer("abcdef");
    Ref<InUdpPacket> whole = inUdpPacketCreateWithPayload(udpAddress("::1", 1), buffer);
    Ref<InUdpPacket> packet = whole;
    inUdpPacketSetPayloadInner(&packet, buffer, 1, 2);
    EXPECT_EQ(payloadOf(packet), "bc");
    inUdpPacketSetPayloadOuter(&packet, buffer, 1, 2);
    EXPECT_EQ(payloadOf(packet), "adef");
    inUdpPacketSetPayloadLeading(&packet, buffer, 2);
    EXPECT_EQ(payloadOf(packet), "ab");
    inUdpPacketSetPayloadTrailing(&packet, buffer, 2);
    EXPECT_EQ(payloadOf(packet), "ef");
    EXPECT_EQ(payloadOf(whole), "abcdef");
}
