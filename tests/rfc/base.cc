/*
 * Encodes bytes in base 16 and base 64 and decodes them again, from strings as well as from
 * buffers. Decoding is strict and gives null for malformed input, while an unknown encoding ends
 * the process. Options add line breaks to the output.
 */
#include <gtest/gtest.h>
#include "pb/io/pb_nlf_flags.h"
#include "rfc/rfc.h"
#include "support/values.h"

static Ref<PbBuffer> bytes(std::string_view bytes) { return pb::buffer(bytes); }

TEST(Base, ThereAndBack) {
    // The last case states its length because its first byte is zero, which would otherwise end
    // the literal.
    const struct {
        std::string_view bytes, base16, base64;
    } cases[] = {
        {"", "", ""},
        {"f", "66", "Zg=="},
        {"fo", "666F", "Zm8="},
        {"foo", "666F6F", "Zm9v"},
        {"foob", "666F6F62", "Zm9vYg=="},
        {"fooba", "666F6F6261", "Zm9vYmE="},
        {"foobar", "666F6F626172", "Zm9vYmFy"},
        {{"\0\xFB\xFF\x10", 4}, "00FBFF10", "APv/EA=="},
    };

    for (const auto& c : cases) {
        for (auto [encoding, expected] : {std::pair(RFC_BASE_16, c.base16), std::pair(RFC_BASE_64, c.base64)}) {
            EXPECT_EQ(pb::text(Ref(rfcBaseEncodeToString(bytes(c.bytes), encoding))), expected);
            EXPECT_EQ(pb::bytes(Ref(rfcBaseTryDecodeString(text(expected), encoding))), c.bytes);
            EXPECT_EQ(pb::bytes(Ref(rfcBaseTryDecode(bytes(expected), encoding))), c.bytes);
        }
    }
    // Lower-case digits are read too, though the encoder writes capitals.
    EXPECT_EQ(pb::bytes(Ref(rfcBaseTryDecodeString(text("6a6B"), RFC_BASE_16))), "jk");
    // Z and h are 25 and 33, together 011001 100001. The first eight bits are "f"; the other four
    // are ignored even though they are not zero.
    EXPECT_EQ(pb::bytes(Ref(rfcBaseTryDecodeString(text("Zh=="), RFC_BASE_64))), "f");  // left-over bits
}

TEST(Base, RefusesWhatIsNotEncoded) {
    // Groups must be complete, with padding only at the very end, and not even white space is
    // skipped.
    for (const char* refused : {"QUJD-", "QUJD====", "QUJ", "QQ=", "Q===", "====", "=", "QUJD\r\n", " QUJD", "QU=D",
                                "QQ==QUJD", "QUJ\xC3\xA9", "QUJ_", "\xF0\x9F\x98\x80"}) {
        EXPECT_FALSE(Ref(rfcBaseTryDecodeString(text(refused), RFC_BASE_64))) << refused;
        EXPECT_FALSE(Ref(rfcBaseTryDecode(bytes(refused), RFC_BASE_64))) << refused;
    }
    for (const char* refused : {"6", "6G", "66 6F", "6=", "==", "6\xC3\xA9"})
        EXPECT_FALSE(Ref(rfcBaseTryDecodeString(text(refused), RFC_BASE_16))) << refused;
    EXPECT_DEATH(Ref(rfcBaseEncodeToString(bytes("f"), 1)), "RFC_BASE_OK\\( encoding \\)");
}

TEST(Base, Lines) {
    Ref<RfcBaseOptions> opt = rfcBaseOptionsCreate();
    auto encode = [&](size_t count) {
        return std::string(pb::bytes(Ref(rfcBaseEncodeWithOptions(bytes(std::string(count, '\0')), RFC_BASE_64, opt))));
    };
    const std::string line(64, 'A');
    // 48 zero bytes fill 64 characters; the 49th needs a group of its own, AA==.
    EXPECT_EQ(encode(49), line + "AA==");

    rfcBaseOptionsSetOutputLineLength(&opt, 64);
    EXPECT_EQ(encode(49), line + "\r\nAA==");
    rfcBaseOptionsSetFlags(&opt, RFC_BASE_FLAG_END_LAST_LINE);
    // Empty output has no last line to end.
    EXPECT_EQ(encode(0), "");
    // 47 bytes leave two for the last group, so the line is 63 letters and one "=".
    EXPECT_EQ(encode(47), line.substr(1) + "=\r\n");
    EXPECT_EQ(encode(48), line + "\r\n");
    EXPECT_EQ(encode(49), line + "\r\nAA==\r\n");
    rfcBaseOptionsSetOutputNlf(&opt, PB_NLF_FLAG_LF);
    EXPECT_EQ(encode(49), line + "\nAA==\n");
}
