// Vocabularies, options, addresses and locations.
#include "ins/fixtures.h"
#include "siptp/fixtures.h"

// The tests take SIPTP_FLAG_DISABLE_FLOW_SEND_RETRY for the highest flag, so that the next bit has
// no name. A new flag above it would make this bit known and break the expectations below.
constexpr int64_t unknownFlag = SIPTP_FLAG_DISABLE_FLOW_SEND_RETRY << 1;
// Each of these three leaves one transport by disabling the other two.
constexpr int64_t udpOnly = SIPTP_FLAG_DISABLE_TCP | SIPTP_FLAG_DISABLE_TLS;
constexpr int64_t tcpOnly = SIPTP_FLAG_DISABLE_UDP | SIPTP_FLAG_DISABLE_TLS;
constexpr int64_t tlsOnly = SIPTP_FLAG_DISABLE_UDP | SIPTP_FLAG_DISABLE_TCP;

TEST(Flags, DropWhatHasNoMeaning) {
    // SIPTP_FLAG_NO_FLOWS_TERMINATE has a meaning only beside SIPTP_FLAG_NO_FLOWS: here both stay,
    // while alone it is normalized to 0.
    constexpr int64_t effective =
        SIPTP_FLAG_NO_FLOWS | SIPTP_FLAG_NO_FLOWS_TERMINATE | SIPTP_FLAG_RESPONSE_REQUEST_FLOW_UNRELIABLE;
    // Flags that normalizing must drop once SIPTP_FLAG_NO_FLOWS is set.
    constexpr int64_t pointless =
        SIPTP_FLAG_EXPLICIT_FLOWS_ONLY | SIPTP_FLAG_INCOMING_FLOW_ACQUIRABLE | SIPTP_FLAG_DISABLE_FLOW_SEND_RETRY;
    // Each pair holds what is given and what must be left. When SRV is both disabled and forced,
    // disabling wins.
    const std::pair<int64_t, int64_t> cases[] = {
        {SIPTP_FLAG_DISABLE_SRV | SIPTP_FLAG_FORCE_SRV, SIPTP_FLAG_DISABLE_SRV},
        {SIPTP_FLAG_NO_FLOWS_TERMINATE, 0},
        {effective | pointless, effective},
        {unknownFlag | SIPTP_FLAG_DISABLE_UDP, SIPTP_FLAG_DISABLE_UDP},
    };
    for (auto [given, normal] : cases) EXPECT_EQ(siptpFlagsNormalize(given), normal) << std::hex << given;

    // A bit without a name is left out of the text and does not spoil the names of the others.
    EXPECT_EQ(printed(siptpFlagsToString(unknownFlag | tlsOnly)), "SIPTP_FLAG_DISABLE_UDP|SIPTP_FLAG_DISABLE_TCP");
    // The part "3" is no name, so it is skipped: it is not read as a number, and the known flag
    // beside it still counts.
    EXPECT_EQ(siptpFlowFlagsFromString(text("SIPTP_FLOW_FLAG_PRIVATE|3")), SIPTP_FLOW_FLAG_PRIVATE);
    EXPECT_EQ(printed(siptpLocateFlagsToString(SIPTP_LOCATE_FLAG_DISABLE_SRV << 1)), "");
}

TEST(Enumerations, HaveNames) {
    EXPECT_EQ(printed(siptpDefaultsToString(SIPTP_DEFAULTS_PLUSNET_IPFONIE_EXTENDED_CONNECT_1_6_TLS)),
              "SIPTP_DEFAULTS_PLUSNET_IPFONIE_EXTENDED_CONNECT_1_6_TLS");
    EXPECT_EQ(siptpFlowTypeFromString(text("SIPTP_FLOW_TYPE_INCOMING")), SIPTP_FLOW_TYPE_INCOMING);
    // An unknown name gives -1, which therefore can't be the value of a flow type.
    EXPECT_EQ(siptpFlowTypeFromString(text("SIPTP_FLOW_TYPE_OTHER")), -1);
    EXPECT_EQ(printed(siptp___FlowSendResultToString(SIPTP___FLOW_SEND_RESULT_ERROR_MTU)),
              "SIPTP___FLOW_SEND_RESULT_ERROR_MTU");
    // The text has to repeat the constant's own spelling letter for letter.
    int64_t error = SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_NON_AQUIRABLE_FLOW_EXISTS;
    EXPECT_EQ(printed(siptpComponentFlowsAcquireErrorToString(error)),
              "SIPTP_COMPONENT_FLOWS_ACQUIRE_ERROR_NON_AQUIRABLE_FLOW_EXISTS");
}

TEST(Options, FollowTheKindOfPeer) {
    // A maxIdleTime of -1 is a value like the others here, not an absent one. Rows that leave out
    // changeResponse get the initializer; only SIPTP_DEFAULTS_CISCO_WEBEX differs.
    const struct {
        int64_t kind, flags, maxIdleTime;
        int64_t changeResponse = SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE_DESIRED;
    } cases[] = {
        {SIPTP_DEFAULTS_STANDARD_SECURE, tlsOnly, 64000},
        {SIPTP_DEFAULTS_AVAYA_ACM, tcpOnly, 64000},
        {SIPTP_DEFAULTS_AVAYA_ACM_SECURE, tlsOnly, 64000},
        {SIPTP_DEFAULTS_CISCO_WEBEX, tlsOnly | SIPTP_FLAG_IRI_PORT | SIPTP_FLAG_IRI_OMIT_MADDR, 3600000,
         SIPTP_FLOW_CHANGE_RESPONSE_UNACQUIRABLE},
        {SIPTP_DEFAULTS_ETSI_TS_103_389,
         udpOnly | SIPTP_FLAG_IRI_ADDRESS | SIPTP_FLAG_IRI_OMIT_MADDR | SIPTP_FLAG_VIA_ADDRESS, 64000},
        {SIPTP_DEFAULTS_INNOVAPHONE, tcpOnly, -1},
        {SIPTP_DEFAULTS_INNOVAPHONE_SECURE, tlsOnly, -1},
        {SIPTP_DEFAULTS_MICROSOFT_LYNC, tcpOnly, -1},
        {SIPTP_DEFAULTS_MICROSOFT_LYNC_SECURE, tlsOnly, -1},
        {SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS, tcpOnly, -1},
        {SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS_SECURE, tlsOnly, -1},
        {SIPTP_DEFAULTS_MICROSOFT_TEAMS, tlsOnly | SIPTP_FLAG_IRI_PORT | SIPTP_FLAG_IRI_OMIT_MADDR, 64000},
        {SIPTP_DEFAULTS_PLUSNET_IPFONIE_EXTENDED_CONNECT_1_6_TLS,
         tlsOnly | SIPTP_FLAG_IRI_ADDRESS | SIPTP_FLAG_IRI_PORT, -1},
        {SIPTP_DEFAULTS_UDP_ONLY, udpOnly, 64000},
        {SIPTP_DEFAULTS_STANDARD, 0, 64000},
    };

    // One object goes through all rows, so each kind must replace what the one before had set. The
    // last row shows it: SIPTP_DEFAULTS_STANDARD has to bring the flags from udpOnly back to 0.
    Ref<SiptpOptions> options = siptpOptionsCreate();
    for (const auto& peer : cases) {
        siptpOptionsSetDefaults(&options, peer.kind);
        EXPECT_EQ(siptpOptionsFlags(options), peer.flags) << peer.kind;
        EXPECT_EQ(siptpOptionsFlowMaxIdleTime(options), peer.maxIdleTime) << peer.kind;
        EXPECT_EQ(siptpOptionsFlowChangeResponseTrust(options), peer.changeResponse) << peer.kind;
    }

    // What is set or deleted explicitly outlasts a change of the kind: the flags stay
    // SIPTP_FLAG_IRI_PORT instead of udpOnly, and the idle time stays absent instead of becoming
    // 64000.
    siptpOptionsSetFlags(&options, SIPTP_FLAG_IRI_PORT);
    siptpOptionsDelFlowMaxIdleTime(&options);
    siptpOptionsSetDefaults(&options, SIPTP_DEFAULTS_UDP_ONLY);
    EXPECT_EQ(siptpOptionsFlags(options), SIPTP_FLAG_IRI_PORT);
    EXPECT_FALSE(siptpOptionsHasFlowMaxIdleTime(options));
    // Dropping the explicit flags uncovers the defaults of the kind that is set now, udpOnly, not
    // those in force when the flags were set.
    siptpOptionsSetFlagsDefault(&options);
    EXPECT_EQ(siptpOptionsFlags(options), udpOnly);
}

TEST(Options, AreStoredAndRestored) {
    // The numbers 1 to 7 and the names a to f differ from one another, so that two members mixed
    // up in storing or restoring would show.
    Ref<PbStore> all = store(
        "defaults SIPTP_DEFAULTS_UDP_ONLY; flags SIPTP_FLAG_IRI_PORT; inStackName a; inQosStackName b; inMapStackName "
        "c;"
        "inFilterName d; insStackName e; inwsStackName f; port 1; tlsPort 2; overrideHost g.test; rfc3581Outgoing true;"
        "rfc3581Incoming false; sendUdpMaxMessageSize 3; sendUdpMtuCeiling -1; receiveMaxMessageSize 4;"
        "flowChangeResponseIdentity SIPTP_FLOW_CHANGE_RESPONSE_NONE;"
        "flowChangeResponseTrust SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE; flowMinIdleTime 5; flowMaxIdleTime 6;"
        "flowMaxTerminateDesiredTime 7; maxFlows -1; maxReceiveQueueLength 0");
    // With false, only values that were set explicitly are stored.
    Ref<PbStore> stored = siptpOptionsStore(Ref(siptpOptionsRestore(all)), false);
    // The loop below looks up only the members of the original, so an additional one in the result
    // would show in the length alone.
    EXPECT_EQ(pbStoreLength(stored), pbStoreLength(all));
    for (const auto& member : pb::members(all))
        EXPECT_EQ(printed(pbStoreValue(stored, member.address)), printed(member.value)) << printed(member.address);

    Ref<SiptpOptions> fresh = siptpOptionsCreate();
    EXPECT_EQ(pbStoreLength(Ref(siptpOptionsStore(fresh, false))), 0);
    // With true, the defaults are written as well, which makes 16 values even for untouched
    // options.
    EXPECT_EQ(pbStoreLength(Ref(siptpOptionsStore(fresh, true))), 16);

    // Invalid values are skipped one by one and leave their defaults, so the result equals fresh
    // options. The port is one above the highest, 65535, and -5 is refused for maxFlows although
    // -1 is taken above.
    Ref<PbStore> invalid = store("defaults NONE; port 65536; overrideHost a/b; maxFlows -5; flowChangeResponseTrust 4");
    EXPECT_TRUE(siptpOptionsEquals(Ref(siptpOptionsRestore(invalid)), fresh));
}

TEST(Options, GetTheNewNameOfTheTlsStack) {
    // The old name stays in the store beside the new one, which gets a copy of its value.
    Ref<PbStore> old = store("inTlsStackName a");
    siptp___Csupdate20220401TlsStackName(&old);
    EXPECT_EQ(shown(old), shown(store("inTlsStackName a; insStackName a")));

    // A value that the new name already has wins over that of the old name.
    Ref<PbStore> both = store("inTlsStackName a; insStackName b");
    siptp___Csupdate20220401TlsStackName(&both);
    EXPECT_EQ(printed(pbStoreValueCstr(both, "insStackName", -1)), "b");
}

TEST(Address, IsPrintedOrderedAndStored) {
    // The port -1 asks for the default of the transport, 443 for WSS.
    Ref<SiptpAddress> address = sipAddress(SIPBN_TRANSPORT_WSS, -1, "2001:db8::1");
    EXPECT_EQ(printed(address), "[2001:DB8::1]:443;transport=wss");
    EXPECT_TRUE(siptpAddressEquals(Ref(siptpAddressTryRestore(Ref(siptpAddressStore(address)))), address));

    Ref<SiptpAddress> changed = address;
    // The default port was fixed when the address was made, so another transport leaves 443 in
    // place. Only setting -1 again looks up the default, now 5060 for UDP.
    siptpAddressSetTransport(&changed, SIPBN_TRANSPORT_UDP);
    EXPECT_EQ(siptpAddressPort(changed), 443);
    siptpAddressSetPort(&changed, -1);
    EXPECT_EQ(siptpAddressPort(changed), 5060);
    // The port does not decide first: UDP with 5060 comes before TCP with 1.
    EXPECT_LT(siptpAddressCompare(changed, sipAddress(SIPBN_TRANSPORT_TCP, 1, "1.1.1.1")), 0);

    // The transport is read in capitals but printed in small letters.
    EXPECT_EQ(printed(siptpAddressTryRestore(store("transport TLS; inAddress 192.0.2.1; port 7"))),
              "192.0.2.1:7;transport=tls");
    // In order: an unknown transport, a host name in place of an address, no port, and the port
    // -1, which stands for the default in code but is refused in a store.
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

    // Unlike the options, which skip a bad value, a location with a single bad member is refused
    // as a whole. Each round starts from the intact store, so that only the key it names can be
    // the cause.
    for (const char* key : {"host", "inwsPath", "inwsQuery", "address"}) {
        Ref<PbStore> broken = stored;
        pbStoreSetValueCstr(&broken, key, -1, text("not valid"));
        EXPECT_TRUE(isNull(siptpLocationTryRestore(broken))) << key;
    }
}

TEST(Location, FiltersKeepTheOrderAndUniteTheNames) {
    Ref<PbVector> locations = pbVectorCreate();
    // Without a name, the location gets no alternative names from here.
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
    // The local address is IPv4, so "::1" goes and four locations are left. Three of them have
    // port 2 and the same address; they become one, which leaves two.
    siptp___LocateFilterIncompatible(&locations, ipAddress("127.0.0.1"));
    siptp___LocateFilterDuplicates(&locations);

    ASSERT_EQ(pbVectorLength(locations), 2);
    // Port 2 comes first because it was added first; sorting would have put port 1 there.
    SiptpLocation* first = siptpLocationFrom(pbVectorBacking(locations)[0]);
    EXPECT_EQ(printed(siptpLocationAddress(first)), "192.0.2.1:2;transport=tls");
    // The first location was added without a name, so both names come from the duplicates that
    // were folded into it.
    EXPECT_EQ(cryX509SansLength(Ref(siptpLocationSans(first))), 2);
}

TEST(Contracts, EndTheProcess) {
    Ref<SiptpOptions> options = siptpOptionsCreate();
    // The second argument is a regular expression matched against what the dying process prints,
    // hence the escaped parentheses and bars.
    EXPECT_DEATH(siptpOptionsSetPort(&options, 0), "sipsnPortOk\\( port \\)");
    // One more than SIPTP_DEFAULTS_UDP_ONLY is invalid only while that is the last kind. A kind
    // added after it has to be used here instead.
    EXPECT_DEATH(siptpOptionsSetDefaults(&options, SIPTP_DEFAULTS_UDP_ONLY + 1), "SIPTP_DEFAULTS_OK\\( dflt \\)");
    EXPECT_DEATH(sipAddress(SIPBN_TRANSPORT_UDP, 0), "port == -1 \\|\\| sipsnPortOk\\( port \\)");

    Ref<SiptpFlowSendJob> job = siptp___FlowSendJobCreate(requestTo("sip:a.test"), nullptr, nullptr, nullptr, nullptr);
    // The first error must be accepted, outside EXPECT_DEATH. A job takes its end once, so the
    // same call ends the process the second time.
    siptp___FlowSendJobSetError(job, SIPTP___FLOW_SEND_RESULT_ERROR_FLOW);
    EXPECT_DEATH(siptp___FlowSendJobSetError(job, SIPTP___FLOW_SEND_RESULT_ERROR_FLOW), "job->extEndSignal");
}
