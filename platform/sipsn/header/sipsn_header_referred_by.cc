/*
 * Carries the address of a referrer between a message and an object of its own type. The object
 * holds one sipsn::NameAddr, and the functions here are thin calls to it, so parsing and encoding
 * stay the same as in the other address headers. An object comes from an IRI or from a message, is
 * changed through the caller's Ref, and is written as a whole.
 */
#include "sipsn/header/sipsn_header_referred_by.h"
#include "sipsn/message/sipsn_message_record.h"
#include "sipsn/value/sipsn_name_addr.h"

constexpr std::string_view headerName = "Referred-By";

struct SipsnHeaderReferredBy : pb::Object<SipsnHeaderReferredBy, sipsn___sort_SIPSN_HEADER_REFERRED_BY> {
    sipsn::NameAddr address;

    // Defaulting this also gives ==. A field added to the struct joins both comparisons without
    // more code.
    auto operator<=>(const SipsnHeaderReferredBy&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderReferredBy, sipsnHeaderReferredBy, sipsn, SIPSN_HEADER_REFERRED_BY);

New<SipsnHeaderReferredBy> sipsnHeaderReferredByCreate(PbString* iri) {
    return sipsn::createAddress<SipsnHeaderReferredBy>(iri);
}

New<PbString> sipsnHeaderReferredByIri(SipsnHeaderReferredBy* hdrReferredBy) {
    return sipsn::addressOf(hdrReferredBy).iri();
}

// Tells whether sipsnHeaderReferredByDisplayName will give a string or null.
int sipsnHeaderReferredByHasDisplayName(SipsnHeaderReferredBy* hdrReferredBy) {
    return sipsn::addressOf(hdrReferredBy).hasDisplayName();
}

New<PbString> sipsnHeaderReferredByDisplayName(SipsnHeaderReferredBy* hdrReferredBy) {
    return sipsn::addressOf(hdrReferredBy).displayName();
}

void sipsnHeaderReferredBySetDisplayName(Ref<SipsnHeaderReferredBy>* hdrReferredBy, PbString* displayName) {
    PB_EDIT( hdrReferredBy ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnHeaderReferredByGenericParams(SipsnHeaderReferredBy* hdrReferredBy) {
    return sipsn::addressOf(hdrReferredBy).genericParams();
}

// Takes a whole set of parameters. To change a single one, start from what
// sipsnHeaderReferredByGenericParams gives.
void sipsnHeaderReferredBySetGenericParams(Ref<SipsnHeaderReferredBy>* hdrReferredBy, SipsnGenericParams* params) {
    PB_EDIT( hdrReferredBy ).address.setGenericParams(params);
}

New<SipsnHeaderReferredBy> sipsnHeaderReferredByTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeAddress<SipsnHeaderReferredBy>(sipsn___MessageOnlyLine(message, headerName));
}

void sipsnHeaderReferredByEncodeToMessage(SipsnHeaderReferredBy* hdrReferredBy, Ref<SipsnMessage>* message) {
    sipsn::editLines(message).set(headerName, sipsn::addressOf(hdrReferredBy).encode());
}
