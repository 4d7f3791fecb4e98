/*
 * Reads an integer, a real or a truth value from the start of a range of code points. The string
 * functions check their range and pass it on to the functions for code points, which set up a
 * Reader and hand back its value and position. A Reader moves forward through white space, sign
 * and prefix, then the digits, then white space again; its base is settled before the first digit
 * is looked at. A real is first gathered as ASCII digits, which numberOf converts.
 */
#include <algorithm>
#include <cctype>
#include <charconv>
#include <limits>
#include <string>
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/sys/pb_int.h"
#include "pb/unicode/pb_unicode_properties.h"

// The two comparisons rule out printable ASCII without a look at the Unicode properties.
static bool isWhiteSpace(uint32_t ch) { return (ch <= ' ' || ch >= 0x7F) && pbUnicodeIsWhiteSpace(ch); }

// Turns an ASCII capital into its small letter. Other characters do not become letters.
static uint32_t toSmall(uint32_t ch) { return ch | 0x20; }

// Returns -1 for what is not a digit of this base.
static int64_t digitValue(uint32_t ch, int64_t base) {
    // Must come first: isdigit and isalpha are undefined for values beyond an unsigned char.
    if (ch >= 0x80) return pbUnicodeBaseNDigitValue(ch, base);
    // What is neither digit nor letter counts as base itself, and so fails the test below. "f"
    // gives 15, which base 16 accepts and base 10 refuses.
    int64_t digit = isdigit(int(ch)) ? ch - '0' : isalpha(int(ch)) ? toSmall(ch) - 'a' + 10 : base;
    return digit < base ? digit : -1;
}

// The value of a text of digits (0-9, a-z) with at most one point. A number that is too large becomes the largest
// double and not infinity, which could not be written and read again.
static double numberOf(const std::string& digits, int64_t base) {
    constexpr double largest = std::numeric_limits<double>::max();
    size_t point = std::min(digits.find('.'), digits.size());
    double value = 0;
    double place = 1;
    if (base == 10) {
        auto error = std::from_chars(digits.data(), &*digits.end(), value, std::chars_format::fixed).ec;
        // Out of range can also mean too close to zero. A digit other than 0 before the point
        // shows that the number is too large; otherwise value is still the 0 it began with.
        bool isTooLarge = error == std::errc::result_out_of_range && digits.find_first_not_of('0') < point;
        return isTooLarge ? largest : value;
    }
    // "1.8" in base 16 gives 1, skips the point, then adds 8 * 1/16: 1.5.
    for (size_t i = 0; i < digits.size(); ++i) {
        int digit = digits[i] <= '9' ? digits[i] - '0' : digits[i] - 'a' + 10;
        if (i < point) value = value * double(base) + digit;
        if (i > point) {
            place /= double(base);
            value += digit * place;
        }
    }
    return std::min(value, largest);
}

namespace {
struct Reader {
    const uint32_t* chs;
    int64_t length;
    int64_t pos = 0;
    int64_t base = -1;
    int sign = 0;  // -1 or 1 once a sign has been read

    // Gives 0 past the end, which matches no sign, digit or letter, so looking ahead needs no
    // check of the length.
    uint32_t at(int64_t ahead) const { return pos + ahead < length ? chs[pos + ahead] : 0; }

    // Returns whether any text is left after the white space.
    bool skipWhiteSpace() {
        while (pos < length && isWhiteSpace(chs[pos])) ++pos;
        return pos < length;
    }

    void readSign() {
        sign = at(0) == '-' ? -1 : at(0) == '+';
        if (sign) ++pos;
    }

    // Sets the base from a prefix (0b, 0o, 0d, 0x, or a number and a colon), or to 10 if there is none.
    void readPrefix() {
        uint32_t letter = at(0) == '0' ? toSmall(at(1)) : 0;
        base = letter == 'b' ? 2 : letter == 'o' ? 8 : letter == 'd' ? 10 : letter == 'x' ? 16 : -1;
        if (base != -1) {
            pos += 2;
            return;
        }
        int64_t number = 0;
        int64_t digits = 0;
        // In "16:ff" two digits give 16 and a colon follows, so pos moves on by 3. "37:1" has no
        // prefix: it is read in base 10 and ends at the colon.
        for (; digits < 2 && at(digits) >= '0' && at(digits) <= '9'; ++digits) number = number * 10 + at(digits) - '0';
        bool isPrefix = at(0) != '0' && at(digits) == ':' && number >= 2 && number <= 36;
        base = isPrefix ? number : 10;
        if (isPrefix) pos += digits + 1;
    }

    // Reads the white space, sign and prefix before the digits. Returns false if the text ends there.
    bool readFront() {
        if (!skipWhiteSpace()) return false;
        readSign();
        if (!skipWhiteSpace()) return false;
        // A given base leaves prefixes unread: in base 16, "0b1" is the number 177.
        if (base != -1) return true;
        readPrefix();
        if (!skipWhiteSpace()) return false;
        // The sign may also follow the prefix, as in "0x-10".
        if (!sign) readSign();
        return skipWhiteSpace();
    }

    bool read(int64_t& value) {
        if (!readFront()) return false;
        int64_t start = pos;
        for (; pos < length; ++pos) {
            int64_t digit = digitValue(chs[pos], base);
            if (digit < 0 || !PB_INT_MUL_OK(value, base)) break;
            int64_t next;
            // The digits of a negative number are subtracted, since the lowest int64_t has no
            // positive counterpart.
            if (__builtin_add_overflow(value * base, sign < 0 ? -digit : digit, &next)) break;
            value = next;
        }
        // Taken before the white space is skipped, which moves pos as well.
        bool hasDigits = pos > start;
        skipWhiteSpace();
        return hasDigits;
    }

    bool read(double& value) {
        if (!readFront()) return false;
        std::string digits;
        for (bool hasPoint = false; pos < length; ++pos) {
            bool isPoint = chs[pos] == '.' || chs[pos] == ',';
            int64_t digit = isPoint ? -1 : digitValue(chs[pos], base);
            if (isPoint ? hasPoint : digit < 0) break;
            digits += isPoint ? '.' : "0123456789abcdefghijklmnopqrstuvwxyz"[digit];
            hasPoint |= isPoint;
        }
        skipWhiteSpace();
        double number = numberOf(digits, base);
        // Subtracting from 0 turns "-0" into plain 0, where a negation would give -0.
        value = sign < 0 ? 0 - number : number;
        return !digits.empty();
    }

    // Moves pos only when the whole word matches, so that readBool can try another word at the
    // same place. What follows is not looked at: "trueish" matches and leaves "ish".
    bool readWord(const char* word) {
        int64_t count = 0;
        for (; word[count]; ++count)
            if (toSmall(at(count)) != uint32_t(word[count])) return false;
        pos += count;
        return true;
    }

    bool readBool(bool allowNumbers, bool& value) {
        if (!skipWhiteSpace()) return false;
        value = readWord("true");
        if (value || readWord("false")) {
            skipWhiteSpace();
            return true;
        }
        // The number gets a Reader of its own, which takes the base from a prefix. If it fails,
        // its progress is dropped and pos stays where it was.
        Reader number{chs + pos, length - pos};
        double real = 0;
        if (!allowNumbers || !number.read(real)) return false;
        value = real != 0;
        pos += number.pos;
        return true;
    }
};
}  // namespace

// The type of value selects the read function. Both results are stored on failure too: value
// becomes 0, and consumed counts the white space, sign and prefix that were passed over.
template <class Number>
static int decode(const uint32_t* chs, int64_t length, int64_t base, Number* value, int64_t* consumed) {
    PB_CHECK( length >= 0 );
    PB_CHECK( length == 0 || chs );
    PB_CHECK( base == -1 || ( base >= 2 && base <= 36 ) );
    Reader reader{chs, length, 0, base};
    Number number = 0;
    bool isRead = reader.read(number);
    if (value) *value = number;
    if (consumed) *consumed = reader.pos;
    return isRead;
}

int pbFormatTryDecodeIntChars(const uint32_t* chs, int64_t length, int64_t base, int64_t* value, int64_t* consumed) {
    return decode(chs, length, base, value, consumed);
}

int pbFormatTryDecodeRealChars(const uint32_t* chs, int64_t length, int64_t base, double* value, int64_t* consumed) {
    return decode(chs, length, base, value, consumed);
}

int pbFormatTryDecodeBoolChars(const uint32_t* chs, int64_t length, int allowNumbers, int* value, int64_t* consumed) {
    PB_CHECK( length >= 0 );
    PB_CHECK( length == 0 || chs );
    Reader reader{chs, length};
    bool truth = false;
    bool isRead = reader.readBool(allowNumbers, truth);
    if (value) *value = truth;
    if (consumed) *consumed = reader.pos;
    return isRead;
}

// The start of a range of a string, which must lie within it.
static const uint32_t* rangeOf(PbString* src, int64_t srcOffset, int64_t srcLength) {
    PB_CHECK( src );
    PB_CHECK( srcOffset >= 0 );
    PB_CHECK( srcLength >= 0 );
    // The sum must be known not to overflow before it is compared.
    PB_CHECK( PB_INT_ADD_OK( srcOffset, srcLength ) );
    PB_CHECK( srcOffset + srcLength <= pbStringLength( src ) );
    return pbStringBacking(src) + srcOffset;
}

// consumed counts from srcOffset, not from the start of src.
int pbFormatTryDecodeInt(PbString* src, int64_t srcOffset, int64_t srcLength, int64_t base, int64_t* value,
                         int64_t* consumed) {
    return pbFormatTryDecodeIntChars(rangeOf(src, srcOffset, srcLength), srcLength, base, value, consumed);
}

int pbFormatTryDecodeReal(PbString* src, int64_t srcOffset, int64_t srcLength, int64_t base, double* value,
                          int64_t* consumed) {
    return pbFormatTryDecodeRealChars(rangeOf(src, srcOffset, srcLength), srcLength, base, value, consumed);
}

int pbFormatTryDecodeBool(PbString* src, int64_t srcOffset, int64_t srcLength, int allowNumbers, int* value,
                          int64_t* consumed) {
    return pbFormatTryDecodeBoolChars(rangeOf(src, srcOffset, srcLength), srcLength, allowNumbers, value, consumed);
}
