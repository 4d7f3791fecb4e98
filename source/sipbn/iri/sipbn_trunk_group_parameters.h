// A trunk group and its context (RFC 4904) apart from any IRI, to be stored and to be written into a SIP IRI's user.
//
// A value: any thread may read it, and a setter first copies a value that others hold too. An absent text is null. A
// null argument, and a text that fails the test named at its setter, end the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(SipbnTrunkGroupParameters, sipbnTrunkGroupParameters, sipbn, SIPBN_TRUNK_GROUP_PARAMETERS);
New<SipbnTrunkGroupParameters> sipbnTrunkGroupParametersCreate();
New<SipbnTrunkGroupParameters> sipbnTrunkGroupParametersCreateFrom(SipbnTrunkGroupParameters* source);

// Restoring ignores an invalid text and never gives null.
New<PbStore> sipbnTrunkGroupParametersStore(SipbnTrunkGroupParameters* params);
New<SipbnTrunkGroupParameters> sipbnTrunkGroupParametersRestore(PbStore* store);

// sipbnTelIriTgrpOk
New<PbString> sipbnTrunkGroupParametersTgrp(SipbnTrunkGroupParameters* params);
int sipbnTrunkGroupParametersHasTgrp(SipbnTrunkGroupParameters* params);
void sipbnTrunkGroupParametersSetTgrp(Ref<SipbnTrunkGroupParameters>* params, PbString* tgrp);
void sipbnTrunkGroupParametersDelTgrp(Ref<SipbnTrunkGroupParameters>* params);

// sipbnTelIriTrunkContextOk
New<PbString> sipbnTrunkGroupParametersTrunkContext(SipbnTrunkGroupParameters* params);
int sipbnTrunkGroupParametersHasTrunkContext(SipbnTrunkGroupParameters* params);
void sipbnTrunkGroupParametersSetTrunkContext(Ref<SipbnTrunkGroupParameters>* params, PbString* trunkContext);
void sipbnTrunkGroupParametersDelTrunkContext(Ref<SipbnTrunkGroupParameters>* params);

// ";tgrp=...;trunk-context=...", as far as they are present.
New<PbString> sipbn___TrunkGroupParametersEncodeForSipIriUser(SipbnTrunkGroupParameters* params);
}
