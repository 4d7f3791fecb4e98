// The Refer-To header (RFC 3515): an IRI with an optional display name and parameters. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnHeaderReferTo, sipsnHeaderReferTo, sipsn, SIPSN_HEADER_REFER_TO);

New<SipsnHeaderReferTo> sipsnHeaderReferToCreate(PbString* iri);
New<PbString> sipsnHeaderReferToIri(SipsnHeaderReferTo* hdrReferTo);

int sipsnHeaderReferToHasDisplayName(SipsnHeaderReferTo* hdrReferTo);
New<PbString> sipsnHeaderReferToDisplayName(SipsnHeaderReferTo* hdrReferTo);  // without quotes; null when absent
void sipsnHeaderReferToSetDisplayName(Ref<SipsnHeaderReferTo>* hdrReferTo, PbString* displayName);

New<SipsnGenericParams> sipsnHeaderReferToGenericParams(SipsnHeaderReferTo* hdrReferTo);  // never null
void sipsnHeaderReferToSetGenericParams(Ref<SipsnHeaderReferTo>* hdrReferTo, SipsnGenericParams* params);

// Null when the header is absent, malformed or there more than once.
New<SipsnHeaderReferTo> sipsnHeaderReferToTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderReferToEncodeToMessage(SipsnHeaderReferTo* hdrReferTo, Ref<SipsnMessage>* message);
}
