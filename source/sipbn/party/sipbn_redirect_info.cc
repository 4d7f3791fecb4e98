#include "sipbn/party/sipbn_redirect_info.h"
#include "pb/base/store/pb_store.h"

struct SipbnRedirectInfo : pb::Object<SipbnRedirectInfo, sipbn___sort_SIPBN_REDIRECT_INFO> {
    Ref<SipbnAddress> address;
    Ref<SipbnReason> reason;
};

PB_DEFINE_TYPE(SipbnRedirectInfo, sipbnRedirectInfo, sipbn, SIPBN_REDIRECT_INFO);

New<SipbnRedirectInfo> sipbnRedirectInfoCreate() { return pb::make<SipbnRedirectInfo>(); }

New<SipbnRedirectInfo> sipbnRedirectInfoCreateFrom(SipbnRedirectInfo* source) {
    PB_CHECK( source );
    return pb::make<SipbnRedirectInfo>(*source);
}

New<PbStore> sipbnRedirectInfoStore(SipbnRedirectInfo* info) {
    PB_CHECK( info );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "address", info->address, sipbnAddressStore);
    pb::put(&store, "reason", info->reason, sipbnReasonStore);
    return store;
}

New<SipbnRedirectInfo> sipbnRedirectInfoRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SipbnRedirectInfo> info = sipbnRedirectInfoCreate();
    pb::restore(store, "address", info->address, sipbnAddressTryRestore);
    pb::restore(store, "reason", info->reason, sipbnReasonRestore);
    return info;
}

PB_OPTIONAL(sipbnRedirectInfo, info, Address, address, address, address);
PB_OPTIONAL(sipbnRedirectInfo, info, Reason, reason, reason, reason);
