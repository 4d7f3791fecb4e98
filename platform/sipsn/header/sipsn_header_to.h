// The To header: an IRI with an optional display name and parameters. The tag is one of these. The contracts of sipsn.h
// hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnHeaderTo, sipsnHeaderTo, sipsn, SIPSN_HEADER_TO);

New<SipsnHeaderTo> sipsnHeaderToCreate(PbString* iri);
New<PbString> sipsnHeaderToIri(SipsnHeaderTo* hdrTo);

int sipsnHeaderToHasDisplayName(SipsnHeaderTo* hdrTo);
New<PbString> sipsnHeaderToDisplayName(SipsnHeaderTo* hdrTo);  // without quotes; null when absent
void sipsnHeaderToSetDisplayName(Ref<SipsnHeaderTo>* hdrTo, PbString* displayName);

New<SipsnGenericParams> sipsnHeaderToGenericParams(SipsnHeaderTo* hdrTo);  // never null
void sipsnHeaderToSetGenericParams(Ref<SipsnHeaderTo>* hdrTo, SipsnGenericParams* params);

// Null when the header is absent, malformed or there more than once.
New<SipsnHeaderTo> sipsnHeaderToTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderToEncodeToMessage(SipsnHeaderTo* hdrTo, Ref<SipsnMessage>* message);
}
