/*
 * Checks the text header that can stand in front of data: a separator line, an indicator line with
 * type and optional module version, a store in standard text, and a closing separator line. The
 * tests write and read it as a plain header, as a store header that also names the encoding of the
 * store behind it, and as a wrapper around byte streams. The last tests read stored files and show
 * how the encoding is found when no header names it. Locations count lines from the top of the
 * whole text, header included.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/files.h"
#include "support/values.h"

// This is the separator as written. Reading is more lenient: three "=" are enough, and blanks may
// follow them.
static const std::string line = std::string(72, '=') + "\n";

static New<PbHeader> headerOf(const char* type) { return pbHeaderCreate(Ref(pb::string(type))); }

TEST(Header, Example) {
    Ref<PbStoreHeader> sth = pbStoreHeaderCreate(Ref(pb::string("CS_CONFIG")));
    pbStoreHeaderSetModuleVersion(&sth, Ref(pbModuleVersionCreate(1, 0, 0, 0)));
    pbStoreHeaderSetEncoding(&sth, PB_STORE_ENCODING_STANDARD);
    Ref<PbStore> store = pbStoreCreate();
    pbStoreSetValueIntCstr(&store, "a", -1, 1);
    std::string text = line + "CS_CONFIG 1.0\nencoding \"PB_STORE_ENCODING_STANDARD\"\n" + line + "a 1\n";
    EXPECT_EQ(pb::bytes(Ref(pbStoreEncode(store, sth))), text);

    Ref<PbStoreHeader> read;
    store = pbStoreTryDecode(Ref(pb::buffer(text)), nullptr, &read);
    EXPECT_EQ(printed(pbStoreLocation(store)), "(5,1)");
    EXPECT_TRUE(pbStoreHeaderIsType(read, Ref(pb::string("CS_CONFIG"))));
    EXPECT_EQ(pbStoreHeaderEncoding(read), PB_STORE_ENCODING_STANDARD);
    EXPECT_EQ(pb::text(Ref(pbModuleVersionToString(Ref(pbStoreHeaderModuleVersion(read))))), "1.0");
    // A failed decode also clears the header passed in, which still held the one from the read
    // before.
    EXPECT_EQ(Ref(pbStoreTryDecode(Ref(pb::buffer(line + "X\n")), nullptr, &read)), nullptr);
    EXPECT_EQ(read, nullptr);
}

TEST(Header, Reading) {
    // The line end after the first separator sets the one expected after the last. With CR in
    // front, "===\r\nx" gives up only its CR, and the LF goes to the data; with CR LF in front, a
    // bare LF there is an error, and so is the end of the text. Blank lines and a byte order mark
    // may come before the header, and those lines still count in the locations.
    struct {
        std::string text;
        const char* result;  // place and text of the trailing data, or the error
    } cases[] = {
        {line + "CS_CONFIG\n" + line, "(4): "},
        {"\uFEFF \n\t\n=== \nCS_CONFIG\n====\t\nx\ny", "(6): x\ny"},
        {"===\r\nA 4#2.0\r\na 1\r\n===\r\nx", "(5): x"},
        {"===\rA\r===\r\nx", "(4): \nx"},
        {"===\nA\n===\u0085", "(3): error: trailing separator line NLF unexpected"},
        {"===\r\nA\r\n===\n", "(3): error: trailing separator line NLF unexpected"},
        {"===\nA\n===", "(3): error: trailing separator line NLF unexpected"},
        {"", "(1): error: leading separator line missing"},
        {"\n \n", "(3): error: leading separator line missing"},
        {"==\nA\n==\n", "(1): error: leading separator line missing"},
        {"x\n===\nA\n===\n", "(1): error: leading separator line missing"},
        {"===\nA B C\n===\n", "(2): error: indicator line malformed"},
        {"===\n\xFF\n===\n", "(2): error: indicator line malformed"},
        {"===\nA", "(2): error: indicator line malformed"},
        {"===\na-b\n===\n", "(2): error: type invalid"},
        {"===\n\n===\n", "(2): error: type invalid"},
        {"===\nA x\n===\n", "(2): error: module version invalid"},
        {"===\nA\na 1\n", "(4): error: trailing separator line missing"},
        {"===\nA\na 1", "(3): error: trailing separator line missing"},
    };

    for (const auto& c : cases) {
        Ref<PbHeaderDecodeResult> res = pbHeaderDecode(Ref(pb::buffer(c.text)), nullptr);
        if (pbHeaderDecodeResultIsError(res)) {
            EXPECT_EQ(printed(pbHeaderDecodeResultErrorToMessage(res)), c.result) << c.text;
        } else {
            Ref<PbBuffer> trailing = pbHeaderDecodeResultTrailing(res);
            std::string location = printed(pbHeaderDecodeResultTrailingBaseLocation(res));
            EXPECT_EQ(location + ": " + std::string(pb::bytes(trailing)), c.result) << c.text;
        }
    }
}

// A line separator in a text must not begin a line, which "===" would make the end of the header.
TEST(Header, AnyTextFitsIn) {
    Ref<PbHeader> hdr = headerOf("TEST");
    Ref<PbStore> store = pbStoreCreate();
    pbStoreSetValueCstr(&store, "a", -1, Ref(pb::string("\u2028===\u2029\u0085\n")));
    pbHeaderSetStore(&hdr, store);
    Ref<PbBuffer> buf = pbHeaderEncode(hdr);
    // Escapes have six hexadecimal digits each, so the "===" behind the first one cannot be taken
    // for a part of it.
    EXPECT_EQ(pb::bytes(buf), line + "TEST\na \"\\002028===\\002029\\000085\\00000A\"\n" + line);
    // Decoding takes the header off the front of the buffer and leaves the data, of which there is
    // none here.
    Ref<PbHeader> read = pbHeaderTryDecode(&buf, nullptr);
    EXPECT_EQ(pb::bytes(buf), "");
    Ref<PbString> text = pbStoreValueCstr(Ref(pbHeaderStore(read)), "a", -1);
    EXPECT_EQ(pb::text(text), "\u2028===\u2029\u0085\n");
}

TEST(Header, Information) {
    Ref<PbStoreHeader> sth = pbStoreHeaderCreateFromSort(pbStoreSort(), PB_TRUE);
    pbStoreHeaderGenerateInfo(&sth);
    Ref<PbHeader> hdr = pbStoreHeaderEncodeToHeader(sth);
    EXPECT_TRUE(pbHeaderIsTypeSort(hdr, pbStoreSort()));
    EXPECT_TRUE(pbHeaderHasModuleVersion(hdr));
    Ref<PbHeaderInfo> info = pbStoreHeaderInfo(Ref(pbStoreHeaderTryDecodeFromHeader(hdr)));
    EXPECT_EQ(pb::text(Ref(pbHeaderInfoProductName(info))), "marovex");
    EXPECT_TRUE(pbStoreEquals(Ref(pbHeaderInfoStore(info)), Ref(pbHeaderInfoStore(Ref(pbStoreHeaderInfo(sth))))));
    EXPECT_TRUE(pbHeaderInfoHasGenerateTime(info));
    EXPECT_TRUE(pbHeaderInfoHasProductBuildTime(info));

    // Each store replaces the one in the header made above, whose type and version stay. An
    // encoding may be given by number or by name, and -1 means that none is given. A product
    // version of two parts fails to restore and costs only the info, but an unknown encoding name
    // makes the whole header unreadable.
    struct {
        const char* store;
        bool isHeader, hasInfo;
        int64_t encoding;
    } cases[] = {
        {"info { productVersion \"1.2.3\" }\nencoding 1", true, true, PB_STORE_ENCODING_JSON},
        {"info { productVersion \"1.2\" }\nother 5", true, false, -1},  // what does not restore is left out
        {"encoding \"PB_STORE_ENCODING_FOO\"", false, false, -1},
    };

    for (const auto& c : cases) {
        pbHeaderSetStore(&hdr, Ref(pbStoreTryDecode(Ref(pb::buffer(c.store)), nullptr, nullptr)));
        sth = pbStoreHeaderTryDecodeFromHeader(hdr);
        ASSERT_EQ(sth != nullptr, c.isHeader) << c.store;
        // Without a header there is nothing more to ask, as the next two calls need one.
        if (!sth) continue;
        EXPECT_EQ(pbStoreHeaderHasInfo(sth), c.hasInfo) << c.store;
        EXPECT_EQ(pbStoreHeaderEncoding(sth), c.encoding) << c.store;
    }
}

TEST(Header, InFrontOfAStream) {
    Ref<PbHeader> hdr = headerOf("TEST");
    Ref<PbStore> store = pbStoreCreate();
    pbStoreSetValueCstr(&store, "large", -1, Ref(pb::string(std::string(20000, 'x'))));
    pbHeaderSetStore(&hdr, store);
    Ref<PbBufferByteSink> written = pbBufferByteSinkCreate();
    std::string data(50000, 'y');
    {
        // The block ends the life of both sinks before the buffer is read. A sink is flushed when
        // it is freed, so without this some bytes might still be waiting in it.
        Ref<PbHeaderByteSink> hbs = pbHeaderByteSinkCreate(Ref(pbBufferByteSinkByteSink(written)), hdr);
        pbByteSinkWrite(Ref(pbHeaderByteSinkByteSink(hbs)), Ref(pb::buffer(data)));
    }
    auto open = [](PbBuffer* buf, int keepBroken) {
        Ref<PbByteSource> bs = pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(buf)));
        return pbHeaderByteSourceCreate(bs, keepBroken, nullptr);
    };
    // Skips first and then reads the rest. An error takes the place of the bytes, so that one
    // comparison covers both outcomes.
    auto readAll = [](PbHeaderByteSource* hbs, int64_t skipped) {
        Ref<PbByteSource> bs = pbHeaderByteSourceByteSource(hbs);
        Ref<PbBuffer> buf = pbBufferCreate();
        EXPECT_EQ(pbByteSourceSkip(bs, skipped), skipped);
        pbByteSourceRead(bs, &buf, -1);
        return std::string(pbByteSourceError(bs) ? "error" : pb::bytes(buf));
    };
    Ref<PbHeaderByteSource> hbs = open(Ref(pbBufferByteSinkBuffer(written)), PB_FALSE);
    ASSERT_TRUE(pbHeaderByteSourceHasHeader(hbs));
    // The long text is a single line, so the header still has four lines and the data begins on
    // the fifth.
    EXPECT_EQ(printed(pbHeaderByteSourceBaseLocation(hbs)), "(5)");
    EXPECT_EQ(readAll(hbs, 40000), data.substr(40000));

    Ref<PbBuffer> broken = pb::buffer("===\nTEST\n");
    hbs = open(broken, PB_FALSE);
    EXPECT_EQ(pbHeaderDecodeErrorCode(Ref(pbHeaderByteSourceDecodeError(hbs))), PB_HEADER_DECODE_ERROR_CODE_HEADER_END);
    EXPECT_EQ(readAll(hbs, 0), "error");
    // When broken headers are kept, the bytes already read in search of the header come out again
    // from the first one. Otherwise the source is in error from the start.
    EXPECT_EQ(readAll(Ref(open(broken, PB_TRUE)), 0), "===\nTEST\n");
}

// Files that were written once are read for ever, and written again as they were.
TEST(StoredFile, ComesBackByteForByte) {
    for (const char* name : {"standard", "json", "legacy_text", "legacy_binary"}) {
        std::string bytes = contentOf(std::string("tests/pb/data/") + name + ".store");
        Ref<PbStoreHeader> sth;
        // The header read here is handed back to the encoder, as it carries what the store alone
        // does not tell, such as the encoding.
        Ref<PbStore> store = pbStoreTryDecode(Ref(pb::buffer(bytes)), nullptr, &sth);
        ASSERT_TRUE(store) << name;
        EXPECT_EQ(pb::bytes(Ref(pbStoreEncode(store, sth))), bytes);
        EXPECT_EQ(pbStoreLength(store), 6) << name;
    }
}

TEST(StoredFile, Recognition) {
    const std::string header = "===\nTEST\n===\n";

    // Without a named encoding the content decides, but a named one is binding: "a 1" reads well
    // by itself and fails as legacy binary. The binary row gives its length of 10 because the text
    // ends in a zero byte, which must be part of it. The JSON name with a space in it does not
    // make it into the store.
    struct {
        std::string text;
        const char* result;  // in standard text, or the error
    } cases[] = {
        {"a 1", "a 1\n"},
        {"a=1", "a \"1\"\n"},
        {std::string("\1\1\1\1a\1\1\1b\0", 10), "a \"b\"\n"},
        {"{\"a\": 1, \"b c\": 2}", "a 1\n"},
        {" [\"a\", 1]", "[\n    \"a\"\n    1\n]\n"},  // in standard text, the comma would be a number
        {"what is this?", ""},                        // any line may be legacy text, and this one says nothing
        {header + "a 1", "a 1\n"},
        {header + "a.b=1\n\nc.", "a {\n    b \"1\"\n}\nc {}\n"},
        {header, ""},
        {header + "a {\n    b \"priv", "error: invalid store encoding"},  // cut off
        {"===\nTEST\nencoding \"PB_STORE_ENCODING_LEGACY_BINARY\"\n===\na 1", "error: invalid binary store encoding"},
        {"===\nTEST\nencoding 1\n===\n{\n1}", "(6,1): error: unexpected JSON token"},
        {"===\nTEST\nencoding \"NONE\"\n===\na 1", "error: header malformed"},
        {"===\nTEST\na 1", "(3): error: trailing separator line missing"},
    };

    for (const auto& c : cases) {
        Ref<PbStoreDecodeResult> res = pbStoreDecode(Ref(pb::buffer(c.text)), nullptr);
        Ref<PbStore> store = pbStoreDecodeResultStore(res);
        EXPECT_EQ(store ? shown(store) : printed(pbStoreDecodeErrorToMessage(Ref(pbStoreDecodeResultError(res)))),
                  c.result)
            << c.text;
    }
}
