// One entry of a Contact header: an IRI with an optional display name and parameters. The entry "*" does not decode.
// The contracts of sipsn.h hold.
#pragma once
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnContact, sipsnContact, sipsn, SIPSN_CONTACT);

New<SipsnContact> sipsnContactCreate(PbString* iri);
New<PbString> sipsnContactIri(SipsnContact* contact);

int sipsnContactHasDisplayName(SipsnContact* contact);
New<PbString> sipsnContactDisplayName(SipsnContact* contact);  // without quotes; null when absent
void sipsnContactSetDisplayName(Ref<SipsnContact>* contact, PbString* displayName);

New<SipsnGenericParams> sipsnContactGenericParams(SipsnContact* contact);  // never null
void sipsnContactSetGenericParams(Ref<SipsnContact>* contact, SipsnGenericParams* params);
}

namespace sipsn {  // for this module only
New<SipsnContact> tryDecodeContact(std::string_view text);
std::string encode(SipsnContact* contact);
}  // namespace sipsn
