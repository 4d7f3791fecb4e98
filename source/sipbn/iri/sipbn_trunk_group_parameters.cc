/*
 * Holds a trunk group and its context apart from any IRI, and writes them as parameters for the
 * user part of a SIP IRI. Either may be absent without the other. Both are tested and written by
 * the code that a tel IRI uses, so the two kinds of IRI agree on them.
 */
#include "sipbn/iri/sipbn_trunk_group_parameters.h"
#include "pb/base/store/pb_store_fields.h"
#include "sipbn/iri/sipbn_tel_iri.h"
#include "sipbn/iri/sipbn_tel_text.h"

struct SipbnTrunkGroupParameters : pb::Object<SipbnTrunkGroupParameters, sipbn___sort_SIPBN_TRUNK_GROUP_PARAMETERS> {
    Ref<PbString> tgrp;
    Ref<PbString> trunkContext;

    // Storing and restoring share this list of names, fields and tests, so a field missing here
    // would be lost on the way.
    void eachField(auto with) {
        with("tgrp", tgrp, sipbnTelIriTgrpOk);
        with("trunkContext", trunkContext, sipbnTelIriTrunkContextOk);
    }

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
    return pb::storeFields(params);
}

New<SipbnTrunkGroupParameters> sipbnTrunkGroupParametersRestore(PbStore* store) {
    return pb::restoreFields<SipbnTrunkGroupParameters>(store);
}

PB_OPTIONAL(sipbnTrunkGroupParameters, params, Tgrp, tgrp, tgrp, sipbnTelIriTgrpOk( tgrp ));
PB_OPTIONAL(sipbnTrunkGroupParameters, params, TrunkContext, trunkContext, trunkContext,
            sipbnTelIriTrunkContextOk( trunkContext ));

New<PbString> sipbn___TrunkGroupParametersEncodeForSipIriUser(SipbnTrunkGroupParameters* params) {
    PB_CHECK( params );
    // With both fields null the text stays empty and the user is written alone. A group "a b"
    // gives ";tgrp=a%20b", which can follow the user directly.
    Ref<PbString> text = pbStringCreate();
    sipbn::appendTrunkGroup(&text, params->tgrp, params->trunkContext);
    return text;
}
