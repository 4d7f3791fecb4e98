// The ports of a TCP or UDP port range, and the order in which a socket tries them.
#pragma once
#include <optional>
#include "in/stack/in_options.h"

namespace in {
struct PortRange {
    int64_t first;
    int64_t last;  // 65535 at most; below the first when the range is empty

    bool holds(int64_t port) const { return port >= first && port <= last; }
};

// The ranges that a stack's options set, if they do.
std::optional<PortRange> tcpPortRange(InOptions* options);
std::optional<PortRange> udpPortRange(InOptions* options);

// Gives each port of a range once. It begins with a random one, goes upwards and wraps around.
class PortWalk {
    PortRange range;
    int64_t remaining;
    int64_t port;

public:
    explicit PortWalk(PortRange range);
    std::optional<int64_t> next();
};
}  // namespace in
