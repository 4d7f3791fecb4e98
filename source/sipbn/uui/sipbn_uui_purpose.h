// What user-to-user data is for: the values of the parameter "purpose". Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_UUI_PURPOSE_ISDN = 0;  // "isdn-uui"

constexpr bool SIPBN_UUI_PURPOSE_OK(int64_t purp) { return purp == SIPBN_UUI_PURPOSE_ISDN; }

extern "C" {
void sipbn___UuiPurposeStartup();
void sipbn___UuiPurposeShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnUuiPurposeFromString(PbString* pbs);
New<PbString> sipbnUuiPurposeToString(int64_t purp);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnUuiPurposeTryDecode(PbString* pbs);
New<PbString> sipbnUuiPurposeEncode(int64_t purp);
}
