#include "in/socket/in_port_range.h"
#include <algorithm>
#include "in/endpoint/in_tcp_options.h"
#include "in/endpoint/in_udp_options.h"
#include "pb/base/value/pb_random.h"

namespace in {
static PortRange portRange(int64_t first, int64_t count) {
    return {first, std::min<int64_t>(first + count - 1, 65535)};
}

std::optional<PortRange> tcpPortRange(InOptions* options) {
    Ref<InTcpPortRange> range = inTcpOptionsPortRange(Ref(inOptionsTcpOptions(options)));
    if (!range) return std::nullopt;
    return portRange(inTcpPortRangeFirstPort(range), inTcpPortRangeCount(range));
}

std::optional<PortRange> udpPortRange(InOptions* options) {
    Ref<InUdpPortRange> range = inUdpOptionsPortRange(Ref(inOptionsUdpOptions(options)));
    if (!range) return std::nullopt;
    return portRange(inUdpPortRangeFirstPort(range), inUdpPortRangeCount(range));
}

PortWalk::PortWalk(PortRange range)
    : range(range),
      remaining(range.last - range.first + 1),
      port(pbRandomNonNegativeIntRange(range.first, range.last)) {}

std::optional<int64_t> PortWalk::next() {
    if (remaining == 0) return std::nullopt;
    --remaining;
    return std::exchange(port, port == range.last ? range.first : port + 1);
}
}  // namespace in
