/*
 * Pins down the older formats byte by byte: the encoder and decoder for single items, the binary
 * form of stores and the line-based text form. Expected bytes are written as hex digits and turned
 * into data by hex, while stores are compared through their standard text. Each format is tried in
 * both directions, then with input the encoder would not write, to fix what is tolerated and what
 * is refused. A decoder keeps its position and error state between calls, so items must be read in
 * the order they were written.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

// Bytes as pairs of digits; blanks are ignored.
static std::string hex(std::string_view digits) {
    std::string bytes;
    // Blanks may separate pairs but not split one, because two characters are taken from the first
    // digit found.
    for (size_t at = 0; (at = digits.find_first_not_of(' ', at)) != digits.npos; at += 2)
        bytes += char(std::stoi(std::string(digits.substr(at, 2)), nullptr, 16));
    return bytes;
}

static New<PbDecoder> decoderOf(std::string_view digits) { return pbDecoderCreate(Ref(pb::buffer(hex(digits)))); }

static New<PbStore> storeOf(std::string_view text) { return pbStoreTryDecode(Ref(pb::buffer(text)), nullptr, nullptr); }

// Turns a null store into "none", so a failed decode shows up as a plain mismatch.
static std::string standardText(PbStore* store) { return store ? shown(store) : "none"; }

TEST(Legacy, Integers) {
    // The first byte holds the sign in its top bit and the number of magnitude bytes below it; the
    // magnitude follows, highest byte first. So -256 is 82 01 00, and 0 needs no magnitude at all.
    struct {
        int64_t value;
        const char* code;
    } cases[] = {{0, "00"},
                 {1, "01 01"},
                 {-1, "81 01"},
                 {127, "01 7F"},
                 {255, "01 FF"},
                 {256, "02 01 00"},
                 {-256, "82 01 00"},
                 {INT64_MAX, "08 7F FF FF FF FF FF FF FF"},
                 {INT64_MIN, "88 80 00 00 00 00 00 00 00"}};

    for (const auto& c : cases) {
        Ref<PbEncoder> enc = pbEncoderCreate();
        pbEncoderEncodeInt(enc, c.value);
        EXPECT_EQ(pb::bytes(Ref(pbEncoderBuffer(enc))), hex(c.code)) << c.value;
    }

    // Spellings the encoder does not produce. A negative zero and leading zero bytes are accepted.
    // 7F says that the length follows as an integer of its own: 7F 01 01 05 has length 1 and value
    // 5. That length must not be negative or start with 7F again, and a value beyond 64 bits or
    // cut short is refused.
    struct {
        const char* code;
        int64_t value;
        bool isValid;
    } others[] = {{"80", 0, true},
                  {"02 00 05", 5, true},
                  {"09 00 7F FF FF FF FF FF FF FF", INT64_MAX, true},
                  {"88 80 00 00 00 00 00 00 00", INT64_MIN, true},
                  {"7F 01 01 05", 5, true},
                  {"7F 00", 0, true},
                  {"09 01 00 00 00 00 00 00 00 00", 0, false},
                  {"02 01", 0, false},
                  {"7F 81 01 05", 0, false},
                  {"7F 7F 01 01 01 05", 0, false},
                  {"", 0, false}};

    for (const auto& c : others) {
        Ref<PbDecoder> dec = decoderOf(c.code);
        // Starts at 9 so that the 0 expected after a failure must have been written by the call.
        int64_t value = 9;
        EXPECT_EQ(pbDecoderTryDecodeInt(dec, &value), c.isValid) << c.code;
        EXPECT_EQ(value, c.value) << c.code;
        EXPECT_EQ(pbDecoderError(dec), !c.isValid) << c.code;
        // Holds for failures too: an error uses up the rest of the input.
        EXPECT_EQ(pbDecoderRemaining(dec), 0) << c.code;
    }
    // If each 7F could ask for another length, this would nest ten million deep. It has to fail
    // instead.
    Ref<PbDecoder> chained = pbDecoderCreate(Ref(pb::buffer(std::string(10'000'000, '\x7F'))));
    EXPECT_FALSE(pbDecoderTryDecodeInt(chained, nullptr));
}

TEST(Legacy, Texts) {
    Ref<PbEncoder> enc = pbEncoderCreate();
    pbEncoderEncodeString(enc, Ref(pb::string("A\u00E9\u20AC\U0001F600\U0010FFFF")));
    // The length 5 counts characters, not bytes. A character below 80 takes one byte; others take
    // 80 plus the bits above the lower 16, then two bytes. U+1F600 thus becomes 81 F6 00.
    std::string code = hex("01 05 41 80 00 E9 80 20 AC 81 F6 00 90 FF FF");
    EXPECT_EQ(pb::bytes(Ref(pbEncoderBuffer(enc))), code);
    Ref<PbDecoder> dec = pbDecoderCreate(Ref(pbEncoderBuffer(enc)));
    Ref<PbString> pbs;
    EXPECT_TRUE(pbDecoderTryDecodeString(dec, &pbs));
    EXPECT_EQ(pbDecoderRemaining(dec), 0);
    EXPECT_EQ(pb::text(pbs), "A\u00E9\u20AC\U0001F600\U0010FFFF");

    // The three-byte form is accepted even for a character that fits into one.
    dec = decoderOf("01 01 80 00 41");
    EXPECT_TRUE(pbDecoderTryDecodeString(dec, &pbs));
    EXPECT_EQ(pb::text(pbs), "A");
    // In order: a lead byte with an excess bit, a character above U+10FFFF, fewer characters than
    // announced, a negative length, and a character cut short.
    for (const char* bad : {"01 01 A0 00 41", "01 01 91 00 00", "01 02 41", "81 01", "01 01 80 00"}) {
        dec = decoderOf(bad);
        EXPECT_FALSE(pbDecoderTryDecodeString(dec, &pbs)) << bad;
        EXPECT_TRUE(pbDecoderError(dec)) << bad;
        // pbs held A from the decoding above, so a failure must clear it.
        EXPECT_FALSE(pbs) << bad;
    }
}

TEST(Legacy, EverythingComesBack) {
    Ref<PbIdentifier> id = pbIdentifierCreate(), readId;
    Ref<PbVector> vec = pbVectorCreate(), readVec;
    pbVectorAppendInt(&vec, 7);
    Ref<PbStore> store = storeOf("a { b 1 }"), readStore;
    Ref<PbEncoder> enc = pbEncoderCreate();
    // Any nonzero value is meant to come back as 1, which the 5 shows.
    pbEncoderEncodeBool(enc, 5);
    pbEncoderEncodeIdentifier(enc, id);
    pbEncoderEncodeOptionalStringVector(enc, vec);
    pbEncoderEncodeOptionalStore(enc, store);
    pbEncoderEncodeOptionalBuffer(enc, nullptr);
    pbEncoderWriteOne(enc, 2);

    Ref<PbDecoder> dec = pbDecoderCreate(Ref(pbEncoderBuffer(enc)));
    int b;
    // Filled beforehand to prove that decoding an absent buffer resets the reference to null.
    Ref<PbBuffer> buf = pb::buffer("old");
    EXPECT_TRUE(pbDecoderTryDecodeBool(dec, &b));
    EXPECT_EQ(b, 1);
    EXPECT_TRUE(pbDecoderTryDecodeIdentifier(dec, &readId));
    EXPECT_TRUE(pbIdentifierEquals(id, readId));
    EXPECT_TRUE(pbDecoderTryDecodeOptionalStringVector(dec, &readVec));
    EXPECT_EQ(pb::text(Ref(pbVectorToString(readVec))), "<7>");
    EXPECT_TRUE(pbDecoderTryDecodeOptionalStore(dec, &readStore));
    // The integer 1 comes back as a quoted string: this format does not keep the kind of a value.
    EXPECT_EQ(standardText(readStore), "a {\n    b \"1\"\n}\n");
    EXPECT_TRUE(pbDecoderTryDecodeOptionalBuffer(dec, &buf));
    EXPECT_FALSE(buf);
    EXPECT_EQ(pbDecoderRemaining(dec), 2);
    // The two bytes left are no boolean, and the failed attempt moves the offset to the end.
    EXPECT_FALSE(pbDecoderTryDecodeBool(dec, &b));
    EXPECT_EQ(pbDecoderOffset(dec), pbDecoderLength(dec));

    dec = decoderOf("01 01 58 81 05");  // no identifier, then a vector of less than nothing
    EXPECT_FALSE(pbDecoderTryDecodeIdentifier(dec, &readId));
    // The string X was read properly and is merely no identifier, so the decoder stays usable. The
    // length of -5 that follows gives an empty vector, not an error.
    EXPECT_FALSE(pbDecoderError(dec));
    EXPECT_TRUE(pbDecoderTryDecodeStringVector(dec, &readVec));
    EXPECT_EQ(pbVectorLength(readVec), 0);
}

TEST(Legacy, BinaryStores) {
    // A store is its number of members, then for each the name, a flag byte with the value if
    // there is one, and a flag byte with the nested store if there is one. In the first code, 01
    // 01 01 31 00 after the name a is the value "1" and no store.
    struct {
        const char *text, *code;
    } cases[] = {
        {"a \"1\"\nb { c \"x\" }", "01 02 01 01 61 01 01 01 31 00 01 01 62 00 01 01 01 01 01 63 01 01 01 78 00"},
        {"name \"caf\u00E9\"\nsub {}", "01 02 01 04 6E 61 6D 65 01 01 04 63 61 66 80 00 E9 00 01 03 73 75 62 00 01 00"},
    };

    for (const auto& c : cases) {
        Ref<PbStore> store = storeOf(c.text);
        Ref<PbBuffer> buf = pbStoreLegacyBinaryEncodeToBuffer(store);
        EXPECT_EQ(pb::bytes(buf), hex(c.code));
        EXPECT_EQ(standardText(Ref(pbStoreLegacyBinaryTryDecodeFromBuffer(buf))), standardText(store));
        pbBufferAppendByte(&buf, 0);
        // Decoding from a buffer demands that all bytes are used, so one extra byte gives null.
        // From a decoder, as below, the rest simply remains.
        EXPECT_EQ(Ref(pbStoreLegacyBinaryTryDecodeFromBuffer(buf)), nullptr);
    }
    // A value and a store: the store stays. An address that is none: an error.
    Ref<PbDecoder> dec = decoderOf("01 01 01 01 61 01 01 01 31 01 00 55");
    EXPECT_EQ(standardText(Ref(pbStoreLegacyBinaryTryDecodeFromDecoder(dec))), "a {}\n");
    EXPECT_EQ(pbDecoderRemaining(dec), 1);
    EXPECT_EQ(Ref(pbStoreLegacyBinaryTryDecodeFromDecoder(Ref(decoderOf("01 01 01 01 2F 00 00")))), nullptr);

    for (int depth : {100, 101}) {
        Ref<PbStore> store = pbStoreCreate();
        // Wraps the empty store depth - 1 times, giving depth stores in all. 100 of them are read
        // back and 101 are refused.
        for (int i = 1; i < depth; ++i) {
            Ref<PbStore> outer = pbStoreCreate();
            pbStoreSetStoreCstr(&outer, "a", -1, store);
            store = outer;
        }
        store = pbStoreLegacyBinaryTryDecodeFromBuffer(Ref(pbStoreLegacyBinaryEncodeToBuffer(store)));
        EXPECT_EQ(store != nullptr, depth == 100);
    }
}

static New<PbStore> fromLegacyText(std::string_view text) {
    return pbStoreLegacyTextTryDecodeFromBuffer(Ref(pb::buffer(text)), PB_CHARSET_UTF_8, 0, 255);
}

TEST(Legacy, TextStores) {
    // Blanks around a name are dropped, those after the equals sign are kept. A trailing dot makes
    // an empty store, and a backslash keeps a dot inside a name. Malformed lines are skipped
    // without failing the rest. Once a has members, a plain value for it is ignored. A percent
    // sign is doubled or followed by six digits of a character; %41 and %110000 are no such code
    // and stay as they are.
    struct {
        std::string text;
        const char* result;
    } cases[] = {
        {"a=1\nb.c=x", "a \"1\"\nb {\n    c \"x\"\n}\n"},
        {"sub.\na.b.", "a {\n    b {}\n}\nsub {}\n"},
        {"  a  = x", "a \" x\"\n"},
        {"x\\.y.z\\.=1", "x.y {\n    z. \"1\"\n}\n"},
        {"=x\nno member\na\\b=1\na/b=1\n.a=1\na\\", ""},
        {"a=1\na.b=2\na=3\na.c=4", "a {\n    b \"2\"\n    c \"4\"\n}\n"},
        {"a=%%%00000a%41%110000%%", "a \"%\\00000A%41%110000%\"\n"},
        {"a=%-00001%+00041", "a \"%-00001A\"\n"},
    };

    for (const auto& c : cases) EXPECT_EQ(standardText(Ref(fromLegacyText(c.text))), c.result) << c.text;

    Ref<PbStore> store = storeOf("a.b { c \"50%\\00000a\u2028x=1\" }\nd [ 1 {} ]");
    Ref<PbBuffer> buf = pbStoreLegacyTextTryEncodeToBuffer(store, PB_CHARSET_UTF_8, 0, PB_NLF_FLAG_LF);
    // The percent sign is doubled, and line breaks in the value, U+2028 included, are escaped so
    // that each entry stays on one line. Array elements are named by their index.
    EXPECT_EQ(pb::bytes(buf), "a\\.b.c=50%%%00000a%002028x=1\nd.0=1\nd.1.\n");
    // The array d returns as a store with members 0 and 1, since the text does not tell the two
    // apart.
    EXPECT_EQ(standardText(Ref(fromLegacyText(pb::bytes(buf)))),
              "a.b {\n    c \"50%\\00000A\u2028x=1\"\n}\nd {\n    0 \"1\"\n    1 {}\n}\n");
    // Here each entry is a string of its own, and U+2028 stays unescaped, while the LF is still
    // written as %00000a.
    Ref<PbVector> vec = pbStoreLegacyTextEncodeToStringVector(store);
    EXPECT_EQ(pb::text(Ref(pbVectorToString(vec))), "<a\\.b.c=50%%%00000a\u2028x=1, d.0=1, d.1.>");

    std::string deep(2 * 99, 'a');  // 99 stores, and a member in the last one, are read
    for (size_t i = 1; i < deep.size(); i += 2) deep[i] = '.';
    EXPECT_TRUE(standardText(Ref(fromLegacyText(deep + "a=1"))).find("\"1\"") != std::string::npos);
    // One more level makes 100 stores, and the member in the last one is no longer found.
    EXPECT_FALSE(standardText(Ref(fromLegacyText("a." + deep + "a=1"))).find("\"1\"") != std::string::npos);
}
