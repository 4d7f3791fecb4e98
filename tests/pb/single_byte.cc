/*
 * Checks the single-byte charsets in both directions against a table of their bytes. `decode`
 * turns bytes into UTF-32 text; `encode` goes the other way twice, at once and through a char
 * sink, and expects both to agree, so each use of it tests both paths. Text is composed to normal
 * form C on its way to bytes, which the expectations have to follow. The last tests look at the
 * sizes of the blocks written and at maps supplied by the caller.
 */
#include <gtest/gtest.h>
#include <map>
#include "pb/pb.h"
#include "support/utf32.h"

using pb::buffer;
using Text = std::u32string;

// "failed" where the conversion gives nothing.
static Text decode(int64_t charset, std::string_view bytes, int64_t flags = 0) {
    Ref<PbString> pbs = pbCharsetTryConvertBufferToStringWithFlags(charset, Ref(buffer(bytes)), flags);
    if (!pbs) return U"failed";
    return utf32(pbs);
}

static std::string encode(int64_t charset, const Text& text, int64_t flags = 0) {
    Ref<PbString> pbs = fromUtf32(text);
    Ref<PbBuffer> atOnce = pbCharsetTryConvertStringToBufferWithFlags(charset, pbs, flags);
    Ref<PbBufferByteSink> written = pbBufferByteSinkCreate();
    Ref<PbCharSink> chars = pbCharsetCreateCharSink(Ref(pbBufferByteSinkByteSink(written)), charset, flags);
    pbCharSinkWrite(chars, pbs);
    // The flush comes before the buffer is read, as the sink may still hold bytes, and its result
    // tells whether the conversion has failed.
    std::string bytes =
        pbCharSinkFlush(chars) ? std::string(pb::bytes(Ref(pbBufferByteSinkBuffer(written)))) : "failed";
    EXPECT_EQ(atOnce ? pb::bytes(atOnce) : "failed", bytes);
    return bytes;
}

// Of each charset: how many bytes are defined, and one that tells it from its neighbours.
TEST(SingleByte, Tables) {
    struct {
        int64_t charset, defined;
        uint8_t byte;
        char32_t ch;
    } rows[] = {
        {PB_CHARSET_ASCII, 128, 0x7F, 0x7F},         {PB_CHARSET_ISO_8859_1, 256, 0xFF, 0xFF},
        {PB_CHARSET_ISO_8859_2, 256, 0xFF, 0x2D9},   {PB_CHARSET_ISO_8859_3, 249, 0xA1, 0x126},
        {PB_CHARSET_ISO_8859_4, 256, 0xA2, 0x138},   {PB_CHARSET_ISO_8859_5, 256, 0xF0, 0x2116},
        {PB_CHARSET_ISO_8859_6, 211, 0xAC, 0x60C},   {PB_CHARSET_ISO_8859_7, 253, 0xA4, 0x20AC},
        {PB_CHARSET_ISO_8859_8, 220, 0xE0, 0x5D0},   {PB_CHARSET_ISO_8859_9, 256, 0xDD, 0x130},
        {PB_CHARSET_ISO_8859_10, 256, 0xBD, 0x2015}, {PB_CHARSET_ISO_8859_11, 248, 0xDF, 0xE3F},
        {PB_CHARSET_ISO_8859_13, 256, 0xFF, 0x2019}, {PB_CHARSET_ISO_8859_14, 256, 0xA1, 0x1E02},
        {PB_CHARSET_ISO_8859_15, 256, 0xA4, 0x20AC}, {PB_CHARSET_ISO_8859_16, 256, 0xAA, 0x218},
        {PB_CHARSET_KOI_8R, 256, 0xA3, 0x451},       {PB_CHARSET_MSFT_CP037, 256, 0x25, 0x0A},
        {PB_CHARSET_MSFT_CP437, 256, 0xE6, 0xB5},    {PB_CHARSET_MSFT_CP500, 256, 0x4A, '['},
        {PB_CHARSET_MSFT_CP850, 256, 0xD5, 0x131},   {PB_CHARSET_MSFT_CP852, 256, 0x85, 0x16F},
        {PB_CHARSET_MSFT_CP855, 256, 0x80, 0x452},   {PB_CHARSET_MSFT_CP857, 253, 0x98, 0x130},
        {PB_CHARSET_MSFT_CP860, 256, 0x84, 0xE3},    {PB_CHARSET_MSFT_CP861, 256, 0x8B, 0xD0},
        {PB_CHARSET_MSFT_CP862, 256, 0x80, 0x5D0},   {PB_CHARSET_MSFT_CP863, 256, 0x86, 0xB6},
        {PB_CHARSET_MSFT_CP864, 250, 0x25, 0x66A},   {PB_CHARSET_MSFT_CP865, 256, 0xAF, 0xA4},
        {PB_CHARSET_MSFT_CP866, 256, 0xF0, 0x401},   {PB_CHARSET_MSFT_CP869, 247, 0xE6, 0x3BC},
        {PB_CHARSET_MSFT_CP874, 225, 0x80, 0x20AC},  {PB_CHARSET_MSFT_CP875, 256, 0x6A, '|'},
        {PB_CHARSET_MSFT_CP1026, 256, 0x9D, 0xB8},   {PB_CHARSET_MSFT_CP1250, 251, 0x8C, 0x15A},
        {PB_CHARSET_MSFT_CP1251, 255, 0x88, 0x20AC}, {PB_CHARSET_MSFT_CP1252, 251, 0x80, 0x20AC},
        {PB_CHARSET_MSFT_CP1253, 239, 0xC1, 0x391},  {PB_CHARSET_MSFT_CP1254, 249, 0xD0, 0x11E},
        {PB_CHARSET_MSFT_CP1255, 233, 0xE0, 0x5D0},  {PB_CHARSET_MSFT_CP1256, 256, 0x81, 0x67E},
        {PB_CHARSET_MSFT_CP1257, 244, 0xA8, 0xD8},   {PB_CHARSET_MSFT_CP1258, 247, 0xF2, 0x323},
    };

    // The constants below PB_CHARSET_UTF_8 are the single-byte charsets, so a new one there needs
    // a row here.
    ASSERT_EQ(std::size(rows), size_t(PB_CHARSET_UTF_8));
    Text all;
    // Takes the first 65536 code points but not 0xD800 to 0xDFFF, which all give 27 when shifted
    // by 11.
    for (char32_t ch = 0; ch < 0x10000; ++ch)
        if (ch >> 11 != 0xD800 >> 11) all += {ch, U'\n'};  // by itself, so that nothing combines
    // The encoder composes too, and U+212B for instance turns into U+00C5, so the expected bytes
    // must come from the composed text.
    Ref<PbString> composed = fromUtf32(all);
    pbStringNormalize(&composed, PB_UNICODE_NORMAL_FORM_C);

    for (auto& row : rows) {
        SCOPED_TRACE(row.charset);
        std::map<uint32_t, char> bytes;
        int64_t defined = 0;
        for (int byte = 0; byte < 256; ++byte) {
            // With this flag an undefined byte gives no text instead of U+FFFD, so it can be told
            // apart.
            Text ch = decode(row.charset, std::string(1, char(byte)), PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS);
            if (ch.empty()) continue;
            bytes.emplace(ch[0], char(byte));  // the lowest, where there are several
            ++defined;
        }
        EXPECT_EQ(defined, row.defined);
        EXPECT_EQ(decode(row.charset, std::string(1, char(row.byte))), Text(1, row.ch));

        if (row.charset == PB_CHARSET_MSFT_CP1258) continue;  // it writes many letters as two characters
        std::string expected;
        for (int64_t i = 0; i < pbStringLength(composed); ++i)
            if (auto found = bytes.find(pbStringCharAt(composed, i)); found != bytes.end()) expected += found->second;
        EXPECT_TRUE(encode(row.charset, all, PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS) == expected);
    }
}

TEST(SingleByte, InvalidCharacters) {
    constexpr int64_t abort = PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER,
                      ignore = PB_CHARSET_FLAG_IGNORE_INVALID_CHARACTERS;
    // B stands apart because \x80B would be read as one escape.
    EXPECT_EQ(decode(PB_CHARSET_ASCII,
                     "A\x80"
                     "B"),
              U"A\uFFFDB");
    EXPECT_EQ(decode(PB_CHARSET_ASCII,
                     "A\x80"
                     "B",
                     ignore),
              U"AB");
    EXPECT_EQ(decode(PB_CHARSET_ASCII,
                     "A\x80"
                     "B",
                     abort),
              U"failed");

    // A letter and its accent are composed first, so without a byte for them both become one ? or
    // vanish together. A surrogate pair gives one ? as well, while a lone high surrogate at the
    // end gives nothing, even with abort. The ? is itself converted, hence 0x6F in CP037. In CP864
    // the byte 0x25 is U+066A, so % has none. CP1258 splits U+1EC7 into ê and a tone, but U+1E4D
    // has no such pair. Normalizing also sorts marks, so U+05B0 comes before U+05B1.
    struct {
        int64_t charset;
        Text text;
        int64_t flags;
        std::string bytes;
    } rows[] = {
        {PB_CHARSET_ISO_8859_1, U"e\u0301", 0, "\xE9"},
        {PB_CHARSET_ASCII, U"e\u0301", 0, "?"},
        {PB_CHARSET_ASCII, U"e\u0301", ignore, ""},
        {PB_CHARSET_ASCII, U"ae\u0301", abort, "failed"},
        {PB_CHARSET_ISO_8859_1, U"\u212B", 0, "\xC5"},
        {PB_CHARSET_ISO_8859_1, {0xD83D, 0xDE00}, 0, "?"},
        {PB_CHARSET_ISO_8859_1, {0xD800}, abort, ""},
        {PB_CHARSET_MSFT_CP037, U"\u20AC", 0, "\x6F"},
        {PB_CHARSET_MSFT_CP1252, U"\u20AC", 0, "\x80"},
        {PB_CHARSET_MSFT_CP864, U"%", 0, "?"},
        {PB_CHARSET_MSFT_CP1258, U"\u1EC7\u1E4D", 0, "\xEA\xF2?"},
        {PB_CHARSET_MSFT_CP1255, U"\u05B1\u05B0", 0, "\xC0\xC1"},
    };

    for (auto& row : rows) EXPECT_EQ(encode(row.charset, row.text, row.flags), row.bytes) << row.charset;
}

// Windows-1258 has letters without tones, and five tone marks.
TEST(SingleByte, VietnameseLettersComeBack) {
    for (char32_t letter : std::u32string_view(U"AĂÂEÊIOÔƠUƯYaăâeêioôơuưy")) {
        for (char32_t tone : std::u32string_view(U"\u0300\u0301\u0303\u0309\u0323")) {
            Ref<PbString> written = fromUtf32(Text{letter, tone});
            // Composed, ê with the dot below is the single U+1EC7. It is written as two bytes and
            // may be read back as letter and mark, so both sides are composed before they are
            // compared.
            pbStringNormalize(&written, PB_UNICODE_NORMAL_FORM_C);
            Ref<PbString> read =
                fromUtf32(decode(PB_CHARSET_MSFT_CP1258, encode(PB_CHARSET_MSFT_CP1258, utf32(written))));
            pbStringNormalize(&read, PB_UNICODE_NORMAL_FORM_C);
            EXPECT_EQ(pb::text(read), pb::text(written));
        }
    }
}

// Counts what comes in each call.
struct Blocks {
    static inline std::vector<int64_t> sizes;

    // Accepts two calls and refuses the third, so 4000 characters end after 3 * 1024 bytes: the
    // rest is not offered and the flush fails.
    static int write(PbObj*, const uint8_t*, int64_t count) {
        sizes.push_back(count);
        return sizes.size() < 3;
    }

    static int flush(PbObj*) { return true; }
};

TEST(SingleByte, WritesWholeBlocks) {
    struct {
        size_t length;
        std::vector<int64_t> sizes;
        int isGood;
    } rows[] = {{1024, {1024}, true}, {1025, {1024, 1}, true}, {4000, {1024, 1024, 1024}, false}};

    for (auto& row : rows) {
        Blocks::sizes.clear();
        Ref<PbByteSink> bytes = pb___ByteSinkCreate(Blocks::write, Blocks::flush, nullptr);
        Ref<PbCharSink> chars = pbCharsetCreateCharSink(bytes, PB_CHARSET_ISO_8859_5, 0);
        // U+0430 is one byte in this charset, so characters and bytes count alike; 1025 of them
        // fill one block and leave 1.
        pbCharSinkWrite(chars, fromUtf32(Text(row.length, U'\u0430')));
        EXPECT_EQ(pbCharSinkFlush(chars), row.isGood);
        EXPECT_EQ(Blocks::sizes, row.sizes);
    }
}

TEST(SingleByte, MapsOfOthers) {
    // Adds 0x100 and accepts only results below 0x180, so a gives U+0161, z gives U+017A, and 0xFF
    // is invalid and becomes U+FFFD.
    auto toChar = [](int64_t byte, uint32_t* ch) -> int { return (*ch = uint32_t(byte & 0xFF) + 0x100) < 0x180; };
    // Keeps the low byte, which takes the 0x100 off again. It accepts ? too, since the replacement
    // for U+FFFD goes through the same map.
    auto toByte = [](uint32_t ch, uint8_t* byte) -> int {
        return (*byte = uint8_t(ch)) && (ch >> 8 == 1 || ch == '?');
    };
    Ref<PbBufferByteSource> bytes = pbBufferByteSourceCreate(Ref(buffer("a\xFFz")));
    Ref<PbString> text = pbStringCreate();
    pbCharSourceRead(Ref(pb___CharsetMapCharSourceCreate(Ref(pbBufferByteSourceByteSource(bytes)), 0, toChar)), &text,
                     -1);
    EXPECT_TRUE(pbStringEquals(text, fromUtf32(U"\u0161\uFFFD\u017A")));

    Ref<PbBufferByteSink> sink = pbBufferByteSinkCreate();
    // Nothing is flushed here; the temporary sink is released at the end of the statement, and the
    // bytes must be in the buffer by then.
    pbCharSinkWrite(Ref(pb___CharsetMapCharSinkCreate(Ref(pbBufferByteSinkByteSink(sink)), 0, toByte)), text);
    EXPECT_EQ(pb::bytes(Ref(pbBufferByteSinkBuffer(sink))), "a?z");
    uint8_t byte;
    // Such a value must be refused and not cut down to the byte 0xFF.
    EXPECT_EQ(pb___CharsetAsciiMapCharToByte(UINT32_MAX, &byte), 0);
    EXPECT_DEATH(pb___CharsetMsftCp869MapByteToChar(0x80, nullptr), "charOut");
}
