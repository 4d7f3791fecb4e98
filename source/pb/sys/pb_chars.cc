#include "pb/sys/pb_chars.h"
#include <emmintrin.h>
#include <algorithm>
#include <cstring>
#include <cwchar>
#include <iterator>
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_int.h"
#include "pb/sys/pb_utf8.h"

constexpr uint32_t replacement = 0xFFFD;

// The compiler turns loops over blocks of a fixed size into vector instructions.
constexpr int64_t block = 32;

template <class To, class From, class Convert>
static void convertEach(To* __restrict dest, const From* __restrict src, int64_t length, Convert convert) {
    for (; length >= block; length -= block, dest += block, src += block)
        for (int64_t i = 0; i < block; ++i) dest[i] = convert(src[i]);
    for (int64_t i = 0; i < length; ++i) dest[i] = convert(src[i]);
}

template <int64_t length, class From> static bool isAscii(const From* src) {
    From bits = 0;
    for (int64_t i = 0; i < length; ++i) bits |= src[i];
    return bits < 0x80;
}

template <int64_t length, class To, class From> static void copy(To* __restrict dest, const From* __restrict src) {
    for (int64_t i = 0; i < length; ++i) dest[i] = To(src[i]);
}

// The destination of a converter. It stores as many elements as fit, and counts all of them.
template <class To> struct Output {
    To* dest;
    int64_t destLength;
    int64_t length = 0;

    void put(uint32_t element) {
        if (length < destLength) dest[length] = To(element);
        ++length;
    }

    void put(const To* elements, int64_t count) {
        if (length < destLength) std::copy_n(elements, std::min(count, destLength - length), dest + length);
        length += count;
    }

    // Copies the run of ASCII at the beginning of src, and returns its length.
    template <class From> int64_t putAscii(const From* src, int64_t srcLength) {
        int64_t done = putAsciiBlocks<block>(src, srcLength);
        done += putAsciiBlocks<block / 4>(src + done, srcLength - done);
        return done + putAsciiBlocks<1>(src + done, srcLength - done);
    }

    template <int64_t size, class From> int64_t putAsciiBlocks(const From* src, int64_t srcLength) {
        int64_t done = 0;
        for (; srcLength - done >= size && isAscii<size>(src + done); done += size) {
            if (destLength - length >= size) copy<size>(dest + length, src + done);
            else if (length < destLength) break;
            length += size;
        }
        return done;
    }

    int64_t end(int addNul) {
        if (addNul) put(0);
        return length;
    }
};

int pbCharsAllOk(const uint32_t* chs, int64_t length) {
    PB_CHECK( length >= 0 );
    PB_CHECK( length == 0 || chs );

    // ORs all code points together. Only if the result is too large must they be looked at one by one.
    auto load = [chs](int64_t i) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(chs + i)); };
    __m128i a = _mm_setzero_si128();
    __m128i b = a;
    __m128i c = a;
    __m128i d = a;
    int64_t i = 0;
    for (; length - i >= 16; i += 16) {
        a = _mm_or_si128(a, load(i));
        b = _mm_or_si128(b, load(i + 4));
        c = _mm_or_si128(c, load(i + 8));
        d = _mm_or_si128(d, load(i + 12));
    }
    a = _mm_or_si128(_mm_or_si128(a, b), _mm_or_si128(c, d));
    a = _mm_or_si128(a, _mm_shuffle_epi32(a, 0b01001110));
    a = _mm_or_si128(a, _mm_shuffle_epi32(a, 0b10110001));
    auto bits = uint32_t(_mm_cvtsi128_si32(a));
    for (; i < length; ++i) bits |= chs[i];
    return PB_CHAR_OK(bits) || std::all_of(chs, chs + length, [](uint32_t ch) { return PB_CHAR_OK(ch); });
}

constexpr uint32_t firstHighSurrogate = 0xD800;
constexpr uint32_t firstLowSurrogate = 0xDC00;
constexpr uint32_t surrogatesPerKind = 0x400;

static bool isHighSurrogate(uint32_t ch) { return ch - firstHighSurrogate < surrogatesPerKind; }

static bool isLowSurrogate(uint32_t ch) { return ch - firstLowSurrogate < surrogatesPerKind; }

static uint32_t joinSurrogates(uint32_t high, uint32_t low) {
    return 0x10000 + (high - firstHighSurrogate) * surrogatesPerKind + (low - firstLowSurrogate);
}

int64_t pbCharsSanitize(uint32_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength) {
    PB_CHECK( srcLength >= 0 );
    PB_CHECK( destLength >= 0 );
    PB_CHECK( srcLength == 0 || src );
    PB_CHECK( destLength == 0 || dest );
    Output<uint32_t> out{dest, destLength};
    uint32_t previous = 0;
    for (int64_t i = 0; i < srcLength; ++i) {
        uint32_t ch = src[i];
        if (isLowSurrogate(ch)) {
            if (isHighSurrogate(previous)) out.put(joinSurrogates(previous, ch));
        } else if (!isHighSurrogate(ch) && PB_CHAR_OK(ch)) {
            out.put(ch);
        }
        previous = ch;
    }
    return out.length;
}

int64_t pbCharsConvertToAscii(uint8_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul) {
    PB_CHECK( srcLength >= 0 );
    PB_CHECK( srcLength < PB_INT_MAX );
    PB_CHECK( destLength >= 0 );
    PB_CHECK( srcLength == 0 || src );
    PB_CHECK( destLength == 0 || dest );
    convertEach(dest, src, std::min(srcLength, destLength), [](uint32_t ch) { return uint8_t(ch < 0x80 ? ch : '?'); });
    return Output<uint8_t>{dest, destLength, srcLength}.end(addNul);
}

int64_t pbCharsConvertToWcstr(wchar_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul) {
    PB_CHECK( srcLength >= 0 );
    PB_CHECK( srcLength < PB_INT_MAX );
    PB_CHECK( destLength >= 0 );
    PB_CHECK( srcLength == 0 || src );
    PB_CHECK( destLength == 0 || dest );
    convertEach(dest, src, std::min(srcLength, destLength),
                [](uint32_t ch) { return wchar_t(ch && PB_CHAR_OK(ch) ? ch : replacement); });
    return Output<wchar_t>{dest, destLength, srcLength}.end(addNul);
}

int64_t pbCharsConvertToUtf8(uint8_t* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul) {
    PB_CHECK( srcLength >= 0 );
    PB_CHECK( destLength >= 0 );
    PB_CHECK( srcLength == 0 || src );
    PB_CHECK( destLength == 0 || dest );
    Output<uint8_t> out{dest, destLength};
    for (const uint32_t *ch = src, *end = src + srcLength; ch < end;) {
        ch += out.putAscii(ch, end - ch);
        uint8_t part[1024];
        auto reached = pb::encodeUtf8Run(ch, end, part, std::end(part));
        out.put(part, reached.out - part);
        ch = reached.in;
        if (ch == end || PB_CHAR_OK(*ch)) continue;
        out.put(part, pb::encodeUtf8(replacement, part) - part);
        ++ch;
    }
    return out.end(addNul);
}

int64_t pbCharsConvertToCstr(char* dest, int64_t destLength, const uint32_t* src, int64_t srcLength, int addNul) {
    return pbCharsConvertToUtf8(reinterpret_cast<uint8_t*>(dest), destLength, src, srcLength, addNul);
}

int64_t pbCharsConvertFromAscii(uint32_t* dest, int64_t destLength, const uint8_t* src, int64_t srcLength) {
    PB_CHECK( srcLength >= -1 );
    PB_CHECK( destLength >= 0 );
    PB_CHECK( srcLength == 0 || src );
    PB_CHECK( destLength == 0 || dest );
    if (srcLength < 0) srcLength = int64_t(strlen(reinterpret_cast<const char*>(src)));
    convertEach(dest, src, std::min(srcLength, destLength),
                [](uint8_t byte) { return byte < 0x80 ? uint32_t(byte) : replacement; });
    return srcLength;
}

int64_t pbCharsConvertFromWcstr(uint32_t* dest, int64_t destLength, const wchar_t* src, int64_t srcLength) {
    PB_CHECK( srcLength >= -1 );
    PB_CHECK( destLength >= 0 );
    PB_CHECK( srcLength == 0 || src );
    PB_CHECK( destLength == 0 || dest );
    if (srcLength < 0) srcLength = int64_t(wcslen(src));
    convertEach(dest, src, std::min(srcLength, destLength),
                [](wchar_t wide) { return PB_CHAR_OK(uint32_t(wide)) ? uint32_t(wide) : replacement; });
    return srcLength;
}

static bool isContinuation(uint8_t byte) { return byte >> 6 == 2; }

// Converts a short text if all of it is ASCII: in blocks of the given size, the last of which overlaps the one before.
template <int64_t size> static bool tryConvertAscii(uint32_t* dest, const uint8_t* src, int64_t length) {
    int64_t last = length - size;
    for (int64_t i = 0; i < last; i += size)
        if (!isAscii<size>(src + i)) return false;
    if (!isAscii<size>(src + last)) return false;
    for (int64_t i = 0; i < last; i += size) copy<size>(dest + i, src + i);
    copy<size>(dest + last, src + last);
    return true;
}

static bool tryConvertShortAscii(uint32_t* dest, const uint8_t* src, int64_t length) {
    if (length == 0 || length > 4 * block) return false;
    if (length >= 16) return tryConvertAscii<16>(dest, src, length);
    if (length >= 4) return tryConvertAscii<4>(dest, src, length);
    return tryConvertAscii<1>(dest, src, length);
}

// Skips the sequence at which pb::decodeUtf8Run has stopped, and returns its end. It is replaced, unless it is complete
// (then its value is above the last code point) or cut off by the end of the text.
static const uint8_t* skipMalformed(const uint8_t* byte, const uint8_t* end, Output<uint32_t>& out) {
    uint8_t first = *byte++;
    bool isLeadByte = first >= 0xC0 && first < 0xF8;
    if (!isLeadByte) {
        out.put(replacement);
        return std::find_if_not(byte, end, isContinuation);
    }
    int missing = first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
    for (; missing > 0 && byte < end && isContinuation(*byte); --missing) ++byte;
    if (missing > 0 && byte < end) out.put(replacement);
    return byte;
}

int64_t pbCharsConvertFromUtf8(uint32_t* dest, int64_t destLength, const uint8_t* src, int64_t srcLength) {
    PB_CHECK( srcLength >= -1 );
    PB_CHECK( destLength >= 0 );
    PB_CHECK( srcLength == 0 || src );
    PB_CHECK( destLength == 0 || dest );
    if (srcLength < 0) srcLength = int64_t(strlen(reinterpret_cast<const char*>(src)));
    if (srcLength <= destLength && tryConvertShortAscii(dest, src, srcLength)) return srcLength;
    Output<uint32_t> out{dest, destLength};
    for (const uint8_t *byte = src, *end = src + srcLength; byte < end;) {
        byte += out.putAscii(byte, end - byte);
        if (byte == end) break;
        uint32_t part[256];
        auto reached = pb::decodeUtf8Run(byte, end, part, std::end(part));
        out.put(part, reached.out - part);
        byte = reached.in;
        if (byte == end || reached.out == std::end(part)) continue;
        byte = skipMalformed(byte, end, out);
    }
    return out.length;
}

int64_t pbCharsConvertFromCstr(uint32_t* dest, int64_t destLength, const char* src, int64_t srcLength) {
    return pbCharsConvertFromUtf8(dest, destLength, reinterpret_cast<const uint8_t*>(src), srcLength);
}
