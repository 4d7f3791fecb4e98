/*
 * Compares the library's Unicode tables with data files, code point by code point, and its helper
 * functions with short tables written out here. readRows splits a file into fields, hex and
 * hexFrom turn these into numbers, and each big test builds the expected answers from them before
 * it walks all values below 0x110000. What the files don't list counts as well: such code points
 * must give the default answer or no mapping. Names, digits and predicates are checked on chosen
 * values, and death tests fix the argument checks.
 */
#include <gtest/gtest.h>
#include <fstream>
#include <map>
#include <set>
#include <sstream>
#include "pb/pb.h"

using Fields = std::vector<std::string>;
using Chars = std::vector<uint32_t>;

// Returns one list of words for each line that doesn't start with '#'. The files must have no
// blank lines, since these would become rows without fields and the tests read row[0] unchecked.
static std::vector<Fields> readRows(const char* file) {
    std::ifstream lines(std::string(DATA) + file);
    std::vector<Fields> rows;
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        // The empty braces are the end iterator, so the row takes words until the line is used up.
        if (line[0] != '#') rows.push_back({std::istream_iterator<std::string>(words), {}});
    }
    // A file that can't be opened yields no lines. Without this check, a test that merely loops
    // over the rows could pass for want of data.
    EXPECT_FALSE(rows.empty()) << file;
    return rows;
}

// Base 16 with or without a leading "0x"; std::stoul throws if the text doesn't start with a
// number, which fails the test.
static uint32_t hex(const std::string& text) { return uint32_t(std::stoul(text, nullptr, 16)); }

// Converts the fields from index first to the end of the row. A row that ends earlier gives an
// empty list.
static Chars hexFrom(const Fields& row, size_t first) {
    Chars chs;
    for (size_t i = first; i < row.size(); ++i) chs.push_back(hex(row[i]));
    return chs;
}

TEST(Unicode, PropertiesOfEveryCodePoint) {
    // Indexed by code point. Zero stands for whatever the file leaves out, so the library has to
    // answer 0 there for all three properties; category 0 is "Cn", not assigned.
    std::vector<int64_t> categories(0x110000, 0), classes(0x110000, 0), scripts(0x110000, 0);
    // A row holds the first code point, the length of the range, then category, combining class
    // and script for the whole range. The second field is a count and not an end: "41 1A" would
    // cover 0x41 up to and including 0x5A. Both are hexadecimal, while the class is decimal.
    for (const Fields& row : readRows("properties.txt"))
        for (uint32_t ch = hex(row[0]), end = ch + hex(row[1]); ch < end; ++ch) {
            categories[ch] = pbUnicodeGencFromAbbreviation(Ref(pb::string(row[2])));
            classes[ch] = std::stoll(row[3]);
            scripts[ch] = pbUnicodeScriptFromName(Ref(pb::string(row[4])));
        }
    int digits = 0;
    for (uint32_t ch = 0; ch < 0x110000; ++ch) {
        ASSERT_EQ(pbUnicodeGenc(ch), categories[ch]) << ch;
        ASSERT_EQ(pbUnicodeCccv(ch), classes[ch]) << ch;
        ASSERT_EQ(pbUnicodeScript(ch), scripts[ch]) << ch;
        int64_t digit = pbUnicodeDecimalDigitValue(ch);
        // A digit value exists exactly for the code points of the decimal digit category; the
        // others give a negative number.
        ASSERT_EQ(digit >= 0, categories[ch] == PB_UNICODE_GENC_NUMBER_DECIMAL_DIGIT) << ch;
        // Every digit above 0 must directly follow the digit one lower. So each 9 ends an unbroken
        // run from 0, and a table entry shifted by one place is noticed.
        if (digit > 0) {
            ASSERT_EQ(pbUnicodeDecimalDigitValue(ch - 1), digit - 1) << ch;
        }
        digits += digit >= 0;
    }
    // 76 sets of ten digits. The number belongs to the Unicode version of the tables and changes
    // when they are updated.
    EXPECT_EQ(digits, 760);
    EXPECT_DEATH(pbUnicodeIsLetter(0x110000), "PB_CHAR_OK\\( ch \\)");
}

TEST(Unicode, CaseOfEveryCodePoint) {
    // The outer key is the kind of mapping, the inner one the code point. The value is a list
    // because a mapping may be longer than one code point.
    std::map<std::string, std::map<uint32_t, Chars>> expected;
    for (const Fields& row : readRows("case.txt")) expected[row[0]][hex(row[1])] = hexFrom(row, 2);

    struct {
        const char* key;
        const uint32_t* (*lookup)(uint32_t ch, int64_t* length);
    } rows[] = {{"u", pb___UnicodeUpperCaseDbLookup},
                {"l", pb___UnicodeLowerCaseDbLookup},
                {"f", pb___UnicodeCaseFoldDbLookup}};

    // A lookup returns a pointer to the mapping and stores its length; without a mapping it gives
    // null and 0. The length starts at -1 so that a lookup which fails to store it is caught.
    for (auto& row : rows)
        for (uint32_t ch = 0; ch < 0x110000; ++ch) {
            int64_t length = -1;
            const uint32_t* map = row.lookup(ch, &length);
            auto found = expected[row.key].find(ch);
            // With null and 0 the range is empty, which equals the empty list expected for a code
            // point that isn't in the file.
            ASSERT_EQ(Chars(map, map + length), found == expected[row.key].end() ? Chars() : found->second) << ch;
            ASSERT_EQ(map == nullptr, length == 0);
        }
    // The two small sigmas have the same capital, and the same pointer shows that they share one
    // stored mapping. The length may be null when the caller doesn't want it.
    EXPECT_EQ(pb___UnicodeUpperCaseDbLookup(0x3C2, nullptr), pb___UnicodeUpperCaseDbLookup(0x3C3, nullptr));
}

// Checks both directions of canonical mapping: from a pair of code points to its composite, and
// from each code point to its parts. A row holds the code point, a mark or tag, then the parts.
TEST(Unicode, DecompositionOfEveryCodePoint) {
    std::map<uint32_t, Fields> expected;
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> composites;
    for (const Fields& row : readRows("decomposition.txt")) {
        expected[hex(row[0])] = row;
        // Four fields mean exactly two parts. Only such rows marked "=" can be composed again; the
        // others, such as a mapping to a single code point, count for decomposition alone.
        if (row[1] == "=" && row.size() == 4) composites[{hex(row[2]), hex(row[3])}] = hex(row[0]);
    }
    EXPECT_EQ(composites.size(), 965u);
    // Everything that occurs on either side of a pair. Trying each with each also covers reversed
    // pairs and parts that never meet, which must not compose.
    std::set<uint32_t> parts;
    for (auto& [pair, composite] : composites) parts.insert({pair.first, pair.second});
    for (uint32_t first : parts)
        for (uint32_t second : parts) {
            // Starts at 1 because a failed lookup has to store 0, and not leave the variable as it
            // was.
            uint32_t composite = 1;
            auto pair = composites.find({first, second});
            ASSERT_EQ(pb___UnicodeCompDbLookup(first, second, &composite), pair != composites.end());
            ASSERT_EQ(composite, pair == composites.end() ? 0 : pair->second);
        }
    for (uint32_t ch = 0; ch < 0x110000; ++ch) {
        // Neither value is a valid answer, so both must be written even when there is no mapping.
        int64_t length = -1, type = -1;
        const uint32_t* map = pb___UnicodeCdmDbLookup(ch, &length, &type);
        auto found = expected.find(ch);
        if (found == expected.end()) {
            ASSERT_FALSE(map) << ch;
            ASSERT_EQ(length, 0) << ch;
            ASSERT_EQ(type, PB_UNICODE_CDMT_NONE) << ch;
        } else {
            const std::string& tag = found->second[1];
            ASSERT_EQ(Chars(map, map + length), hexFrom(found->second, 2)) << ch;
            // A tag in angle brackets names a compatibility type, which the library's own parser
            // turns into its number. Any other mark means a canonical mapping.
            ASSERT_EQ(type, tag[0] == '<' ? pbUnicodeCdmtFromTag(Ref(pb::string(tag))) : PB_UNICODE_CDMT_CANONICAL);
        }
    }
    // The null result pointer does no harm, as the check of the second character stops the call
    // first.
    EXPECT_DEATH(pb___UnicodeCompDbLookup(0, 0x110000, nullptr), "PB_CHAR_OK\\( ch2 \\)");
}

// Of all these functions just those of the row are true.
TEST(Unicode, Predicates) {
    using Predicate = int (*)(uint32_t);
    // A new predicate belongs in this list as well as in the rows where it is true. Some, such as
    // pbUnicodeHasCccvFixedPosEnd, are true in no row and are checked just for answering 0.
    Predicate all[] = {pbUnicodeIsLetter,
                       pbUnicodeIsLetterUppercase,
                       pbUnicodeIsLetterLowercase,
                       pbUnicodeIsLetterTitlecase,
                       pbUnicodeIsLetterModifier,
                       pbUnicodeIsLetterOther,
                       pbUnicodeIsMark,
                       pbUnicodeIsMarkNonspacing,
                       pbUnicodeIsMarkSpacingCombining,
                       pbUnicodeIsMarkEnclosing,
                       pbUnicodeIsNumber,
                       pbUnicodeIsNumberDecimalDigit,
                       pbUnicodeIsNumberLetter,
                       pbUnicodeIsNumberOther,
                       pbUnicodeIsPunctuation,
                       pbUnicodeIsPunctuationConnector,
                       pbUnicodeIsPunctuationDash,
                       pbUnicodeIsPunctuationOpen,
                       pbUnicodeIsPunctuationClose,
                       pbUnicodeIsPunctuationInitialQuote,
                       pbUnicodeIsPunctuationFinalQuote,
                       pbUnicodeIsPunctuationOther,
                       pbUnicodeIsSymbol,
                       pbUnicodeIsSymbolMath,
                       pbUnicodeIsSymbolCurrency,
                       pbUnicodeIsSymbolModifier,
                       pbUnicodeIsSymbolOther,
                       pbUnicodeIsSeparator,
                       pbUnicodeIsSeparatorSpace,
                       pbUnicodeIsSeparatorLine,
                       pbUnicodeIsSeparatorParagraph,
                       pbUnicodeIsOther,
                       pbUnicodeIsOtherControl,
                       pbUnicodeIsOtherFormat,
                       pbUnicodeIsOtherSurrogate,
                       pbUnicodeIsOtherPrivateUse,
                       pbUnicodeIsOtherNotAssigned,
                       pbUnicodeHasCccvSpacing,
                       pbUnicodeHasCccvOverlays,
                       pbUnicodeHasCccvNuktas,
                       pbUnicodeHasCccvHiragana,
                       pbUnicodeHasCccvViramas,
                       pbUnicodeHasCccvFixedPosStart,
                       pbUnicodeHasCccvFixedPosEnd,
                       pbUnicodeHasCccvFixedPos,
                       pbUnicodeHasCccvBelowLeftAttached,
                       pbUnicodeHasCccvBelowAttached,
                       pbUnicodeHasCccvBelowRightAttached,
                       pbUnicodeHasCccvLeftAttached,
                       pbUnicodeHasCccvRightAttached,
                       pbUnicodeHasCccvAboveLeftAttached,
                       pbUnicodeHasCccvAboveAttached,
                       pbUnicodeHasCccvAboveRightAttached,
                       pbUnicodeHasCccvBelowLeft,
                       pbUnicodeHasCccvBelow,
                       pbUnicodeHasCccvBelowRight,
                       pbUnicodeHasCccvLeft,
                       pbUnicodeHasCccvRight,
                       pbUnicodeHasCccvAaboveLeft,
                       pbUnicodeHasCccvAbove,
                       pbUnicodeHasCccvAboveRight,
                       pbUnicodeHasCccvDoubleBelow,
                       pbUnicodeHasCccvDoubleAbove,
                       pbUnicodeHasCccvBelowIota};

    // Most rows name the general category, its subdivision and the combining class. 0x5b0 has four
    // entries because its class both starts the fixed position range and lies within it, whereas
    // 0x5b1 is merely within. The last row has a class for which there is no predicate, so just
    // its two category entries are true.
    struct {
        uint32_t ch;
        std::set<Predicate> isTrue;
    } rows[] = {
        {0x378, {pbUnicodeIsOther, pbUnicodeIsOtherNotAssigned, pbUnicodeHasCccvSpacing}},
        {'A', {pbUnicodeIsLetter, pbUnicodeIsLetterUppercase, pbUnicodeHasCccvSpacing}},
        {'a', {pbUnicodeIsLetter, pbUnicodeIsLetterLowercase, pbUnicodeHasCccvSpacing}},
        {0x1c5, {pbUnicodeIsLetter, pbUnicodeIsLetterTitlecase, pbUnicodeHasCccvSpacing}},
        {0x2b0, {pbUnicodeIsLetter, pbUnicodeIsLetterModifier, pbUnicodeHasCccvSpacing}},
        {0x5d0, {pbUnicodeIsLetter, pbUnicodeIsLetterOther, pbUnicodeHasCccvSpacing}},
        {0x903, {pbUnicodeIsMark, pbUnicodeIsMarkSpacingCombining, pbUnicodeHasCccvSpacing}},
        {0x488, {pbUnicodeIsMark, pbUnicodeIsMarkEnclosing, pbUnicodeHasCccvSpacing}},
        {'1', {pbUnicodeIsNumber, pbUnicodeIsNumberDecimalDigit, pbUnicodeHasCccvSpacing}},
        {0x2160, {pbUnicodeIsNumber, pbUnicodeIsNumberLetter, pbUnicodeHasCccvSpacing}},
        {0xb2, {pbUnicodeIsNumber, pbUnicodeIsNumberOther, pbUnicodeHasCccvSpacing}},
        {'_', {pbUnicodeIsPunctuation, pbUnicodeIsPunctuationConnector, pbUnicodeHasCccvSpacing}},
        {'-', {pbUnicodeIsPunctuation, pbUnicodeIsPunctuationDash, pbUnicodeHasCccvSpacing}},
        {'(', {pbUnicodeIsPunctuation, pbUnicodeIsPunctuationOpen, pbUnicodeHasCccvSpacing}},
        {')', {pbUnicodeIsPunctuation, pbUnicodeIsPunctuationClose, pbUnicodeHasCccvSpacing}},
        {0xab, {pbUnicodeIsPunctuation, pbUnicodeIsPunctuationInitialQuote, pbUnicodeHasCccvSpacing}},
        {0xbb, {pbUnicodeIsPunctuation, pbUnicodeIsPunctuationFinalQuote, pbUnicodeHasCccvSpacing}},
        {'!', {pbUnicodeIsPunctuation, pbUnicodeIsPunctuationOther, pbUnicodeHasCccvSpacing}},
        {'+', {pbUnicodeIsSymbol, pbUnicodeIsSymbolMath, pbUnicodeHasCccvSpacing}},
        {'$', {pbUnicodeIsSymbol, pbUnicodeIsSymbolCurrency, pbUnicodeHasCccvSpacing}},
        {'^', {pbUnicodeIsSymbol, pbUnicodeIsSymbolModifier, pbUnicodeHasCccvSpacing}},
        {0xa9, {pbUnicodeIsSymbol, pbUnicodeIsSymbolOther, pbUnicodeHasCccvSpacing}},
        {' ', {pbUnicodeIsSeparator, pbUnicodeIsSeparatorSpace, pbUnicodeHasCccvSpacing}},
        {0x2028, {pbUnicodeIsSeparator, pbUnicodeIsSeparatorLine, pbUnicodeHasCccvSpacing}},
        {0x2029, {pbUnicodeIsSeparator, pbUnicodeIsSeparatorParagraph, pbUnicodeHasCccvSpacing}},
        {0x0, {pbUnicodeIsOther, pbUnicodeIsOtherControl, pbUnicodeHasCccvSpacing}},
        {0xad, {pbUnicodeIsOther, pbUnicodeIsOtherFormat, pbUnicodeHasCccvSpacing}},
        {0xd800, {pbUnicodeIsOther, pbUnicodeIsOtherSurrogate, pbUnicodeHasCccvSpacing}},
        {0xe000, {pbUnicodeIsOther, pbUnicodeIsOtherPrivateUse, pbUnicodeHasCccvSpacing}},
        {0x334, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvOverlays}},
        {0x93c, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvNuktas}},
        {0x3099, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvHiragana}},
        {0x94d, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvViramas}},
        {0x5b0, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvFixedPosStart, pbUnicodeHasCccvFixedPos}},
        {0x5b1, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvFixedPos}},
        {0x327, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvBelowAttached}},
        {0x1dce, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvAboveAttached}},
        {0x31b, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvAboveRightAttached}},
        {0x302a, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvBelowLeft}},
        {0x316, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvBelow}},
        {0x59a, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvBelowRight}},
        {0x302e, {pbUnicodeIsMark, pbUnicodeIsMarkSpacingCombining, pbUnicodeHasCccvLeft}},
        {0x1d16d, {pbUnicodeIsMark, pbUnicodeIsMarkSpacingCombining, pbUnicodeHasCccvRight}},
        {0x5ae, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvAaboveLeft}},
        {0x300, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvAbove}},
        {0x315, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvAboveRight}},
        {0x35c, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvDoubleBelow}},
        {0x35d, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvDoubleAbove}},
        {0x345, {pbUnicodeIsMark, pbUnicodeIsMarkNonspacing, pbUnicodeHasCccvBelowIota}},
        {0x16FF0, {pbUnicodeIsMark, pbUnicodeIsMarkSpacingCombining}},
    };

    // The functions return int and are compared with a bool, so they have to give exactly 0 or 1;
    // another nonzero value would fail.
    for (auto& row : rows)
        for (Predicate predicate : all) EXPECT_EQ(predicate(row.ch), row.isTrue.contains(predicate)) << row.ch;
}

TEST(Unicode, DigitsAndSpace) {
    // A value of -1 means no digit in that base, as for '8' in base 8 or 'b' in base 11. Letters
    // go on from 10, so 'Z' is 10 + 25 = 35. The Arabic-Indic three at 0x663 counts in base 10 but
    // not in base 16. Fullwidth forms, from 0xFF10 on, count in base 16 but no longer in base 17,
    // where the ASCII 'g' still does.
    struct {
        uint32_t ch;
        int64_t base, value;
    } digits[] = {
        {'7', 8, 7},      {'8', 8, -1},       {0x663, 10, 3},  {0x663, 16, -1},  {0x1D7FF, 10, 9},
        {0x1E5FA, 10, 9}, {0xB2, 10, -1},     {'f', 16, 15},   {'G', 16, -1},    {0xFF26, 16, 15},
        {0xFF41, 16, 10}, {0xFF5A, 16, -1},   {'g', 17, 16},   {0xFF10, 17, -1}, {'Z', 36, 35},
        {'@', 36, -1},    {0x10FFFF, 36, -1}, {0xFF17, 16, 7}, {'a', 11, 10},    {'b', 11, -1},
    };

    for (auto& row : digits) EXPECT_EQ(pbUnicodeBaseNDigitValue(row.ch, row.base), row.value) << row.ch;
    EXPECT_EQ(pbUnicodeHexadecimalDigitValue(0xFF21), 10);
    EXPECT_DEATH(pbUnicodeBaseNDigitValue('0', 37), "base >= 2 && base <= 36");
    // Base 1 is invalid too, so the message shows that the character is checked before the base.
    EXPECT_DEATH(pbUnicodeBaseNDigitValue(0x110000, 1), "PB_CHAR_OK");

    // Collected in ascending order, so one comparison with a sorted list finds both missing and
    // surplus code points. Each newline function character is also white space.
    Chars space, newlines;
    for (uint32_t ch = 0; ch < 0x110000; ++ch) {
        if (pbUnicodeIsWhiteSpace(ch)) space.push_back(ch);
        if (pbUnicodeIsNlf(ch)) newlines.push_back(ch);
    }
    EXPECT_EQ(space, (Chars{0x9,    0xA,    0xB,    0xC,    0xD,    0x20,   0x85,   0xA0,   0x1680,
                            0x2000, 0x2001, 0x2002, 0x2003, 0x2004, 0x2005, 0x2006, 0x2007, 0x2008,
                            0x2009, 0x200A, 0x2028, 0x2029, 0x202F, 0x205F, 0x3000}));
    EXPECT_EQ(newlines, (Chars{0xA, 0xB, 0xC, 0xD, 0x85, 0x2028, 0x2029}));
}

TEST(Unicode, Names) {
    // Takes over the new string, so that it is released once its text has been copied out.
    auto text = [](New<PbString> name) { return pb::text(Ref(name)); };
    EXPECT_EQ(text(pbUnicodeGencAbbreviation(PB_UNICODE_GENC_OTHER_PRIVATE_USE)), "Co");
    EXPECT_EQ(text(pbUnicodeGencDescription(16)), "Punctuation, Initial");
    EXPECT_EQ(text(pbUnicodeGencSymName(16)), "PB_UNICODE_GENC_PUNCTUATION_INITIAL_QUOTE");
    EXPECT_EQ(text(pbUnicodeScriptName(171)), "Tulu_Tigalari");
    EXPECT_EQ(text(pbUnicodeScriptSymName(132)), "PB_UNICODE_SCRIPT_SIGNWRITING");
    EXPECT_EQ(text(pbUnicodeCccvDescription(230)), "Above");
    // Class 6 has no name of its own. The description falls back to a text with the number, while
    // the symbolic name is null.
    EXPECT_EQ(text(pbUnicodeCccvDescription(6)), "Canonical Combining Class Value 6");
    EXPECT_EQ(text(pbUnicodeCccvSymName(240)), "PB_UNICODE_CCCV_BELOW_IOTA");
    EXPECT_FALSE(Ref(pbUnicodeCccvSymName(6)));
    EXPECT_EQ(text(pbUnicodeCdmtTag(17)), "<compat>");
    EXPECT_EQ(text(pbUnicodeCdmtDescription(3)), "A no-break version of a space of hyphen.");
    EXPECT_EQ(text(pbUnicodeCdmtSymName(0)), "PB_UNICODE_CDMT_NONE");
    EXPECT_EQ(text(pbUnicodeNormalFormToString(3)), "PB_UNICODE_NORMAL_FORM_KD");

    // The plain functions want the exact spelling and give -1 for anything else, so "lu" fails
    // where the case folding variant accepts "lU". Folding follows Unicode rather than ASCII: the
    // Kelvin sign folds to k, and the name matches Khmer. The normal form may also be written as
    // its number or have spaces around it, but "4" lies past the last form.
    struct {
        int64_t (*valueOf)(PbString* name);
        const char* name;
        int64_t value;
    } rows[] = {
        {pbUnicodeGencFromAbbreviation, "Cn", 0},
        {pbUnicodeGencFromAbbreviation, "lu", -1},
        {pbUnicodeGencFromAbbreviationCaseFold, "lU", 1},
        {pbUnicodeScriptFromName, "Old_Italic", 38},
        {pbUnicodeScriptFromName, "old_italic", -1},
        {pbUnicodeScriptFromNameCaseFold, "\xE2\x84\xAAhmer", 31},  // with the sign of Kelvin
        {pbUnicodeScriptFromNameCaseFold, "", -1},
        {pbUnicodeCdmtFromTag, "<nobreak>", -1},
        {pbUnicodeCdmtFromTagCaseFold, "<NOBREAK>", 3},
        {pbUnicodeNormalFormFromString, " PB_UNICODE_NORMAL_FORM_KD ", 3},
        {pbUnicodeNormalFormFromString, "2", 2},
        {pbUnicodeNormalFormFromString, "4", -1},
    };

    for (auto& row : rows) EXPECT_EQ(row.valueOf(Ref(pb::string(row.name))), row.value) << row.name;
    // The script numbers have gaps: 99 lies below the valid 132 and 171 but has no name, so it
    // stops at the missing string. A negative category already fails the range check.
    EXPECT_DEATH((void)pbUnicodeScriptName(99), "Expression: pbs\n");
    EXPECT_DEATH((void)pbUnicodeGencAbbreviation(-1), "PB_UNICODE_GENC_OK\\( genc \\)");
    EXPECT_DEATH((void)pbUnicodeCdmtTag(1), "Expression: pbs\n");
}
