// What the creator of a TCP channel or listener asks of it. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t IN_TCP_FLAGS_NONE = 0;
constexpr int64_t IN_TCP_FLAG_NO_DELAY = 1;        // small writes leave at once (TCP_NODELAY)
constexpr int64_t IN_TCP_FLAG_KEEP_ALIVE = 2;      // even if the stack's options do not ask for it
constexpr int64_t IN_TCP_FLAG_SUPPRESS_TRACE = 4;  // a trace shows how many bytes passed, but not the bytes

extern "C" {
void in___TcpFlagsStartup();
void in___TcpFlagsShutdown();

int64_t inTcpFlagsNormalize(int64_t flags);  // drops unknown bits, as the other two do
int64_t inTcpFlagsFromString(PbString* pbs);
New<PbString> inTcpFlagsToString(int64_t flags);
}
