/*
 * Reads and writes unfragmented text and binary frames directly in the caller's memory, keeping no
 * state between calls. The reader checks the header and the size before it touches the payload,
 * unmasks in place, and lends a view into the same bytes. Whatever it declines it leaves
 * unchanged, so that the caller can pass it to the full parser.
 */
#include "inws/wire/inws_plain_frame.h"
#include <cstring>
#include "inws/wire/inws_frame_layout.h"
#include "pb/sys/pb_utf8_strict.h"

namespace inws {
// Masks or unmasks, which is the same.
static void applyMask(std::span<char> payload, const char* mask) {
    uint32_t maskWord;
    memcpy(&maskWord, mask, maskSize);
    // The mask fills both halves of the word, and memcpy keeps its bytes in memory order, so this
    // works with either endianness.
    uint64_t twoMasks = uint64_t(maskWord) << 32 | maskWord;

    size_t i = 0;
    for (uint64_t word; payload.size() - i >= sizeof word; i += sizeof word) {
        memcpy(&word, &payload[i], sizeof word);
        word ^= twoMasks;
        memcpy(&payload[i], &word, sizeof word);
    }
    // i is a multiple of 8 here, so the mask goes on from its first byte.
    for (; i < payload.size(); ++i) payload[i] ^= mask[i % maskSize];
}

std::optional<std::string_view> tryReadPlainFrame(std::span<char>& bytes, bool isMasked, uint64_t maxMessageSize) {
    // Enough for the 16-bit length below to be read. Shorter frames, such as an empty one from a
    // server, are declined.
    if (bytes.size() < 4) return std::nullopt;
    bool isText = uint8_t(bytes[0]) == (finalBit | textOpcode);
    bool isBinary = uint8_t(bytes[0]) == (finalBit | binaryOpcode);
    bool hasMask = bytes[1] & maskBit;
    if (!(isText || isBinary) || hasMask != isMasked) return std::nullopt;

    size_t length = bytes[1] & shortLengthBits;
    size_t lengthEnd = 2;
    if (length == sixtyFourBitsFollow) return std::nullopt;
    if (length == sixteenBitsFollow) {
        length = size_t(uint8_t(bytes[2]) << 8 | uint8_t(bytes[3]));
        lengthEnd = 4;
        // Not the shortest form, so it is left for FrameGauge to refuse.
        if (length <= maxShortLength) return std::nullopt;
    }
    size_t headerSize = lengthEnd + (isMasked ? maskSize : 0);
    if (bytes.size() < headerSize + length || length > maxMessageSize) return std::nullopt;

    std::span<char> payload = bytes.subspan(headerSize, length);
    std::string_view message(payload.data(), length);
    if (isMasked) applyMask(payload, &bytes[lengthEnd]);
    if (isText && !pb::isStrictUtf8(message)) {
        // Applying the mask again restores the received bytes, which the library will unmask
        // itself.
        if (isMasked) applyMask(payload, &bytes[lengthEnd]);
        return std::nullopt;
    }
    bytes = bytes.subspan(headerSize + length);
    return message;
}

std::string_view tryWritePlainFrame(std::span<char> room, std::string_view message) {
    size_t length = message.size();
    size_t headerSize = length <= maxShortLength ? 2 : 4;
    if (length > UINT16_MAX || headerSize + length > room.size()) return {};

    room[0] = char(finalBit | (pb::isStrictUtf8(message) ? textOpcode : binaryOpcode));
    if (length <= maxShortLength) {
        room[1] = char(length);
    } else {
        room[1] = char(sixteenBitsFollow);
        // A length of 300 is written as 126, 1, 44, since 1 * 256 + 44 = 300.
        room[2] = char(length >> 8);
        room[3] = char(length);
    }
    message.copy(room.data() + headerSize, length);
    return {room.data(), headerSize + length};
}
}  // namespace inws
