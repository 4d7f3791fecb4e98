// A "tel" IRI (RFC 3966, with the trunk groups of RFC 4904), taken apart: a telephone number and its parameters.
//
// A value: any thread may read it, and a setter first copies an IRI that others hold too. An absent parameter is null.
// A null argument, and a text that fails the test of its field, end the process. Two IRIs are equal when all their
// fields are; letter case and visual separators count.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(SipbnTelIri, sipbnTelIri, sipbn, SIPBN_TEL_IRI);

// A global number is "+" and decimal digits, a local one hexadecimal digits, "*" and "#". Both, and an extension, may
// hold the visual separators "-", ".", "(" and ")". A context is a global number, or a domain name whose ASCII form is
// a host name. A subaddress and a trunk group are any text but the empty one.
int sipbnTelIriNumberOk(PbString* number);
int sipbnTelIriIsubOk(PbString* isub);
int sipbnTelIriExtOk(PbString* ext);
int sipbnTelIriPhoneContextOk(PbString* phoneContext);
int sipbnTelIriTgrpOk(PbString* tgrp);
int sipbnTelIriTrunkContextOk(PbString* trunkContext);
New<PbString> sipbnTelIriRemoveVisualSeparators(PbString* pbs);

New<SipbnTelIri> sipbnTelIriCreate(PbString* number);
New<SipbnTelIri> sipbnTelIriCreateFrom(SipbnTelIri* source);

// Takes any text, and gives null unless all of it is a tel IRI. What decodes passes sipsnIriOk. Escapes are undone, and
// a domain name is held in its Unicode form. A known parameter whose value can't be taken stays among the other
// parameters.
New<SipbnTelIri> sipbnTelIriTryDecode(PbString* pbs);

// Writes ASCII only: the known parameters in the order in which they stand below, then the others.
New<PbString> sipbnTelIriEncode(SipbnTelIri* iri);

New<PbString> sipbnTelIriNumber(SipbnTelIri* iri);
void sipbnTelIriSetNumber(Ref<SipbnTelIri>* iri, PbString* number);

New<PbString> sipbnTelIriIsubParameter(SipbnTelIri* iri);
int sipbnTelIriHasIsubParameter(SipbnTelIri* iri);
void sipbnTelIriSetIsubParameter(Ref<SipbnTelIri>* iri, PbString* isub);
void sipbnTelIriDelIsubParameter(Ref<SipbnTelIri>* iri);

New<PbString> sipbnTelIriExtParameter(SipbnTelIri* iri);
int sipbnTelIriHasExtParameter(SipbnTelIri* iri);
void sipbnTelIriSetExtParameter(Ref<SipbnTelIri>* iri, PbString* ext);
void sipbnTelIriDelExtParameter(Ref<SipbnTelIri>* iri);

New<PbString> sipbnTelIriPhoneContextParameter(SipbnTelIri* iri);
int sipbnTelIriHasPhoneContextParameter(SipbnTelIri* iri);
void sipbnTelIriSetPhoneContextParameter(Ref<SipbnTelIri>* iri, PbString* phoneContext);
void sipbnTelIriDelPhoneContextParameter(Ref<SipbnTelIri>* iri);

New<PbString> sipbnTelIriTgrpParameter(SipbnTelIri* iri);
int sipbnTelIriHasTgrpParameter(SipbnTelIri* iri);
void sipbnTelIriSetTgrpParameter(Ref<SipbnTelIri>* iri, PbString* tgrp);
void sipbnTelIriDelTgrpParameter(Ref<SipbnTelIri>* iri);

New<PbString> sipbnTelIriTrunkContextParameter(SipbnTelIri* iri);
int sipbnTelIriHasTrunkContextParameter(SipbnTelIri* iri);
void sipbnTelIriSetTrunkContextParameter(Ref<SipbnTelIri>* iri, PbString* trunkContext);
void sipbnTelIriDelTrunkContextParameter(Ref<SipbnTelIri>* iri);

// All other parameters of a decoded IRI are kept as they were written.
int sipbnTelIriHasOtherParameters(SipbnTelIri* iri);
void sipbnTelIriDelOtherParameters(Ref<SipbnTelIri>* iri);
}
