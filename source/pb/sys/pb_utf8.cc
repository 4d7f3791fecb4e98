/*
 * Both converters move in and out forward together and return them, so a caller can go on from the
 * first element that was not converted. Their main loops keep a margin at the ends of both
 * buffers, which lets them load and store whole blocks, and a plain loop finishes the rest. A
 * block is stored before it is known how much of it is ASCII; only that part is counted, and later
 * output overwrites the remainder.
 */
#include "pb/sys/pb_utf8.h"
#include <emmintrin.h>
#include <algorithm>
#include <bit>
#include <cstring>
#include "pb/sys/pb_chars.h"

// ASCII is converted 16 characters at a time with vector instructions. Other text is converted character by character,
// until four ASCII characters in a row make it worth trying the vectors again.
constexpr int64_t stride = 16;
using Vector = __m128i;

static Vector load(const void* from) { return _mm_loadu_si128(static_cast<const Vector*>(from)); }

static void store(void* to, Vector vector) { _mm_storeu_si128(static_cast<Vector*>(to), vector); }

// Decodes the character that begins with the lowest byte, and returns its size; 0 when it is malformed.
[[gnu::always_inline]] static inline int decodeOne(uint32_t bytes, uint32_t* ch) {
    // The first byte is the lowest, so one mask tests the lead byte and its continuation together.
    // C3 A9 is read as 0xA9C3 and gives 0x03 << 6 | 0x29 = 0xE9.
    if ((bytes & 0xC0E0) == 0x80C0) {
        *ch = (bytes & 0x1F) << 6 | (bytes >> 8 & 0x3F);
        return 2;
    }
    if ((bytes & 0x80) == 0) {
        *ch = bytes & 0x7F;
        return 1;
    }
    if ((bytes & 0xC0C0F0) == 0x8080E0) {
        *ch = (bytes & 0x0F) << 12 | (bytes >> 2 & 0xFC0) | (bytes >> 16 & 0x3F);
        return 3;
    }
    *ch = (bytes & 0x07) << 18 | (bytes << 4 & 0x3F000) | (bytes >> 10 & 0xFC0) | (bytes >> 24 & 0x3F);
    // Only this form can exceed 0xFFFF, so only here is the range tested. *ch has been written
    // even if the result is 0.
    return (bytes & 0xC0C0C0F8) == 0x808080F0 && PB_CHAR_OK(*ch) ? 4 : 0;
}

pb::Reached<uint8_t, uint32_t> pb::decodeUtf8Run(const uint8_t* in, const uint8_t* inEnd, uint32_t* out,
                                                 uint32_t* outEnd) {
    while (inEnd - in >= 4 && out < outEnd) {
        if (inEnd - in >= stride && outEnd - out >= stride) {
            Vector bytes = load(in);
            Vector zero = _mm_setzero_si128();
            // Interleaving with zeros widens each byte to 16 bits, and doing it again widens it to
            // 32.
            Vector low = _mm_unpacklo_epi8(bytes, zero);
            Vector high = _mm_unpackhi_epi8(bytes, zero);
            store(out, _mm_unpacklo_epi16(low, zero));
            store(out + 4, _mm_unpackhi_epi16(low, zero));
            store(out + 8, _mm_unpacklo_epi16(high, zero));
            store(out + 12, _mm_unpackhi_epi16(high, zero));
            auto others = uint32_t(_mm_movemask_epi8(bytes));  // a bit for each byte above ASCII
            int ascii = others ? std::countr_zero(others) : stride;
            in += ascii;
            out += ascii;
            if (!others) continue;
        }
        // A character takes at most 4 bytes, so a quarter of the remaining bytes is a count of
        // characters that can be decoded without testing the end each time: 23 bytes allow 5. If
        // the block above left fewer than 4, the count is 0 and the outer loop ends.
        for (int64_t safe = std::min((inEnd - in) / 4, outEnd - out); safe > 0; --safe) {
            uint32_t bytes;
            memcpy(&bytes, in, sizeof bytes);
            int size = decodeOne(bytes, out);
            if (size == 0) return {in, out};
            in += size;
            ++out;
            if ((bytes & 0x80808080) == 0) break;
        }
    }
    while (in < inEnd && out < outEnd) {
        // Bytes past the input stay 0, which is no continuation byte, so a character that is cut
        // off counts as malformed and in stays before it.
        uint32_t bytes = 0;
        memcpy(&bytes, in, size_t(std::min<int64_t>(inEnd - in, sizeof bytes)));
        int size = decodeOne(bytes, out);
        if (size == 0) break;
        in += size;
        ++out;
    }
    return {in, out};
}

pb::Reached<uint32_t, uint8_t> pb::encodeUtf8Run(const uint32_t* in, const uint32_t* inEnd, uint8_t* out,
                                                 uint8_t* outEnd) {
    // More than 4, because the test for an ASCII run looks at the four characters after the
    // current one.
    while (inEnd - in > 4 && outEnd - out >= 4) {
        if (inEnd - in >= stride && outEnd - out >= stride) {
            Vector a = load(in);
            Vector b = load(in + 4);
            Vector c = load(in + 8);
            Vector d = load(in + 12);
            // Both packs saturate, so a character from 0x80 to 0x7FFFFFFF keeps the top bit of its
            // byte set: 0x20AC becomes 0xFF.
            Vector bytes = _mm_packus_epi16(_mm_packs_epi32(a, b), _mm_packs_epi32(c, d));
            store(out, bytes);
            // A bit for each character above ASCII. Values above 0x7FFFFFFF count as negative and have become 0.
            Vector signs = _mm_or_si128(_mm_or_si128(a, b), _mm_or_si128(c, d));
            bool isNegative = _mm_movemask_ps(_mm_castsi128_ps(signs));
            // A 1 makes the ASCII count 0, so the loop below examines the whole block one by one.
            uint32_t others = isNegative ? 1 : uint32_t(_mm_movemask_epi8(bytes));
            int ascii = others ? std::countr_zero(others) : stride;
            in += ascii;
            out += ascii;
            if (!others) continue;
        }
        for (int64_t safe = std::min(inEnd - in - 4, (outEnd - out) / 4); safe > 0; --safe) {
            uint32_t ch = *in;
            // Tested before in moves on, so that the result points at the refused character.
            if (!PB_CHAR_OK(ch)) return {in, out};
            ++in;
            if (ch < 0x80) {
                *out++ = uint8_t(ch);
                if (in[0] < 0x80 && in[1] < 0x80 && in[2] < 0x80 && in[3] < 0x80) break;
            } else {
                out = encodeUtf8(ch, out);
            }
        }
    }
    while (in < inEnd && outEnd - out >= 4 && PB_CHAR_OK(*in)) out = encodeUtf8(*in++, out);
    return {in, out};
}

int64_t pb::utf8Length(const uint8_t* bytes, int64_t byteCount) {
    int64_t length = 0;
    int64_t i = 0;
    Vector counts = _mm_setzero_si128();
    for (; byteCount - i >= stride; i += stride) {
        // As signed numbers, continuation bytes are -128 to -65. Every other byte begins a character.
        Vector isFirst = _mm_cmpgt_epi8(load(bytes + i), _mm_set1_epi8(-65));
        // Each first byte counts as 1, and _mm_sad_epu8 adds these up into two 64-bit sums, where
        // counters of one byte would overflow after 255 rounds.
        counts = _mm_add_epi64(counts, _mm_sad_epu8(_mm_and_si128(isFirst, _mm_set1_epi8(1)), _mm_setzero_si128()));
    }
    for (; i < byteCount; ++i) length += (bytes[i] & 0xC0) != 0x80;
    // The upper sum has to be moved down before it can be read.
    return length + _mm_cvtsi128_si64(counts) + _mm_cvtsi128_si64(_mm_unpackhi_epi64(counts, counts));
}
