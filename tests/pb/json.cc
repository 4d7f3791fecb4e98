/*
 * Exercises the JSON side of the library: decoding text, encoding values, building and changing
 * them in place, and converting them to and from stores. Many tests turn a value into packed text
 * through encoded, so one string comparison covers content, member order and number form. decoded
 * runs the longer path, from bytes through options and the decode result to either that text or
 * the error message with its line and column. Tests share only constants and helpers, so their
 * order does not matter. Setters take the address of a reference, and several tests check that
 * other holders of the old value see no change.
 */
#include <gtest/gtest.h>
#include <cmath>
#include "pb/pb.h"
#include "support/values.h"

constexpr int64_t singleLine = PB_JSON_FLAG_ENCODE_SINGLE_LINE;
// Keeps the single-line bit set as well. Layouts passes singleLine alone to show the difference:
// that layout still has blanks, as in { "a": [ 1, 2 ] }, while this one has none.
constexpr int64_t packed = singleLine | PB_JSON_FLAG_ENCODE_PACKED;

static std::string encoded(PbJsonValue* val, int64_t flags = packed) {
    return pb::text(Ref(pbJsonEncodeToStringWithFlags(val, flags)));
}

// Does not look for an error, so the text has to be valid JSON. Use decoded where a failure is
// expected.
static New<PbJsonValue> decodedValue(std::string_view text) {
    return pbJsonDecodeResultValue(Ref(pbJsonDecode(Ref(pb::buffer(text)), nullptr)));
}

// The value as packed JSON, or the message of the error.
static std::string decoded(std::string_view text, int64_t flags = 0, int64_t maxDepth = 50) {
    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    // Without the location flag the message would lack its "(line,column)" prefix, which the
    // expected errors below rely on.
    pbJsonOptionsSetFlags(&opt, flags | PB_JSON_FLAG_DECODE_LOCATIONS);
    pbJsonOptionsSetDecodeMaxDepth(&opt, maxDepth);
    Ref<PbJsonDecodeResult> res = pbJsonDecodeWithOptions(Ref(pb::buffer(text)), opt, nullptr);
    Ref<PbJsonDecodeError> err = pbJsonDecodeResultError(res);
    // Success and the presence of an error must exclude each other, and this is checked for each
    // text that passes through here.
    EXPECT_EQ(pbJsonDecodeResultIsSuccess(res), !err);
    if (!err) return encoded(Ref(pbJsonDecodeResultValue(res)));
    return pb::text(Ref(pbMessageToString(Ref(pbJsonDecodeErrorToMessage(err)))));
}

TEST(Json, Decoding) {
    constexpr int64_t anySpace = PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE,
                      anyDigit = PB_JSON_FLAG_DECODE_ACCEPT_ANY_HEXDIG, normalize = PB_JSON_FLAG_DECODE_NORMALIZE;

    // Lines and columns start at 1, and CR LF ends one line, not two. Columns count characters,
    // not bytes: in the string with U+00E9 and a tab, the tab is at column 3. A wrong token where
    // a value is due is reported just behind it, so [1,2,] gives 7 although the bracket is at 6.
    // Where a comma or colon is due, the start counts: [1 2] gives 4. A duplicate name is reported
    // right after its value. Members come out in code point order, which puts U+FFFF before the
    // character beyond it.
    struct {
        std::string text;
        // Either packed JSON or an error message. An error in the charset has no position even
        // though locations are on.
        const char* result;
        // Left out in the strict cases, so they run with 0 here and decoded adds just the location
        // flag.
        int64_t flags = 0;
    } cases[] = {
        {" [ 1 , -2.50e+3,null,true,false, [ ],{ } ]\r\n", "[1,-2.50e+3,null,true,false,[],{}]"},
        {R"({"b":1,"a":{"":"x"},"ab":2,"B":3,"\uFFFF":4,"𝄞":5})",
         "{\"B\":3,\"a\":{\"\":\"x\"},\"ab\":2,\"b\":1,\"\uFFFF\":4,\"𝄞\":5}"},
        {R"("\"\\\/\b\f\n\r\t\u001F\u00E9/é\u007F")", "\"\\\"\\\\/\\b\\f\\n\\r\\t\\u001F\u00E9/\u00E9\x7F\""},
        {"\"\\uD83D\\uDE00\\u0000\"", "\"\xED\xA0\xBD\xED\xB8\x80\\u0000\""},  // a surrogate pair stays two code points
        {"\uFEFF0", "0"},
        {"\"\xC1\x81\"", "\"A\""},  // not in its shortest form

        {"", "(1,1): error: unexpected end of input"},
        {" \r\n\u2028", "(2,1): error: invalid JSON token"},
        {" \r\n ", "(2,2): error: unexpected end of input"},
        {"[1 2]", "(1,4): error: unexpected JSON token"},
        {"[1 \"2]", "(1,7): error: invalid JSON token"},
        {"[1,2,]", "(1,7): error: unexpected JSON token"},
        {"[,1]", "(1,3): error: unexpected JSON token"},
        {"[1", "(1,3): error: unexpected end of input"},
        {"{\"a\" 1}", "(1,6): error: unexpected JSON token"},
        {"{\"a\":1,}", "(1,8): error: unexpected JSON token"},
        {"{1:1}", "(1,2): error: unexpected JSON token"},
        {"{\"a\":}", "(1,7): error: unexpected JSON token"},
        {"{\"a\":1,\n \"\\u0061\":2 }", "(2,12): error: duplicate member name in JSON object"},
        {"01", "(1,2): error: trailing content after JSON data"},
        {"1.", "(1,2): error: trailing content after JSON data"},
        {"1e+", "(1,2): error: trailing content after JSON data"},
        {"truex", "(1,5): error: trailing content after JSON data"},
        {"-", "(1,1): error: invalid JSON token"},
        {"+1", "(1,1): error: invalid JSON token"},
        {"[nul", "(1,2): error: invalid JSON token"},
        {"\"\u00E9\t\"", "(1,3): error: invalid JSON token"},
        {"\"a", "(1,3): error: invalid JSON token"},
        {"\"\\x\"", "(1,3): error: invalid escape sequence"},
        {"\"\\", "(1,3): error: invalid escape sequence"},
        {"\"\\u00e9\"", "(1,3): error: invalid escape sequence"},
        {"\"\\u00E", "(1,3): error: invalid escape sequence"},
        {"\"\xFF\"", "error: invalid charset encoding"},

        {"\"\\u00e\uFF19\"", "\"\u00E9\"", anyDigit},
        {"[\u00A01\u3000]", "[1]", anySpace},
        {"[\u00A01]", "(1,2): error: invalid JSON token"},
        {"{\"e\u0301\":\"e\u0301\"}", "{\"\u00E9\":\"\u00E9\"}", normalize},
        {"{\"e\u0301\":1,\"\u00E9\":2}", "(1,14): error: duplicate member name in JSON object", normalize},
    };

    // A number ends at its longest valid prefix, so 01, 1. and 1e+ each fail at column 2 as
    // trailing content, not as a bad token.
    for (const auto& c : cases) EXPECT_EQ(decoded(c.text, c.flags), c.result) << c.text;
}

TEST(Json, Depth) {
    // Gives [[]] for a depth of 2; the innermost array is empty.
    auto nested = [](int depth) { return std::string(size_t(depth), '[') + std::string(size_t(depth), ']'); };
    EXPECT_EQ(decoded(nested(50)), nested(50));
    // The limit is inclusive: 50 levels pass by default, and the bracket at column 51 is the one
    // refused.
    EXPECT_EQ(decoded(nested(51)), "(1,51): error: maximum nesting depth exceeded");
    EXPECT_EQ(decoded("[ ]", 0, 1), "[]");
    // A plain value inside an array counts as a level of its own. With a limit of 1 the empty
    // array passes, but the 1 in it does not.
    EXPECT_EQ(decoded("[ 1]", 0, 1), "(1,3): error: maximum nesting depth exceeded");
    // Column 6 is the blank after the colon: for a member the depth is tested before the blanks in
    // front of the value are skipped, unlike in the array above.
    EXPECT_EQ(decoded("{\"a\": 1}", 0, 1), "(1,6): error: maximum nesting depth exceeded");
    EXPECT_EQ(decoded(nested(2000), 0, PB_INT_MAX), nested(2000));
    // The largest option value does not lift the limit entirely: 2000 levels are read, a million
    // are refused with the ordinary error. Where exactly that happens is left open, hence
    // ends_with.
    EXPECT_TRUE(decoded(std::string(1'000'000, '['), 0, PB_INT_MAX).ends_with("maximum nesting depth exceeded"));
}

TEST(Json, Locations) {
    Ref<PbLocation> base = pbLocationCreateWithDescription(Ref(pb::string("config")));
    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    // Holds a lone LF and then a CR LF, so the line of its last character depends on which line
    // breaks are counted.
    Ref<PbString> text = pb::string("[1,\n\r\n   \u00E9");
    Ref<PbString> good = pb::string("[1,\n\r\n    null,{}]");
    auto locationOf = [](PbJsonValue* val) { return pb::text(Ref(pbLocationToString(Ref(pbJsonValueLocation(val))))); };

    // A base location alone does not turn on locations. Without the flag the error still has its
    // code but no position.
    Ref<PbJsonDecodeError> err = pbJsonDecodeResultError(Ref(pbJsonDecodeString(text, base)));
    EXPECT_FALSE(pbJsonDecodeErrorHasLocation(err));
    EXPECT_EQ(pbJsonDecodeErrorCode(err), PB_JSON_DECODE_ERROR_CODE_TOKEN);
    // Bytes that cannot be converted have no line or column, so the error gets the base location
    // unchanged.
    err = pbJsonDecodeResultError(Ref(pbJsonDecode(Ref(pb::buffer("\xFF")), base)));
    EXPECT_TRUE(pbLocationEquals(Ref(pbJsonDecodeErrorLocation(err)), base));

    pbJsonOptionsSetFlags(&opt, PB_JSON_FLAG_DECODE_LOCATIONS);
    Ref<PbJsonValue> val = pbJsonDecodeResultValue(Ref(pbJsonDecodeStringWithOptions(good, opt, base)));
    EXPECT_EQ(locationOf(val), "config(1,1)");
    EXPECT_EQ(locationOf(Ref(pbJsonValueArrayAt(val, 1))), "config(3,5)");
    EXPECT_EQ(locationOf(Ref(pbJsonValueArrayAt(val, 2))), "config(3,10)");
    EXPECT_FALSE(pbJsonValueHasLocation(Ref(pbJsonValueCreateNull())));

    pbJsonOptionsSetDecodeNlfFlags(&opt, PB_NLF_FLAG_CRLF);
    err = pbJsonDecodeResultError(Ref(pbJsonDecodeStringWithOptions(text, opt, base)));
    EXPECT_EQ(pb::text(Ref(pbMessageToString(Ref(pbJsonDecodeErrorToMessage(err))))),
              "config(2,4): error: invalid JSON token");
}

TEST(Json, Numbers) {
    struct {
        // The exact spelling, which must survive encoding: -0 stays -0 although its integer value
        // is 0.
        const char* text;
        // A whole number within 64 bits is both. 12345678901234567890 is too large and 1e3 has an
        // exponent, and these count as neither, yet remain valid numbers.
        bool isInt, isReal;
        int64_t i = 0;
        double r = 0;
    } cases[] = {
        {"10", true, true, 10, 10},
        {"-0", true, true, 0, 0},
        {"-9223372036854775808", true, true, INT64_MIN, -0x1p63},
        {"12345678901234567890", false, false},
        {"1.5", false, true, 0, 1.5},
        {"1e3", false, false},
    };

    for (const auto& c : cases) {
        Ref<PbJsonValue> made = pbJsonValueCreateNumber(Ref(pb::string(c.text)));
        Ref<PbJsonValue> read = decodedValue(c.text);
        // The list needs one element type, so both references are converted to plain pointers.
        // made and read own the values and outlive the loop.
        for (PbJsonValue* val : {made.operator PbJsonValue*(), read.operator PbJsonValue*()}) {
            EXPECT_EQ(encoded(val), c.text);
            EXPECT_EQ(pbJsonValueIsInt(val), c.isInt) << c.text;
            EXPECT_EQ(pbJsonValueIsReal(val), c.isReal) << c.text;
            // The integer is fetched only if the value has one; otherwise 0 stands in and matches
            // the default of i. The next line does the same for r.
            EXPECT_EQ(c.isInt ? pbJsonValueInt(val) : 0, c.i);
            EXPECT_EQ(c.isReal ? pbJsonValueReal(val) : 0, c.r);
        }
    }
    Ref<PbJsonValue> val = pbJsonValueCreateReal(1.0 / 3);
    // The text is rounded to six decimals, but the value keeps the full double, as the next line
    // shows.
    EXPECT_EQ(encoded(val), "0.333333");
    EXPECT_EQ(pbJsonValueReal(val), 1.0 / 3);
    pbJsonValueSetInt(&val, 10);
    // A number set from an integer is no real, whereas the text 10 above counts as both.
    EXPECT_FALSE(pbJsonValueIsReal(val));
    // The whole text has to be one number: empty, a leading plus, a trailing letter and a point
    // without digits are refused. EXPECT_DEATH runs the call in a child process, so val here is
    // not changed.
    for (const char* text : {"", "+1", "01x", "1."})
        EXPECT_DEATH(pbJsonValueSetNumber(&val, Ref(pb::string(text))), "pbJsonValidateNumber\\( jsonNumber \\)");
    EXPECT_DEATH(Ref(pbJsonValueCreateReal(HUGE_VAL)), "pbRealIsFinite\\( r \\)");
    EXPECT_DEATH(Ref(pbJsonValueString(val)), "val->type == PB_JSON_TYPE_STRING");
}

TEST(Json, Objects) {
    Ref<PbString> a = pb::string("a");
    Ref<PbString> b = pb::string("b");
    Ref<PbJsonValue> object = pbJsonValueCreateObject();
    Ref<PbJsonValue> one = pbJsonValueCreateInt(1);
    // The names are out of order and a comes twice. The second a replaces the first, and B sorts
    // before a by code point, which leaves a at index 1.
    for (const char* name : {"ab", "a", "B", "a"})
        pbJsonValueObjectSetMember(&object, Ref(pb::string(name)), Ref(pbJsonValueCreateString(Ref(pb::string(name)))));
    EXPECT_EQ(encoded(object), R"({"B":"B","a":"a","ab":"ab"})");
    EXPECT_EQ(pb::text(Ref(pbJsonValueObjectMemberNameAt(object, 1))), "a");
    pbJsonValueObjectSetMember(&object, a, one);
    EXPECT_TRUE(pbJsonValueEquals(Ref(pbJsonValueObjectMember(object, a)), one));
    // Equal content is not enough: another value made from 1 differs from one, while the member
    // fetched above is equal to it.
    EXPECT_FALSE(pbJsonValueEquals(Ref(pbJsonValueCreateInt(1)), one));
    // A name that is not there gives a null reference, not a JSON null.
    EXPECT_FALSE(Ref(pbJsonValueObjectMember(object, b)));

    // What others hold stays as it is.
    Ref<PbJsonValue> before = object;
    Ref<PbJsonValue> member = pbJsonValueObjectMemberValueAt(object, 1);
    // Only the local reference moves to null. The object still has 1 under a, as the encoded text
    // of before confirms.
    pbJsonValueSetNull(&member);
    // An object can be put into itself without a cycle, because the member holds its state from
    // before this call. Deleting a next changes the outer object only, so the inner one still
    // shows it.
    pbJsonValueObjectSetMember(&object, b, object);
    pbJsonValueObjectDelMember(&object, a);
    EXPECT_EQ(encoded(before), R"({"B":"B","a":1,"ab":"ab"})");
    EXPECT_EQ(encoded(object), R"({"B":"B","ab":"ab","b":{"B":"B","a":1,"ab":"ab"}})");

    // Index 2 is b after the deletion of a, so this replaces the nested object with null.
    pbJsonValueObjectSetMemberValueAt(&object, 2, member);
    Ref<PbDict> dict = pbJsonValueObjectMembersDict(object);
    pbDictSetStringKey(&dict, a, pbJsonValueObj(one));
    // The edited dictionary is handed back to the object, which brings a in again beside the null
    // member.
    pbJsonValueObjectSetMembersDict(&object, dict);
    EXPECT_EQ(encoded(object), R"({"B":"B","a":1,"ab":"ab","b":null})");
    EXPECT_DEATH(pbJsonValueArrayLength(object), "val->type == PB_JSON_TYPE_ARRAY");
}

TEST(Json, Arrays) {
    Ref<PbJsonValue> array = pbJsonValueCreateArray();
    auto number = [](int64_t i) { return Ref(pbJsonValueCreateInt(i)); };
    for (int64_t i = 0; i < 1000; ++i) pbJsonValueArrayAppend(&array, number(i));
    EXPECT_EQ(pbJsonValueInt(Ref(pbJsonValueArrayAt(array, 999))), 999);
    // Drops the thousand elements; the steps below start from an empty array.
    pbJsonValueSetArray(&array);
    // An index equal to the length extends the array, here from nothing to [2].
    pbJsonValueArraySetAt(&array, 0, number(2));
    // Index -1 puts the element in front, giving [0,2]. The insertion after it makes [0,1,2].
    pbJsonValueArraySetAt(&array, -1, number(0));
    pbJsonValueArrayInsert(&array, 1, number(1));
    // As with objects, the array goes in as it was: [[0,1,2],0,1,2]. The next two calls turn the
    // first 0 into 9 and remove the last 2.
    pbJsonValueArrayPrepend(&array, array);
    pbJsonValueArraySetAt(&array, 1, number(9));
    pbJsonValueArrayDelAt(&array, 3);
    EXPECT_EQ(encoded(array), "[[0,1,2],9,1]");
    Ref<PbVector> vec = pbJsonValueArrayVector(array);
    pbVectorReverse(&vec);
    pbJsonValueArraySetVector(&array, vec);
    EXPECT_EQ(encoded(array), "[1,9,[0,1,2]]");
    // Deleting has no such leeway as setting: the array has three elements, so 3 is out of range.
    EXPECT_DEATH(pbJsonValueArrayDelAt(&array, 3), "idx");
    // Wraps a vector as an element, which is not a JSON value, so the whole vector is refused.
    EXPECT_DEATH(pbJsonValueArraySetVector(&array, Ref(pbVectorCreateFromObj(pbVectorObj(vec)))),
                 "pbVectorContainsOnly\\( vec, pbJsonValueSort\\(\\) \\)");
}

TEST(Json, TypesAndLocationsOfValues) {
    Ref<PbLocation> loc = pbLocationCreate();
    Ref<PbJsonValue> val = pbJsonValueCreateTrue();
    Ref<PbJsonValue> shared = val;
    // The location goes to val alone, and shared stays without one. A change of type in the next
    // step keeps it.
    pbJsonValueSetLocation(&val, loc);
    EXPECT_FALSE(pbJsonValueHasLocation(shared));
    pbJsonValueSetString(&val, Ref(pb::string("x")));
    EXPECT_TRUE(pbJsonValueHasLocation(val));
    pbJsonValueSetBool(&val, PB_TRUE);
    // Being set to true again makes val equal to shared, despite the location and the string in
    // between.
    EXPECT_TRUE(pbJsonValueEquals(val, shared));
    EXPECT_TRUE(pbJsonValueBool(val));
    // True has a type of its own, not a common one for both booleans.
    EXPECT_EQ(pb::text(Ref(pbJsonTypeToString(pbJsonValueType(val)))), "PB_JSON_TYPE_TRUE");
}

TEST(Json, Layouts) {
    Ref<PbJsonValue> val = decodedValue(R"({"b":{},"a":[1,2]})");
    // By default members are indented by tabs, an empty object stays on one line, and the text
    // ends with a line break.
    EXPECT_EQ(pb::bytes(Ref(pbJsonEncode(val))), "{\n\t\"a\": [\n\t\t1,\n\t\t2\n\t],\n\t\"b\": {}\n}\n");
    EXPECT_EQ(encoded(val, singleLine), R"({ "a": [ 1, 2 ], "b": {} })");
    EXPECT_EQ(encoded(val, packed), R"({"a":[1,2],"b":{}})");

    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    pbJsonOptionsSetEncodeIndent(&opt, Ref(pb::string("--")));
    // With no line break chosen, the indents still appear: one "--" before a member and two before
    // an element, all run together.
    pbJsonOptionsSetEncodeNlfFlags(&opt, 0);
    EXPECT_EQ(pb::text(Ref(pbJsonEncodeToStringWithOptions(val, opt))), R"({--"a": [----1,----2--],--"b": {}})");

    Ref<PbJsonValue> word = pbJsonValueCreateString(Ref(pb::string("\u00E9\u20AC")));
    pbJsonOptionsSetFlags(&opt, packed);
    pbJsonOptionsSetEncodeCharset(&opt, PB_CHARSET_ISO_8859_1);
    // U+00E9 exists in this charset as byte E9, the euro sign does not. Only the quote and E9 are
    // compared, so what replaces the euro sign is left open.
    EXPECT_EQ(pb::bytes(Ref(pbJsonTryEncodeWithOptions(word, opt))).substr(0, 2), "\"\xE9");
    pbJsonOptionsSetEncodeCharsetFlags(&opt, PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER);
    // Now that same character makes the encoding fail, which shows as a null buffer.
    EXPECT_FALSE(Ref(pbJsonTryEncodeWithOptions(word, opt)));
}

TEST(Json, Stores) {
    auto convert = [](std::string_view text) {
        Ref<PbJsonValue> val = decodedValue(text);
        Ref<PbStore> store = pbJsonConvertToStore(val);
        Ref<PbBuffer> buf = pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_JSON);
        // Encoding the store directly and going through JSON values must give the same bytes.
        EXPECT_EQ(pb::bytes(buf), pb::bytes(Ref(pbJsonEncode(Ref(pbJsonConvertFromStore(store))))));
        // Stores are also read without values in between.
        Ref<PbStore> read = pbStoreDecodeResultStore(
            Ref(pbStoreDecodeHeaderless(Ref(pb::buffer(text)), nullptr, PB_STORE_ENCODING_HEADERLESS_JSON)));
        EXPECT_EQ(pb::bytes(Ref(pbStoreEncodeHeaderless(read, PB_STORE_ENCODING_HEADERLESS_JSON))), pb::bytes(buf));
        return encoded(Ref(pbJsonConvertFromStore(store)));
    };
    // The members "c d" and "" are dropped, while x.y is kept. Reals get six decimals and -0
    // becomes 0. The last two numbers are neither integer nor real, so they come back as strings.
    EXPECT_EQ(
        convert(R"({"x.y":[null,true,"true",7,"7",-0,1.5,0.582571,1e3,12345678901234567890],"A":{},"c d":1,"":2})"),
        R"({"A":{},"x.y":[null,true,"true",7,"7",0,1.500000,0.582571,"1e3","12345678901234567890"]})");

    Ref<PbStore> store = pbStoreCreate();
    Ref<PbString> seven = pb::string("7");
    Ref<PbString> word = pb::string("x");
    // The same text 7 is written according to its hint: 7 as an integer, 7.000000 as a real and
    // "7" without one. The x does not fit its hint for a boolean and falls back to a string.
    pb___StoreAppendValue(&store, Ref(pb___StoreValueCreateWithHints(seven, PB___STORE_VALUE_HINT_INT)));
    pb___StoreAppendValue(&store, Ref(pb___StoreValueCreateWithHints(seven, PB___STORE_VALUE_HINT_REAL)));
    pb___StoreAppendValue(&store, Ref(pb___StoreValueCreateWithHints(word, PB___STORE_VALUE_HINT_BOOL)));
    pbStoreAppendValue(&store, seven);
    EXPECT_EQ(encoded(Ref(pbJsonConvertFromStore(store))), R"([7,7.000000,"x","7"])");
    Ref<PbJsonValue> null = pbJsonValueCreateNull();
    EXPECT_DEATH(store = pbJsonConvertToStore(null), "pbJsonValueIsObject\\( value \\)");

    auto messageOf = [](std::string_view text) {
        Ref<PbStoreDecodeResult> res =
            pbStoreDecodeHeaderless(Ref(pb::buffer(text)), nullptr, PB_STORE_ENCODING_HEADERLESS_JSON);
        return pb::text(Ref(pbMessageToString(Ref(pbStoreDecodeErrorToMessage(Ref(pbStoreDecodeResultError(res)))))));
    };
    // The name "a b" would not reach the store, as "c d" above, but its repetition is still an
    // error, placed right after the second value.
    EXPECT_EQ(messageOf("{\"a b\":1,\n\"a b\":2}"), "(2,8): error: duplicate member name in JSON object");
    EXPECT_EQ(messageOf("\n 1"), "(2,2): error: non-object/array JSON value");
}

TEST(Json, Options) {
    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    // With PB_FALSE only options that were set are written, so fresh ones give an empty store.
    EXPECT_EQ(pbStoreLength(Ref(pbJsonOptionsStore(opt, PB_FALSE))), 0);
    Ref<PbStore> store = pbJsonOptionsStore(opt, PB_TRUE);
    EXPECT_EQ(shown(store),
              R"(decodeCharset           "PB_CHARSET_UTF_8"
decodeCharsetFlags      "PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER"
decodeMaxDepth          50
decodeNlfFlags          "PB_NLF_FLAG_LF|PB_NLF_FLAG_CR|PB_NLF_FLAG_CRLF|PB_NLF_FLAG_NEL|PB_NLF_FLAG_VT|PB_NLF_FLAG_FF|PB_NLF_FLAG_LS|PB_NLF_FLAG_PS"
decodeUnicodeNormalForm "PB_UNICODE_NORMAL_FORM_C"
encodeCharset           "PB_CHARSET_UTF_8"
encodeCharsetFlags      ""
encodeIndent            "\000009"
encodeNlfFlags          "PB_NLF_FLAG_LF"
flags                   ""
)");

    pbJsonOptionsSetFlags(&opt, PB_JSON_FLAG_DECODE_LOCATIONS | packed);
    // Setting 50 counts as a choice even though it is the default. Together with the flags this
    // makes the two entries checked below.
    pbJsonOptionsSetDecodeMaxDepth(&opt, 50);
    EXPECT_FALSE(pbJsonOptionsDecodeMaxDepthDefault(opt));
    store = pbJsonOptionsStore(opt, PB_FALSE);
    EXPECT_EQ(pbStoreLength(store), 2);
    // An unknown name is ignored on restoring and leaves the default, whereas a charset given as a
    // number, as in the next line, is taken.
    pbStoreSetValueCstr(&store, "decodeCharset", -1, Ref(pb::string("none")));
    pbStoreSetValueIntCstr(&store, "encodeCharset", -1, PB_CHARSET_ASCII);
    opt = pbJsonOptionsRestore(store);
    EXPECT_EQ(pbJsonOptionsFlags(opt), PB_JSON_FLAG_DECODE_LOCATIONS | packed);
    EXPECT_TRUE(pbJsonOptionsDecodeCharsetDefault(opt));
    EXPECT_EQ(pbJsonOptionsEncodeCharset(opt), PB_CHARSET_ASCII);
    pbJsonOptionsSetFlagsDefault(&opt);
    EXPECT_EQ(pbJsonOptionsFlags(opt), 0);

    // 32 is dropped alone but kept together with 16, as 48 shows, and 64 is removed as unknown.
    // The first pair fixes the element type for the braced ones.
    for (auto [flags, normalized] : {std::pair(32, 0), {48, 48}, {63, 63}, {64, 0}})
        EXPECT_EQ(pbJsonFlagsNormalize(flags), normalized);
}

TEST(Json, Scanning) {
    auto chars = [](const char* text) { return Ref(pb::string(text)); };
    auto skip = [&](auto function, const char* text, auto... more) {
        // Holds the string while the scanner reads its characters through the bare backing
        // pointer.
        Ref<PbString> pbs = chars(text);
        return function(pbStringBacking(pbs), pbStringLength(pbs), more...);
    };
    // The scanners return how many characters belong to the element: nine here, up to the comma.
    // For 1e+ it is 1, since an exponent without digits is not part of the number.
    EXPECT_EQ(skip(pb___JsonSkipNumber, "-10.25e-7,"), 9);
    EXPECT_EQ(skip(pb___JsonSkipNumber, "1e+"), 1);
    // A leading zero ends the integer at once, which is why 01 fails in Decoding as trailing
    // content.
    EXPECT_EQ(skip(pb___JsonSkipInt, "012"), 1);
    EXPECT_EQ(skip(pb___JsonSkipFrac, ".12e"), 3);
    EXPECT_EQ(skip(pb___JsonSkipExp, "E+12"), 4);
    // The no-break space stops the count at 4 and is included only with the flag.
    EXPECT_EQ(skip(pb___JsonSkipWs, " \t\r\n\u00A0x", int64_t(0)), 4);
    EXPECT_EQ(skip(pb___JsonSkipWs, " \t\r\n\u00A0x", PB_JSON_FLAG_DECODE_ACCEPT_ANY_WHITESPACE), 5);
    EXPECT_EQ(skip(pb___JsonSkipChar, "[", uint32_t('[')), 1);
}
