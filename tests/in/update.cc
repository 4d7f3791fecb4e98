/*
 * Checks how configurations recorded by older versions of a module are rewritten, and that what
 * the module reports about itself can be read back. A configuration goes into an update object,
 * optionally with a module version, the update table runs over it, and the result is compared as
 * text with what is expected. The last test takes the live configuration instead and compares its
 * list of interfaces with the one the library gives.
 */
#include "cs/cs.h"
#include "in/fixtures.h"

// What the updates make of a configuration that records a version of module in, or none.
static Ref<CsUpdate> updated(const std::string& configuration, const char* version = nullptr) {
    // The version has to be set before the table runs, because it decides which rewrites apply.
    // Without a version the configuration counts as older than each of them.
    Ref<CsUpdate> update = csUpdateCreate(store(configuration));
    if (version) csUpdateSetModuleVersion(&update, inModule(), Ref(pbModuleVersionTryCreateFromCstr(version, -1)));
    csUpdateTableUpdate(&update);
    return update;
}

static std::string updatedObject(const std::string& name, const std::string& sort, const std::string& config,
                                 const char* version) {
    // The name and the sort both matter, since a rewrite may be meant for one sort or for one
    // named object.
    Ref<CsUpdate> update =
        updated("objects { " + name + " { sort " + sort + "; config { " + config + "; }; }; }", version);
    return shown(Ref(csUpdateObjectConfig(Ref(csUpdateObject(update, text(name))))));
}

TEST(Update, RewritesObjects) {
    const struct {
        // The rewrite must still happen at lastOldVersion and no longer at firstNewVersion.
        const char* lastOldVersion;
        const char* firstNewVersion;
        const char *name, *sort, *given, *expected;
        // Configurations that must come out unchanged even without a version, because a value
        // cannot be converted, as with 40 matching bits for an IPv4 address, or because the new
        // key is already there.
        std::vector<const char*> leftAlone;
    } cases[] = {
        {"2.9",
         "3.0",
         "x",
         "IN_STACK",
         "disableReverseDnsLookup true; dnsOptions { cacheTimeout 1000 }",
         "dnsOptions { cacheTimeout 1000; disableQueryDomainNames true }",
         {"disableReverseDnsLookup perhaps"}},
        {"7.0",
         "8.0",
         "ipcAccessToolInitializeInStack",
         "IN_STACK",
         "interface lo",
         "flags IN_FLAG_LOOPBACK_ONLY",
         {"interface lo; flags \"\"", "interface {}"}},
        {"8.0",
         "9.0",
         "x",
         "IN_TLS_STACK",
         "rsaPrivateKey { a 1 }",
         "privateKey { a 1 }",
         {"rsaPrivateKey { a 1 }; privateKey { a 2 }"}},
        {"10.0",
         "11.0",
         "x",
         "IN_FILTER",
         "entries [ { host a }; { flags \"\" }; b ]",
         R"(entries [ { host a; flags "IN_FILTER_ENTRY_FLAG_ADDRESS|IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES" }
                      { flags "" }; b ])",
         {"entries a"}},
        {"11.0",
         "12.0",
         "x",
         "IN_TLS_STACK",
         "flags \"IN_TLS_FLAG_INCLUDE_INSECURE_CIPHER_SUITES|IN_TLS_FLAG_DONT_VALIDATE_HOSTNAME|"
         "IN_TLS_FLAG_DISABLE_TLS_V1|64\"",
         "flags \"IN_TLS_FLAG_DISABLE_TLS_V1|IN_TLS_FLAG_INCLUDE_INSECURE_CIPHER_SUITES\"; certificateFlags "
         "\"IN_TLS_CERTIFICATE_FLAG_DONT_DEMAND_CLIENT|IN_TLS_CERTIFICATE_FLAG_DISABLE_SUBJECT_CHECKS\"",
         {"flags IN_TLS_FLAG_DONT_VALIDATE_HOSTNAME; certificateFlags \"\""}},
        {"12.5",
         "13.0",
         "x",
         "IN_STACK",
         "address \"10.1.2.3\"; addressMatchingBits 8",
         "network \"10.0.0.0/8\"",
         {"address \"10.1.2.3\"; addressMatchingBits 40", "address \"10.1.2.3\"; addressMatchingBits 8; network a"}},
    };

    for (const auto& [lastOldVersion, firstNewVersion, name, sort, given, expected, leftAlone] : cases) {
        SCOPED_TRACE(given);
        // Without a version the rewrites of the later versions run as well. The expected text is
        // therefore what the whole table makes of it, and a new rewrite may change older cases.
        EXPECT_EQ(updatedObject(name, sort, given, nullptr), shown(store(expected)));
        EXPECT_EQ(updatedObject(name, sort, given, lastOldVersion), shown(store(expected)));
        EXPECT_EQ(updatedObject(name, sort, given, firstNewVersion), shown(store(given)));
        // The same text under another name and sort must not be touched.
        EXPECT_EQ(updatedObject("other", "OTHER_SORT", given, nullptr), shown(store(given)));
        for (const char* config : leftAlone)
            EXPECT_EQ(updatedObject(name, sort, config, nullptr), shown(store(config)));
    }
    // After the run the recorded version is that of the last update, 13.0, but a higher one such
    // as 20.0 is not lowered.
    EXPECT_EQ(printed(csUpdateModuleVersion(updated(""), inModule())), "13.0");
    EXPECT_EQ(printed(csUpdateModuleVersion(updated("", "20.0"), inModule())), "20.0");
}

static Ref<PbStore> interfacesIn(Ref<PbStore> configuration) {
    // A missing step gives an empty store instead of null, so that the next lookup has something
    // to work on. Two configurations that both lack the list would thus compare as equal.
    for (const char* key : {"modules", "in", "info", "interfaces"})
        configuration = pb::orEmpty(pbStoreStoreCstr(configuration, key, -1));
    return configuration;
}

TEST(Update, GivesStoredInterfacesAState) {
    auto configurationWith = [](const std::string& interfaces) {
        return "modules { in { info { interfaces [ " + interfaces + "; ]; }; }; }";
    };
    // The entries are a full one, a nearly empty one, one with an unknown state, one whose state
    // is already a store, and a plain value.
    std::string given = configurationWith(R"(
        { identifier a; displayName b; state IN_SYSTEM_INTERFACE_STATE_UP; eui48Address "00:1a:2b:3c:4d:5e"; mtu 1500
          linkSpeedReceive 1; linkSpeedTransmit 2; unicastAddresses [ "192.0.2.5/24"; x; {}; "2001:db8::5" ] }
        { state IN_SYSTEM_INTERFACE_STATE_DOWN; unicastAddresses [] }
        { state other }
        { state { end false }; mtu 1 }
        value)");
    std::string expected = configurationWith(R"(
        { identifier a; state {
            displayName b; status IN_NW_INTERFACE_STATUS_UP; layer2Mtu 1500; layer2SpeedReceive 1; layer2SpeedTransmit 2
            layer2Addresses { 0 { mac "00:1a:2b:3c:4d:5e"; type IN_NW_ADDRESS_TYPE_MAC } }
            layer3UnicastAddresses [ "192.0.2.5"; "2001:DB8::5" ]; layer3Networks [ "192.0.2.0/24" ] } }
        { state { status IN_NW_INTERFACE_STATUS_DOWN } }
        { state {} }
        { state { end false }; mtu 1 }
        value)");
    EXPECT_EQ(shown(interfacesIn(csUpdateCurrent(updated(given)))), shown(interfacesIn(store(expected))));
}

TEST(ModuleInformation, ListsTheInterfaces) {
    // Gathering fills in the module information that is read next.
    csConfigGather();
    Ref<PbStore> listed = interfacesIn(csConfigConfig(nullptr));
    // Equal lengths are required first, as the loop pairs the entries by position.
    ASSERT_EQ(pbStoreLength(listed), pbVectorLength(Ref(inNwInterfacesVector())));
    int64_t index = 0;
    for (InNwInterface* interface : pb::elements<InNwInterface>(inNwInterfacesVector())) {
        Ref<PbStore> entry = pbStoreStoreAt(listed, index++);
        EXPECT_EQ(printed(pbStoreValueCstr(entry, "identifier", -1)), printed(inNwInterfaceIdentifier(interface)));
        Ref<InNwInterfaceState> state = inNwInterfaceStateRestore(Ref(pbStoreStoreCstr(entry, "state", -1)));
        // Restores the stored state and compares it with the live one, so a field lost on the way
        // to the store would show.
        EXPECT_TRUE(inNwInterfaceStateEquals(state, Ref(inNwInterfaceState(interface))));
    }
}
