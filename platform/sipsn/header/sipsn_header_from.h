// The From header: an IRI with an optional display name and parameters. The tag is one of these. The contracts of
// sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnHeaderFrom, sipsnHeaderFrom, sipsn, SIPSN_HEADER_FROM);

New<SipsnHeaderFrom> sipsnHeaderFromCreate(PbString* iri);
New<PbString> sipsnHeaderFromIri(SipsnHeaderFrom* hdrFrom);

int sipsnHeaderFromHasDisplayName(SipsnHeaderFrom* hdrFrom);
New<PbString> sipsnHeaderFromDisplayName(SipsnHeaderFrom* hdrFrom);  // without quotes; null when absent
void sipsnHeaderFromSetDisplayName(Ref<SipsnHeaderFrom>* hdrFrom, PbString* displayName);

New<SipsnGenericParams> sipsnHeaderFromGenericParams(SipsnHeaderFrom* hdrFrom);  // never null
void sipsnHeaderFromSetGenericParams(Ref<SipsnHeaderFrom>* hdrFrom, SipsnGenericParams* params);

// Null when the header is absent, malformed or there more than once.
New<SipsnHeaderFrom> sipsnHeaderFromTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderFromEncodeToMessage(SipsnHeaderFrom* hdrFrom, Ref<SipsnMessage>* message);
}
