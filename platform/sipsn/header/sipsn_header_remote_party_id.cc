/*
 * Gives Remote-Party-ID the same shape as the other address headers: one sipsn::NameAddr in an
 * object of its own type, with getters, setters through a Ref, and decoding and encoding of the
 * whole value. Nothing here looks at what the address or its parameters mean.
 */
#include "sipsn/header/sipsn_header_remote_party_id.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/value/sipsn_name_addr.h"

constexpr std::string_view headerName = "Remote-Party-ID";

struct SipsnHeaderRemotePartyId : pb::Object<SipsnHeaderRemotePartyId, sipsn___sort_SIPSN_HEADER_REMOTE_PARTY_ID> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnHeaderRemotePartyId&) const = default;
};

// The arguments are the same four that PB_TYPE has in the header file, and the two have to stay
// alike.
PB_DEFINE_TYPE(SipsnHeaderRemotePartyId, sipsnHeaderRemotePartyId, sipsn, SIPSN_HEADER_REMOTE_PARTY_ID);

New<SipsnHeaderRemotePartyId> sipsnHeaderRemotePartyIdCreate(PbString* iri) {
    return sipsn::createAddress<SipsnHeaderRemotePartyId>(iri);
}

New<PbString> sipsnHeaderRemotePartyIdIri(SipsnHeaderRemotePartyId* hdrRPI) { return sipsn::addressOf(hdrRPI).iri(); }

int sipsnHeaderRemotePartyIdHasDisplayName(SipsnHeaderRemotePartyId* hdrRPI) {
    return sipsn::addressOf(hdrRPI).hasDisplayName();
}

New<PbString> sipsnHeaderRemotePartyIdDisplayName(SipsnHeaderRemotePartyId* hdrRPI) {
    return sipsn::addressOf(hdrRPI).displayName();
}

void sipsnHeaderRemotePartyIdSetDisplayName(Ref<SipsnHeaderRemotePartyId>* hdrRPI, PbString* displayName) {
    PB_EDIT( hdrRPI ).address.setDisplayName(displayName);
}

// Single parameters such as "party" or "privacy" have no accessor of their own, so callers look
// for them in this object.
New<SipsnGenericParams> sipsnHeaderRemotePartyIdGenericParams(SipsnHeaderRemotePartyId* hdrRPI) {
    return sipsn::addressOf(hdrRPI).genericParams();
}

void sipsnHeaderRemotePartyIdSetGenericParams(Ref<SipsnHeaderRemotePartyId>* hdrRPI, SipsnGenericParams* params) {
    PB_EDIT( hdrRPI ).address.setGenericParams(params);
}

New<SipsnHeaderRemotePartyId> sipsnHeaderRemotePartyIdTryDecodeFromMessage(SipsnMessage* message) {
    // The one line goes straight to the parser, so this function has no branch for a missing
    // header. A missing, repeated or malformed one comes back as the same null.
    return sipsn::tryDecodeAddress<SipsnHeaderRemotePartyId>(sipsn___MessageOnlyLine(message, headerName));
}

void sipsnHeaderRemotePartyIdEncodeToMessage(SipsnHeaderRemotePartyId* hdrRPI, Ref<SipsnMessage>* message) {
    sipsn::editLines(message).set(headerName, sipsn::addressOf(hdrRPI).encode());
}
