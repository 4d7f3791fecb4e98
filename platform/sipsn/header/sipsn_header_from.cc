/*
 * Keeps a From header as one NameAddr, to which the functions here pass their work. A record is
 * made from an IRI or from the only From line of a message. That line is parsed as a whole when it
 * is decoded, so a malformed one gives no record, whereas a list header would keep it as text.
 */
#include "sipsn/header/sipsn_header_from.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/value/sipsn_name_addr.h"

constexpr std::string_view headerName = "From";

struct SipsnHeaderFrom : pb::Object<SipsnHeaderFrom, sipsn___sort_SIPSN_HEADER_FROM> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnHeaderFrom&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderFrom, sipsnHeaderFrom, sipsn, SIPSN_HEADER_FROM);

// The IRI has no setter, so another IRI takes a new record.
New<SipsnHeaderFrom> sipsnHeaderFromCreate(PbString* iri) { return sipsn::createAddress<SipsnHeaderFrom>(iri); }

New<PbString> sipsnHeaderFromIri(SipsnHeaderFrom* hdrFrom) { return sipsn::addressOf(hdrFrom).iri(); }

int sipsnHeaderFromHasDisplayName(SipsnHeaderFrom* hdrFrom) { return sipsn::addressOf(hdrFrom).hasDisplayName(); }

New<PbString> sipsnHeaderFromDisplayName(SipsnHeaderFrom* hdrFrom) { return sipsn::addressOf(hdrFrom).displayName(); }

void sipsnHeaderFromSetDisplayName(Ref<SipsnHeaderFrom>* hdrFrom, PbString* displayName) {
    PB_EDIT( hdrFrom ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnHeaderFromGenericParams(SipsnHeaderFrom* hdrFrom) {
    return sipsn::addressOf(hdrFrom).genericParams();
}

// Takes the whole set. To change one parameter, such as the tag, get the set, edit it and pass it
// back here.
void sipsnHeaderFromSetGenericParams(Ref<SipsnHeaderFrom>* hdrFrom, SipsnGenericParams* params) {
    PB_EDIT( hdrFrom ).address.setGenericParams(params);
}

New<SipsnHeaderFrom> sipsnHeaderFromTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeAddress<SipsnHeaderFrom>(sipsn___MessageOnlyLine(message, headerName));
}

void sipsnHeaderFromEncodeToMessage(SipsnHeaderFrom* hdrFrom, Ref<SipsnMessage>* message) {
    sipsn::editLines(message).set(headerName, sipsn::addressOf(hdrFrom).encode());
}
