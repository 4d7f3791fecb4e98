/*
 * Wraps one name-addr value as a header object of its own type. Getters read the value through
 * sipsn::addressOf, setters change it through PB_EDIT, and the last two functions carry it from
 * and to a message. The rules for quoting, parsing and parameters lie in sipsn::NameAddr, which
 * other address headers share, so a change there reaches them as well.
 */
#include "sipsn/header/sipsn_header_refer_to.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/value/sipsn_name_addr.h"

constexpr std::string_view headerName = "Refer-To";

struct SipsnHeaderReferTo : pb::Object<SipsnHeaderReferTo, sipsn___sort_SIPSN_HEADER_REFER_TO> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnHeaderReferTo&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderReferTo, sipsnHeaderReferTo, sipsn, SIPSN_HEADER_REFER_TO);

// The IRI has no setter, so another target needs a new object. The display name and the parameters
// are added with the setters below.
New<SipsnHeaderReferTo> sipsnHeaderReferToCreate(PbString* iri) {
    return sipsn::createAddress<SipsnHeaderReferTo>(iri);
}

New<PbString> sipsnHeaderReferToIri(SipsnHeaderReferTo* hdrReferTo) { return sipsn::addressOf(hdrReferTo).iri(); }

int sipsnHeaderReferToHasDisplayName(SipsnHeaderReferTo* hdrReferTo) {
    return sipsn::addressOf(hdrReferTo).hasDisplayName();
}

New<PbString> sipsnHeaderReferToDisplayName(SipsnHeaderReferTo* hdrReferTo) {
    return sipsn::addressOf(hdrReferTo).displayName();
}

void sipsnHeaderReferToSetDisplayName(Ref<SipsnHeaderReferTo>* hdrReferTo, PbString* displayName) {
    PB_EDIT( hdrReferTo ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnHeaderReferToGenericParams(SipsnHeaderReferTo* hdrReferTo) {
    return sipsn::addressOf(hdrReferTo).genericParams();
}

void sipsnHeaderReferToSetGenericParams(Ref<SipsnHeaderReferTo>* hdrReferTo, SipsnGenericParams* params) {
    PB_EDIT( hdrReferTo ).address.setGenericParams(params);
}

New<SipsnHeaderReferTo> sipsnHeaderReferToTryDecodeFromMessage(SipsnMessage* message) {
    // No line is picked when there are several: two Refer-To lines give null, not the first
    // target. Callers can't tell this from an absent or malformed header.
    return sipsn::tryDecodeAddress<SipsnHeaderReferTo>(sipsn___MessageOnlyLine(message, headerName));
}

void sipsnHeaderReferToEncodeToMessage(SipsnHeaderReferTo* hdrReferTo, Ref<SipsnMessage>* message) {
    sipsn::editLines(message).set(headerName, sipsn::addressOf(hdrReferTo).encode());
}
