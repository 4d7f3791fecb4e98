// The values of a SIP IRI's parameter "user", which says what its user part is. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_USER_PHONE = 0;  // "phone"
constexpr int64_t SIPBN_USER_IP = 1;     // "ip"
constexpr int64_t SIPBN_USER_GSMR = 2;   // "gsmr"

constexpr bool SIPBN_USER_OK(int64_t user) { return user >= SIPBN_USER_PHONE && user <= SIPBN_USER_GSMR; }

extern "C" {
void sipbn___UserStartup();
void sipbn___UserShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnUserFromString(PbString* pbs);
New<PbString> sipbnUserToString(int64_t user);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnUserTryDecode(PbString* pbs);
New<PbString> sipbnUserEncode(int64_t user);
}
