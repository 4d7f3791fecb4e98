// How user-to-user data is written: the values of the parameter "encoding". Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_UUI_ENCODING_HEX = 0;  // "hex"

constexpr bool SIPBN_UUI_ENCODING_OK(int64_t enc) { return enc == SIPBN_UUI_ENCODING_HEX; }

extern "C" {
void sipbn___UuiEncodingStartup();
void sipbn___UuiEncodingShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnUuiEncodingFromString(PbString* pbs);
New<PbString> sipbnUuiEncodingToString(int64_t enc);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnUuiEncodingTryDecode(PbString* pbs);
New<PbString> sipbnUuiEncodingEncode(int64_t enc);
}
