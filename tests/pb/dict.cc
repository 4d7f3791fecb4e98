/*
 * Sets, looks up, combines and deletes dictionary entries, mostly checking the printed form, which
 * shows content and order at once. Calls that change a dictionary take the address of a Ref and
 * may leave another object in it, so other holders of the old one see no change. The death tests
 * count on an abort when a precondition is broken.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

// A dictionary from "a1 b2": each letter to its digit.
static New<PbDict> pairs(const char* text) {
    Ref<PbDict> dict = pbDictCreate();
    // The text must be whole pairs with one space between them. For "a1 b2" the first step is 3,
    // over the space, and the last is 2, onto the terminator. An empty text gives an empty
    // dictionary.
    for (; *text; text += text[2] ? 3 : 2)
        pbDictSetStringKeyCstr(&dict, text, 1, pbStringObj(Ref(pbStringCreateFromCstr(text + 1, 1))));
    return dict;
}

TEST(Dict, FindsEqualKeysAndHoldsTheLastOneSet) {
    Ref<PbDict> dict = pbDictCreate();
    Ref<PbString> first = pbStringCreateFromCstr("k", 1);
    Ref<PbString> second = pbStringCreateFromCstr("k", 1);
    pbDictSetStringKey(&dict, first, pbStringObj(first));
    pbDictSetStringKey(&dict, second, pbStringObj(second));
    EXPECT_EQ(pbDictLength(dict), 1);
    EXPECT_EQ(Ref(pbDictKeyAt(dict, 0)), Ref(pbStringObj(second)));
    EXPECT_EQ(Ref(pbDictStringKeyWcstr(dict, L"k", -1)), Ref(pbStringObj(second)));
    // Only the local Ref still holds the first string: setting an equal key again lets go of the
    // old key as well as the old value.
    EXPECT_EQ(pb___RetainCountValue(&pbStringObj(first)->retainCount), 1);
    EXPECT_EQ(Ref(pbDictStringKeyCstr(dict, "l", 1)), nullptr);
    EXPECT_DEATH(Ref(pbDictKeyAt(dict, 1)), "Expression: idx < dict->length\n");
    EXPECT_DEATH(pbDictSetValueAt(&dict, 0, nullptr), "Expression: value\n");
}

TEST(Dict, KeepsKeysOfAnySortInOrder) {
    Ref<PbDict> dict = pbDictCreate();
    Ref<PbObj> value = pbStringObj(Ref(pbStringCreateFromCstr("x", 1)));
    for (int64_t key : {10, 3, -2}) pbDictSetIntKey(&dict, key, value);
    pbDictSetStringKeyCstr(&dict, "3", 1, value);
    pbDictSetSortKey(&dict, pbDictSort(), value);
    pbDictSetNullKey(&dict, value);
    pbDictSetRealKey(&dict, 0.5, value);
    pbDictSetBoolKey(&dict, 0, value);
    EXPECT_EQ(printed(dict), "{false=x, -2=x, 3=x, 10=x, null=x, 0.500000=x, PB_DICT=x, 3=x}");
    pbDictDelIntKey(&dict, 3);
    EXPECT_FALSE(pbDictHasIntKey(dict, 3));
    EXPECT_TRUE(pbDictHasStringKeyCstr(dict, "3", 1));
}

TEST(Dict, IsCopiedOnlyForAChange) {
    Ref<PbDict> empty = pbDictCreate();
    Ref<PbDict> a = pairs("a1 b2");
    Ref<PbDict> b = a;
    pbDictDelStringKeyCstr(&b, "c", 1);
    pbDictIntersect(&b, a, 1);
    pbDictExclude(&b, empty);
    EXPECT_EQ(a, b);
    pbDictDelAt(&b, 0);
    EXPECT_EQ(printed(a) + printed(b), "{a=1, b=2}{b=2}");
    pbDictDelAt(&b, 0);
    EXPECT_EQ(b, empty);

    b = a;
    // The new entry must hold the state before the call, {a=1, b=2}. Putting the changed object
    // into itself would make a cycle that counting references could not free.
    pbDictSetObjKey(&b, pbDictObj(b), pbDictObj(b));
    EXPECT_EQ(printed(b), "{{a=1, b=2}={a=1, b=2}, a=1, b=2}");
}

TEST(Dict, IsMadeOfKeysAndValues) {
    Ref<PbVector> keys = pbVectorCreate();
    Ref<PbVector> values = pbVectorCreate();
    // The key "a" comes twice, and its first value stays, whereas repeated set calls keep the
    // last.
    for (auto [key, value] : {std::pair{"a", "1"}, {"b", "2"}, {"a", "3"}}) {
        pbVectorAppendStringCstr(&keys, key, 1);
        pbVectorAppendStringCstr(&values, value, 1);
    }
    Ref<PbDict> dict = pbDictCreateWithKeysAndValues(keys, values);
    EXPECT_EQ(printed(dict), "{a=1, b=2}");
    EXPECT_EQ(pb::text(Ref(pbVectorToString(Ref(pbDictKeysVector(dict))))), "<a, b>");
    EXPECT_EQ(pb::text(Ref(pbVectorToString(Ref(pbDictValuesVector(dict))))), "<1, 2>");
}

TEST(Dict, CombinesWithAnother) {
    struct Case {
        const char *dest, *src, *replaced, *kept, *excluded, *taken, *common;
    } cases[] = {
        {"a1 b2", "b9 c3", "{a=1, b=9, c=3}", "{a=1, b=2, c=3}", "{a=1}", "{b=9}", "{b=2}"},
        {"a1", "b2", "{a=1, b=2}", "{a=1, b=2}", "{a=1}", "{}", "{}"},
        {"a1", "a1", "{a=1}", "{a=1}", "{}", "{a=1}", "{a=1}"},
        {"a1", "", "{a=1}", "{a=1}", "{a=1}", "{}", "{}"},
        {"", "a1", "{a=1}", "{a=1}", "{}", "{}", "{}"},
    };

    for (const Case& c : cases) {
        Ref<PbDict> a = pairs(c.dest);
        Ref<PbDict> b = pairs(c.src);
        // All five start as the same object, so a call that changed it in place would spoil the
        // results after it.
        Ref<PbDict> results[] = {a, a, a, a, a};
        pbDictInclude(&results[0], b, 1);
        pbDictInclude(&results[1], b, 0);
        pbDictExclude(&results[2], b);
        pbDictIntersect(&results[3], b, 1);
        pbDictIntersect(&results[4], b, 0);
        const char* expected[] = {c.replaced, c.kept, c.excluded, c.taken, c.common};
        for (int i = 0; i < 5; ++i) EXPECT_EQ(printed(results[i]), expected[i]) << c.dest << " and " << c.src;
        EXPECT_EQ(pbDictDisjoint(a, b), std::string(c.common) == "{}");
    }
    Ref<PbDict> dict = pairs("a1 b2");
    pbDictInclude(&dict, dict, 1);
    EXPECT_EQ(printed(dict), "{a=1, b=2}");
    pbDictExclude(&dict, dict);
    EXPECT_EQ(dict, Ref(pbDictCreate()));
}

TEST(Dict, RemovesByValue) {
    Ref<PbDict> dict = pairs("a1 b2 c1 d1");
    Ref<PbDict> held = dict;
    Ref<PbObj> one = pbStringObj(Ref(pbStringCreateFromCstr("1", 1)));
    // With 0 a value matches only if it is the same object, and this "1" is merely equal to those
    // held. With 1 equal text is enough, so a, c and d all go.
    pbDictDelValue(&dict, one, 0);
    EXPECT_EQ(printed(dict), printed(held));
    pbDictDelValue(&dict, one, 1);
    EXPECT_EQ(printed(dict), "{b=2}");
    pbDictDelValue(&dict, Ref(pbDictValueAt(dict, 0)), 0);
    EXPECT_EQ(dict, Ref(pbDictCreate()));
}

TEST(Dict, HoldsManyEntries) {
    Ref<PbDict> dict = pbDictCreate();
    auto allocated = [&] { return pb___ObjDbgAllocationSize(pbDictObj(dict)); };
    auto fill = [&] {
        for (int i = 0; i < 1000; ++i) {
            // As 7 and 1000 share no factor, this meets each number from 0 to 999 once, but out of
            // order: 0, 7, 14, up to 994, then 1.
            std::string key = std::to_string(i * 7 % 1000);
            pbDictSetStringKeyCstr(&dict, key.data(), -1, pbStringObj(Ref(pb::string(key))));
        }
    };
    fill();
    EXPECT_EQ(pbDictLength(dict), 1000);
    for (int64_t i = 0; i < 1000; ++i) {
        std::string key = std::to_string(i);
        EXPECT_EQ(pb::text(pbStringFrom(Ref(pbDictStringKeyCstr(dict, key.data(), -1)))), key);
    }
    int64_t before = allocated();
    pb___DictClear(&dict);
    EXPECT_EQ(pbDictLength(dict), 0);
    fill();
    EXPECT_EQ(allocated(), before);
    while (pbDictLength(dict) > 5) pbDictDelAt(&dict, pbDictLength(dict) / 2);
    // Five entries need no separate allocation. Deleting at half the length spares both ends (6 /
    // 2 is 3, among indexes 0 to 5), so the smallest and the largest key remain.
    EXPECT_EQ(allocated(), 0);
    EXPECT_TRUE(pbDictHasStringKeyCstr(dict, "0", 1));
    EXPECT_TRUE(pbDictHasStringKeyCstr(dict, "999", 3));
}
