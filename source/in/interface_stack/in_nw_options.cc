#include "in/interface_stack/in_nw_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store_fields.h"

static New<InAddress> tryCreateUnicastAddress(PbString* text) {
    Ref<InAddress> address = inAddressTryCreateFromString(text);
    return address && inAddressIsUnicast(address) ? address : nullptr;
}

struct InNwOptions : pb::Object<InNwOptions, in___sort_IN_NW_OPTIONS> {
    Ref<PbString> interfaceIdentifier;
    Ref<CsCondition> condition;
    Ref<PbString> conditionName;
    bool status = false;
    Ref<InAddress> address;
    Ref<InNetwork> network;

    void eachField(auto with) {
        with("interfaceIdentifier", interfaceIdentifier);
        with("csConditionName", conditionName, csObjectRecordNameOk);
        with("status", status);
        with("layer3UnicastAddress", address, inAddressToString, tryCreateUnicastAddress);
        with("layer3Network", network, inNetworkToString, inNetworkTryCreateFromString);
    }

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
    return pb::storeFields(opt);
}

New<InNwOptions> inNwOptionsRestore(PbStore* store) { return pb::restoreFields<InNwOptions>(store); }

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
