/*
 * Walks through a byte stream by frame lengths, without reading the payload. pass() skips the rest
 * of the current frame, then collects the next header until isHeaderWhole() accepts it, and
 * beginFrame() checks it and sets the next skip. The counters outlive a call, so a cut may fall
 * anywhere, even inside a length.
 */
#include "inws/wire/inws_frame_gauge.h"
#include <wslay/wslay.h>
#include <algorithm>
#include "inws/wire/inws_frame_layout.h"

namespace inws {
bool FrameGauge::isHeaderWhole() const {
    if (header.size() < 2) return false;
    if (header[0] & controlBit) return true;  // it may have no further length bytes
    switch (header[1] & shortLengthBits) {
        case sixteenBitsFollow: return header.size() == 2 + sizeof(uint16_t);
        case sixtyFourBitsFollow: return header.size() == 2 + sizeof(uint64_t);
        default: return true;
    }
}

void FrameGauge::beginFrame() {
    uint64_t length = header.size() == 2 ? header[1] & shortLengthBits : 0;
    for (size_t i = 2; i < header.size(); ++i) length = length << 8 | uint8_t(header[i]);
    bool isFinal = header[0] & finalBit;
    // A 16-bit length of 125 fails here and 126 passes; a 64-bit one must exceed 65535.
    bool isShortestForm = header.size() == 2 || length > (header.size() == 4 ? maxShortLength : UINT16_MAX);

    if (header[0] & controlBit) {
        bool isHalfAStatus = (header[0] & opcodeBits) == WSLAY_CONNECTION_CLOSE && length == 1;
        if (!isFinal || length > maxShortLength || isHalfAStatus) closeStatus = WSLAY_CODE_PROTOCOL_ERROR;
    } else if (!isShortestForm) {
        closeStatus = WSLAY_CODE_PROTOCOL_ERROR;
    } else if (length > maxMessageSize || messageSize > maxMessageSize - length) {
        // Subtracting avoids a sum that could wrap: with a limit of 1000 and 700 collected, a
        // fragment of 400 fails as 700 > 600.
        closeStatus = WSLAY_CODE_MESSAGE_TOO_BIG;
    } else {
        // Control frames do not come here, so a Ping between two fragments leaves the sum alone.
        messageSize = isFinal ? 0 : messageSize + length;
    }
    restOfFrame = length + (header[1] & maskBit ? maskSize : 0);
    header.clear();
}

std::string_view FrameGauge::pass(std::string_view bytes) {
    for (size_t i = 0; i < bytes.size();) {
        if (restOfFrame > 0) {
            size_t count = std::min<uint64_t>(restOfFrame, bytes.size() - i);
            restOfFrame -= count;
            i += count;
            continue;
        }
        header += bytes[i];
        if (isHeaderWhole()) beginFrame();
        if (closeStatus != 0) return bytes.substr(0, i);
        ++i;
    }
    return bytes;
}
}  // namespace inws
