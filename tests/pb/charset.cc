/*
 * Checks the names and flags of charsets and the conversion between bytes and characters in both
 * directions. Decode runs each case through the conversion of a whole buffer and through a char
 * source read one character at a time, and both must give the same text. Encode does it for
 * strings and, as these cannot hold every value, for a char sink too. The remaining tests look at
 * the seams: a source that fails amid a character, and the blocks in which an encoder hands on its
 * bytes.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/utf32.h"

using pb::buffer;

TEST(Charset, Names) {
    // IANA names match in any case but with no spaces around them, while fromString() takes the
    // constant's name, also between spaces, or its number.
    auto fromIana = [](const char* name) { return pbCharsetFromIanaName(Ref(pb::string(name))); };
    auto fromString = [](const char* name) { return pbCharsetFromString(Ref(pb::string(name))); };
    EXPECT_EQ(fromIana("utf-8"), PB_CHARSET_UTF_8);
    EXPECT_EQ(fromIana(" UTF-8"), -1);
    EXPECT_EQ(fromIana("WINDOWS-1252"), PB_CHARSET_MSFT_CP1252);
    EXPECT_EQ(fromIana("ISO-10646-UCS-4"), PB_CHARSET_UTF_32_BE);
    // The first character is the Kelvin sign, U+212A, whose small form is an ordinary k, so it
    // matches by case folding.
    EXPECT_EQ(fromIana("\xE2\x84\xAAOI8-R"), PB_CHARSET_KOI_8R);
    EXPECT_EQ(fromIana(""), -1);
    EXPECT_EQ(fromString(" PB_CHARSET_UTF_8 "), PB_CHARSET_UTF_8);
    EXPECT_EQ(fromString("44"), PB_CHARSET_UTF_8);
    // 50 is the last valid number, as the loop below shows.
    EXPECT_EQ(fromString("51"), -1);
    EXPECT_EQ(pbCharsetFromWindowsCodePage(1200), PB_CHARSET_UTF_16_LE);
    EXPECT_EQ(pbCharsetFromWindowsCodePage(0), -1);
    EXPECT_EQ(pbCharsetToWindowsCodePage(PB_CHARSET_UTF_16), -1);
    for (int64_t charset = 0; charset <= 50; ++charset) {
        EXPECT_EQ(pbCharsetFromString(Ref(pbCharsetToString(charset))), charset);
        // Several names may lead to one charset, but the name it gives for itself has to lead back
        // to it.
        EXPECT_EQ(pbCharsetFromIanaName(Ref(pbCharsetToIanaName(charset))), charset);
    }
    EXPECT_DEATH(Ref(pbCharsetToString(51)), "PB_CHARSET_OK\\( cs \\)");
}

TEST(Charset, Flags) {
    // 14 is 2 + 4 + 8: bit 1 and all bits from 16 up are dropped.
    EXPECT_EQ(pbCharsetFlagsNormalize(0xFFFF), 14);
    EXPECT_EQ(pbCharsetFlagsFromString(Ref(pb::string("9"))), 9);
    EXPECT_EQ(pb::text(Ref(pbCharsetFlagsToString(5))),
              "PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER|PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK");
}

// Strict makes the conversion fail at what is invalid, lenient leaves it out; with neither, U+FFFD
// takes its place.
constexpr int64_t strict = PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER,
                  lenient = PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS;
using namespace std::string_view_literals;

TEST(Charset, Decode) {
    // Only a mark at the very beginning is swallowed, and only once; later ones are text. Without
    // a mark, UTF-16 and UTF-32 are read as little endian. A run of stray bytes gives one U+FFFD,
    // and a sequence that is cut off ends where the next one begins. Surrogates come out as they
    // are, also the two halves of a pair.
    struct {
        int64_t charset;
        std::string_view bytes;
        std::u32string text;  // with the replacement character for what is invalid
        int64_t flags = 0;
    } cases[] = {
        {PB_CHARSET_UTF_8, "A\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", U"A\u00E9\u20AC\U0001F600"},
        {PB_CHARSET_UTF_8,
         "\xEF\xBB\xBF\xEF\xBB\xBF"
         "A",
         U"\uFEFFA"},
        {PB_CHARSET_UTF_8,
         "\xEF\xBB\xBF"
         "A",
         U"\uFEFFA", PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK},
        {PB_CHARSET_UTF_8,
         "\x80\xEF\xBB\xBF"
         "A",
         U"\uFFFD\uFEFFA"},
        {PB_CHARSET_UTF_8, "\xC0\x80\xED\xA0\x80"sv, {0, char32_t(0xD800)}},
        {PB_CHARSET_UTF_8, "x\xF4\x90\x80\x80y", U"x\uFFFDy"},
        {PB_CHARSET_UTF_8, "x\x80\x80y", U"x\uFFFDy"},
        {PB_CHARSET_UTF_8, "x\xF8\x88\x80\x80\x80y", U"x\uFFFDy"},
        {PB_CHARSET_UTF_8,
         "\xE2\x82"
         "AB",
         U"\uFFFDAB"},
        {PB_CHARSET_UTF_8, "\xE2\x82\xE2\x82\xAC", U"\uFFFD\u20AC"},
        {PB_CHARSET_UTF_8, "\xC3\xC3\xA9Z", U"\uFFFD\u00E9Z"},
        {PB_CHARSET_UTF_8, "A\xE2\x82", U"A\uFFFD"},
        {PB_CHARSET_UTF_16, "A\0\xAC\x20"sv, U"A\u20AC"},
        {PB_CHARSET_UTF_16, "\xFE\xFF\0A\x20\xAC"sv, U"A\u20AC"},
        {PB_CHARSET_UTF_16,
         "\xFF\xFE\xFF\xFE"
         "A\0"sv,
         U"\uFEFFA"},
        {PB_CHARSET_UTF_16, "\xFE\xFF\0A"sv, U"\uFFFE\u4100", PB_CHARSET_FLAG_IGNORE_BYTE_ORDER_MARK},
        {PB_CHARSET_UTF_16, "\x3D\xD8\0\xDE"sv, {char32_t(0xD83D), char32_t(0xDE00)}},
        {PB_CHARSET_UTF_16_BE, "\xFE\xFF\0A"sv, U"\uFEFFA"},
        {PB_CHARSET_UTF_16_LE, "A\0B"sv, U"A\uFFFD"},
        {PB_CHARSET_UTF_32, "\0\0\xFE\xFF\0\0\0A"sv, U"A"},
        {PB_CHARSET_UTF_32,
         "\xFF\xFE\0\x01"
         "A\0\0\0"sv,
         U"\uFFFDA"},
        {PB_CHARSET_UTF_32, "\0\0\x11\0\xFF\xFE\0\0"sv, U"\uFFFD\uFEFF"},
        {PB_CHARSET_UTF_32_LE,
         "\xFF\xFE\0\0"
         "A\0\0\0"sv,
         U"\uFEFFA"},
        {PB_CHARSET_UTF_32_BE, "\0\0\0A\0\0\0"sv, U"A\uFFFD"},
    };

    for (auto& c : cases) {
        // As it is, and behind other text, so that the blocks end anywhere in it.
        int64_t unit = c.charset == PB_CHARSET_UTF_8 ? 1 : c.charset < PB_CHARSET_UTF_32 ? 2 : 4;
        // Behind 1022 letters, for example, the three bytes of a euro sign in UTF-8 lie at 1022,
        // 1023 and 1024, so they straddle the offset 1024.
        for (int64_t before : {0, 5, 1000, 1018, 1020, 1021, 1022, 1023, 2040}) {
            SCOPED_TRACE(std::to_string(&c - cases) + " behind " + std::to_string(before));
            // Here the beginning of the input decides how it is read, so text before it would
            // change what is expected.
            bool isMarkRead = c.charset == PB_CHARSET_UTF_16 || c.charset == PB_CHARSET_UTF_32 || c.bytes[0] == '\xEF';
            if (before > 0 && isMarkRead) continue;
            std::string input;
            std::u32string expected(size_t(before), U'x');
            for (int64_t i = 0; i < before; ++i) {
                std::string x(size_t(unit), '\0');
                // The letter goes into the lowest byte of its unit, which is the last one in big
                // endian.
                x[c.charset == PB_CHARSET_UTF_16_BE || c.charset == PB_CHARSET_UTF_32_BE ? size_t(unit) - 1 : 0] = 'x';
                input += x;
            }
            Ref<PbBuffer> buf = buffer(input + std::string(c.bytes));
            expected += c.text;
            auto decode = [&](int64_t flags) {
                return pbCharsetTryConvertBufferToStringWithFlags(c.charset, buf, c.flags | flags);
            };
            EXPECT_EQ(utf32(Ref(decode(0))), expected);

            Ref<PbByteSource> bs = pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(buf)));
            Ref<PbCharSource> cs = pbCharsetCreateCharSource(bs, c.charset, c.flags);
            std::u32string oneByOne;
            // Ends as soon as no character comes, at the end of the text.
            for (uint32_t ch; pbCharSourceReadChars(cs, &ch, 1) == 1;) oneByOne += char32_t(ch);
            EXPECT_EQ(oneByOne, expected);

            // Works because no case has U+FFFD as proper input: where it is expected, something
            // was invalid.
            bool isValid = c.text.find(U'\uFFFD') == std::u32string::npos;
            EXPECT_EQ(bool(Ref(decode(strict))), isValid);
            if (c.bytes[0] == '\x80') continue;  // what is dropped does not begin the text
            std::erase(expected, U'\uFFFD');
            EXPECT_EQ(utf32(Ref(decode(lenient))), expected);
        }
    }
}

TEST(Charset, DecodersFailWithTheirSourceEvenWithinAUnit) {
    // Delivers five bytes and fails in the same call, so what was read before the failure must not
    // get lost.
    auto readFiveAndFail = [](PbObj*, uint8_t* bytes, int64_t, int64_t* bytesRead) -> int {
        std::fill_n(bytes, *bytesRead = 5, uint8_t(0));
        return false;
    };
    // Five bytes are two units of UTF-16 or one of UTF-32, with one byte left over. That byte
    // gives no character, not even U+FFFD, since the source failed rather than ended.
    const std::pair<int64_t, int64_t> cases[] = {{PB_CHARSET_UTF_16, 2}, {PB_CHARSET_UTF_32, 1}};
    for (auto [charset, whole] : cases) {
        Ref<PbByteSource> bytes = pb___ByteSourceCreate(readFiveAndFail, nullptr, nullptr);
        Ref<PbCharSource> chars = pbCharsetCreateCharSource(bytes, charset, 0);
        uint32_t read[10];
        EXPECT_EQ(pbCharSourceReadChars(chars, read, 10), whole) << charset;
        EXPECT_TRUE(pbCharSourceError(chars)) << charset;
    }
}

TEST(Charset, Encode) {
    constexpr int64_t marked = PB_CHARSET_FLAG_INSERT_BYTE_ORDER_MARK;

    // Without a mark UTF-16 is written as little endian, and U+1F600 becomes the pair D83D DE00.
    // Asked for a mark, even the empty text yields one. A lone surrogate is written like any other
    // character.
    struct {
        int64_t charset;
        std::u32string text;
        std::string_view bytes;
        int64_t flags = 0;
    } cases[] = {
        {PB_CHARSET_UTF_8, U"A\u00E9\u20AC\U0001F600\U0010FFFF",
         "A\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80\xF4\x8F\xBF\xBF"},
        {PB_CHARSET_UTF_8, {char32_t(0xD800)}, "\xED\xA0\x80"},
        {PB_CHARSET_UTF_8, U"", "\xEF\xBB\xBF", marked},
        {PB_CHARSET_UTF_16, U"A\u20AC\U0001F600\U0010FFFF", "A\0\xAC\x20\x3D\xD8\0\xDE\xFF\xDB\xFF\xDF"sv},
        {PB_CHARSET_UTF_16_BE, U"A\U0001F600", "\xFE\xFF\0A\xD8\x3D\xDE\0"sv, marked},
        {PB_CHARSET_UTF_32, {0x1F600, char32_t(0xD800)}, "\xFF\xFE\0\0\0\xF6\1\0\0\xD8\0\0"sv, marked},
        {PB_CHARSET_UTF_32_BE, U"\U0001F600", "\0\1\xF6\0"sv},
    };

    for (auto& c : cases) {
        Ref<PbString> pbs = pbStringCreate();
        for (char32_t ch : c.text) pbStringAppendChar(&pbs, ch);
        Ref<PbBuffer> buf = pbCharsetTryConvertStringToBufferWithFlags(c.charset, pbs, c.flags);
        EXPECT_EQ(bytes(buf), c.bytes);
    }
    // Strings hold no such values, but a char sink takes them.
    for (int64_t charset : {PB_CHARSET_UTF_8, PB_CHARSET_UTF_16, PB_CHARSET_UTF_32})
        for (uint32_t invalid : {0x110000u, 0xFFFFFFFFu}) {
            // One invalid value with 20 letters before it and 19 behind it, so the result also
            // shows that the encoder goes on after it.
            std::vector<uint32_t> text(40, 'x');
            text[20] = invalid;
            auto encode = [&](int64_t flags) {
                Ref<PbBufferByteSink> bbs = pbBufferByteSinkCreate();
                Ref<PbCharSink> cs = pbCharsetCreateCharSink(Ref(pbBufferByteSinkByteSink(bbs)), charset, flags);
                // The encoder collects bytes before it hands them on, so without the flush the
                // buffer could lack the end of the text.
                bool isGood = pbCharSinkWriteChars(cs, text.data(), 40) && pbCharSinkFlush(cs);
                return isGood ? utf32(Ref(pbCharsetConvertBufferToString(charset, Ref(pbBufferByteSinkBuffer(bbs)))))
                              : U"failed";
            };
            EXPECT_EQ(encode(0), std::u32string(20, U'x') + U'\uFFFD' + std::u32string(19, U'x'));
            EXPECT_EQ(encode(lenient), std::u32string(39, U'x'));
            EXPECT_EQ(encode(strict), U"failed");
        }
}

TEST(Charset, BlocksOfBytes) {
    // Static, so that the lambda can use it without a capture and still serve as a plain function
    // pointer.
    static std::vector<int64_t> blocks;
    auto write = [](PbObj*, const uint8_t*, int64_t count) {
        blocks.push_back(count);
        return 1;
    };
    Ref<PbByteSink> bs = pb___ByteSinkCreate(
        write, [](PbObj*) { return 1; }, nullptr);

    // No character is split between blocks: behind 1023 letters the euro sign's three bytes would
    // pass 1024 and get a block of their own. In UTF-16, 509 letters and a pair make 1018 + 4 =
    // 1022 bytes, and the next letter begins a new block although it would end at 1024. In UTF-32,
    // 256 characters fill a block and the 257th starts the next.
    struct {
        int64_t charset;
        std::u32string text;
        std::vector<int64_t> blocks;
    } cases[] = {
        {PB_CHARSET_UTF_8, std::u32string(1023, U'A') + U'\u20AC', {1023, 3}},
        {PB_CHARSET_UTF_8, std::u32string(1024, U'A'), {1024}},
        {PB_CHARSET_UTF_16, std::u32string(510, U'A'), {1020}},
        {PB_CHARSET_UTF_16, std::u32string(509, U'A') + U'\U00010000' + U'A', {1022, 2}},
        {PB_CHARSET_UTF_32, std::u32string(257, U'A'), {1024, 4}},
    };

    for (auto& c : cases) {
        blocks.clear();
        Ref<PbCharSink> cs = pbCharsetCreateCharSink(bs, c.charset, 0);
        for (char32_t ch : c.text) pbCharSinkWriteChar(cs, ch);
        // Letting go of the sink hands on the last block without a flush, so this has to come
        // before the comparison.
        cs = nullptr;
        EXPECT_EQ(blocks, c.blocks);
    }
}
