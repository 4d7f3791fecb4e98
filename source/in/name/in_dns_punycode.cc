// The names of the numbers are those of RFC 3492, sections 5 and 6.
#include "in/name/in_dns_punycode.h"
#include <algorithm>
#include <optional>
#include <vector>

using Chars = std::span<const uint32_t>;

constexpr int64_t base = 36, tMin = 1, tMax = 26, skew = 38, damp = 700, initialBias = 72;
constexpr int64_t initialN = 128;
constexpr int64_t lastCodePoint = 0x10FFFF;
constexpr uint32_t delimiter = '-';

static bool isBasic(uint32_t ch) { return ch < initialN; }

static bool isTooLong(size_t length, int64_t maxLength) { return maxLength != -1 && int64_t(length) > maxLength; }

// A digit below the threshold of its position k is the last of its number.
static int64_t threshold(int64_t k, int64_t bias) { return std::clamp(k - bias, tMin, tMax); }

static int64_t adaptBias(int64_t delta, int64_t codePoints, bool isFirst) {
    delta /= isFirst ? damp : 2;
    delta += delta / codePoints;
    int64_t k = 0;
    for (; delta > (base - tMin) * tMax / 2; k += base) delta /= base - tMin;
    return k + (base - tMin + 1) * delta / (delta + skew);
}

static uint32_t digitChar(int64_t digit) { return uint32_t(digit < 26 ? 'a' + digit : '0' + digit - 26); }

static std::optional<int64_t> digitValue(uint32_t ch) {
    if (pb::isLower(ch)) return ch - 'a';
    if (pb::isUpper(ch)) return ch - 'A';
    if (pb::isDigit(ch)) return ch - '0' + 26;
    return std::nullopt;
}

static void appendNumber(std::vector<uint32_t>& output, int64_t number, int64_t bias) {
    for (int64_t k = base; number >= threshold(k, bias); k += base) {
        int64_t t = threshold(k, bias);
        output.push_back(digitChar(t + (number - t) % (base - t)));
        number = (number - t) / (base - t);
    }
    output.push_back(digitChar(number));
}

// Takes one number from the front of the digits. Returns nothing when it is incomplete or overflows.
static std::optional<int64_t> takeNumber(Chars& digits, int64_t bias) {
    int64_t number = 0;
    int64_t weight = 1;
    for (int64_t k = base; !digits.empty(); k += base) {
        std::optional<int64_t> digit = digitValue(digits.front());
        digits = digits.subspan(1);
        int64_t value;
        if (!digit || __builtin_mul_overflow(*digit, weight, &value)) return std::nullopt;
        if (__builtin_add_overflow(number, value, &number)) return std::nullopt;
        int64_t t = threshold(k, bias);
        if (*digit < t) return number;
        if (__builtin_mul_overflow(weight, base - t, &weight)) return std::nullopt;
    }
    return std::nullopt;
}

static int64_t smallestFrom(Chars chars, int64_t n) {
    int64_t smallest = lastCodePoint;
    for (uint32_t ch : chars)
        if (ch >= n && ch < smallest) smallest = ch;
    return smallest;
}

// delta stays below 2^21 times the length of the source, so it can't overflow.
New<PbString> inDnsPunycodeTryEncode(PbString* source, int64_t maxResultLength) {
    PB_CHECK( source );
    PB_CHECK( maxResultLength >= -1 );
    Chars chars = pb::chars(source);
    if (isTooLong(chars.size(), maxResultLength)) return nullptr;  // each code point needs a character at least

    std::vector<uint32_t> output;
    std::ranges::copy_if(chars, std::back_inserter(output), isBasic);
    const int64_t basicCount = std::ssize(output);
    if (basicCount > 0) output.push_back(delimiter);

    int64_t delta = 0;
    int64_t bias = initialBias;
    for (int64_t handled = basicCount, n = initialN; handled < std::ssize(chars); ++delta, ++n) {
        int64_t m = smallestFrom(chars, n);
        if (m == lastCodePoint) return nullptr;
        delta += (m - n) * (handled + 1);
        n = m;
        for (uint32_t ch : chars) {
            if (ch < n) ++delta;
            if (ch != n) continue;
            appendNumber(output, delta, bias);
            bias = adaptBias(delta, handled + 1, handled == basicCount);
            delta = 0;
            ++handled;
        }
    }
    if (isTooLong(output.size(), maxResultLength)) return nullptr;
    return pbStringCreateFromCharsCopy(output.data(), std::ssize(output));
}

New<PbString> inDnsPunycodeTryDecode(PbString* source, int64_t maxResultLength) {
    PB_CHECK( source );
    PB_CHECK( maxResultLength >= -1 );
    Chars digits = pb::chars(source);
    std::vector<uint32_t> output;
    if (int64_t last = pbStringFindCharFromRight(source, -1, delimiter); last != -1) {
        Chars basic = digits.first(size_t(last));
        if (basic.empty() || !std::ranges::all_of(basic, isBasic)) return nullptr;
        if (isTooLong(basic.size(), maxResultLength)) return nullptr;
        output.assign(basic.begin(), basic.end());
        digits = digits.subspan(basic.size() + 1);
    }

    int64_t n = initialN;
    int64_t bias = initialBias;
    for (int64_t i = 0; !digits.empty(); ++i) {
        int64_t length = std::ssize(output) + 1;
        std::optional<int64_t> delta = takeNumber(digits, bias);
        if (!delta || isTooLong(size_t(length), maxResultLength)) return nullptr;
        bias = adaptBias(*delta, length, i == 0);
        if (__builtin_add_overflow(i, *delta, &i) || i / length > lastCodePoint - n) return nullptr;
        n += i / length;
        i %= length;
        output.insert(output.begin() + i, uint32_t(n));
    }
    return pbStringCreateFromCharsCopy(output.data(), std::ssize(output));
}
