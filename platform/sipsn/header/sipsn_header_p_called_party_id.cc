/*
 * Keeps a P-Called-Party-ID header as one NameAddr, which stands behind the getters, the setters
 * and both directions of coding. A record begins with an IRI from the caller or with the only line
 * of that name in a message. The IRI then stays, while display name and parameters can be replaced
 * before the header is encoded.
 */
#include "sipsn/header/sipsn_header_p_called_party_id.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/value/sipsn_name_addr.h"

constexpr std::string_view headerName = "P-Called-Party-ID";

struct SipsnHeaderPCalledPartyId : pb::Object<SipsnHeaderPCalledPartyId, sipsn___sort_SIPSN_HEADER_P_CALLED_PARTY_ID> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnHeaderPCalledPartyId&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderPCalledPartyId, sipsnHeaderPCalledPartyId, sipsn, SIPSN_HEADER_P_CALLED_PARTY_ID);

New<SipsnHeaderPCalledPartyId> sipsnHeaderPCalledPartyIdCreate(PbString* iri) {
    return sipsn::createAddress<SipsnHeaderPCalledPartyId>(iri);
}

New<PbString> sipsnHeaderPCalledPartyIdIri(SipsnHeaderPCalledPartyId* hdrPCPI) {
    return sipsn::addressOf(hdrPCPI).iri();
}

int sipsnHeaderPCalledPartyIdHasDisplayName(SipsnHeaderPCalledPartyId* hdrPCPI) {
    return sipsn::addressOf(hdrPCPI).hasDisplayName();
}

// Null is a regular answer here, so callers test for it or ask
// sipsnHeaderPCalledPartyIdHasDisplayName first.
New<PbString> sipsnHeaderPCalledPartyIdDisplayName(SipsnHeaderPCalledPartyId* hdrPCPI) {
    return sipsn::addressOf(hdrPCPI).displayName();
}

void sipsnHeaderPCalledPartyIdSetDisplayName(Ref<SipsnHeaderPCalledPartyId>* hdrPCPI, PbString* displayName) {
    PB_EDIT( hdrPCPI ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnHeaderPCalledPartyIdGenericParams(SipsnHeaderPCalledPartyId* hdrPCPI) {
    return sipsn::addressOf(hdrPCPI).genericParams();
}

// Replaces the set as a whole; parameters to be kept must be in the new one.
void sipsnHeaderPCalledPartyIdSetGenericParams(Ref<SipsnHeaderPCalledPartyId>* hdrPCPI, SipsnGenericParams* params) {
    PB_EDIT( hdrPCPI ).address.setGenericParams(params);
}

New<SipsnHeaderPCalledPartyId> sipsnHeaderPCalledPartyIdTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeAddress<SipsnHeaderPCalledPartyId>(sipsn___MessageOnlyLine(message, headerName));
}

void sipsnHeaderPCalledPartyIdEncodeToMessage(SipsnHeaderPCalledPartyId* hdrPCPI, Ref<SipsnMessage>* message) {
    // Sets a single text, not a list, which matches the decoder: it accepts the header only when
    // it is there once.
    sipsn::editLines(message).set(headerName, sipsn::addressOf(hdrPCPI).encode());
}
