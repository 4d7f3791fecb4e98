// The P-Called-Party-ID header (RFC 7315): an IRI with an optional display name and parameters. The contracts of
// sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnHeaderPCalledPartyId, sipsnHeaderPCalledPartyId, sipsn, SIPSN_HEADER_P_CALLED_PARTY_ID);

New<SipsnHeaderPCalledPartyId> sipsnHeaderPCalledPartyIdCreate(PbString* iri);
New<PbString> sipsnHeaderPCalledPartyIdIri(SipsnHeaderPCalledPartyId* hdrPCPI);

int sipsnHeaderPCalledPartyIdHasDisplayName(SipsnHeaderPCalledPartyId* hdrPCPI);
New<PbString> sipsnHeaderPCalledPartyIdDisplayName(
    SipsnHeaderPCalledPartyId* hdrPCPI);  // without quotes; null when absent
void sipsnHeaderPCalledPartyIdSetDisplayName(Ref<SipsnHeaderPCalledPartyId>* hdrPCPI, PbString* displayName);

New<SipsnGenericParams> sipsnHeaderPCalledPartyIdGenericParams(SipsnHeaderPCalledPartyId* hdrPCPI);  // never null
void sipsnHeaderPCalledPartyIdSetGenericParams(Ref<SipsnHeaderPCalledPartyId>* hdrPCPI, SipsnGenericParams* params);

// Null when the header is absent, malformed or there more than once.
New<SipsnHeaderPCalledPartyId> sipsnHeaderPCalledPartyIdTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderPCalledPartyIdEncodeToMessage(SipsnHeaderPCalledPartyId* hdrPCPI, Ref<SipsnMessage>* message);
}
