// One entry of a User-to-User header (RFC 7433). It is a value: any thread may read it, and a setter copies a shared
// entry first. A null argument, and a text that is not of the kind named here, end the process.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
PB_TYPE(SipsnUuiValue, sipsnUuiValue, sipsn, SIPSN_UUI_VALUE);

// The data are any text without CR and LF, also an empty one. They are sent in quotes unless they are a token.
New<SipsnUuiValue> sipsnUuiValueCreate(PbString* uuiData);
New<PbString> sipsnUuiValueUuiData(SipsnUuiValue* uuiValue);

// Each is a token, or null when absent.
New<PbString> sipsnUuiValueEncoding(SipsnUuiValue* uuiValue);
New<PbString> sipsnUuiValuePurpose(SipsnUuiValue* uuiValue);
New<PbString> sipsnUuiValueContent(SipsnUuiValue* uuiValue);
void sipsnUuiValueSetEncoding(Ref<SipsnUuiValue>* uuiValue, PbString* encoding);
void sipsnUuiValueSetPurpose(Ref<SipsnUuiValue>* uuiValue, PbString* purpose);
void sipsnUuiValueSetContent(Ref<SipsnUuiValue>* uuiValue, PbString* content);
}

namespace sipsn {  // for this module only
New<SipsnUuiValue> tryDecodeUuiValue(std::string_view text);
std::string encode(SipsnUuiValue* uuiValue);
}  // namespace sipsn
