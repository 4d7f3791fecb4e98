/*
 * Holds the To address as one sipsn::NameAddr and passes each request on to it. Decoding and
 * encoding treat the value as a whole, with its parameters, so a tag survives the way from one
 * message to another without code for it here.
 */
#include "sipsn/header/sipsn_header_to.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/value/sipsn_name_addr.h"

constexpr std::string_view headerName = "To";

struct SipsnHeaderTo : pb::Object<SipsnHeaderTo, sipsn___sort_SIPSN_HEADER_TO> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnHeaderTo&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderTo, sipsnHeaderTo, sipsn, SIPSN_HEADER_TO);

New<SipsnHeaderTo> sipsnHeaderToCreate(PbString* iri) { return sipsn::createAddress<SipsnHeaderTo>(iri); }

New<PbString> sipsnHeaderToIri(SipsnHeaderTo* hdrTo) { return sipsn::addressOf(hdrTo).iri(); }

int sipsnHeaderToHasDisplayName(SipsnHeaderTo* hdrTo) { return sipsn::addressOf(hdrTo).hasDisplayName(); }

New<PbString> sipsnHeaderToDisplayName(SipsnHeaderTo* hdrTo) { return sipsn::addressOf(hdrTo).displayName(); }

void sipsnHeaderToSetDisplayName(Ref<SipsnHeaderTo>* hdrTo, PbString* displayName) {
    PB_EDIT( hdrTo ).address.setDisplayName(displayName);
}

// The tag has no accessor of its own and is looked up in this object.
New<SipsnGenericParams> sipsnHeaderToGenericParams(SipsnHeaderTo* hdrTo) {
    return sipsn::addressOf(hdrTo).genericParams();
}

// To add a tag, get the present parameters, add it to them and set the result here. A fresh object
// would not carry the others.
void sipsnHeaderToSetGenericParams(Ref<SipsnHeaderTo>* hdrTo, SipsnGenericParams* params) {
    PB_EDIT( hdrTo ).address.setGenericParams(params);
}

New<SipsnHeaderTo> sipsnHeaderToTryDecodeFromMessage(SipsnMessage* message) {
    // Two To lines give null, as neither can be taken for the right one.
    return sipsn::tryDecodeAddress<SipsnHeaderTo>(sipsn___MessageOnlyLine(message, headerName));
}

void sipsnHeaderToEncodeToMessage(SipsnHeaderTo* hdrTo, Ref<SipsnMessage>* message) {
    sipsn::editLines(message).set(headerName, sipsn::addressOf(hdrTo).encode());
}
