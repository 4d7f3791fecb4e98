/*
 * Converts between code points and units of 16 or 32 bits in either byte order, by one decoder and
 * one encoder template. Each takes runs of 16 units at once where nothing needs special care, and
 * falls back to a single unit for short rests, invalid values, surrogate pairs and nearly full
 * buffers. The byte order is a run-time flag relative to the machine's own, and the decoder may
 * change it once, at a byte order mark. The creators at the end differ just in unit size, order
 * and whether a mark is looked for.
 */
#include <algorithm>
#include <bit>
#include <cstring>
#include "pb/charset/pb_charset_codec.h"
#include "pb/charset/pb_charset_utf.h"

// One codec for both, with units of 16 and 32 bits. Surrogates are characters like others: a decoder doesn't join them.
static uint16_t reversed(uint16_t unit) { return __builtin_bswap16(unit); }

// The overloads let the templates swap a unit by its type alone, so a value must be cast to Unit
// before the call.
static uint32_t reversed(uint32_t unit) { return __builtin_bswap32(unit); }

constexpr int64_t stride = 16;  // a loop of this length becomes vector instructions

// Between calls the position in the input and the two flags persist, so a text may be decoded in
// pieces of whatever size the caller has room for.
template <class Unit> struct UnitDecoder : pb::Decoder {
    static constexpr int64_t unitSize = sizeof(Unit);
    bool isReversed;
    bool isStarted;  // past the place where a byte order mark may stand

    UnitDecoder(PbByteSource* source, int64_t flags, std::endian order)
        : Decoder(source, flags),
          isReversed(order != std::endian::native),
          isStarted(flags & PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK) {}

    // Moves out past the characters stored. True with room left over means the end of the input;
    // false means an error of the source or a refused character.
    bool decode(uint32_t*& out, uint32_t* outEnd) {
        while (out < outEnd) {
            if (next == end && !refill()) return !pbByteSourceError(source);
            // This relies on refill leaving a partial unit nowhere but at the end. The 1 to 3
            // stray bytes are dropped together and count as one invalid character.
            if (end - next < unitSize) {  // the source has ended within a unit
                next = end;
                return !pbByteSourceError(source) && substitute(out);
            }
            // Runs once, with a whole unit present, and before the order is used below, because
            // the mark may change it.
            if (!std::exchange(isStarted, true)) skipMark();
            if (isReversed) decodeRun<true>(out, outEnd);
            else decodeRun<false>(out, outEnd);
            // The mark or the run may have used up the input. Going round again refills it or ends
            // the loop, instead of reading beyond end.
            if (end - next < unitSize || out == outEnd) continue;
            Unit unit = nextUnit();
            uint32_t ch = isReversed ? reversed(unit) : unit;
            next += unitSize;
            if (PB_CHAR_OK(ch)) *out++ = ch;
            else if (!substitute(out)) return false;
        }
        return true;
    }

    // The parameter hides the member of the same name, so the order is fixed at compile time and
    // the loop has no such test for each unit.
    template <bool isReversed> void decodeRun(uint32_t*& out, uint32_t* outEnd) {
        while (end - next >= stride * unitSize && outEnd - out >= stride) {
            Unit units[stride];
            // The copy allows input at odd addresses and keeps the swap below out of the source's
            // buffer.
            memcpy(units, next, sizeof units);
            uint32_t bits = 0;
            for (Unit& unit : units) {
                if (isReversed) unit = reversed(unit);
                bits |= unit;
            }
            // An OR is never less than its largest part, so if it is within the limit, so are the
            // 16 units. It can exceed the limit needlessly: U+100000 and U+10000 give 0x110000.
            // Nothing has been stored yet, so the single path then sorts it out.
            if (!PB_CHAR_OK(bits)) return;
            for (int i = 0; i < stride; ++i) out[i] = units[i];
            next += sizeof units;
            out += stride;
        }
    }

    Unit nextUnit() const {
        Unit unit;
        memcpy(&unit, next, sizeof unit);
        return unit;
    }

    // Both tests are relative to the machine's order, so the result replaces the creator's
    // default. On a little-endian machine the UTF-16 bytes FE FF read as 0xFFFE, which sets
    // isReversed. Without a mark the default stays and nothing is skipped.
    void skipMark() {
        bool isMark = nextUnit() == pb::byteOrderMark;
        bool isReversedMark = reversed(nextUnit()) == pb::byteOrderMark;
        if (!isMark && !isReversedMark) return;
        isReversed = isReversedMark;
        next += unitSize;
    }
};

template <class Unit> struct UnitEncoder : pb::Encoder {
    static constexpr bool hasPairs = sizeof(Unit) == 2;  // for characters above 0xFFFF
    // One character may need two UTF-16 units, 4 bytes. Flushing at this length keeps room for the
    // next one, since add does not check.
    static constexpr int64_t fullLength = hasPairs ? pb::blockLength - 4 : pb::blockLength;
    bool isReversed;

    UnitEncoder(PbByteSink* sink, int64_t flags, std::endian order)
        : Encoder(sink, flags), isReversed(order != std::endian::native) {
        if (flags & PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK) add(pb::byteOrderMark);
    }

    // True means that the characters were taken; their last bytes may still wait in block.
    bool encode(const uint32_t* chars, const uint32_t* charsEnd) {
        while (true) {
            if (isReversed) encodeRun<true>(chars, charsEnd);
            else encodeRun<false>(chars, charsEnd);
            if (chars == charsEnd) return true;
            uint32_t ch = *chars++;
            if (!PB_CHAR_OK(ch)) {
                // Abort is tested first, so it wins if both flags are set.
                if (flags & PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER) return false;
                if (flags & PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS) continue;
                ch = pb::replacementChar;
            }
            if (hasPairs && ch > 0xFFFF) {
                // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step. For
                // U+1F600, ch >> 10 is 0x7D and gives 0xD83D; the low ten bits, 0x200, give
                // 0xDE00.
                add(0xD7C0 + (ch >> 10));
                ch = 0xDC00 + (ch & 0x3FF);
            }
            add(ch);
            if (length >= fullLength && !flush()) return false;
        }
    }

    template <bool isReversed> void encodeRun(const uint32_t*& chars, const uint32_t* charsEnd) {
        Unit units[stride];
        // Strictly less, so a run never reaches the flush length, and the single path after it
        // still has room.
        while (charsEnd - chars >= stride && length + int64_t(sizeof units) < fullLength) {
            uint32_t bits = 0;
            for (int i = 0; i < stride; ++i) bits |= chars[i];
            // For UTF-16 a value above 0xFFFF needs a pair or is invalid, and both are left to the
            // single path.
            if (hasPairs ? bits > 0xFFFF : !PB_CHAR_OK(bits)) return;
            for (int i = 0; i < stride; ++i) units[i] = isReversed ? reversed(Unit(chars[i])) : Unit(chars[i]);
            memcpy(block + length, units, sizeof units);
            length += sizeof units;
            chars += stride;
        }
    }

    // The cast cuts off high bits, so UTF-16 callers must split large characters first.
    void add(uint32_t ch) {
        Unit unit = isReversed ? reversed(Unit(ch)) : Unit(ch);
        memcpy(block + length, &unit, sizeof unit);
        length += sizeof unit;
    }
};

using Utf16Decoder = UnitDecoder<uint16_t>;
using Utf16Encoder = UnitEncoder<uint16_t>;
using Utf32Decoder = UnitDecoder<uint32_t>;
using Utf32Encoder = UnitEncoder<uint32_t>;

// One closure type serves the plain, BE and LE variants, which differ in constructor arguments
// alone.
struct PbCharsetUtf16CharSourceClosure
    : pb::Object<PbCharsetUtf16CharSourceClosure, pb___sort_PB___CHARSET_UTF16_CHAR_SOURCE_CLOSURE>,
      Utf16Decoder {
    using Utf16Decoder::Utf16Decoder;
};

PB_DEFINE_TYPE(PbCharsetUtf16CharSourceClosure, pb___CharsetUtf16CharSourceClosure, pb,
               PB___CHARSET_UTF16_CHAR_SOURCE_CLOSURE);

struct PbCharsetUtf16CharSinkClosure
    : pb::Object<PbCharsetUtf16CharSinkClosure, pb___sort_PB___CHARSET_UTF16_CHAR_SINK_CLOSURE>,
      Utf16Encoder {
    using Utf16Encoder::Utf16Encoder;
};

PB_DEFINE_TYPE(PbCharsetUtf16CharSinkClosure, pb___CharsetUtf16CharSinkClosure, pb,
               PB___CHARSET_UTF16_CHAR_SINK_CLOSURE);

struct PbCharsetUtf32CharSourceClosure
    : pb::Object<PbCharsetUtf32CharSourceClosure, pb___sort_PB___CHARSET_UTF32_CHAR_SOURCE_CLOSURE>,
      Utf32Decoder {
    using Utf32Decoder::Utf32Decoder;
};

PB_DEFINE_TYPE(PbCharsetUtf32CharSourceClosure, pb___CharsetUtf32CharSourceClosure, pb,
               PB___CHARSET_UTF32_CHAR_SOURCE_CLOSURE);

struct PbCharsetUtf32CharSinkClosure
    : pb::Object<PbCharsetUtf32CharSinkClosure, pb___sort_PB___CHARSET_UTF32_CHAR_SINK_CLOSURE>,
      Utf32Encoder {
    using Utf32Encoder::Utf32Encoder;
};

PB_DEFINE_TYPE(PbCharsetUtf32CharSinkClosure, pb___CharsetUtf32CharSinkClosure, pb,
               PB___CHARSET_UTF32_CHAR_SINK_CLOSURE);

// Where the charset names the byte order, a mark at the beginning is an ordinary character.
constexpr int64_t noMark = PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK;

New<PbCharSource> pb___CharsetUtf16CharSourceCreate(PbByteSource* byteSource, int64_t flags) {
    return pb::charSource(pb::make<PbCharsetUtf16CharSourceClosure>(byteSource, flags, std::endian::little));
}

New<PbCharSink> pb___CharsetUtf16CharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf16CharSinkClosure>(byteSink, flags, std::endian::little));
}

// The added flag makes isStarted true from the beginning, so the bytes FF FE cannot switch the
// order.
New<PbCharSource> pb___CharsetUtf16BECharSourceCreate(PbByteSource* byteSource, int64_t flags) {
    return pb::charSource(pb::make<PbCharsetUtf16CharSourceClosure>(byteSource, flags | noMark, std::endian::big));
}

// The flags pass unchanged, so a mark is still written if the caller asks for one, here as FE FF.
New<PbCharSink> pb___CharsetUtf16BECharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf16CharSinkClosure>(byteSink, flags, std::endian::big));
}

New<PbCharSource> pb___CharsetUtf16LECharSourceCreate(PbByteSource* byteSource, int64_t flags) {
    return pb::charSource(pb::make<PbCharsetUtf16CharSourceClosure>(byteSource, flags | noMark, std::endian::little));
}

New<PbCharSink> pb___CharsetUtf16LECharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf16CharSinkClosure>(byteSink, flags, std::endian::little));
}

New<PbCharSource> pb___CharsetUtf32CharSourceCreate(PbByteSource* byteSource, int64_t flags) {
    return pb::charSource(pb::make<PbCharsetUtf32CharSourceClosure>(byteSource, flags, std::endian::little));
}

New<PbCharSink> pb___CharsetUtf32CharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf32CharSinkClosure>(byteSink, flags, std::endian::little));
}

New<PbCharSource> pb___CharsetUtf32BECharSourceCreate(PbByteSource* byteSource, int64_t flags) {
    return pb::charSource(pb::make<PbCharsetUtf32CharSourceClosure>(byteSource, flags | noMark, std::endian::big));
}

New<PbCharSink> pb___CharsetUtf32BECharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf32CharSinkClosure>(byteSink, flags, std::endian::big));
}

New<PbCharSource> pb___CharsetUtf32LECharSourceCreate(PbByteSource* byteSource, int64_t flags) {
    return pb::charSource(pb::make<PbCharsetUtf32CharSourceClosure>(byteSource, flags | noMark, std::endian::little));
}

// The arguments are those of the plain UTF-32 sink, so both write the same bytes.
New<PbCharSink> pb___CharsetUtf32LECharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf32CharSinkClosure>(byteSink, flags, std::endian::little));
}
