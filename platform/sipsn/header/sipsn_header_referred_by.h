// The Referred-By header (RFC 3892): an IRI with an optional display name and parameters. The contracts of sipsn.h
// hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnHeaderReferredBy, sipsnHeaderReferredBy, sipsn, SIPSN_HEADER_REFERRED_BY);

New<SipsnHeaderReferredBy> sipsnHeaderReferredByCreate(PbString* iri);
New<PbString> sipsnHeaderReferredByIri(SipsnHeaderReferredBy* hdrReferredBy);

int sipsnHeaderReferredByHasDisplayName(SipsnHeaderReferredBy* hdrReferredBy);
New<PbString> sipsnHeaderReferredByDisplayName(
    SipsnHeaderReferredBy* hdrReferredBy);  // without quotes; null when absent
void sipsnHeaderReferredBySetDisplayName(Ref<SipsnHeaderReferredBy>* hdrReferredBy, PbString* displayName);

New<SipsnGenericParams> sipsnHeaderReferredByGenericParams(SipsnHeaderReferredBy* hdrReferredBy);  // never null
void sipsnHeaderReferredBySetGenericParams(Ref<SipsnHeaderReferredBy>* hdrReferredBy, SipsnGenericParams* params);

// Null when the header is absent, malformed or there more than once.
New<SipsnHeaderReferredBy> sipsnHeaderReferredByTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderReferredByEncodeToMessage(SipsnHeaderReferredBy* hdrReferredBy, Ref<SipsnMessage>* message);
}
