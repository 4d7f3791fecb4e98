/*
 * Converts between UTF-8 bytes and characters, either a whole buffer or string at once or
 * piecewise through a character source or sink. Both stream closures work alike: a run function
 * takes what it can in bulk, and where it stops, a slower step handles one byte or character. The
 * source keeps an unfinished character in its fields, so one may straddle two blocks or calls.
 */
#include <algorithm>
#include "pb/charset/pb_charset_codec.h"
#include "pb/charset/pb_charset_utf.h"
#include "pb/charset/pb_utf8_text.h"
#include "pb/sys/pb_utf8.h"

static bool isContinuation(uint8_t byte) { return (byte & 0xC0) == 0x80; }

// Null means either malformed bytes or a leading byte order mark; the result doesn't tell which.
New<PbString> pb::decodePlainUtf8(PbBuffer* buf) {
    Ref<PbString> pbs = tryCreateFromUtf8(pbBufferBacking(buf), pbBufferLength(buf));
    bool hasMark = pbs && pbStringLength(pbs) && *pbStringBacking(pbs) == byteOrderMark;
    return hasMark ? nullptr : pbs;
}

New<PbBuffer> pb::encodePlainUtf8(PbString* pbs) {
    std::span<const uint32_t> chars = pb::chars(pbs);
    // Four bytes is the most a character takes. 16,384 characters need 65,536 bytes and still pass
    // the limit below; one more gives null.
    int64_t room = std::ssize(chars) * 4;
    if (room == 0) return pbBufferCreate();
    if (room > 1 << 16) return nullptr;  // for a long text the room is too wasteful: most need a quarter of it
    auto* bytes = static_cast<uint8_t*>(pbMemAlloc(room));
    int64_t size = encodeUtf8Run(chars.data(), chars.data() + chars.size(), bytes, bytes + room).out - bytes;
    return pbBufferCreateFromBytesUse(static_cast<uint8_t*>(pbMemRealloc(bytes, size)), size);
}

struct PbCharsetUtf8CharSourceClosure
    : pb::Object<PbCharsetUtf8CharSourceClosure, pb___sort_PB___CHARSET_UTF8_CHAR_SOURCE_CLOSURE>,
      pb::Decoder {
    bool isStarted = false;   // past the place where a byte order mark may stand
    bool isSkipping = false;  // the continuation bytes after one that begins no character
    int missing = 0;          // bytes of the character that has begun
    uint32_t ch = 0;

    using Decoder::Decoder;

    bool decode(uint32_t*& out, uint32_t* outEnd) {
        while (out < outEnd) {
            if (next == end && !refill()) return finish(out);
            // The run knows nothing of the closure's state, so bytes go singly until the first
            // character is settled, inside a split character and while skipping.
            if (isStarted && !isSkipping && missing == 0) {
                auto reached = pb::decodeUtf8Run(next, end, out, outEnd);
                next = reached.in;
                out = reached.out;
            }
            if (next < end && out < outEnd && !decodeByte(out)) return false;
        }
        return true;
    }

    bool decodeByte(uint32_t*& out) {
        uint8_t byte = *next;
        // The byte is not consumed, so the next round reads it afresh: E2 82 41 calls replace once
        // and then delivers 41.
        if (missing > 0 && !isContinuation(byte)) {  // it begins the next character
            missing = 0;
            return replace(out);
        }
        ++next;
        isSkipping = isSkipping && isContinuation(byte);
        if (isSkipping) return true;
        if (missing > 0) {
            // For E2 82 AC, ch goes from 2 to 0x82 to 0x20AC.
            ch = ch << 6 | (byte & 0x3F);
            if (--missing == 0) return PB_CHAR_OK(ch) ? deliver(out) : replace(out);
        } else if (byte < 0x80) {
            ch = byte;
            return deliver(out);
        } else if (byte < 0xC0 || byte > 0xF7) {
            // One call of replace covers the whole stretch: in 80 80 41 the second 80 is skipped
            // silently.
            isSkipping = true;
            return replace(out);
        } else {
            missing = byte < 0xE0 ? 1 : byte < 0xF0 ? 2 : 3;
            ch = byte & (0x3F >> missing);
        }
        return true;
    }

    bool deliver(uint32_t*& out) {
        bool isMark = ch == pb::byteOrderMark && !isStarted && !(flags & PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK);
        if (!isMark) *out++ = ch;
        // Set even when a mark is dropped, so a second mark is kept as a character.
        isStarted = true;
        return true;
    }

    bool replace(uint32_t*& out) {
        const uint32_t* begin = out;
        bool isGood = substitute(out);
        // If substitute wrote nothing, a mark that follows still counts as leading.
        isStarted = isStarted || out > begin;
        return isGood;
    }

    bool finish(uint32_t*& out) {
        if (pbByteSourceError(source)) return false;
        // The end may be reached again on a later call; resetting missing keeps a cut-off
        // character from being replaced twice.
        return std::exchange(missing, 0) == 0 || replace(out);
    }
};

PB_DEFINE_TYPE(PbCharsetUtf8CharSourceClosure, pb___CharsetUtf8CharSourceClosure, pb,
               PB___CHARSET_UTF8_CHAR_SOURCE_CLOSURE);

New<PbCharSource> pb___CharsetUtf8CharSourceCreate(PbByteSource* src, int64_t flags) {
    PB_CHECK( src );
    return pb::charSource(pb::make<PbCharsetUtf8CharSourceClosure>(src, flags));
}

struct PbCharsetUtf8CharSinkClosure
    : pb::Object<PbCharsetUtf8CharSinkClosure, pb___sort_PB___CHARSET_UTF8_CHAR_SINK_CLOSURE>,
      pb::Encoder {
    PbCharsetUtf8CharSinkClosure(PbByteSink* sink, int64_t flags) : Encoder(sink, flags) {
        if (flags & PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK) encodeOne(pb::byteOrderMark);
    }

    bool encode(const uint32_t* chars, const uint32_t* charsEnd) {
        while (chars < charsEnd) {
            // The run stops at an invalid character or when the block lacks room. encodeOne then
            // takes that one character, so each round makes progress.
            auto reached = pb::encodeUtf8Run(chars, charsEnd, block + length, std::end(block));
            chars = reached.in;
            length = reached.out - block;
            if (chars < charsEnd && !encodeOne(*chars++)) return false;
        }
        return true;
    }

    bool encodeOne(uint32_t ch) {
        if (!PB_CHAR_OK(ch)) {
            // Tested first, so aborting wins if both flags are set.
            if (flags & PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER) return false;
            if (flags & PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS) return true;
            ch = pb::replacementChar;
        }
        uint8_t bytes[4];
        int64_t count = pb::encodeUtf8(ch, bytes) - bytes;
        // A character is never split between blocks; if the flush fails, it is not stored.
        if (length + count > pb::blockLength && !flush()) return false;
        length = std::copy_n(bytes, count, block + length) - block;
        return true;
    }
};

PB_DEFINE_TYPE(PbCharsetUtf8CharSinkClosure, pb___CharsetUtf8CharSinkClosure, pb, PB___CHARSET_UTF8_CHAR_SINK_CLOSURE);

New<PbCharSink> pb___CharsetUtf8CharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf8CharSinkClosure>(byteSink, flags));
}
