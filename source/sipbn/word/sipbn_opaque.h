// The one known value of a SIP IRI's parameter "opaque". Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_OPAQUE_APP_VOICEMAIL = 0;  // "app:voicemail"

constexpr bool SIPBN_OPAQUE_OK(int64_t opaque) { return opaque == SIPBN_OPAQUE_APP_VOICEMAIL; }

extern "C" {
void sipbn___OpaqueStartup();
void sipbn___OpaqueShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnOpaqueFromString(PbString* pbs);
New<PbString> sipbnOpaqueToString(int64_t opaque);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnOpaqueTryDecode(PbString* pbs);
New<PbString> sipbnOpaqueEncode(int64_t opaque);
}
