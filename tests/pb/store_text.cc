/*
 * Checks the headerless text form of a store in both directions. Most tests go through decoded(),
 * which turns text into a store and that store back into text, so one expected string shows both
 * what was understood and how it is written in standard form. On failure the same function gives
 * the error message with line and column, which lets good and bad input share one table. The last
 * test looks at the positions that decoding attaches to stores and values.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

// The store in standard text again, or the message of the error.
static std::string decoded(std::string_view text) {
    Ref<PbStoreDecodeResult> res =
        pbStoreDecodeHeaderless(Ref(pb::buffer(text)), nullptr, PB_STORE_ENCODING_HEADERLESS_STANDARD);
    // A null store means that decoding failed, and only then is the error asked for.
    if (Ref<PbStore> store = pbStoreDecodeResultStore(res)) return shown(store);
    return printed(pbStoreDecodeErrorToMessage(Ref(pbStoreDecodeResultError(res))));
}

TEST(StoreText, Example) {
    Ref<PbStore> store = pbStoreCreate();
    // Shares the empty store. Later changes to store leave sub empty, so it can serve as "none"
    // first and get its own member "x" afterwards.
    Ref<PbStore> sub = store;
    Ref<PbStore> servers = pbStoreCreateArray();
    pbStoreSetValueIntCstr(&store, "count", -1, 3);
    pbStoreSetValueNullCstr(&store, "empty", -1);
    pbStoreSetValueBoolCstr(&store, "enabled", -1, 1);
    pbStoreSetValueCstr(&store, "name", -1, Ref(pb::string("alpha beta")));
    pbStoreSetStoreCstr(&store, "none", -1, sub);
    pbStoreSetValueRealCstr(&store, "ratio", -1, 0.5);
    pbStoreAppendValue(&servers, Ref(pb::string("a")));
    pbStoreAppendValueInt(&servers, 5);
    pbStoreSetStoreCstr(&store, "servers", -1, servers);
    pbStoreSetValueCstr(&sub, "x", -1, Ref(pb::string("1")));
    pbStoreSetStoreCstr(&store, "sub", -1, sub);
    std::string text = R"(count   3
empty   null
enabled true
name    "alpha beta"
none    {}
ratio   0.500000
servers [
    "a"
    5
]
sub {
    x "1"
}
)";
    EXPECT_EQ(shown(store), text);
    EXPECT_EQ(decoded(text), text);
    EXPECT_EQ(shown(Ref(pbStoreCreate())), "");
    // An empty array keeps its brackets at the top level, since without them it would read back as
    // an empty keyed store.
    EXPECT_EQ(shown(Ref(pbStoreCreateArray())), "[\n]\n");
}

TEST(StoreText, Reading) {
    constexpr const char* a = "a \"1\"\n";
    constexpr const char* list = "[\n    1\n    2\n    3\n]\n";

    // Results that start with "(" are errors with line and column. An unquoted token runs on to
    // the next white space: in "x {y 1}" the brace belongs to "1}", so the input ends at column 8
    // with the store still open, while "x {y 1 }" is complete. An escape has six hexadecimal
    // digits, as in \00000a for a line feed, and \110000 fails for lying above 10FFFF. U+2028 and
    // U+2029 each begin a new line, which puts the character after them at (3,1).
    struct {
        std::string text;
        const char* result;
    } cases[] = {
        {"", ""},
        {" \n# a {\r\n", ""},
        {"{}\n# end", ""},
        {"[]", "[\n]\n"},
        {"a \"1\"", a},
        {"\uFEFFa\u3000\"1\"#b\u0085", a},
        {"{ a \"1\" }", a},
        {"a 007", "a 7\n"},
        {"a +5", "a 5\n"},
        {"a \u0663", "a 3\n"},  // a digit all the same
        {"a 1,5", "a 1.500000\n"},
        {"a 0.000043", "a 0.000043\n"},
        {"a -0.582571", "a -0.582571\n"},
        {"a .", "a 0.000000\n"},
        {"a 9223372036854775808", "a 9223372036854775808.000000\n"},
        {"a 0x1F", "a \"0x1F\"\n"},
        {"a TRUE", "a \"TRUE\"\n"},
        {"a NAN", "a \"NAN\"\n"},
        {"a x\"#}", "a \"x\\\"#}\"\n"},
        {"a \"\\\"\\\\\\000009\\00000a\\10FFFF\u2028\"", "a \"\\\"\\\\\\000009\\00000A\U0010FFFF\u2028\"\n"},
        {"a \"\\00\uFF10\uFF10\uFF14\uFF11\"", "a \"A\"\n"},  // fullwidth digits
        {"a \"\xC1\x81\"", "a \"A\"\n"},                      // not in its shortest form
        {"x {y 1 }", "x {\n    y 1\n}\n"},
        {"x { y 1\nz 2 }\nw 3", "w 3\nx {\n    y 1\n    z 2\n}\n"},
        {"[ 1 2\n3 ]", list},
        {"a.b 1", "a.b 1\n"},

        {"a 1\na 2", "(2,1): error: duplicate address in store"},
        {"a\n", "(2,1): error: unexpected new line"},
        {"a\r\n", "(1,3): error: unexpected new line"},
        {"a", "(1,2): error: unexpected end of input"},
        {"a b c", "(1,5): error: unexpected token"},
        {"a }", "(1,4): error: unexpected token"},
        {"\u00E9\u20AC 1", "(1,1): error: invalid address"},
        {"\"a\" 1", "(1,1): error: unexpected token"},
        {"\"a 1", "(1,5): error: invalid token"},
        {"}", "(1,1): error: unexpected token"},
        {"x {y 1}", "(1,8): error: unexpected end of input"},
        {"[1 2 3]", "(1,8): error: unexpected end of input"},
        {"[ } ]", "(1,4): error: unexpected token"},
        {"{}\nx", "(2,1): error: trailing content after data"},
        {"a \"\t\"", "(1,4): error: invalid token"},
        {"a \"\u2028\u2029\x7F\"", "(3,1): error: invalid token"},
        {"a \"\\u0041\"", "(1,5): error: invalid escape sequence"},
        {"a \"\\110000\"", "(1,5): error: invalid escape sequence"},
        {"a \"\\", "(1,5): error: invalid escape sequence"},
        {"a \xFF", "error: invalid charset encoding"},
    };

    for (const auto& c : cases) EXPECT_EQ(decoded(c.text), c.result) << c.text;
}

TEST(StoreText, Depth) {
    auto nested = [](int depth) {
        std::string open, close;
        for (int i = 0; i < depth; ++i) {
            open += "a {\n";
            close += "}\n";
        }
        return open + close;
    };
    // Success is text that starts with "a", while an error for a position starts with a
    // parenthesis.
    EXPECT_FALSE(decoded(nested(99)).starts_with("("));
    EXPECT_EQ(decoded(nested(100)), "(100,4): error: maximum nesting depth exceeded");
    // The first bracket is the outermost store itself, so here the 101st bracket exceeds the
    // limit. Decoding has to stop there instead of descending a million levels.
    EXPECT_EQ(decoded(std::string(1'000'000, '[')), "(1,102): error: maximum nesting depth exceeded");
}

TEST(StoreText, Locations) {
    Ref<PbLocation> base = pbLocationCreateWithLineOffsetAndColumn(nullptr, 9, 5);
    pbLocationSetDescription(&base, Ref(pb::string("config")));
    Ref<PbBuffer> text = pb::buffer("a 1\r\n b [ \"\u00E9\" 2 ]");
    Ref<PbStore> store = pbStoreTryDecode(text, base, nullptr);
    EXPECT_EQ(printed(pbStoreLocation(store)), "config(10,5)");
    EXPECT_EQ(printed(pb___StoreValueLocation(Ref(pb___StoreValueAt(store, 0)))), "config(10,7)");
    Ref<PbStore> list = pbStoreStoreAt(store, 1);
    EXPECT_EQ(printed(pbStoreLocation(list)), "config(11,4)");
    // The column offset no longer applies on the second line. The two bytes of U+00E9 count as one
    // column, which puts the 2 at column 10.
    EXPECT_EQ(printed(pb___StoreValueLocation(Ref(pb___StoreValueAt(list, 1)))), "config(11,10)");
    EXPECT_TRUE(pbStoreEquals(store, Ref(pbStoreCreateFrom(store))));
    // The same text and the same positions do not make two decoded stores equal, whereas the copy
    // above is.
    EXPECT_FALSE(pbStoreEquals(store, Ref(pbStoreTryDecode(text, base, nullptr))));
}
