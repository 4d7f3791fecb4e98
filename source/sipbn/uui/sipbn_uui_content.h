// What user-to-user data holds: the values of the parameter "content". Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_UUI_CONTENT_ISDN = 0;  // "isdn-uui"
constexpr int64_t SIPBN_UUI_CONTENT_GSMR = 1;  // "gsmr-uui"

constexpr bool SIPBN_UUI_CONTENT_OK(int64_t cont) {
    return cont >= SIPBN_UUI_CONTENT_ISDN && cont <= SIPBN_UUI_CONTENT_GSMR;
}

extern "C" {
void sipbn___UuiContentStartup();
void sipbn___UuiContentShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnUuiContentFromString(PbString* pbs);
New<PbString> sipbnUuiContentToString(int64_t cont);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnUuiContentTryDecode(PbString* pbs);
New<PbString> sipbnUuiContentEncode(int64_t cont);
}
