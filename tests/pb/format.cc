/*
 * Checks both directions of text conversion: print() runs format strings over arguments, and the
 * scan functions turn text back into integers, reals and truth values. Nearly all tests are tables
 * whose rows give the input and the exact result, with the format or text added to a failure
 * message to identify the row. The readers also report how many characters they used, and this
 * count matters even when nothing could be read.
 */
#include <gtest/gtest.h>
#include <cmath>
#include <limits>
#include "pb/pb.h"
#include "support/values.h"

template <class... Args> static std::string print(const char* fmt, const Args&... args) {
    return pb::text(Ref(pb::format(fmt, args...)));
}

TEST(Format, Integers) {
    // One "#" asks for a mnemonic base such as 0x, two for a numeric one such as 16:, and three
    // for none. Base 36 has no mnemonic, so it falls back to "36:", and base 10 shows its prefix
    // only with "'". Zeros go between the prefix and the digits: -255 in width 8 is "-0x000ff".
    // "A" pads to the digits of the largest value allowed, three for 255 and 19 for the default.
    struct {
        const char* format;
        int64_t value;
        const char* text;
    } cases[] = {
        {"%i", 42, "42"},
        {"%5i", 42, "   42"},
        {"%-5i|", 42, "42   |"},
        {"%05i", -42, "-0042"},
        {"%-05i|", 42, "42   |"},
        {"%+i", 42, "+42"},
        {"% i", 42, " 42"},
        {"%_+i", -42, "42"},
        {"%X", 255, "ff"},
        {"%^X", 255, "FF"},
        {"%#X", 255, "0xff"},
        {"%^#X", 255, "0XFF"},
        {"%##X", 255, "16:ff"},
        {"%###X", 255, "ff"},
        {"%!10X", 255, "255"},
        {"%!2i", 5, "101"},
        {"%#!2i", 5, "0b101"},
        {"%#i", 10, "10"},
        {"%'#i", 10, "0d10"},
        {"%'##i", 10, "10:10"},
        {"%#!36i", 35, "36:z"},
        {"%#08X", -255, "-0x000ff"},
        {"%.255A", 7, "007"},
        {"%A", 7, "0000000000000000007"},
        {"%-5.9A", 7, "00007"},
        {"%i", INT64_MIN, "-9223372036854775808"},
        {"%!2i", INT64_MIN, "-1000000000000000000000000000000000000000000000000000000000000000"},
    };

    for (auto& c : cases) EXPECT_EQ(print(c.format, c.value), c.text) << c.format;
}

TEST(Format, Reals) {
    constexpr double infinity = std::numeric_limits<double>::infinity();

    // Digits beyond the precision are cut off. In base 10 the cut works on the shortest decimal
    // form when that has a fraction, or 0.57 would print as 0.569999. The smallest double, 5e-324,
    // has its first decimal digit at place 324 and its only binary one at place 1074, which shows
    // that no digits are lost far out.
    struct {
        const char* format;
        double value;
        std::string text;
    } cases[] = {
        {"%r", 3.5, "3.500000"},
        {"%.2r", 3.14159, "3.14"},
        {"%.0r", 2.9, "2"},  // cut, not rounded
        {"%.1r", 0.29, "0.2"},
        {"%r", 0.57, "0.570000"},  // as it is written, though the binary value lies below
        {"%08.2r", -1.5, "-0001.50"},
        {"%-8.1r|", 1.5, "1.5     |"},
        {"%.0r", -0.0, "0"},
        {"%r", NAN, "NAN"},
        {"%5r", -infinity, "  INF"},
        {"%.0r", 1e23, "99999999999999991611392"},
        {"%.1r", 0x1p1023, std::to_string(0x1p1023).substr(0, 308) + ".0"},
        {"%.330r", 5e-324, "0." + std::string(323, '0') + "5000000"},
        {"%.3!2r", 2.625, "10.101"},
        {"%^#.2!16r", 255.75, "0XFF.C0"},
        {"%.3!3r", 1.0 / 3, "0.022"},  // the binary value lies below a third
        {"%.0!2r", 0x1p1023, "1" + std::string(1023, '0')},
        {"%.1074!2r", 5e-324, "0." + std::string(1073, '0') + "1"},
    };

    for (auto& c : cases) EXPECT_EQ(print(c.format, c.value), c.text) << c.format << " " << c.value;
}

TEST(Format, Texts) {
    Ref<PbString> pbs = text("abcdef");
    Ref<PbString> copy = pbs;
    EXPECT_EQ(print("%s|%.3s|%8.1o|%-4.1s|", pbs, pbs, pbs, pbs), "abcdef|abc|       a|a   |");
    EXPECT_EQ(print("%.*s", INT64_MAX, pbs), "abcdef");
    EXPECT_EQ(print("%s %o", pbs, Ref(pbBoxedIntCreate(5))), "abcdef 5");
    EXPECT_EQ(print("%s,%#s,%5lc", (PbString*)nullptr, (PbString*)nullptr, (char*)nullptr), "null,, null");
    // "%lC" and "%lW" take a length before the text, counted in units and not in characters: 3
    // bytes of UTF-8 cover the "h" and the two bytes of the accented letter.
    EXPECT_EQ(print("%lc %lC %lw %lW", "h\u00e9", "h\u00e9llo", 3, L"w\u20ac", L"wide", 2),
              "h\u00e9 h\u00e9 w\u20ac wi");
    EXPECT_EQ(print("%b %^b %6b %c%3c", 1, 0, 1, 'x', 0x20AC), "true FALSE   true x  \u20ac");
    EXPECT_EQ(print("%3m%3.32m|", 0), "\t\t\t   |");
    // "%#%" prints nothing but counts as a conversion, which lets a text without any other one
    // pass as a format.
    EXPECT_EQ(print("%#%100%%", 0), "100%");
    // Each "*" takes its number from the arguments in order, ahead of the value: width 6,
    // precision 2, then 1.5; after that base 2, then 5.
    EXPECT_EQ(print("%*.*r|%!*i", 6, 2, 1.5, 2, 5), "  1.50|101");
    std::string large(10000, 'x');
    EXPECT_EQ(print("%lc%s%500i", large.c_str(), text(large), 1), large + large + std::string(499, ' ') + "1");

    // "~" releases the object, or frees the text.
    int freed = 0;
    auto free = [](void* count) { ++*static_cast<int*>(count); };
    // Nothing else holds the boxed pointer, so the release by "~" must run the callback exactly
    // once.
    print("%~o", pb___BoxedPointerCreate(&freed, free));
    EXPECT_EQ(freed, 1);
    EXPECT_EQ(print("%~lc", pbMemDupCstr("mine", -1)), "mine");
}

TEST(Format, BrokenFormatsAbort) {
    struct {
        const char *format, *message;
    } cases[] = {{"", "A format string must contain at least a single conversion."},
                 {"100%%", "A format string must contain at least a single conversion."},
                 {"%", "missing conversion"},
                 {"%-5.", "missing conversion"},
                 {"%q", "invalid conversion"},
                 {"%lx", "invalid conversion"},
                 {"%!37i", "base <= 36"},
                 {"%.6A", "value <= precision"},
                 {"%c", "PB_CHAR_OK\\( ch \\)"}};

    // The one argument serves all rows: 0x110000 is just past the last Unicode code point, which
    // fails "%c", and is above the limit of 6 in "%.6A". The messages are regular expressions,
    // hence the escaped parentheses.
    for (auto& c : cases) EXPECT_DEATH(print(c.format, 0x110000), c.message) << c.format;
}

TEST(Format, Flags) {
    constexpr int64_t flags = PB_FORMAT_FLAG_LEFTALIGN | PB_FORMAT_FLAG_BASENUMERIC;
    EXPECT_EQ(pb::text(Ref(pbFormatFlagsToString(511))),
              "PB_FORMAT_FLAG_LEFTALIGN|PB_FORMAT_FLAG_NOSIGN|PB_FORMAT_FLAG_UPPERCASE|"
              "PB_FORMAT_FLAG_BASEMNEMONIC|PB_FORMAT_FLAG_BASEDECIMAL");
    EXPECT_EQ(pbFormatFlagsFromString(Ref(pbFormatFlagsToString(flags))), flags);

    Ref<PbString> pbs = text("a");
    // The width of 4 applies to the added text alone: "bc" is padded to "bc  " and put behind the
    // "a".
    pb___FormatEncodeChars(&pbs, pbStringBacking(text("bc")), 2, 4, flags);
    EXPECT_EQ(pb::text(pbs), "abc  ");
}

TEST(Format, ReadsIntegers) {
    // Base -1 takes the base from a prefix and falls back to 10, while a given base accepts no
    // prefix, so "0x1F" in base 16 reads just the 0. In "12:30" the digits 30 count in base 12,
    // which makes 36. A sign may stand before the number or after the prefix, but not in both
    // places. Reading stops before a digit that would overflow, so 20 nines yield the first 18.
    struct {
        const char* text;
        int64_t base;
        int isRead;
        int64_t value, consumed;
    } cases[] = {
        {"0x1F", -1, 1, 31, 4},
        {"0x1F", 16, 1, 0, 1},
        {"0x-1F", -1, 1, -31, 5},
        {"-0x-1F", -1, 0, 0, 3},
        {"10:5", -1, 1, 5, 4},
        {"12:30", -1, 1, 36, 5},
        {"36:Z", -1, 1, 35, 4},
        {"37:1", -1, 1, 37, 2},
        {"02:1", -1, 1, 2, 2},
        {"0b2", -1, 0, 0, 2},
        {"0x", -1, 0, 0, 2},
        {" - 5 x", 10, 1, -5, 5},
        {"08", 10, 1, 8, 2},
        {"", 10, 0, 0, 0},
        {"  ", 10, 0, 0, 2},
        {"+", 10, 0, 0, 1},
        {"x", 10, 0, 0, 0},
        {"\u0664\u0662", 10, 1, 42, 2},
        {"-9223372036854775808", 10, 1, INT64_MIN, 20},
        {"9223372036854775808", 10, 1, 922337203685477580, 18},
        {"99999999999999999999", 10, 1, 999999999999999999, 18},
    };

    for (auto& c : cases) {
        // Both start at -1 so that a result left unset is noticed, as a failed read must still
        // store 0 and a count.
        int64_t value = -1;
        int64_t consumed = -1;
        Ref<PbString> pbs = text(c.text);
        EXPECT_EQ(pbFormatTryDecodeInt(pbs, 0, pbStringLength(pbs), c.base, &value, &consumed), c.isRead) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(consumed, c.consumed) << c.text;
    }
    EXPECT_DEATH(pbFormatTryDecodeInt(text("12"), 1, 2, 10, nullptr, nullptr),
                 "srcOffset \\+ srcLength <= pbStringLength\\( src \\)");
    EXPECT_DEATH(pbFormatTryDecodeInt(text("12"), 0, 2, 1, nullptr, nullptr),
                 "base == -1 \\|\\| \\( base >= 2 && base <= 36 \\)");
}

TEST(Format, ReadsReals) {
    // Point and comma both start the fraction, a second one ends the number, and exponents are not
    // read. Values too large for a double become the largest finite one.
    struct {
        std::string text;
        int64_t base;
        double value;
        int64_t consumed;
    } cases[] = {
        {"1,5", 10, 1.5, 3},
        {".", 10, 0, 1},
        {"-.5 ", 10, -0.5, 4},
        {"1.2.3", 10, 1.2, 3},
        {"0.1", 10, 0.1, 3},
        {"123456789012345678901234567890.5", 10, 123456789012345678901234567890.5, 32},
        {"0x1.8", -1, 1.5, 5},
        {"1e3", 10, 1, 1},
        {std::string(400, '9'), 10, std::numeric_limits<double>::max(), 400},  // infinity could not be written
        {"-0x1" + std::string(400, '0'), -1, -std::numeric_limits<double>::max(), 404},
        {"0." + std::string(400, '0') + "1", 10, 0, 403},
    };

    for (auto& c : cases) {
        double value = -1;
        int64_t consumed = -1;
        EXPECT_TRUE(pbStringScanReal(text(c.text), 0, -1, c.base, &value, &consumed)) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(consumed, c.consumed) << c.text;
    }
    // What was saved with six digits stays the same, however often it is read and saved.
    for (int64_t i = 0; i < 100'000; ++i) {
        // The integer part stays below 800,000,000, so there are at most 15 significant digits,
        // which a double can carry through decimal text and back.
        std::string written = print("%i.%06i", i * 7919, i * 104729 % 1'000'000);
        double value;
        pbStringScanReal(text(written), 0, -1, 10, &value, nullptr);
        ASSERT_EQ(print("%r", value), written);
    }
}

TEST(Format, ReadsTruthValues) {
    struct {
        const char* text;
        int allowNumbers, isRead, value;
        // Spaces around the word are counted as used, but text that follows it directly is not:
        // "truex" is true with 4 characters used. With numbers allowed, anything but zero is true,
        // such as 0.5.
        int64_t consumed;
    } cases[] = {{" TrUe ", 0, 1, 1, 6}, {"truex", 0, 1, 1, 4}, {"false", 0, 1, 0, 5}, {"0", 1, 1, 0, 1},
                 {"0.5", 1, 1, 1, 3},    {" 1", 0, 0, 0, 1},    {"", 1, 0, 0, 0},      {"tru", 1, 0, 0, 0}};

    for (auto& c : cases) {
        int value = -1;
        int64_t consumed = -1;
        EXPECT_EQ(pbStringScanBool(text(c.text), 0, -1, c.allowNumbers, &value, &consumed), c.isRead) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(consumed, c.consumed) << c.text;
    }
}
