// What the creator of a UDP channel asks of it. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_UDP_FLAGS_NONE = 0;
constexpr int64_t IN_UDP_FLAG_NO_RECEIVE = 1;  // the channel only sends: it receives nothing and alerts nobody

extern "C" {
void in___UdpFlagsStartup();
void in___UdpFlagsShutdown();

int64_t inUdpFlagsNormalize(int64_t flags);  // drops unknown bits, as the other two do
int64_t inUdpFlagsFromString(PbString* pbs);
New<PbString> inUdpFlagsToString(int64_t flags);
}
