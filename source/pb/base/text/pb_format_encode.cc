/*
 * Writes truth values, integers, reals and plain text, padded to a minimum width. The encoders of
 * numbers and text build their result in a FormatText on the stack and turn that into a string,
 * while the functions of namespace pb append to a text that may already hold something. addNumber
 * lays out a number; it must know the count of digits beforehand and leaves a gap for them. Reals
 * take their digits from DecimalDigits or BinaryDigits, depending on the base. pbFormatEncodeBool
 * needs the shared words, which are available from pb___FormatStartup until pb___FormatShutdown.
 */
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_format_text.h"
#include "pb/sys/pb_int.h"

using pb::FormatText;

// Of flags that exclude each other, returns the first that is set, or 0.
static int64_t firstOf(int64_t flags, int64_t first, int64_t second, int64_t third = 0) {
    return flags & first ? first : flags & second ? second : flags & third;
}

// LEFTALIGN with ZEROPAD (1 | 2) becomes 1, and NOSIGN with PLUSPOS (4 | 8) becomes 4. addNumber
// relies on this.
int64_t pbFormatFlagsNormalize(int64_t flags) {
    if (!flags) return 0;
    return firstOf(flags, PB_FORMAT_FLAG_LEFTALIGN, PB_FORMAT_FLAG_ZEROPAD) |
           firstOf(flags, PB_FORMAT_FLAG_NOSIGN, PB_FORMAT_FLAG_PLUSPOS, PB_FORMAT_FLAG_BLANKPOS) |
           firstOf(flags, PB_FORMAT_FLAG_BASEMNEMONIC, PB_FORMAT_FLAG_BASENUMERIC) |
           (flags & (PB_FORMAT_FLAG_UPPERCASE | PB_FORMAT_FLAG_BASEDECIMAL));
}

// The new room is more than twice the old, so that adding piece by piece seldom moves the text:
// with 250 of 256 in use, 10 more make it 516. Pointers that add returned earlier are invalid
// afterwards.
void FormatText::grow(int64_t count) {
    PB_CHECK( PB_INT_ADD_OK( length, count ) );
    PB_CHECK( PB_INT_ADD_OK( length + count, room ) );
    room += length + count;
    // The array small is part of this object and not from the heap, so it cannot be reallocated;
    // its content is copied by hand instead.
    uint32_t* old = chs == small ? nullptr : chs;
    chs = static_cast<uint32_t*>(pbMemReallocN(old, room, sizeof *chs));
    if (!old) std::copy_n(small, length, chs);
}

// Touches just the part from start on. "ab" with minWidth 5 gets 3 more places and moves to the
// last two of the 5. ZEROPAD has no effect here: the padding is blanks.
void FormatText::cutAndPad(int64_t start, int64_t precision, int64_t minWidth, int64_t flags) {
    PB_CHECK( minWidth >= 0 );
    if (precision >= 0) length = start + std::min(length - start, precision);
    int64_t count = length - start;
    int64_t fill = minWidth - count;
    if (fill <= 0) return;
    uint32_t* blanks = add(fill);
    if (!(flags & PB_FORMAT_FLAG_LEFTALIGN)) {
        // Found from what add returned, as add may have moved the text. The two ranges can
        // overlap, hence the copy from the back.
        uint32_t* first = blanks - count;
        std::copy_backward(first, blanks, blanks + fill);
        blanks = first;
    }
    std::fill_n(blanks, fill, ' ');
}

void pb::addBool(FormatText& text, bool value, int64_t minWidth, int64_t flags) {
    const char* word = flags & PB_FORMAT_FLAG_UPPERCASE ? (value ? "TRUE" : "FALSE") : (value ? "true" : "false");
    int64_t start = text.length;
    int64_t count = int64_t(strlen(word));
    std::copy_n(word, count, text.add(count));
    text.fit(start, -1, minWidth, flags);
}

static uint32_t* writePrefix(uint32_t* to, int64_t base, int64_t flags) {
    if (!(flags & (PB_FORMAT_FLAG_BASEMNEMONIC | PB_FORMAT_FLAG_BASENUMERIC))) return to;
    if (base == 10 && !(flags & PB_FORMAT_FLAG_BASEDECIMAL)) return to;
    const char* letter = base == 2 ? "bB" : base == 8 ? "oO" : base == 10 ? "dD" : base == 16 ? "xX" : nullptr;
    // A base without a letter falls back to its number: 36 gives "36:" even with BASEMNEMONIC.
    if (letter && flags & PB_FORMAT_FLAG_BASEMNEMONIC) {
        *to++ = '0';
        *to++ = letter[bool(flags & PB_FORMAT_FLAG_UPPERCASE)];
    } else {
        if (base >= 10) *to++ = '0' + base / 10;
        *to++ = '0' + base % 10;
        *to++ = ':';
    }
    return to;
}

// Adds the sign, prefix and padding of a number, and room for its digits. Returns where the caller must write those.
static uint32_t* addNumber(FormatText& text, bool isNegative, int64_t digits, int64_t base, int64_t minWidth,
                           int64_t flags) {
    if (!isNegative && !flags && minWidth <= digits) return text.add(digits);  // the usual case
    uint32_t front[4];                                                         // the sign and a prefix
    uint32_t* end = front;
    if (isNegative && !(flags & PB_FORMAT_FLAG_NOSIGN)) *end++ = '-';
    else if (flags & PB_FORMAT_FLAG_PLUSPOS) *end++ = '+';
    else if (flags & PB_FORMAT_FLAG_BLANKPOS) *end++ = ' ';
    end = writePrefix(end, base, flags);

    int64_t length = end - front + digits;
    int64_t fill = std::max(minWidth - length, int64_t(0));
    uint32_t* to = text.add(length + fill);
    // At most one of the three fills may run, or more would be written than was added; normalized
    // flags ensure that. For -42 and minWidth 6 they give "   -42", "-00042" and "-42   ".
    if (!(flags & (PB_FORMAT_FLAG_LEFTALIGN | PB_FORMAT_FLAG_ZEROPAD))) to = std::fill_n(to, fill, ' ');
    to = std::copy(front, end, to);
    if (flags & PB_FORMAT_FLAG_ZEROPAD) to = std::fill_n(to, fill, '0');
    if (flags & PB_FORMAT_FLAG_LEFTALIGN) std::fill_n(to + digits, fill, ' ');
    return to;
}

// Digits are written in lower case at first.
static void adjustCase(uint32_t* first, uint32_t* end, int64_t flags) {
    if (!(flags & PB_FORMAT_FLAG_UPPERCASE)) return;
    std::transform(first, end, first, [](uint32_t ch) { return ch >= 'a' ? ch - 'a' + 'A' : ch; });
}

void pb::addInt(FormatText& text, int64_t value, int64_t base, int64_t minWidth, int64_t flags) {
    PB_CHECK( base >= 2 );
    PB_CHECK( base <= 36 );
    PB_CHECK( minWidth >= 0 );
    // Base 2 needs the most digits, up to 64. No NUL is added.
    char digits[64];
    if (base == 10 && minWidth == 0 && flags == 0) {  // the usual case
        const char* end = std::to_chars(digits, std::end(digits), value).ptr;
        std::copy<const char*>(digits, end, text.add(end - digits));
        return;
    }

    flags = pbFormatFlagsNormalize(flags);
    // Computed as unsigned, because the lowest int64_t cannot be negated; it gives 2^63 here.
    uint64_t magnitude = value < 0 ? 0 - uint64_t(value) : uint64_t(value);
    const char* end = std::to_chars(digits, std::end(digits), magnitude, int(base)).ptr;
    uint32_t* to = addNumber(text, value < 0, end - digits, base, minWidth, flags);
    adjustCase(to, std::copy<const char*>(digits, end, to), flags);
}

namespace {
// DecimalDigits and BinaryDigits give the digits of a number that is not negative: first all those before the point,
// then those after it one by one. In base 10 they are the shortest that read back as the same number, so that a text
// survives being read and written again.
class DecimalDigits {
    char text[400];  // enough for any double without an exponent
    // These point into text, so an object must not be copied. Their order matters too, as point is
    // set up from end, and next from both.
    const char* end;
    const char* point;
    const char* next;

public:
    explicit DecimalDigits(double value)
        : end(std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr),
          point(std::find<const char*>(text, end, '.')),
          next(point + (point != end)) {}

    int64_t length() const { return point - text; }

    uint32_t* writeInteger(uint32_t* to) { return std::copy_n(text, length(), to); }

    // Past the last digit zeros follow: 1.5 with a precision of 3 gives "1.500".
    char nextDigit() { return next == end ? '0' : *next++; }
};

// In other bases the digits are exactly those of the binary value. It is held as a fixed-point number of 32-bit words,
// the lowest first, that is wide enough for any double.
class BinaryDigits {
    static constexpr char map[] = "0123456789abcdefghijklmnopqrstuvwxyz";
    static constexpr int point = 36;  // the number of words that hold the fraction
    // The words from point on hold the integer part. The lowest bit of all stands for 2^-1152, and
    // the smallest double is 2^-1074.
    uint32_t words[point + 34] = {};
    char integer[1024];
    char* first = std::end(integer);
    uint32_t base;

public:
    BinaryDigits(double value, int64_t base) : base(uint32_t(base)) {
        constexpr int mantissaBits = std::numeric_limits<double>::digits;
        int exponent;
        auto mantissa = uint64_t(std::ldexp(std::frexp(value, &exponent), mantissaBits));
        // Where the lowest bit of the mantissa goes. For 1.0, frexp gives 0.5 and exponent 1, so
        // bit is 1152 + 1 - 53 = 1100; the highest bit, 52 places up, lands at 1152, the lowest
        // bit of words[point].
        int bit = point * 32 + exponent - mantissaBits;
        auto shifted = static_cast<unsigned __int128>(mantissa) << bit % 32;
        for (int i = 0; i < 3; ++i) words[bit / 32 + i] = uint32_t(shifted >> 32 * i);

        // Divides the integer part by the base until nothing is left. The remainders are its digits, the last first.
        uint32_t* top = std::end(words);
        // Runs at least once, so that an integer part of 0 gives the digit "0".
        do {
            while (top > words + point && !top[-1]) --top;
            uint64_t rest = 0;
            // Long division from the highest word down. rest stays below base, so the quotient
            // fits into 32 bits. The fraction words are left alone for nextDigit.
            for (uint32_t* word = top; word-- > words + point; rest %= this->base) {
                rest = rest << 32 | *word;
                *word = uint32_t(rest / this->base);
            }
            *--first = map[rest];
        } while (std::any_of(words + point, top, [](uint32_t word) { return word != 0; }));
    }

    int64_t length() const { return std::end(integer) - first; }

    uint32_t* writeInteger(uint32_t* to) { return std::copy_n(first, length(), to); }

    // Multiplies the fraction by the base; what is carried out of its highest word is the digit,
    // and the rest remains for the next call. 0.5 in base 16 carries out 8 and leaves 0.
    char nextDigit() {
        uint64_t carry = 0;
        for (int i = 0; i < point; ++i) {
            carry += uint64_t(words[i]) * base;
            words[i] = uint32_t(carry);
            carry >>= 32;
        }
        return map[carry];
    }
};
}  // namespace

template <class Digits>
static void addDigits(FormatText& text, bool isNegative, Digits&& digits, int64_t base, int64_t minWidth,
                      int64_t precision, int64_t flags) {
    // One place more is for the point, which is left out with a precision of 0.
    int64_t length = digits.length() + (precision ? precision + 1 : 0);
    uint32_t* first = addNumber(text, isNegative, length, base, minWidth, flags);
    uint32_t* to = digits.writeInteger(first);
    if (precision) *to++ = '.';
    for (; precision; --precision) *to++ = uint32_t(digits.nextDigit());
    adjustCase(first, to, flags);
}

void pb::addReal(FormatText& text, double value, int64_t base, int64_t minWidth, int64_t precision, int64_t flags) {
    PB_CHECK( base >= 2 );
    PB_CHECK( base <= 36 );
    PB_CHECK( minWidth >= 0 );
    PB_CHECK( precision >= -1 );
    PB_CHECK( PB_INT_ADD_OK( precision, 2000 ) );  // leaves room for all that can stand before the point
    flags = pbFormatFlagsNormalize(flags);
    if (precision == -1) precision = 6;
    // A negative infinity gets no sign, and ZEROPAD gives blanks here.
    if (!std::isfinite(value)) {
        int64_t start = text.length;
        std::copy_n(std::isnan(value) ? "NAN" : "INF", 3, text.add(3));
        text.fit(start, -1, minWidth, flags);
    } else if (base == 10) {
        // The sign is that of value, not of the digits shown: -0.001 with a precision of 2 becomes
        // "-0.00", while -0.0 is not below 0 and gets no sign.
        addDigits(text, value < 0, DecimalDigits(std::fabs(value)), base, minWidth, precision, flags);
    } else {
        addDigits(text, value < 0, BinaryDigits(std::fabs(value), base), base, minWidth, precision, flags);
    }
}

static PbString* const* words;  // false, true, FALSE, TRUE

void pb___FormatStartup() {
    // Made once, at the first start; a later start uses the same strings again.
    static PbString* const immortals[] = {pb::makeImmortal(pb::string("false")), pb::makeImmortal(pb::string("true")),
                                          pb::makeImmortal(pb::string("FALSE")), pb::makeImmortal(pb::string("TRUE"))};
    words = immortals;
}

void pb___FormatShutdown() { words = nullptr; }

New<PbString> pbFormatEncodeBool(int value, int64_t minWidth, int64_t flags) {
    PB_CHECK( minWidth >= 0 );
    PbString* word = words[(flags & PB_FORMAT_FLAG_UPPERCASE ? 2 : 0) + (value ? 1 : 0)];
    // Without padding the shared string itself is returned, not a copy.
    if (minWidth <= pbStringLength(word)) return New(word);
    return pbFormatEncodeChars(pbStringBacking(word), pbStringLength(word), minWidth, flags);
}

New<PbString> pbFormatEncodeInt(int64_t value, int64_t base, int64_t minWidth, int64_t flags) {
    FormatText text;
    pb::addInt(text, value, base, minWidth, flags);
    return text.string();
}

New<PbString> pbFormatEncodeReal(double value, int64_t base, int64_t minWidth, int64_t precision, int64_t flags) {
    FormatText text;
    pb::addReal(text, value, base, minWidth, precision, flags);
    return text.string();
}

New<PbString> pbFormatEncodeChars(const uint32_t* chs, int64_t length, int64_t minWidth, int64_t flags) {
    PB_CHECK( length >= 0 );
    PB_CHECK( length == 0 || chs );
    FormatText text;
    text.add(chs, length);
    text.fit(0, -1, minWidth, flags);
    return text.string();
}

void pb___FormatEncodeChars(Ref<PbString>* dest, const uint32_t* chs, int64_t length, int64_t minWidth, int64_t flags) {
    pbStringAppend(dest, Ref(pbFormatEncodeChars(chs, length, minWidth, flags)));
}
