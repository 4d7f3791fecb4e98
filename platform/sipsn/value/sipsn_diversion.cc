/*
 * Keeps a decoded or newly created entry as a NameAddr, which does the parsing, the checks and the
 * writing. The functions here add the null check of addressOf for reads and the copy of a shared
 * entry by PB_EDIT for changes.
 */
#include "sipsn/value/sipsn_diversion.h"
#include "sipsn/value/sipsn_name_addr.h"

struct SipsnDiversion : pb::Object<SipsnDiversion, sipsn___sort_SIPSN_DIVERSION> {
    sipsn::NameAddr address;

    auto operator<=>(const SipsnDiversion&) const = default;
};

PB_DEFINE_TYPE(SipsnDiversion, sipsnDiversion, sipsn, SIPSN_DIVERSION);

New<SipsnDiversion> sipsnDiversionCreate(PbString* iri) { return sipsn::createAddress<SipsnDiversion>(iri); }

New<PbString> sipsnDiversionIri(SipsnDiversion* diversion) { return sipsn::addressOf(diversion).iri(); }

int sipsnDiversionHasDisplayName(SipsnDiversion* diversion) { return sipsn::addressOf(diversion).hasDisplayName(); }

New<PbString> sipsnDiversionDisplayName(SipsnDiversion* diversion) { return sipsn::addressOf(diversion).displayName(); }

void sipsnDiversionSetDisplayName(Ref<SipsnDiversion>* diversion, PbString* displayName) {
    PB_EDIT( diversion ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnDiversionGenericParams(SipsnDiversion* diversion) {
    // The result is a separate object with a copy of the text. Changing it leaves the entry as it
    // is until it is set again.
    return sipsn::addressOf(diversion).genericParams();
}

void sipsnDiversionSetGenericParams(Ref<SipsnDiversion>* diversion, SipsnGenericParams* params) {
    PB_EDIT( diversion ).address.setGenericParams(params);
}

// Null when the text is malformed. In "<sip:a@b;x=1>;y=2" the x belongs to the IRI and only ";y=2"
// becomes the parameters; without the brackets both would be parameters.
New<SipsnDiversion> sipsn::tryDecodeDiversion(std::string_view text) { return tryDecodeAddress<SipsnDiversion>(text); }

std::string sipsn::encode(SipsnDiversion* diversion) { return addressOf(diversion).encode(); }
