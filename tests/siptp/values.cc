// Vocabularies, options, addresses and locations.
#include "ins/fixtures.h"
#include "siptp/fixtures.h"

TEST(Flags, DropWhatHasNoMeaning) {
    const std::pair<int64_t, int64_t> cases[] = {
        {SIPTP_FLAG_DISABLE_SRV | SIPTP_FLAG_FORCE_SRV, SIPTP_FLAG_DISABLE_SRV},
        {SIPTP_FLAG_NO_FLOWS_TERMINATE, 0},
        {0xfc000, SIPTP_FLAG_NO_FLOWS | SIPTP_FLAG_NO_FLOWS_TERMINATE | SIPTP_FLAG_RESPONSE_REQUEST_FLOW_UNRELIABLE},
        {0x100001, SIPTP_FLAG_DISABLE_UDP},
    };
    for (auto [given, normal] : cases) EXPECT_EQ(siptpFlagsNormalize(given), normal) << std::hex << given;

    EXPECT_EQ(printed(siptpFlagsToString(0x100003)), "SIPTP_FLAG_DISABLE_UDP|SIPTP_FLAG_DISABLE_TCP");
    EXPECT_EQ(siptpFlowFlagsFromString(text("SIPTP_FLOW_FLAG_PRIVATE|3")), SIPTP_FLOW_FLAG_PRIVATE);
    EXPECT_EQ(printed(siptpLocateFlagsToString(8)), "");
}

TEST(Enumerations, HaveNames) {
    EXPECT_EQ(printed(siptpDefaultsToString(13)), "SIPTP_DEFAULTS_PLUSNET_IPFONIE_EXTENDED_CONNECT_1_6_TLS");
    EXPECT_EQ(siptpFlowTypeFromString(text("SIPTP_FLOW_TYPE_INCOMING")), 2);
    EXPECT_EQ(siptpFlowTypeFromString(text("SIPTP_FLOW_TYPE_OTHER")), -1);
    EXPECT_EQ(siptp___FlowSendResultFromString(Ref(siptp___FlowSendResultToString(3))), 3);
    EXPECT_EQ(printed(siptpComponentFlowsAcquireErrorToString(3)),
              "SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_NON_AQUIRABLE_FLOW_EXISTS");
}

TEST(Options, FollowTheKindOfPeer) {
    const struct {
        int64_t flags, maxIdleTime;
    } expected[] = {{0, 64000},     {3, 64000}, {5, 64000},     {3, 64000},  {0x603, 3600000},
                    {0xd06, 64000}, {5, -1},    {3, -1},        {5, -1},     {3, -1},
                    {5, -1},        {3, -1},    {0x603, 64000}, {0x303, -1}, {6, 64000}};

    Ref<SiptpOptions> options = siptpOptionsCreate();
    for (int64_t kind = std::ssize(expected) - 1; kind >= 0; --kind) {
        siptpOptionsSetDefaults(&options, kind);
        EXPECT_EQ(siptpOptionsFlags(options), expected[kind].flags) << kind;
        EXPECT_EQ(siptpOptionsFlowMaxIdleTime(options), expected[kind].maxIdleTime) << kind;
        EXPECT_EQ(siptpOptionsFlowChangeResponseTrust(options), kind == 4 ? 1 : 2) << kind;
    }

    siptpOptionsSetFlags(&options, SIPTP_FLAG_IRI_PORT);
    siptpOptionsDelFlowMaxIdleTime(&options);
    siptpOptionsSetDefaults(&options, SIPTP_DEFAULTS_UDP_ONLY);
    EXPECT_EQ(siptpOptionsFlags(options), SIPTP_FLAG_IRI_PORT);
    EXPECT_FALSE(siptpOptionsHasFlowMaxIdleTime(options));
    siptpOptionsSetFlagsDefault(&options);
    EXPECT_EQ(siptpOptionsFlags(options), 6);
}

TEST(Options, AreStoredAndRestored) {
    Ref<PbStore> all = store(
        "defaults SIPTP_DEFAULTS_UDP_ONLY; flags SIPTP_FLAG_IRI_PORT; inStackName a; inQosStackName b; inMapStackName "
        "c;"
        "inFilterName d; insStackName e; inwsStackName f; port 1; tlsPort 2; overrideHost g.test; rfc3581Outgoing true;"
        "rfc3581Incoming false; sendUdpMaxMessageSize 3; sendUdpMtuCeiling -1; receiveMaxMessageSize 4;"
        "flowChangeResponseIdentity SIPTP_FLOW_CHANGE_RESPONSE_NONE;"
        "flowChangeResponseTrust SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE; flowMinIdleTime 5; flowMaxIdleTime 6;"
        "flowMaxTerminateDesiredTime 7; maxFlows -1; maxReceiveQueueLength 0");
    Ref<PbStore> stored = siptpOptionsStore(Ref(siptpOptionsRestore(all)), false);
    EXPECT_EQ(pbStoreLength(stored), pbStoreLength(all));
    for (const auto& member : pb::members(all))
        EXPECT_EQ(printed(pbStoreValue(stored, member.address)), printed(member.value)) << printed(member.address);

    Ref<SiptpOptions> fresh = siptpOptionsCreate();
    EXPECT_EQ(pbStoreLength(Ref(siptpOptionsStore(fresh, false))), 0);
    EXPECT_EQ(pbStoreLength(Ref(siptpOptionsStore(fresh, true))), 16);

    Ref<PbStore> invalid = store("defaults NONE; port 65536; overrideHost a/b; maxFlows -5; flowChangeResponseTrust 4");
    EXPECT_TRUE(siptpOptionsEquals(Ref(siptpOptionsRestore(invalid)), fresh));
}

TEST(Options, GetTheNewNameOfTheTlsStack) {
    Ref<PbStore> old = store("inTlsStackName a");
    siptp___Csupdate20220401TlsStackName(&old);
    EXPECT_EQ(shown(old), shown(store("inTlsStackName a; insStackName a")));

    Ref<PbStore> both = store("inTlsStackName a; insStackName b");
    siptp___Csupdate20220401TlsStackName(&both);
    EXPECT_EQ(printed(pbStoreValueCstr(both, "insStackName", -1)), "b");
}

TEST(Address, IsPrintedOrderedAndStored) {
    Ref<SiptpAddress> address = sipAddress(SIPBN_TRANSPORT_WSS, -1, "2001:db8::1");
    EXPECT_EQ(printed(address), "[2001:DB8::1]:443;transport=wss");
    EXPECT_TRUE(siptpAddressEquals(Ref(siptpAddressTryRestore(Ref(siptpAddressStore(address)))), address));

    Ref<SiptpAddress> changed = address;
    siptpAddressSetTransport(&changed, SIPBN_TRANSPORT_UDP);
    EXPECT_EQ(siptpAddressPort(changed), 443);
    siptpAddressSetPort(&changed, -1);
    EXPECT_EQ(siptpAddressPort(changed), 5060);
    EXPECT_LT(siptpAddressCompare(changed, sipAddress(SIPBN_TRANSPORT_TCP, 1, "1.1.1.1")), 0);

    EXPECT_EQ(printed(siptpAddressTryRestore(store("transport TLS; inAddress 192.0.2.1; port 7"))),
              "192.0.2.1:7;transport=tls");
    for (const char* invalid : {"transport x; inAddress 192.0.2.1; port 7", "transport udp; inAddress a.test; port 7",
                                "transport udp; inAddress 192.0.2.1", "transport udp; inAddress 192.0.2.1; port -1"})
        EXPECT_TRUE(isNull(siptpAddressTryRestore(store(invalid)))) << invalid;
}

TEST(Location, IsRestoredOnlyWhenAllIsValid) {
    Ref<SiptpLocation> location = locationAt(SIPBN_TRANSPORT_WSS, 443);
    siptpLocationSetHost(&location, text("a.test"));
    siptpLocationSetSans(&location, sansOf({"a.test"}));
    siptpLocationSetInwsPath(&location, text("/sip"));
    siptpLocationSetInwsQuery(&location, text("a=b"));
    Ref<PbStore> stored = siptpLocationStore(location);
    EXPECT_TRUE(siptpLocationEquals(Ref(siptpLocationTryRestore(stored)), location));

    for (const char* key : {"host", "inwsPath", "inwsQuery", "address"}) {
        Ref<PbStore> broken = stored;
        pbStoreSetValueCstr(&broken, key, -1, text("not valid"));
        EXPECT_TRUE(isNull(siptpLocationTryRestore(broken))) << key;
    }
}

TEST(Location, FiltersKeepTheOrderAndUniteTheNames) {
    Ref<PbVector> locations = pbVectorCreate();
    auto add = [&](int port, const char* address, const char* optionalName = nullptr) {
        Ref<SiptpLocation> location = locationAt(SIPBN_TRANSPORT_TLS, port, address);
        if (optionalName) siptpLocationSetSans(&location, sansOf({optionalName}));
        pbVectorAppendObj(&locations, siptpLocationObj(location));
    };
    add(2, "192.0.2.1");
    add(1, "::1");
    add(1, "192.0.2.1");
    add(2, "192.0.2.1", "a.test");
    add(2, "192.0.2.1", "b.test");
    siptp___LocateFilterIncompatible(&locations, ipAddress("127.0.0.1"));
    siptp___LocateFilterDuplicates(&locations);

    ASSERT_EQ(pbVectorLength(locations), 2);
    SiptpLocation* first = siptpLocationFrom(pbVectorBacking(locations)[0]);
    EXPECT_EQ(printed(siptpLocationAddress(first)), "192.0.2.1:2;transport=tls");
    EXPECT_EQ(cryX509SansLength(Ref(siptpLocationSans(first))), 2);
}

TEST(Contracts, EndTheProcess) {
    Ref<SiptpOptions> options = siptpOptionsCreate();
    EXPECT_DEATH(siptpOptionsSetPort(&options, 0), "sipsnPortOk\\( port \\)");
    EXPECT_DEATH(siptpOptionsSetDefaults(&options, 15), "SIPTP_DEFAULTS_OK\\( dflt \\)");
    EXPECT_DEATH(sipAddress(SIPBN_TRANSPORT_UDP, 0), "port == -1 \\|\\| sipsnPortOk\\( port \\)");

    Ref<SiptpFlowSendJob> job = siptp___FlowSendJobCreate(requestTo("sip:a.test"), nullptr, nullptr, nullptr, nullptr);
    siptp___FlowSendJobSetError(job, SIPTP___FLOW_SEND_RESULT_ERROR_FLOW);
    EXPECT_DEATH(siptp___FlowSendJobSetError(job, SIPTP___FLOW_SEND_RESULT_ERROR_FLOW), "job->extEndSignal");
}
