/*
 * Wraps one NameAddr in a value object and passes each call on to it. Reads go through addressOf,
 * which ends the process on a null entry, and changes go through PB_EDIT, so that other holders of
 * a shared entry don't see them.
 */
#include "sipsn/value/sipsn_contact.h"
#include "sipsn/value/sipsn_name_addr.h"

struct SipsnContact : pb::Object<SipsnContact, sipsn___sort_SIPSN_CONTACT> {
    sipsn::NameAddr address;

    // Compares the name as written, then the IRI, then the parameters, so a token and the same
    // name in quotes differ.
    auto operator<=>(const SipsnContact&) const = default;
};

PB_DEFINE_TYPE(SipsnContact, sipsnContact, sipsn, SIPSN_CONTACT);

New<SipsnContact> sipsnContactCreate(PbString* iri) { return sipsn::createAddress<SipsnContact>(iri); }

New<PbString> sipsnContactIri(SipsnContact* contact) { return sipsn::addressOf(contact).iri(); }

int sipsnContactHasDisplayName(SipsnContact* contact) { return sipsn::addressOf(contact).hasDisplayName(); }

New<PbString> sipsnContactDisplayName(SipsnContact* contact) { return sipsn::addressOf(contact).displayName(); }

void sipsnContactSetDisplayName(Ref<SipsnContact>* contact, PbString* displayName) {
    PB_EDIT( contact ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnContactGenericParams(SipsnContact* contact) {
    return sipsn::addressOf(contact).genericParams();
}

void sipsnContactSetGenericParams(Ref<SipsnContact>* contact, SipsnGenericParams* params) {
    // Replaces the whole list; nothing of the old parameters is merged in.
    PB_EDIT( contact ).address.setGenericParams(params);
}

New<SipsnContact> sipsn::tryDecodeContact(std::string_view text) { return tryDecodeAddress<SipsnContact>(text); }

// Angle brackets are added even if the input had none: "sip:a@b;q=1" comes out as "<sip:a@b>;q=1".
std::string sipsn::encode(SipsnContact* contact) { return addressOf(contact).encode(); }
