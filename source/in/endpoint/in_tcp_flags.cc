/*
 * Names the TCP flags and masks off unknown bits, so that 9 (8 + 1) becomes 1.
 */
#include "in/endpoint/in_tcp_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(in, TcpFlags, PB_NAME(IN_TCP_FLAG_NO_DELAY), PB_NAME(IN_TCP_FLAG_KEEP_ALIVE),
                PB_NAME(IN_TCP_FLAG_SUPPRESS_TRACE));

int64_t inTcpFlagsNormalize(int64_t flags) {
    // A new flag has to be added here and to the list above.
    return flags & (IN_TCP_FLAG_NO_DELAY | IN_TCP_FLAG_KEEP_ALIVE | IN_TCP_FLAG_SUPPRESS_TRACE);
}
