#include <algorithm>
#include <bit>
#include <cstring>
#include "pb/charset/pb_charset_codec.h"
#include "pb/charset/pb_charset_utf.h"

// One codec for both, with units of 16 and 32 bits. Surrogates are characters like others: a decoder doesn't join them.
static uint16_t reversed(uint16_t unit) { return __builtin_bswap16(unit); }

static uint32_t reversed(uint32_t unit) { return __builtin_bswap32(unit); }

constexpr int64_t stride = 16;  // a loop of this length becomes vector instructions

template <class Unit> struct UnitDecoder : pb::Decoder {
    static constexpr int64_t unitSize = sizeof(Unit);
    bool isReversed;
    bool isStarted;  // a mark of the byte order can't come any more

    UnitDecoder(PbByteSource* source, int64_t flags, std::endian order)
        : Decoder(source, flags),
          isReversed(order != std::endian::native),
          isStarted(flags & PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK) {}

    bool decode(uint32_t*& out, uint32_t* outEnd) {
        while (out < outEnd) {
            if (next == end && !refill()) return !pbByteSourceError(source);
            if (end - next < unitSize) {  // the source has ended within a unit
                next = end;
                return substitute(out);
            }
            if (!std::exchange(isStarted, true)) skipMark();
            isReversed ? decodeRun<true>(out, outEnd) : decodeRun<false>(out, outEnd);
            if (end - next < unitSize || out == outEnd) continue;
            Unit unit = nextUnit();
            uint32_t ch = isReversed ? reversed(unit) : unit;
            next += unitSize;
            if (PB_CHAR_OK(ch)) *out++ = ch;
            else if (!substitute(out)) return false;
        }
        return true;
    }

    template <bool isReversed> void decodeRun(uint32_t*& out, uint32_t* outEnd) {
        while (end - next >= stride * unitSize && outEnd - out >= stride) {
            Unit units[stride];
            memcpy(units, next, sizeof units);
            uint32_t bits = 0;
            for (Unit& unit : units) bits |= unit = isReversed ? reversed(unit) : unit;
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

    void skipMark() {
        bool isMark = nextUnit() == pb::byteOrderMark, isReversedMark = reversed(nextUnit()) == pb::byteOrderMark;
        if (!isMark && !isReversedMark) return;
        isReversed = isReversedMark;
        next += unitSize;
    }
};

template <class Unit> struct UnitEncoder : pb::Encoder {
    static constexpr bool hasPairs = sizeof(Unit) == 2;  // for characters above 0xFFFF
    static constexpr int64_t fullLength = hasPairs ? pb::blockLength - 4 : pb::blockLength;
    bool isReversed;

    UnitEncoder(PbByteSink* sink, int64_t flags, std::endian order)
        : Encoder(sink, flags), isReversed(order != std::endian::native) {
        if (flags & PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK) add(pb::byteOrderMark);
    }

    bool encode(const uint32_t* chars, const uint32_t* charsEnd) {
        while (true) {
            isReversed ? encodeRun<true>(chars, charsEnd) : encodeRun<false>(chars, charsEnd);
            if (chars == charsEnd) return true;
            uint32_t ch = *chars++;
            if (!PB_CHAR_OK(ch)) {
                if (flags & PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER) return false;
                if (flags & PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS) continue;
                ch = pb::replacementChar;
            }
            if (hasPairs && ch > 0xFFFF) {
                add(0xD7C0 + (ch >> 10));
                ch = 0xDC00 + (ch & 0x3FF);
            }
            add(ch);
            if (length >= fullLength && !flush()) return false;
        }
    }

    template <bool isReversed> void encodeRun(const uint32_t*& chars, const uint32_t* charsEnd) {
        Unit units[stride];
        while (charsEnd - chars >= stride && length + int64_t(sizeof units) < fullLength) {
            uint32_t bits = 0;
            for (int i = 0; i < stride; ++i) bits |= chars[i];
            if (hasPairs ? bits > 0xFFFF : !PB_CHAR_OK(bits)) return;
            for (int i = 0; i < stride; ++i) units[i] = isReversed ? reversed(Unit(chars[i])) : Unit(chars[i]);
            memcpy(block + length, units, sizeof units);
            length += sizeof units;
            chars += stride;
        }
    }

    void add(uint32_t ch) {
        Unit unit = isReversed ? reversed(Unit(ch)) : Unit(ch);
        memcpy(block + length, &unit, sizeof unit);
        length += sizeof unit;
    }
};

#define CLOSURE(Name, SORT, Codec)                                                                    \
    struct PbCharset##Name##Closure : pb::Object<PbCharset##Name##Closure, pb___sort_##SORT>, Codec { \
        using Codec::Codec;                                                                           \
    };                                                                                                \
    PB_DEFINE_TYPE(PbCharset##Name##Closure, pb___Charset##Name##Closure, pb, SORT)
using Utf16Decoder = UnitDecoder<uint16_t>;
using Utf16Encoder = UnitEncoder<uint16_t>;
using Utf32Decoder = UnitDecoder<uint32_t>;
using Utf32Encoder = UnitEncoder<uint32_t>;
CLOSURE(Utf16CharSource, PB___CHARSET_UTF16_CHAR_SOURCE_CLOSURE, Utf16Decoder);
CLOSURE(Utf16CharSink, PB___CHARSET_UTF16_CHAR_SINK_CLOSURE, Utf16Encoder);
CLOSURE(Utf32CharSource, PB___CHARSET_UTF32_CHAR_SOURCE_CLOSURE, Utf32Decoder);
CLOSURE(Utf32CharSink, PB___CHARSET_UTF32_CHAR_SINK_CLOSURE, Utf32Encoder);

#define CHARSET(Width, Order, order, sourceFlags)                                                                    \
    New<PbCharSource> pb___Charset##Width##Order##CharSourceCreate(PbByteSource* byteSource, int64_t flags) {        \
        flags |= sourceFlags;                                                                                        \
        return pb::charSource(pb::make<PbCharset##Width##CharSourceClosure>(byteSource, flags, std::endian::order)); \
    }                                                                                                                \
    New<PbCharSink> pb___Charset##Width##Order##CharSinkCreate(PbByteSink* byteSink, int64_t flags) {                \
        return pb::charSink(pb::make<PbCharset##Width##CharSinkClosure>(byteSink, flags, std::endian::order));       \
    }
constexpr int64_t noMark = PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK;
CHARSET(Utf16, , little, 0)
CHARSET(Utf16, BE, big, noMark)
CHARSET(Utf16, LE, little, noMark)
CHARSET(Utf32, , little, 0)
CHARSET(Utf32, BE, big, noMark)
CHARSET(Utf32, LE, little, noMark)
