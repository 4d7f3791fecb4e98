#include "sipbn/party/sipbn_redirect_info.h"
#include "pb/base/store/pb_store_fields.h"

struct SipbnRedirectInfo : pb::Object<SipbnRedirectInfo, sipbn___sort_SIPBN_REDIRECT_INFO> {
    Ref<SipbnAddress> address;
    Ref<SipbnReason> reason;

    void eachField(auto with) {
        with("address", address, sipbnAddressStore, sipbnAddressTryRestore);
        with("reason", reason, sipbnReasonStore, sipbnReasonRestore);
    }
};

PB_DEFINE_TYPE(SipbnRedirectInfo, sipbnRedirectInfo, sipbn, SIPBN_REDIRECT_INFO);

New<SipbnRedirectInfo> sipbnRedirectInfoCreate() { return pb::make<SipbnRedirectInfo>(); }

New<SipbnRedirectInfo> sipbnRedirectInfoCreateFrom(SipbnRedirectInfo* source) {
    PB_CHECK( source );
    return pb::make<SipbnRedirectInfo>(*source);
}

New<PbStore> sipbnRedirectInfoStore(SipbnRedirectInfo* info) {
    PB_CHECK( info );
    return pb::storeFields(info);
}

New<SipbnRedirectInfo> sipbnRedirectInfoRestore(PbStore* store) { return pb::restoreFields<SipbnRedirectInfo>(store); }

PB_OPTIONAL(sipbnRedirectInfo, info, Address, address, address, address);
PB_OPTIONAL(sipbnRedirectInfo, info, Reason, reason, reason, reason);
