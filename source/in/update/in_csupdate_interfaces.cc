/*
 * Moves the loose members of each stored interface into a "state" store with new names. The path
 * leads from the whole configuration down to the interfaces, where giveStates has stateOf build
 * the new store from the old members and then deletes these. On the way back up, every changed
 * store is put into its parent again.
 */
#include "in/update/in_csupdate_interfaces.h"
#include "in/address/in_network.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"

static New<PbString> statusOf(PbString* oldState) {
    if (pbStringEqualsCstr(oldState, "IN_SYSTEM_INTERFACE_STATE_DOWN", -1))
        return pb::string("IN_NW_INTERFACE_STATUS_DOWN");
    if (pbStringEqualsCstr(oldState, "IN_SYSTEM_INTERFACE_STATE_UP", -1))
        return pb::string("IN_NW_INTERFACE_STATUS_UP");
    // Any other old state has no counterpart here.
    return nullptr;
}

static New<PbStore> layer2AddressesOf(PbString* mac) {
    Ref<PbStore> address = pbStoreCreate();
    pb::put(&address, "mac", mac);
    pb::put(&address, "type", Ref(pb::string("IN_NW_ADDRESS_TYPE_MAC")));
    Ref<PbStore> addresses = pbStoreCreate();
    // An interface had one MAC address, but the new form is a list, so it becomes the entry "0".
    pb::put(&addresses, "0", address);
    return addresses;
}

// An old text such as "192.0.2.5/24" holds both an address and its network.
static void putLayer3(Ref<PbStore>* state, PbStore* oldAddresses) {
    Ref<PbStore> addresses = pbStoreCreateArray(), networks = pbStoreCreateArray();
    for (const auto& member : pb::members(oldAddresses)) {
        // A member that is no text, or does not parse, is left out of both lists.
        Ref<InNetwork> network = member.value ? inNetworkTryCreateFromString(member.value) : nullptr;
        if (!network) continue;
        Ref<InAddress> address = inNetworkAddress(network);
        if (inNetworkHasPrefixLength(network)) {
            Ref<PbString> beforeSlash = pbStringCreateFromLeading(member.value, pbStringFindChar(member.value, 0, '/'));
            address = inAddressTryCreateFromString(beforeSlash);
            pbStoreAppendValue(&networks, Ref(inNetworkToString(network)));
        }
        pbStoreAppendValue(&addresses, Ref(inAddressToString(address)));
    }
    // Empty lists are not stored.
    if (pbStoreLength(addresses) > 0) pb::put(state, "layer3UnicastAddresses", addresses);
    if (pbStoreLength(networks) > 0) pb::put(state, "layer3Networks", networks);
}

// Unlike its text alone, this keeps a number a number.
static void copyValue(Ref<PbStore>* to, const char* newKey, PbStore* from, const char* oldKey) {
    Ref<PbStoreValue> value = pb___StoreValue(from, Ref(pb::string(oldKey)));
    if (value) pb___StoreSetValue(to, Ref(pb::string(newKey)), value);
}

static New<PbStore> stateOf(PbStore* interface) {
    Ref<PbStore> state = pbStoreCreate();
    copyValue(&state, "displayName", interface, "displayName");
    if (Ref<PbString> oldState = pbStoreValueCstr(interface, "state", -1))
        pb::put(&state, "status", Ref(statusOf(oldState)));
    if (Ref<PbString> mac = pbStoreValueCstr(interface, "eui48Address", -1))
        pb::put(&state, "layer2Addresses", Ref(layer2AddressesOf(mac)));
    copyValue(&state, "layer2Mtu", interface, "mtu");
    copyValue(&state, "layer2SpeedReceive", interface, "linkSpeedReceive");
    copyValue(&state, "layer2SpeedTransmit", interface, "linkSpeedTransmit");
    if (Ref<PbStore> addresses = pbStoreStoreCstr(interface, "unicastAddresses", -1)) putLayer3(&state, addresses);
    return state;
}

static void giveStates(Ref<PbStore>* interfaces) {
    for (int64_t i = 0; i < pbStoreLength(*interfaces); ++i) {
        Ref<PbStore> interface = pbStoreStoreAt(*interfaces, i);
        // The old "state" is a text and the new one a store, so only interfaces already converted
        // are skipped here.
        if (!interface || pbStoreHasStoreCstr(interface, "state", -1)) continue;
        Ref<PbStore> state = stateOf(interface);
        // The state has been built from these members, so they can go only now. The old "state"
        // has to go before the new one is put under the same key.
        for (const char* key : {"displayName", "state", "eui48Address", "mtu", "linkSpeedReceive", "linkSpeedTransmit",
                                "unicastAddresses"})
            pbStoreDelCstr(&interface, key, -1);
        pb::put(&interface, "state", state);
        pbStoreSetStoreAt(interfaces, i, interface);
    }
}

// Rewrites the store at the end of a path, if there is one.
static void rewriteAt(Ref<PbStore>* store, std::span<const char* const> path, void (*rewrite)(Ref<PbStore>*)) {
    if (path.empty()) {
        rewrite(store);
        return;
    }
    Ref<PbStore> subStore = pbStoreStoreCstr(*store, path.front(), -1);
    // A missing part of the path ends the descent before anything is put, so no empty stores
    // appear.
    if (!subStore) return;
    rewriteAt(&subStore, path.subspan(1), rewrite);
    pb::put(store, path.front(), subStore);
}

void in::giveStatesToInterfaces(Ref<PbStore>* configuration) {
    constexpr const char* path[] = {"modules", "in", "info", "interfaces"};
    rewriteAt(configuration, path, giveStates);
}
