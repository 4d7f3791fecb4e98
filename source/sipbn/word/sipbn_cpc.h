// The calling party's category: the values of a SIP IRI's parameter "cpc". Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_CPC_OPERATOR = 0;  // "operator"
constexpr int64_t SIPBN_CPC_ORDINARY = 1;  // "ordinary"
constexpr int64_t SIPBN_CPC_PRIORITY = 2;  // "priority"
constexpr int64_t SIPBN_CPC_DATA = 3;      // "data"
constexpr int64_t SIPBN_CPC_TEST = 4;      // "test"
constexpr int64_t SIPBN_CPC_PAYPHONE = 5;  // "payphone"

constexpr bool SIPBN_CPC_OK(int64_t cpc) { return cpc >= SIPBN_CPC_OPERATOR && cpc <= SIPBN_CPC_PAYPHONE; }

extern "C" {
void sipbn___CpcStartup();
void sipbn___CpcShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnCpcFromString(PbString* pbs);
New<PbString> sipbnCpcToString(int64_t cpc);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnCpcTryDecode(PbString* pbs);
New<PbString> sipbnCpcEncode(int64_t cpc);
}
