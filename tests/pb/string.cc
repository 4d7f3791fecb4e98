/*
 * Exercises the converters between character encodings and the string type built on 32-bit code
 * points. The string tests cover storage, edits, order, search, splitting, case, trimming, normal
 * forms, scanning and broken preconditions. A change goes through a pointer to a Ref, and other
 * holders of the same string must keep their old content, which several tests check with a second
 * Ref. Expected results are written as UTF-8 and compared through pb::text.
 */
#include <gtest/gtest.h>
#include <random>
#include "pb/pb.h"
#include "support/values.h"

// Size of the separate block in code points of four bytes. It is 0 as long as the content lies in
// the object itself.
static int64_t blockSize(PbString* pbs) { return pb___ObjDbgAllocationSize(pbStringObj(pbs)) / 4; }

TEST(Chars, Utf8) {
    // This conversion is lenient: an overlong NUL and a lone surrogate pass, a run of stray
    // continuation bytes becomes one U+FFFD, and a value above 10FFFF disappears. The literal with
    // "A" is split because A is a hexadecimal digit and would otherwise be read as part of the
    // escape before it.
    struct {
        std::string_view bytes;
        std::u32string chs;
    } cases[] = {
        {"a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", U"a\u00E9\u20AC\U0001F600"},
        {"\xC3\x28", U"\uFFFD("},
        {"\xE2\x82\xC3\xA9", U"\uFFFD\u00E9"},
        {"\xC3", U""},
        {"\xE2\x82", U""},
        {"\x80\x80"
         "A\xFF\x80\x80",
         U"\uFFFDA\uFFFD"},
        {"\xF4\x90\x80\x80z", U"z"},
        {std::string_view("\xC0\x80\0", 3), std::u32string(2, U'\0')},
        {"\xED\xA0\x80", {char32_t(0xD800)}},
    };

    // The lengths put the special bytes at the start and just before, on and after a multiple of
    // 32, and the 70 letters behind them let the fast path begin again.
    for (auto& c : cases)
        for (int64_t before : {0, 1, 31, 32, 33, 100}) {  // ASCII text goes in blocks
            std::string bytes = std::string(size_t(before), 'x') + std::string(c.bytes) + std::string(70, 'y');
            // A sequence cut off by the end of the input gives no character at all, so these two
            // cases must stay last and lose the letters behind them.
            if (c.bytes == "\xC3" || c.bytes == "\xE2\x82") bytes.resize(bytes.size() - 70);
            std::u32string expected = std::u32string(size_t(before), U'x') + c.chs;
            expected.resize(expected.size() + (bytes.back() == 'y' ? 70 : 0), U'y');

            auto* src = reinterpret_cast<const uint8_t*>(bytes.data());
            std::u32string chs(200, U'#');
            // The returned length is that of the whole text however little room there is, which
            // lets a caller measure first with room 0.
            for (int64_t room : {int64_t(0), int64_t(expected.size() / 2), int64_t(expected.size())}) {
                auto* dest = reinterpret_cast<uint32_t*>(chs.data());
                EXPECT_EQ(pbCharsConvertFromUtf8(dest, room, src, int64_t(bytes.size())), int64_t(expected.size()));
                EXPECT_EQ(chs.substr(0, size_t(room)), expected.substr(0, size_t(room)));
                // Nothing may be written past the room. The longest text has 100 + 4 + 70 = 174
                // code points, so an untouched '#' remains to check within the 200.
                EXPECT_EQ(chs[size_t(room)], U'#');
            }
        }
}

TEST(Chars, StrictUtf8) {
    // The good ones are the edges of what is allowed: the lowest code point of two, three and four
    // bytes, the neighbours D7FF and E000 of the surrogates, and 10FFFF. The bad ones lie just
    // beyond, are overlong or are cut short.
    for (const char* good : {"", "only ASCII, more than eight", "\xC2\x80", "\xE0\xA0\x80", "\xED\x9F\xBF",
                             "\xEE\x80\x80", "\xF0\x90\x80\x80", "1234567\xF4\x8F\xBF\xBF"})
        EXPECT_TRUE(pb::isStrictUtf8(good)) << good;
    for (const char* bad : {"\x80", "12345678\xC0\x8D", "\xC1\xBF", "\xE0\x9F\xBF", "\xED\xA0\x80", "\xF0\x8F\xBF\xBF",
                            "\xF4\x90\x80\x80", "\xF5\x80\x80\x80", "1234567\xE2\x82", "\xE2\x82x"})
        EXPECT_FALSE(pb::isStrictUtf8(bad)) << bad;
    // Moves the sequence through the text, so that a check that reads several bytes at once meets
    // it at each position within its step.
    for (size_t at = 0; at < 80; ++at) {
        EXPECT_TRUE(pb::isStrictUtf8(std::string(80, 'a').insert(at, "\xC3\xA4"))) << at;
        EXPECT_FALSE(pb::isStrictUtf8(std::string(80, 'a').insert(at, "\xA4"))) << at;
    }
}

TEST(Chars, OtherConverters) {
    const uint32_t chs[] = {'a', 0xE9, 0, 0x110000, 0x20AC};
    // Puts the returned length in front of the eight elements, so one comparison covers the
    // length, the written part and the untouched filling.
    auto converted = [&](auto convert, auto fill, int64_t room, int addNul) {
        std::vector<decltype(fill)> dest(8, fill);
        int64_t length = convert(dest.data(), room, chs, std::ssize(chs), addNul);
        dest.insert(dest.begin(), decltype(fill)(length));
        return dest;
    };
    using Bytes = std::vector<uint8_t>;
    // The length 6 counts the five characters and the added NUL.
    EXPECT_EQ(converted(pbCharsConvertToAscii, uint8_t('#'), 8, 1), (Bytes{6, 'a', '?', 0, '?', '?', 0, '#', '#'}));
    EXPECT_EQ(converted(pbCharsConvertToAscii, uint8_t('#'), 1, 0), (Bytes{5, 'a', '#', '#', '#', '#', '#', '#', '#'}));
    // The full length is 1 + 2 + 1 + 3 + 3 + 1 = 11, of which eight bytes fit.
    EXPECT_EQ(converted(pbCharsConvertToUtf8, uint8_t('#'), 8, 1),
              (Bytes{11, 'a', 0xC3, 0xA9, 0, 0xEF, 0xBF, 0xBD, 0xE2}));  // the last one is cut short
    // The NUL inside the text becomes U+FFFD here, as it would end a wide string early; the two
    // conversions above keep it.
    EXPECT_EQ(converted(pbCharsConvertToWcstr, L'#', 8, 1),
              (std::vector<wchar_t>{6, 'a', 0xE9, 0xFFFD, 0xFFFD, 0x20AC, 0, '#', '#'}));

    uint32_t dest[3];
    // Length -1 means that the text ends at its NUL.
    EXPECT_EQ(pbCharsConvertFromAscii(dest, 3, reinterpret_cast<const uint8_t*>("a\xE9"), -1), 2);
    EXPECT_EQ(dest[0], 'a');
    EXPECT_EQ(dest[1], 0xFFFD);
    const wchar_t wide[] = {L'a', wchar_t(0x110000), wchar_t(-1), 0};
    EXPECT_EQ(pbCharsConvertFromWcstr(dest, 3, wide, -1), 3);
    EXPECT_EQ(dest[0], 'a');
    EXPECT_EQ(dest[1], 0xFFFD);
    EXPECT_EQ(dest[2], 0xFFFD);
}

TEST(Chars, Sanitize) {
    // A high and a low surrogate in sequence are joined: 0x10000 + 0x3D * 0x400 + 0x200 = 0x1F600.
    // Unpaired ones and values above 10FFFF are dropped, so the result is never longer than the
    // input.
    struct {
        std::vector<uint32_t> chs, expected;
    } cases[] = {
        {{0xD83D, 0xDE00}, {0x1F600}},
        {{0xDE00, 'a', 0x110000}, {'a'}},
        {{0xD83D, 'a', 0xDE00, 0xD83D}, {'a'}},
        {{0xD83D, 0xD83D, 0xDE00}, {0x1F600}},
    };

    for (auto& c : cases) {
        std::vector<uint32_t> dest(4);
        dest.resize(size_t(pbCharsSanitize(dest.data(), 4, c.chs.data(), std::ssize(c.chs))));
        EXPECT_EQ(dest, c.expected);
    }
}

TEST(String, EmptyOnes) {
    Ref<PbString> shared = pbStringCreate();
    Ref<PbString> pbs = shared;
    // Empty strings share one object, so this must move pbs to a string of its own and leave the
    // shared one empty.
    pbStringAppendChar(&pbs, 'x');
    EXPECT_EQ(pbStringLength(shared), 0);
    EXPECT_EQ(shared, Ref(pbStringCreate()));
    EXPECT_EQ(shared, Ref(pbStringCreateFromCharsCopy(nullptr, 0)));
    // An empty string can also be a separate object; it is equal in content only.
    EXPECT_NE(shared, text(""));
    EXPECT_TRUE(pbStringEquals(shared, text("")));
    pbStringDelInner(&pbs, 0, 1);
    // Deleting the last character returns to the shared empty object.
    EXPECT_EQ(pbs, shared);
}

TEST(String, StorageGrowsAndShrinks) {
    Ref<PbString> pbs = pbStringCreate();
    for (int i = 0; i < 64; ++i) pbStringAppendChar(&pbs, 'x');
    // Up to 64 code points fit into the object. The next one moves the content to a block with 65
    // + 32 places.
    EXPECT_EQ(blockSize(pbs), 0);
    pbStringAppendChar(&pbs, 'x');
    EXPECT_EQ(blockSize(pbs), 97);
    Ref<PbString> all = pbs;
    Ref<PbString> part = text(std::string(200, 'x'));
    EXPECT_EQ(blockSize(part), 264);
    pbStringDelTrailing(&part, 64);
    // Deleting gives storage back as well: the block had 200 + 64 places, now it has 64 beyond the
    // remaining 136. With ten left, the content returns into the object.
    EXPECT_EQ(blockSize(part), 136 + 64);
    pbStringDelLeading(&part, 126);
    EXPECT_EQ(blockSize(part), 0);
    EXPECT_EQ(pb::text(part), std::string(10, 'x'));

    auto* block = static_cast<uint32_t*>(pbMemAllocN(70000, 4));
    std::fill_n(block, 70000, 'y');
    // The string takes over the block without copying, as the backing pointer shows, so the test
    // must not free it.
    Ref<PbString> used = pbStringCreateFromCharsUse(block, 70000);
    EXPECT_EQ(pbStringBacking(used), block);
    pbStringPrependChar(&used, 'z');
    EXPECT_EQ(blockSize(used), 70001 + 32 + 0x20000);
}

// Every edit against the same one of a standard string, on shared and on unshared strings.
TEST(String, Edits) {
    // The fixed seed gives the same edits in each run, so the round number in a failure is enough
    // to reproduce it.
    std::minstd_rand random(1);
    // Includes n itself. The + 1 also keeps the divisor above zero for an empty string.
    auto upTo = [&](int64_t n) { return int64_t(random() % uint64_t(n + 1)); };
    Ref<PbString> pbs = pbStringCreate();
    std::string model;
    for (int round = 0; round < 20'000; ++round) {
        // In every third round a second Ref holds the string, so the edit must not happen in
        // place. In the others it may.
        Ref<PbString> before = round % 3 ? nullptr : pbs;
        std::string modelBefore = model;
        int64_t length = std::ssize(model);
        int64_t offset = upTo(length);
        int64_t count = upTo(length - offset);
        auto at = [&](int64_t n) { return size_t(n); };
        // Five pieces in six have at most 20 characters, the sixth kind up to 100, so edits both
        // fit into the storage at hand and exceed it.
        std::string piece(at(upTo(upTo(5) ? 20 : 100)), char('a' + round % 26));
        // Half of the rounds are aimed at the very start or end, which random indices would seldom
        // hit in a long string.
        int64_t idx = round % 4 == 0 ? 0 : round % 4 == 1 ? length : upTo(length);
        // Above 300 characters only the two deletions are drawn, which keeps the string from
        // growing without bound.
        switch (length > 300 ? 6 + upTo(1) : upTo(7)) {
            case 0:
                pbStringInsert(&pbs, idx, text(piece));
                model.insert(at(idx), piece);
                break;
            case 1:
                pbStringInsertCstr(&pbs, idx, piece.data(), std::ssize(piece));
                model.insert(at(idx), piece);
                break;
            case 2:
                // Source and target are the same string, so the part must be taken as it was
                // before the call; the model uses its saved copy for that.
                pbStringInsertInner(&pbs, idx, pbs, offset, count);
                model.insert(at(idx), modelBefore.substr(at(offset), at(count)));
                break;
            case 3:
                pbStringInsertOuter(&pbs, idx, pbs, offset, count);
                model.insert(at(idx), std::string(modelBefore).erase(at(offset), at(count)));
                break;
            case 4:
                pbStringInsertCharRun(&pbs, idx, '-', count);
                model.insert(at(idx), at(count), '-');
                break;
            case 5:
                // An index equal to the length appends instead of replacing.
                pbStringSetCharAt(&pbs, idx, '!');
                if (idx == length) model += '!';
                else model[at(idx)] = '!';
                break;
            case 6:
                pbStringDelInner(&pbs, offset, count);
                model.erase(at(offset), at(count));
                break;
            case 7:
                pbStringDelOuter(&pbs, offset, count);
                model = model.substr(at(offset), at(count));
                break;
        }
        // Stops at the first difference, since each later round builds on this content.
        ASSERT_EQ(pb::text(pbs), model) << round;
        if (before) {
            ASSERT_EQ(pb::text(before), modelBefore) << round;
        }
    }
}

TEST(String, Variants) {
    Ref<PbString> pbs = text("0");
    Ref<PbString> src = text("abcdef");
    PbObj* object = pbStringObj(src);
    const uint32_t chs[] = {'x', 'y'};
    pbStringAppendLeading(&pbs, src, 2);
    pbStringPrependTrailing(&pbs, src, 2);
    pbStringAppendObj(&pbs, object);
    pbStringPrependChars(&pbs, chs, 2);
    pbStringAppendWcstr(&pbs, L"\u20AC", -1);
    // Index -1 puts the character in front. Until here the text grew from "0" over "0ab", "ef0ab"
    // and "ef0ababcdef" to "xyef0ababcdef" and the euro sign.
    pbStringSetCharAt(&pbs, -1, '>');
    EXPECT_EQ(pb::text(pbs), ">xyef0ababcdef\u20AC");

    pbs = pbStringCreateFromFormat(text("%i"), int64_t(1));
    pbStringAppendFormatCstr(&pbs, "<%s|%i>", -1, src.operator PbString*(), int64_t(2));
    pbStringPrependFormatWcstr(&pbs, L"%lc\u20AC", 4, "3");
    pbStringInsertFormat(&pbs, 1, text("%b"), 1);
    EXPECT_EQ(pb::text(pbs), "3true\u20AC1<abcdef|2>");

    // The outer part is what remains without the three characters from offset 1.
    EXPECT_EQ(pb::text(Ref(pbStringCreateFromOuter(src, 1, 3))), "aef");
    EXPECT_EQ(pb::text(Ref(pbStringCreateFromTrailing(src, 2))), "ef");
    EXPECT_TRUE(pbStringEqualsCstr(src, "abcdef", -1));
    // The length 6 cuts off the "g".
    EXPECT_TRUE(pbStringEqualsWcstr(src, L"abcdefg", 6));
    EXPECT_FALSE(pbStringEqualsChars(src, chs, 2));
    EXPECT_FALSE(pbStringEqualsCstr(src, "abcde", -1));
}

TEST(String, Order) {
    Ref<PbString> sorted[] = {text(""),  text("ab"),     text("abc"),    text("abd"),
                              text("z"), text("\u00E9"), text("\uFFFD"), text("\U00010000")};
    // The position in the array gives the expected sign, so the entries must be in strictly
    // ascending order. U+FFFD comes before U+10000, which holds for code points but not for UTF-16
    // units.
    for (auto& a : sorted)
        for (auto& b : sorted) EXPECT_EQ(pbStringCompare(a, b), &a < &b ? -1 : &a > &b) << pb::text(a) << pb::text(b);
}

TEST(String, TheFirstDifferenceDecidesWhereverItLies) {
    for (size_t length = 1; length < 24; ++length) {
        std::string plain(length, 'm');
        EXPECT_EQ(pbStringCompare(text(plain), text(plain)), 0) << length;
        EXPECT_EQ(pbStringCompare(text(plain), text(plain + 'a')), -1) << length;
        for (size_t at = 0; at < length; ++at) {
            // All characters after the changed one are smaller than 'm', so a comparison that
            // looks past the first difference gets the wrong sign. The low byte of U+0100 is 0,
            // which also exposes a comparison by bytes on a little-endian machine.
            std::string greater = plain.substr(0, at) + "\u0100" + std::string(length - at - 1, 'a');
            EXPECT_EQ(pbStringCompare(text(plain), text(greater)), -1) << greater;
            EXPECT_EQ(pbStringCompare(text(greater), text(plain)), 1) << greater;
        }
    }
}

TEST(String, Search) {
    Ref<PbString> pbs = text("abcabcab");

    struct {
        const char* sub;
        int64_t offset, first, last;  // last searches backwards
    } cases[] = {
        {"abc", 0, 0, 0}, {"abc", 1, 3, 0}, {"abc", 4, -1, 3}, {"ab", 6, 6, 6},          {"b", 8, -1, 7},
        {"b", 1, 1, 1},   {"x", 0, -1, -1}, {"c", 1, 2, -1},   {"abcabcabc", 0, -1, -1}, {"abcabcab", 8, -1, 0},
    };

    // Backwards, a match may start at the offset itself: "ab" from 6 is found at 6, and "abc" from
    // 4 at 3. An offset equal to the length is allowed and finds nothing forwards.
    for (auto& c : cases) {
        EXPECT_EQ(pbStringFindCstr(pbs, c.offset, c.sub, -1), c.first) << c.sub << c.offset;
        EXPECT_EQ(pbStringFindFromRightCstr(pbs, c.offset, c.sub, -1), c.last) << c.sub << c.offset;
    }
    EXPECT_EQ(pbStringFindChar(pbs, 3, 'a'), 3);
    EXPECT_EQ(pbStringFindCharFromRight(pbs, 3, 'a'), 0);  // strictly below
    EXPECT_EQ(pbStringFindCharFromRight(pbs, 0, 'a'), -1);
    // Offset -1 searches from the end.
    EXPECT_EQ(pbStringFindCharFromRight(pbs, -1, 'b'), 7);
    EXPECT_EQ(pbStringFindFromRight(pbs, -1, text("ab")), 6);

    EXPECT_TRUE(pbStringBeginsWithCstr(pbs, "abca", -1));
    EXPECT_TRUE(pbStringEndsWithCstr(pbs, "cab", -1));
    EXPECT_TRUE(pbStringBeginsWith(pbs, text("")));
    EXPECT_TRUE(pbStringEndsWith(pbs, pbs));
    EXPECT_TRUE(pbStringEndsWithChar(pbs, 'b'));
    EXPECT_FALSE(pbStringBeginsWithCstr(pbs, "abcabcabc", -1));
    EXPECT_FALSE(pbStringEndsWithCstr(pbs, "a", -1));
    EXPECT_DEATH(pbStringFindCstr(pbs, 0, "", -1), "Expression: subLength > 0");
}

TEST(String, SplitAndJoin) {
    // A separator keeps empty parts, whereas white space counts as one gap however long and is
    // dropped at both ends. Once maxParts is reached the rest stays whole: "a,b,c" with 2 gives
    // "a" and "b,c".
    struct {
        const char *text, *sep;  // no separator: white space
        int64_t maxParts;
        const char* joined;
    } cases[] = {
        {"a,,b", ",", -1, "a|/||/|b"},
        {"a,b,", ",", -1, "a|/|b|/|"},
        {",a", ",", -1, "|/|a"},
        {"a,b,c", ",", 2, "a|/|b,c"},
        {"a,b", ",", 1, "a,b"},
        {"", ",", -1, ""},
        {"a--b-c", "--", -1, "a|/|b-c"},
        {" a  b\t c ", nullptr, -1, "a|/|b|/|c"},
        {"a  b  c ", nullptr, 2, "a|/| b  c"},
        {" a b ", nullptr, 1, "a b"},
        {" \u3000", nullptr, -1, ""},
    };

    for (auto& c : cases) {
        Ref<PbVector> parts = c.sep ? pbStringSplitCstr(text(c.text), c.sep, -1, c.maxParts)
                                    : pbStringSplitWhitespace(text(c.text), c.maxParts);
        Ref<PbString> joined;
        for (int64_t i = 0; i < pbVectorLength(parts); ++i) {
            Ref<PbString> part = pbObjToString(Ref(pbVectorObjAt(parts, i)));
            if (joined) pbStringAppendCstr(&joined, "|/|", -1);
            // Both branches of the conditional must have type void, hence the cast. The first part
            // is only shared, and appending to joined later must not change it.
            joined ? pbStringAppend(&joined, part) : void(joined = part);
        }
        EXPECT_EQ(pb::text(joined), c.joined) << c.text;
    }

    Ref<PbString> pbs = pbStringCreate();
    pbStringDelimitedAppendCstr(&pbs, "a", -1, ", ", -1);
    pbStringDelimitedAppendCharDelimiter(&pbs, text("b"), ';');
    // The length 1 takes a single '-' of the two. The first call added no delimiter because the
    // string was still empty.
    pbStringDelimitedPrependWcstrDelimiter(&pbs, text("c"), L"--", 1);
    EXPECT_EQ(pb::text(pbs), "c-a;b");
    pbStringDelimitedAppend(&pbs, pbs, text(","));  // the text as it was before the call
    // The string serves as its own delimiter: "!" is followed by the old text once as delimiter
    // and once as content.
    pbStringDelimitedPrepend(&pbs, text("!"), pbs);
    EXPECT_EQ(pb::text(pbs), "!c-a;b,c-a;bc-a;b,c-a;b");
}

TEST(String, Case) {
    Ref<PbString> pbs = text("Stra\u00DFe \u03A3\u01C5");
    Ref<PbString> shared = pbs;
    pbStringToUpper(&pbs);
    // The sharp s becomes two letters, so the string grows, and lowering it again gives "ss"
    // rather than the old letter. U+01C5 is a title case letter and differs from both its upper
    // and its lower form.
    EXPECT_EQ(pb::text(pbs), "STRASSE \u03A3\u01C4");
    pbStringToLower(&pbs);
    EXPECT_EQ(pb::text(pbs), "strasse \u03C3\u01C6");
    EXPECT_TRUE(pbStringEqualsCaseFold(shared, pbs));

    // Folding goes to lower case, as "_" (5F) sorting before "A" shows, which folds to 61. The
    // last pair compares "mass" with "massss", so the shorter one comes first.
    struct {
        const char *a, *b;
        int64_t order;
    } cases[] = {
        {"\u00DF", "SS", 0},
        {"\u00DF", "ST", -1},
        {"abcdefghijk", "ABCDEFGHIJK", 0},
        {"abcdefghijk", "ABCDEFGHI", 1},
        {"\u00C9t\u00E9", "\u00E9T\u00C9", 0},
        {"a", "B", -1},
        {"_", "A", -1},
        {"", "", 0},
        {"ma\u00DF", "MASS\u00DF", -1},
    };

    for (auto& c : cases) {
        EXPECT_EQ(pbStringCompareCaseFold(text(c.a), text(c.b)), c.order) << c.a;
        // Swapping the operands must turn the sign, which also tests expansion of the sharp s on
        // the other side.
        EXPECT_EQ(pbStringCompareCaseFold(text(c.b), text(c.a)), -c.order) << c.a;
        EXPECT_EQ(pbStringEqualsCaseFoldCstr(text(c.a), c.b, -1), c.order == 0) << c.a;
    }
}

TEST(String, TrimAndNormalize) {
    Ref<PbString> pbs = text("\u00A0 a b\n");
    Ref<PbString> same = pbs;
    pbStringTrim(&pbs);
    EXPECT_EQ(pb::text(pbs), "a b");
    same = pbs;
    pbStringTrim(&pbs);
    // With nothing to trim the string stays the same object, even while it is shared.
    EXPECT_EQ(pbs, same);
    pbs = text(" \t");
    EXPECT_TRUE(pbStringIsBlank(pbs));
    EXPECT_FALSE(pbStringIsBlank(same));
    pbStringTrim(&pbs);
    EXPECT_EQ(pbStringLength(pbs), 0);

    pbs = text("e\u0301\uFB01");
    pbStringNormalize(&pbs, PB_UNICODE_NORMAL_FORM_C);
    // The accent is combined with its letter, but the ligature stays; only the compatibility form
    // below splits it into "fi".
    EXPECT_EQ(pb::text(pbs), "\u00E9\uFB01");
    pbStringNormalize(&pbs, PB_UNICODE_NORMAL_FORM_KD);
    EXPECT_EQ(pb::text(pbs), "e\u0301fi");
    EXPECT_DEATH(pbStringNormalize(&pbs, 4), "Expression: PB_UNICODE_NORMAL_FORM_OK\\( nf \\)");
}

TEST(String, ConvertAndScan) {
    int64_t length;
    // Without a NUL to add, an empty string needs no memory and gives null.
    EXPECT_EQ(pbStringConvertToUtf8(text(""), 0, &length), nullptr);
    EXPECT_EQ(length, 0);
    char* bytes = pbStringConvertToCstr(text("\u00E9"), 1, &length);
    // The length 3 is made of two bytes for the letter and the added NUL. The caller owns the
    // result and releases it with pbMemFree.
    EXPECT_EQ(std::string(bytes, size_t(length)), std::string("\u00E9\0", 3));
    pbMemFree(bytes);
    wchar_t* wide = pbStringConvertToWcstr(text("\u00E9"), 1, nullptr);
    EXPECT_EQ(std::wstring(wide), L"\u00E9");
    pbMemFree(wide);

    int64_t number, count;
    double real;
    int truth;
    // The maximum length may reach far beyond the end, even where offset plus length would
    // overflow. The last argument receives the number of characters read, here 2, as "a" is no
    // decimal digit.
    EXPECT_TRUE(pbStringScanInt(text("x12ab"), 1, INT64_MAX, 10, &number, &count));
    EXPECT_EQ(number, 12);
    EXPECT_EQ(count, 2);
    EXPECT_TRUE(pbStringScanInt(text("12ab"), 0, 1, 10, &number, nullptr));
    EXPECT_EQ(number, 1);
    EXPECT_TRUE(pbStringScanReal(text("a1.5"), 1, -1, 10, &real, nullptr));
    EXPECT_EQ(real, 1.5);
    EXPECT_TRUE(pbStringScanBool(text("TrUe"), 0, -1, 0, &truth, &count));
    EXPECT_TRUE(truth);
    EXPECT_EQ(count, 4);
}

// What pbStringBacking lends may be given to a function that changes the same string.
TEST(String, InsertsItsOwnCodePoints) {
    for (size_t length : {3, 64, 200}) {  // in the object, which is full with 64, and in a block
        std::string content;
        while (content.size() < length) content += char('a' + content.size() % 26);
        // Inserting at 0 or 1 shifts the characters that are being inserted, as they start at
        // index 2; inserting at the end may need larger storage while the old one is still being
        // read.
        for (size_t idx : {size_t(0), size_t(1), length}) {
            std::string expected = content;
            expected.insert(idx, content, 2);
            for (bool isWide : {false, true}) {
                Ref<PbString> pbs = text(content);
                const uint32_t* own = pbStringBacking(pbs) + 2;
                auto count = int64_t(length) - 2;
                // Reading code points as wchar_t needs a wchar_t of 32 bits.
                if (isWide) pbStringInsertWcstr(&pbs, int64_t(idx), reinterpret_cast<const wchar_t*>(own), count);
                else pbStringInsertChars(&pbs, int64_t(idx), own, count);
                EXPECT_EQ(pb::text(pbs), expected) << length << " at " << idx;
            }
        }
    }
}

TEST(String, BrokenContracts) {
    Ref<PbString> pbs = text("abc");
    const uint32_t bad = 0x110000;
    Ref<PbString> inBlock = text(std::string(100, 'x'));
    // 100 + INT64_MAX - 110 still fits, so the sum that is refused has more than the bare length
    // in it.
    EXPECT_DEATH(pbStringAppendCharRun(&inBlock, 'x', INT64_MAX - 110), "Expression: PB_INT_ADD_OK");
    // The sum of offset and count is checked for overflow before it is compared with the length; a
    // wrapped sum would be negative and pass.
    EXPECT_DEATH(pbStringInsertInner(&pbs, 0, pbs, 1, INT64_MAX), "Expression: PB_INT_ADD_OK\\( offset, count \\)");
    EXPECT_DEATH(pbStringInsertInner(&pbs, 0, pbs, 2, 2), "Expression: offset \\+ count <= src->length");
    // Index 3, the length, would append, so 4 is the first one refused.
    EXPECT_DEATH(pbStringInsertChar(&pbs, 4, 'x'), "Expression: idx <= \\(\\*dest\\)->length");
    // One above the highest code point, 10FFFF.
    EXPECT_DEATH(pbStringAppendChars(&pbs, &bad, 1), "Expression: pbCharsAllOk\\( chs, chsLength \\)");
    EXPECT_DEATH(pbStringSetCharAt(&pbs, -2, 'x'), "Expression: idx >= -1");
}
