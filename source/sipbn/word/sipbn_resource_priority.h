// Which calls may displace others: the values of the namespace "q735" in the headers Resource-Priority and
// Accept-Resource-Priority (RFC 4412), as a flag set. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnHeaderAcceptResourcePriority;
struct SipsnHeaderResourcePriority;

constexpr int64_t SIPBN_RESOURCE_PRIORITY_Q735_0 = 1;  // the highest
constexpr int64_t SIPBN_RESOURCE_PRIORITY_Q735_1 = 2;
constexpr int64_t SIPBN_RESOURCE_PRIORITY_Q735_2 = 4;
constexpr int64_t SIPBN_RESOURCE_PRIORITY_Q735_3 = 8;
constexpr int64_t SIPBN_RESOURCE_PRIORITY_Q735_4 = 16;

extern "C" {
void sipbn___ResourcePriorityStartup();
void sipbn___ResourcePriorityShutdown();

int64_t sipbnResourcePriorityNormalize(int64_t priorities);  // drops unknown bits
int64_t sipbnResourcePriorityFromString(PbString* pbs);
New<PbString> sipbnResourcePriorityToString(int64_t priorities);

// Only "q735.0" to "q735.4" are read, in lower case. Other words and unknown bits are ignored.
New<SipsnHeaderResourcePriority> sipbnResourcePriorityEncodeToHeaderResourcePriority(int64_t priorities);
int64_t sipbnResourcePriorityDecodeFromHeaderResourcePriority(SipsnHeaderResourcePriority* hdrResourcePriority);
New<SipsnHeaderAcceptResourcePriority> sipbnResourcePriorityEncodeToHeaderAcceptResourcePriority(int64_t priorities);
int64_t sipbnResourcePriorityDecodeFromHeaderAcceptResourcePriority(
    SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority);
}
