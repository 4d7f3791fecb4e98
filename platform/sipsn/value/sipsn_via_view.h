// What one entry of a Via header says, read from its bytes without making an object. The texts are lent.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// The values are those that the getters of sipsn_via.h give.
struct SipsnViaView {
    std::string_view text;             // the whole entry
    std::string_view protocolName;     // "SIP"
    std::string_view protocolVersion;  // "2.0"
    bool isSip = false;                // whether the two together pass sipsnVersionIsSip
    std::string_view transport;        // in the case in which it is written
    std::string_view host;
    int64_t port = -1;
    std::string_view maddr;  // empty when absent
    bool hasRport = false;
    int64_t rport = -1;
    std::array<uint8_t, 16> receivedBytes;
    size_t receivedLength = 0;  // 0 when absent, else 4 or 16

    // Where the parameters stand in the text, each with its ";": all of them, and the two that a receiver rewrites.
    std::string_view params;
    std::string_view receivedParam;
    std::string_view rportParam;

    std::span<const uint8_t> received() const { return {receivedBytes.data(), receivedLength}; }
};

namespace sipsn {  // for this module only
// The view must be new. False when the entry is malformed, which it also is with a second received, rport or maddr.
bool scanVia(std::string_view text, SipsnViaView* via);

std::string receivedValue(std::span<const uint8_t> address);  // 4 or 16 bytes, as the received parameter holds them
}  // namespace sipsn
