// One entry of P-Asserted-Identity or P-Preferred-Identity (RFC 3325): an IRI with an optional display name and
// parameters. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnIdentityValue, sipsnIdentityValue, sipsn, SIPSN_IDENTITY_VALUE);

New<SipsnIdentityValue> sipsnIdentityValueCreate(PbString* iri);
New<PbString> sipsnIdentityValueIri(SipsnIdentityValue* identityValue);

int sipsnIdentityValueHasDisplayName(SipsnIdentityValue* identityValue);
New<PbString> sipsnIdentityValueDisplayName(SipsnIdentityValue* identityValue);  // without quotes; null when absent
void sipsnIdentityValueSetDisplayName(Ref<SipsnIdentityValue>* identityValue, PbString* displayName);

New<SipsnGenericParams> sipsnIdentityValueGenericParams(SipsnIdentityValue* identityValue);  // never null
void sipsnIdentityValueSetGenericParams(Ref<SipsnIdentityValue>* identityValue, SipsnGenericParams* params);
}

namespace sipsn {  // for this module only
New<SipsnIdentityValue> tryDecodeIdentityValue(std::string_view text);
std::string encode(SipsnIdentityValue* identityValue);
}  // namespace sipsn
