// The frames that nearly all traffic consists of: one whole message, as text or binary, of less than 64 KiB. They are
// read and written here, many times faster than libwslay does it. For this module only. Any thread may call.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace inws {
// If a stranger's bytes begin with all of such a frame and it has no fault, takes it off their front and lends its
// message, unmasked in its place. Else the bytes stay as they are, also for a message above the given size. A client's
// frames are masked, and a server's are not.
std::optional<std::string_view> tryReadPlainFrame(std::span<char>& bytes, bool isMasked, uint64_t maxMessageSize);

// Writes a server's frame into the room, and lends it. It is text when the message is UTF-8. Empty when it is too long.
std::string_view tryWritePlainFrame(std::span<char> room, std::string_view message);
}  // namespace inws
