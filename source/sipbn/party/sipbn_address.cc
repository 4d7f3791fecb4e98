/*
 * Holds an address in a reference-counted object and carries it into a store and back. An IRI is
 * tested before it reaches the field: create and the setter end the process on a bad one, while
 * restoring tests it first and gives null, since stored data may be wrong.
 */
#include "sipbn/party/sipbn_address.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "sipsn/sipsn.h"

struct SipbnAddress : pb::Object<SipbnAddress, sipbn___sort_SIPBN_ADDRESS> {
    Ref<PbString> iri;
    Ref<PbString> displayName;
    bool anonymous = false;

    // Compares the fields in the order they are declared, so moving one changes the sort order.
    auto operator<=>(const SipbnAddress&) const = default;

    New<PbString> toString() const {
        Ref<PbString> text = pbStringCreate();
        if (displayName) pbStringAppendFormatCstr(&text, "%~s ", -1, sipsn___DisplayNameEncode(displayName).obj);
        pbStringAppendFormatCstr(&text, "<%s>", -1, static_cast<PbString*>(iri));
        if (anonymous) pbStringAppendCstr(&text, " (anonymous)", -1);
        return text;
    }
};

PB_DEFINE_TYPE(SipbnAddress, sipbnAddress, sipbn, SIPBN_ADDRESS);

New<SipbnAddress> sipbnAddressCreate(PbString* iri) {
    PB_CHECK( sipsnIriOk( iri ) );
    Ref<SipbnAddress> addr = pb::make<SipbnAddress>();
    addr->iri = iri;
    return addr;
}

New<SipbnAddress> sipbnAddressCreateFrom(SipbnAddress* source) {
    PB_CHECK( source );
    // Copies the fields, so the new address shares the two strings with its source.
    return pb::make<SipbnAddress>(*source);
}

New<PbStore> sipbnAddressStore(SipbnAddress* addr) {
    PB_CHECK( addr );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "iri", addr->iri);
    pb::put(&store, "displayName", addr->displayName);
    // Written only when true; restoring starts from the default false, so a missing key means the
    // same.
    if (addr->anonymous) pb::put(&store, "anonymous", true);
    return store;
}

New<SipbnAddress> sipbnAddressTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbString> iri = pbStoreValueCstr(store, "iri", -1);
    if (!iri || !sipsnIriOk(iri)) return nullptr;

    Ref<SipbnAddress> addr = sipbnAddressCreate(iri);
    pb::take(store, "displayName", addr->displayName, sipsnDisplayNameOk);
    pb::take(store, "anonymous", addr->anonymous);
    return addr;
}

PB_FIELD(sipbnAddress, addr, Iri, iri, iri, sipsnIriOk( iri ));
PB_OPTIONAL(sipbnAddress, addr, DisplayName, displayName, displayName, sipsnDisplayNameOk( displayName ));
PB_FIELD(sipbnAddress, addr, Anonymous, anonymous, anonymous);
