#include <emmintrin.h>
#include <algorithm>
#include <bit>
#include "pb/charset/pb_charset_codec.h"
#include "pb/charset/pb_charset_utf.h"

constexpr int64_t stride = 16;
using Vector = __m128i;

static Vector load(const void* from) { return _mm_loadu_si128(static_cast<const Vector*>(from)); }
static void store(void* to, Vector vector) { _mm_storeu_si128(static_cast<Vector*>(to), vector); }
static bool isContinuation(uint8_t byte) { return (byte & 0xC0) == 0x80; }

int64_t pb::utf8Length(const uint8_t* bytes, int64_t byteCount) {
    int64_t length = 0, i = 0;
    Vector counts = _mm_setzero_si128();
    for (; byteCount - i >= stride; i += stride) {
        Vector isFirst = _mm_cmpgt_epi8(load(bytes + i), _mm_set1_epi8(-65));
        counts = _mm_add_epi64(counts, _mm_sad_epu8(_mm_and_si128(isFirst, _mm_set1_epi8(1)), _mm_setzero_si128()));
    }
    for (; i < byteCount; ++i) length += !isContinuation(bytes[i]);
    return length + _mm_cvtsi128_si64(counts) + _mm_cvtsi128_si64(_mm_unpackhi_epi64(counts, counts));
}

// Most text is well-formed, and much of it ASCII. The functions called run carry that over without regard to the state
// of a codec. They stop before anything else, and before a character that may not fit into what is left.
static void decodeRun(const uint8_t*& in, const uint8_t* inEnd, uint32_t*& out, uint32_t* outEnd) {
    while (inEnd - in >= 4 && out < outEnd) {
        if (inEnd - in >= stride && outEnd - out >= stride) {
            Vector bytes = load(in), zero = _mm_setzero_si128();
            Vector low = _mm_unpacklo_epi8(bytes, zero), high = _mm_unpackhi_epi8(bytes, zero);
            store(out, _mm_unpacklo_epi16(low, zero));
            store(out + 4, _mm_unpackhi_epi16(low, zero));
            store(out + 8, _mm_unpacklo_epi16(high, zero));
            store(out + 12, _mm_unpackhi_epi16(high, zero));
            auto others = uint32_t(_mm_movemask_epi8(bytes));  // a bit for each byte above ASCII
            if (!others) {
                in += stride;
                out += stride;
                continue;
            }
            in += std::countr_zero(others);
            out += std::countr_zero(others);
            if (inEnd - in < 4) return;
        }
        do {
            uint32_t first = in[0];
            if (first < 0x80) {
                *out++ = first;
                in += 1;
                continue;
            }
            if (first < 0xC0 || !isContinuation(in[1])) return;
            uint32_t ch = in[1] & 0x3F;
            if (first < 0xE0) {
                *out++ = (first & 0x1F) << 6 | ch;
                in += 2;
                continue;
            }
            if (!isContinuation(in[2])) return;
            ch = ch << 6 | (in[2] & 0x3F);
            if (first < 0xF0) {
                *out++ = (first & 0x0F) << 12 | ch;
                in += 3;
                continue;
            }
            ch = (first & 0x07) << 18 | ch << 6 | (in[3] & 0x3F);
            if (first > 0xF7 || !isContinuation(in[3]) || !PB_CHAR_OK(ch)) return;
            *out++ = ch;
            in += 4;
        } while (inEnd - in >= 4 && out < outEnd && *in >= 0x80);
    }
}

struct PbCharsetUtf8CharSourceClosure
    : pb::Object<PbCharsetUtf8CharSourceClosure, pb___sort_PB___CHARSET_UTF8_CHAR_SOURCE_CLOSURE>,
      pb::Decoder {
    bool isStarted = false;   // a mark of the byte order can't come any more
    bool isSkipping = false;  // the continuation bytes after one that begins no character
    int missing = 0;          // bytes of the character that has begun
    uint32_t ch = 0;

    using Decoder::Decoder;

    bool decode(uint32_t*& out, uint32_t* outEnd) {
        while (out < outEnd) {
            if (next == end && !refill()) return finish(out);
            if (isStarted && !isSkipping && missing == 0) decodeRun(next, end, out, outEnd);
            if (next < end && out < outEnd && !decodeByte(out)) return false;
        }
        return true;
    }
    bool decodeByte(uint32_t*& out) {
        uint8_t byte = *next;
        if (missing > 0 && !isContinuation(byte)) {  // it begins the next character
            missing = 0;
            return replace(out);
        }
        ++next;
        isSkipping = isSkipping && isContinuation(byte);
        if (isSkipping) return true;
        if (missing > 0) {
            ch = ch << 6 | (byte & 0x3F);
            if (--missing == 0) return PB_CHAR_OK(ch) ? deliver(out) : replace(out);
        } else if (byte < 0x80) {
            ch = byte;
            return deliver(out);
        } else if (byte < 0xC0 || byte > 0xF7) {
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
        isStarted = true;
        return true;
    }
    bool replace(uint32_t*& out) {
        const uint32_t* begin = out;
        bool isGood = substitute(out);
        isStarted = isStarted || out > begin;
        return isGood;
    }
    bool finish(uint32_t*& out) {
        if (pbByteSourceError(source)) return false;
        return std::exchange(missing, 0) == 0 || replace(out);
    }
};
PB_DEFINE_TYPE(PbCharsetUtf8CharSourceClosure, pb___CharsetUtf8CharSourceClosure, pb,
               PB___CHARSET_UTF8_CHAR_SOURCE_CLOSURE);

New<PbCharSource> pb___CharsetUtf8CharSourceCreate(PbByteSource* src, int64_t flags) {
    PB_CHECK( src );
    return pb::charSource(pb::make<PbCharsetUtf8CharSourceClosure>(src, flags));
}

[[gnu::always_inline]] static inline uint8_t* encodeChar(uint32_t ch, uint8_t* out) {
    auto continuation = [ch](int shift) { return uint8_t(0x80 | (ch >> shift & 0x3F)); };
    if (ch < 0x80) {
        *out++ = uint8_t(ch);
    } else if (ch < 0x800) {
        *out++ = uint8_t(0xC0 | ch >> 6);
        *out++ = continuation(0);
    } else if (ch < 0x10000) {
        *out++ = uint8_t(0xE0 | ch >> 12);
        *out++ = continuation(6);
        *out++ = continuation(0);
    } else {
        *out++ = uint8_t(0xF0 | ch >> 18);
        *out++ = continuation(12);
        *out++ = continuation(6);
        *out++ = continuation(0);
    }
    return out;
}
struct EncodedUpTo {
    const uint32_t* in;
    uint8_t* out;
};
static EncodedUpTo encodeRun(const uint32_t* in, const uint32_t* inEnd, uint8_t* out, uint8_t* outEnd) {
    while (in < inEnd && outEnd - out >= 4) {
        if (inEnd - in >= stride && outEnd - out >= stride) {
            Vector a = load(in), b = load(in + 4), c = load(in + 8), d = load(in + 12);
            Vector bytes = _mm_packus_epi16(_mm_packs_epi32(a, b), _mm_packs_epi32(c, d));
            store(out, bytes);
            // A value above 0x7FFFFFFF counts as negative and has become 0. Its sign tells.
            Vector signs = _mm_or_si128(_mm_or_si128(a, b), _mm_or_si128(c, d));
            if (_mm_movemask_ps(_mm_castsi128_ps(signs))) return {in, out};
            auto others = uint32_t(_mm_movemask_epi8(bytes));  // a bit for each character above ASCII
            if (!others) {
                in += stride;
                out += stride;
                continue;
            }
            in += std::countr_zero(others);
            out += std::countr_zero(others);
        }
        // Strides pay again after some ASCII characters in a row.
        for (int ascii = 0; in < inEnd && outEnd - out >= 4 && ascii < 8; ++in) {
            if (!PB_CHAR_OK(*in)) return {in, out};
            ascii = *in < 0x80 ? ascii + 1 : 0;
            out = encodeChar(*in, out);
        }
    }
    return {in, out};
}

struct PbCharsetUtf8CharSinkClosure
    : pb::Object<PbCharsetUtf8CharSinkClosure, pb___sort_PB___CHARSET_UTF8_CHAR_SINK_CLOSURE>,
      pb::Encoder {
    PbCharsetUtf8CharSinkClosure(PbByteSink* sink, int64_t flags) : Encoder(sink, flags) {
        if (flags & PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK) encodeOne(pb::byteOrderMark);
    }

    bool encode(const uint32_t* chars, const uint32_t* charsEnd) {
        while (chars < charsEnd) {
            EncodedUpTo reached = encodeRun(chars, charsEnd, block + length, std::end(block));
            chars = reached.in;
            length = reached.out - block;
            if (chars < charsEnd && !encodeOne(*chars++)) return false;
        }
        return true;
    }
    bool encodeOne(uint32_t ch) {
        if (!PB_CHAR_OK(ch)) {
            if (flags & PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER) return false;
            if (flags & PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS) return true;
            ch = pb::replacementChar;
        }
        uint8_t bytes[4];
        int64_t count = encodeChar(ch, bytes) - bytes;
        if (length + count > pb::blockLength && !flush()) return false;
        length = encodeChar(ch, block + length) - block;
        return true;
    }
};
PB_DEFINE_TYPE(PbCharsetUtf8CharSinkClosure, pb___CharsetUtf8CharSinkClosure, pb, PB___CHARSET_UTF8_CHAR_SINK_CLOSURE);

New<PbCharSink> pb___CharsetUtf8CharSinkCreate(PbByteSink* byteSink, int64_t flags) {
    return pb::charSink(pb::make<PbCharsetUtf8CharSinkClosure>(byteSink, flags));
}
