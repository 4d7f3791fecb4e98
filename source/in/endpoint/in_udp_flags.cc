#include "in/endpoint/in_udp_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(in, UdpFlags, PB_NAME(IN_UDP_FLAG_NO_RECEIVE));

int64_t inUdpFlagsNormalize(int64_t flags) { return flags & IN_UDP_FLAG_NO_RECEIVE; }
