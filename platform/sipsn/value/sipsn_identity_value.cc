/*
 * Gives the shared address code of NameAddr a type of its own. Creating and decoding both build a
 * new entry, the first ending the process on a bad IRI and the second returning null on bad text.
 * Reads check for null in addressOf, and setters get an unshared entry from PB_EDIT before they
 * touch the address.
 */
#include "sipsn/value/sipsn_identity_value.h"
#include "sipsn/value/sipsn_name_addr.h"

struct SipsnIdentityValue : pb::Object<SipsnIdentityValue, sipsn___sort_SIPSN_IDENTITY_VALUE> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnIdentityValue&) const = default;
};

PB_DEFINE_TYPE(SipsnIdentityValue, sipsnIdentityValue, sipsn, SIPSN_IDENTITY_VALUE);

New<SipsnIdentityValue> sipsnIdentityValueCreate(PbString* iri) {
    return sipsn::createAddress<SipsnIdentityValue>(iri);
}

New<PbString> sipsnIdentityValueIri(SipsnIdentityValue* identityValue) { return sipsn::addressOf(identityValue).iri(); }

int sipsnIdentityValueHasDisplayName(SipsnIdentityValue* identityValue) {
    // An empty pair of quotes in front of the IRI is dropped while decoding, so such an entry has
    // no display name.
    return sipsn::addressOf(identityValue).hasDisplayName();
}

New<PbString> sipsnIdentityValueDisplayName(SipsnIdentityValue* identityValue) {
    return sipsn::addressOf(identityValue).displayName();
}

void sipsnIdentityValueSetDisplayName(Ref<SipsnIdentityValue>* identityValue, PbString* displayName) {
    PB_EDIT( identityValue ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnIdentityValueGenericParams(SipsnIdentityValue* identityValue) {
    return sipsn::addressOf(identityValue).genericParams();
}

void sipsnIdentityValueSetGenericParams(Ref<SipsnIdentityValue>* identityValue, SipsnGenericParams* params) {
    // Null parameters end the process; to remove all parameters, pass an empty list.
    PB_EDIT( identityValue ).address.setGenericParams(params);
}

New<SipsnIdentityValue> sipsn::tryDecodeIdentityValue(std::string_view text) {
    return tryDecodeAddress<SipsnIdentityValue>(text);
}

std::string sipsn::encode(SipsnIdentityValue* identityValue) { return addressOf(identityValue).encode(); }
