// Follows the frames in a stranger's bytes by their lengths alone, and refuses a bad header before libwslay sees all of
// it. The library would close without a status code, and tells a frame's length only when the payload has begun. For
// this module only, and for one thread at a time.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace inws {
constexpr uint64_t largestMessageSize = 1024 * 1024;

class FrameGauge {
public:
    uint64_t maxMessageSize = largestMessageSize;

    int closeStatus = 0;  // with which the connection must be closed; 0 while all is well

    // Takes the next bytes. Returns all of them, or those before the one that showed a fault.
    std::string_view pass(std::string_view bytes);

    bool isBetweenFrames() const { return header.empty() && restOfFrame == 0; }

private:
    std::string header;        // of the next frame, up to the end of its length
    uint64_t restOfFrame = 0;  // the bytes of mask and payload that are still to come
    uint64_t messageSize = 0;  // of the fragments so far

    bool isHeaderWhole() const;
    void beginFrame();
};
}  // namespace inws
