// One entry of a Diversion header (RFC 5806): an IRI with an optional display name and parameters. The contracts of
// sipsn.h hold.
#pragma once
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnDiversion, sipsnDiversion, sipsn, SIPSN_DIVERSION);

New<SipsnDiversion> sipsnDiversionCreate(PbString* iri);
New<PbString> sipsnDiversionIri(SipsnDiversion* diversion);

int sipsnDiversionHasDisplayName(SipsnDiversion* diversion);
New<PbString> sipsnDiversionDisplayName(SipsnDiversion* diversion);  // without quotes; null when absent
void sipsnDiversionSetDisplayName(Ref<SipsnDiversion>* diversion, PbString* displayName);

New<SipsnGenericParams> sipsnDiversionGenericParams(SipsnDiversion* diversion);  // never null
void sipsnDiversionSetGenericParams(Ref<SipsnDiversion>* diversion, SipsnGenericParams* params);
}

namespace sipsn {  // for this module only
New<SipsnDiversion> tryDecodeDiversion(std::string_view text);
std::string encode(SipsnDiversion* diversion);
}  // namespace sipsn
