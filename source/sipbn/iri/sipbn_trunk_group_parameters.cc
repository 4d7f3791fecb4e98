#include "sipbn/iri/sipbn_trunk_group_parameters.h"
#include "pb/base/store/pb_store.h"
#include "sipbn/iri/sipbn_tel_iri.h"
#include "sipbn/iri/sipbn_tel_text.h"

struct SipbnTrunkGroupParameters : pb::Object<SipbnTrunkGroupParameters, sipbn___sort_SIPBN_TRUNK_GROUP_PARAMETERS> {
    Ref<PbString> tgrp;
    Ref<PbString> trunkContext;

    auto operator<=>(const SipbnTrunkGroupParameters&) const = default;
};

PB_DEFINE_TYPE(SipbnTrunkGroupParameters, sipbnTrunkGroupParameters, sipbn, SIPBN_TRUNK_GROUP_PARAMETERS);

New<SipbnTrunkGroupParameters> sipbnTrunkGroupParametersCreate() { return pb::make<SipbnTrunkGroupParameters>(); }

New<SipbnTrunkGroupParameters> sipbnTrunkGroupParametersCreateFrom(SipbnTrunkGroupParameters* source) {
    PB_CHECK( source );
    return pb::make<SipbnTrunkGroupParameters>(*source);
}

New<PbStore> sipbnTrunkGroupParametersStore(SipbnTrunkGroupParameters* params) {
    PB_CHECK( params );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "tgrp", params->tgrp);
    pb::put(&store, "trunkContext", params->trunkContext);
    return store;
}

New<SipbnTrunkGroupParameters> sipbnTrunkGroupParametersRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SipbnTrunkGroupParameters> params = sipbnTrunkGroupParametersCreate();
    pb::take(store, "tgrp", params->tgrp, sipbnTelIriTgrpOk);
    pb::take(store, "trunkContext", params->trunkContext, sipbnTelIriTrunkContextOk);
    return params;
}

PB_OPTIONAL(sipbnTrunkGroupParameters, params, Tgrp, tgrp, tgrp, sipbnTelIriTgrpOk( tgrp ));
PB_OPTIONAL(sipbnTrunkGroupParameters, params, TrunkContext, trunkContext, trunkContext,
            sipbnTelIriTrunkContextOk( trunkContext ));

New<PbString> sipbn___TrunkGroupParametersEncodeForSipIriUser(SipbnTrunkGroupParameters* params) {
    PB_CHECK( params );
    Ref<PbString> text = pbStringCreate();
    sipbn::appendTrunkGroup(&text, params->tgrp, params->trunkContext);
    return text;
}
