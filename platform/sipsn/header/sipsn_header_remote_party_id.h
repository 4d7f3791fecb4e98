// The Remote-Party-ID header: an IRI with an optional display name and parameters. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnHeaderRemotePartyId, sipsnHeaderRemotePartyId, sipsn, SIPSN_HEADER_REMOTE_PARTY_ID);

New<SipsnHeaderRemotePartyId> sipsnHeaderRemotePartyIdCreate(PbString* iri);
New<PbString> sipsnHeaderRemotePartyIdIri(SipsnHeaderRemotePartyId* hdrRPI);

int sipsnHeaderRemotePartyIdHasDisplayName(SipsnHeaderRemotePartyId* hdrRPI);
New<PbString> sipsnHeaderRemotePartyIdDisplayName(
    SipsnHeaderRemotePartyId* hdrRPI);  // without quotes; null when absent
void sipsnHeaderRemotePartyIdSetDisplayName(Ref<SipsnHeaderRemotePartyId>* hdrRPI, PbString* displayName);

New<SipsnGenericParams> sipsnHeaderRemotePartyIdGenericParams(SipsnHeaderRemotePartyId* hdrRPI);  // never null
void sipsnHeaderRemotePartyIdSetGenericParams(Ref<SipsnHeaderRemotePartyId>* hdrRPI, SipsnGenericParams* params);

// Null when the header is absent, malformed or there more than once.
New<SipsnHeaderRemotePartyId> sipsnHeaderRemotePartyIdTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderRemotePartyIdEncodeToMessage(SipsnHeaderRemotePartyId* hdrRPI, Ref<SipsnMessage>* message);
}
