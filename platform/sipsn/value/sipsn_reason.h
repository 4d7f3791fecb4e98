// One entry of a Reason header (RFC 3326). It is a value: any thread may read it, and a setter copies a shared entry
// first. A null argument, and a text that is not of the kind named here, end the process.
#pragma once
#include "sipsn/value/sipsn_generic_params.h"

extern "C" {
PB_TYPE(SipsnReason, sipsnReason, sipsn, SIPSN_REASON);

New<SipsnReason> sipsnReasonCreate(PbString* protocol);
New<PbString> sipsnReasonProtocol(SipsnReason* reason);  // a token, with its case kept

// Digits, of any number. Null when absent.
New<PbString> sipsnReasonCause(SipsnReason* reason);
void sipsnReasonSetCause(Ref<SipsnReason>* reason, PbString* cause);

// Without quotes; it passes sipsnReasonTextOk. Null when absent.
New<PbString> sipsnReasonText(SipsnReason* reason);
void sipsnReasonSetText(Ref<SipsnReason>* reason, PbString* text);

// The parameters other than cause and text. Never null.
New<SipsnGenericParams> sipsnReasonGenericParams(SipsnReason* reason);
void sipsnReasonSetGenericParams(Ref<SipsnReason>* reason, SipsnGenericParams* params);
}

namespace sipsn {  // for this module only
New<SipsnReason> tryDecodeReason(std::string_view text);
std::string encode(SipsnReason* reason);
}  // namespace sipsn
