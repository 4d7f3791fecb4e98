#include "in/interface_stack/in_nw_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store.h"

struct InNwOptions : pb::Object<InNwOptions, in___sort_IN_NW_OPTIONS> {
    Ref<PbString> interfaceIdentifier;
    Ref<CsCondition> condition;
    Ref<PbString> conditionName;
    bool status = false;
    Ref<InAddress> address;
    Ref<InNetwork> network;

    auto operator<=>(const InNwOptions&) const = default;
};

PB_DEFINE_TYPE(InNwOptions, inNwOptions, in, IN_NW_OPTIONS);

New<InNwOptions> inNwOptionsCreate() { return pb::make<InNwOptions>(); }

New<InNwOptions> inNwOptionsCreateFrom(InNwOptions* source) {
    PB_CHECK( source );
    return pb::make<InNwOptions>(*source);
}

New<PbStore> inNwOptionsStore(InNwOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "interfaceIdentifier", opt->interfaceIdentifier);
    pb::put(&store, "csConditionName", opt->conditionName);
    pb::put(&store, "status", opt->status);
    pb::put(&store, "layer3UnicastAddress", opt->address, inAddressToString);
    pb::put(&store, "layer3Network", opt->network, inNetworkToString);
    return store;
}

static New<InAddress> tryCreateUnicastAddress(PbString* text) {
    Ref<InAddress> address = inAddressTryCreateFromString(text);
    return address && inAddressIsUnicast(address) ? address : nullptr;
}

New<InNwOptions> inNwOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InNwOptions> opt = inNwOptionsCreate();
    pb::take(store, "interfaceIdentifier", opt->interfaceIdentifier);
    pb::take(store, "csConditionName", opt->conditionName, csObjectRecordNameOk);
    pb::take(store, "status", opt->status);
    pb::restore(store, "layer3UnicastAddress", opt->address, tryCreateUnicastAddress);
    pb::restore(store, "layer3Network", opt->network, inNetworkTryCreateFromString);
    return opt;
}

PB_GET(inNwOptions, opt, InterfaceIdentifier, interfaceIdentifier);
PB_PRESENCE(inNwOptions, opt, InterfaceIdentifier, interfaceIdentifier);

void inNwOptionsSetInterfaceIdentifier(Ref<InNwOptions>* opt, PbString* identifier) {
    PB_CHECK_AS("interfaceIdentifer", identifier);
    PB_EDIT( opt ).interfaceIdentifier = identifier;
}

PB_OPTIONAL(inNwOptions, opt, CsCondition, condition, condition, condition);
PB_OPTIONAL(inNwOptions, opt, CsConditionName, conditionName, conditionName, csObjectRecordNameOk( conditionName ));
PB_FIELD(inNwOptions, opt, Status, status, status);
PB_OPTIONAL(inNwOptions, opt, Layer3UnicastAddress, address, address, address);
PB_OPTIONAL(inNwOptions, opt, Layer3Network, network, network, network);
