/*
 * Checks how tags are validated, collected in sets, defined, matched and rewritten. Sets go in and
 * out as text with tags between spaces, so most expectations compare strings. Functions that
 * change a value take the address of the reference and leave other holders of the old value as
 * they were, which several tests rely on when they reuse an input. Stored forms are restored and
 * compared, and faulty ones are restored to show what is dropped or replaced.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

// Hands its caller a new reference, which each use below puts into a Ref.
static New<PbTagSet> tags(const char* text) { return pbTagSetDecode(Ref(pb::string(text))); }

static std::string encoded(PbTagSet* ts) { return pb::text(Ref(pbTagSetEncode(ts))); }

TEST(Tag, Sets) {
    // "a_b" is refused, yet "my___Tag" is accepted further down: three underscores divide a tag
    // into parts, a single one is not allowed.
    for (const char* bad : {"", "a b", "1a", "Ab", "a_b", "a-b"}) EXPECT_FALSE(pbTagOk(Ref(pb::string(bad)))) << bad;
    Ref<PbTagSet> ts = pbTagSetCreate();
    Ref<PbTagSet> ab = tags("b a");
    // Only spaces divide. "c\td" is therefore one bad tag and yields no d; it is dropped along
    // with 1x and x-y, repeats and empty pieces vanish, and "b c" remains.
    Ref<PbTagSet> bc = tags("b  c 1x c\td b x-y c");
    for (const char* tag : {"b", "a", "my___Tag", "a"}) pbTagSetSetTag(&ts, Ref(pb::string(tag)));
    EXPECT_EQ(encoded(ts), "a b my___Tag");
    EXPECT_EQ(encoded(Ref(pbTagSetCreate())), "");
    EXPECT_EQ(encoded(bc), "b c");
    // Decoding skips a bad tag, but setting one ends the process. The brackets are escaped since
    // the message is matched as a regular expression.
    EXPECT_DEATH(pbTagSetSetTag(&ts, Ref(pb::string("a b"))), "pbTagOk\\( tag \\)");

    // Works on a second reference to ab. The change replaces result only, which is why ab still
    // encodes as "a b" after all three.
    auto after = [&](void (*change)(Ref<PbTagSet>*, PbTagSet*)) {
        Ref<PbTagSet> result = ab;
        change(&result, bc);
        return encoded(result);
    };
    EXPECT_EQ(after(pbTagSetInclude), "a b c");
    EXPECT_EQ(after(pbTagSetExclude), "a");
    EXPECT_EQ(after(pbTagSetIntersect), "b");
    EXPECT_EQ(encoded(ab), "a b");
    EXPECT_FALSE(pbTagSetDisjoint(ab, bc));
    EXPECT_TRUE(pbTagSetDisjoint(ab, Ref(tags("c"))));
    EXPECT_TRUE(pbTagSetDisjoint(ab, Ref(pbTagSetCreate())));

    pbTagSetSetTagsVector(&ts, Ref(pbTagSetTagsVector(ab)));
    EXPECT_TRUE(pbTagSetEquals(ts, ab));
    // Indexes follow the sorted order, so 0 is a, and b moves up to its place.
    pbTagSetDelTagAt(&ts, 0);
    EXPECT_EQ(pb::text(Ref(pbTagSetTagAt(ts, 0))), "b");
    pbTagSetDelTag(&ts, Ref(pb::string("b")));
    EXPECT_EQ(pbTagSetTagsLength(ts), 0);
}

TEST(Tag, Definitions) {
    Ref<PbString> a = pb::string("a");
    Ref<PbString> b = pb::string("b");
    Ref<PbTagDefinition> def = pbTagDefinitionCreate(b);
    pbTagDefinitionSetColor(&def, PB_TAG_COLOR_GREEN);
    Ref<PbTagDefinitionSet> ds = pbTagDefinitionSetCreate();
    EXPECT_EQ(shown(Ref(pbTagDefinitionSetStore(ds))), "definitions []\n");
    // The set keeps the definition as it is now, green and tagged b. The changes to def that
    // follow make a separate value, which is added as a second definition.
    pbTagDefinitionSetSetDefinition(&ds, def);
    pbTagDefinitionSetTag(&def, a);
    pbTagDefinitionDelColor(&def);
    pbTagDefinitionSetComment(&def, b);
    pbTagDefinitionSetSetDefinition(&ds, def);
    const char* text = R"(definitions [
    {
        comment "b"
        tag     "a"
    }
    {
        color "PB_TAG_COLOR_GREEN"
        tag   "b"
    }
]
)";
    EXPECT_EQ(shown(Ref(pbTagDefinitionSetStore(ds))), text);
    Ref<PbTagDefinitionSet> restored = pbTagDefinitionSetRestore(Ref(store(text)));
    EXPECT_TRUE(pbTagDefinitionSetEquals(ds, restored));
    EXPECT_TRUE(pbTagDefinitionEquals(Ref(pbTagDefinitionSetDefinition(ds, a)), def));

    // The last of a tag counts, and what is none is left out.
    text = "definitions [\n { tag a\n comment x }\n { tag a\n color 10 }\n 1\n { comment x }\n { tag a-b }\n ]";
    // Of the five entries one survives: the number, the entry without a tag and the one with the
    // bad tag a-b go. The later entry for a replaces the earlier one whole, so comment x is lost,
    // and its color 10 reads as -1, the same as no color.
    restored = pbTagDefinitionSetRestore(Ref(store(text)));
    ASSERT_EQ(pbTagDefinitionSetDefinitionsLength(restored), 1);
    def = pbTagDefinitionSetDefinitionAt(restored, 0);
    EXPECT_FALSE(pbTagDefinitionHasComment(def));
    EXPECT_EQ(pbTagDefinitionColor(def), -1);
    pbTagDefinitionSetDelDefinition(&restored, a);
    EXPECT_FALSE(pbTagDefinitionSetHasDefinition(restored, a));
}

TEST(Tag, Match) {
    // Tried against the set "a b": OR needs one of them, XOR exactly one ("a b" has both and
    // fails), AND both, with extra tags allowed, and NOT neither.
    struct {
        int64_t type;
        const char *matching, *other;
    } cases[] = {
        {PB_TAG_MATCH_TYPE_OR, "b c", "c"},
        {PB_TAG_MATCH_TYPE_XOR, "a c", "a b"},
        {PB_TAG_MATCH_TYPE_AND, "a b c", "a"},
        {PB_TAG_MATCH_TYPE_NOT, "c", "a"},
    };

    for (const auto& c : cases) {
        Ref<PbTagMatch> match = pbTagMatchCreate();
        pbTagMatchSetType(&match, c.type);
        // Without a tag set of its own a match lets everything pass, whatever its type, even NOT.
        EXPECT_TRUE(pbTagMatchTryMatch(match, Ref(pbTagSetCreate())));
        EXPECT_TRUE(pbTagMatchTryMatch(match, Ref(tags("a b"))));
        pbTagMatchSetTagSet(&match, Ref(tags("a b")));
        EXPECT_TRUE(pbTagMatchTryMatch(match, Ref(tags(c.matching)))) << c.type;
        EXPECT_FALSE(pbTagMatchTryMatch(match, Ref(tags(c.other)))) << c.type;
        EXPECT_TRUE(pbTagMatchEquals(Ref(pbTagMatchRestore(Ref(pbTagMatchStore(match)))), match));
    }
    // The stored type 4 comes back as OR, and the set is written in sorted order.
    Ref<PbTagMatch> match = pbTagMatchRestore(Ref(store("tagSet \"b a\"\ntype 4")));
    EXPECT_EQ(shown(Ref(pbTagMatchStore(match))), "tagSet \"a b\"\ntype   \"PB_TAG_MATCH_TYPE_OR\"\n");
}

TEST(Tag, Rewrite) {
    Ref<PbTagRewrite> rewrite = pbTagRewriteCreate();
    Ref<PbTagSet> input = tags("a b");
    // Operations are kept by tag, so a later one for the same tag replaces the earlier: a ends up
    // deleted, not set.
    auto set = [&](int64_t type, const char* tag) {
        pbTagRewriteSetOperation(&rewrite, Ref(pbTagRewriteOperationCreate(type, Ref(pb::string(tag)))));
    };
    set(PB_TAG_REWRITE_OPERATION_TYPE_SET, "a");
    set(PB_TAG_REWRITE_OPERATION_TYPE_DELETE, "a");
    set(PB_TAG_REWRITE_OPERATION_TYPE_SET, "x");
    EXPECT_EQ(encoded(Ref(pbTagRewriteApply(rewrite, input))), "b x");
    // Clearing starts from an empty set instead of the input, so b is lost and only x, which is
    // set, remains.
    pbTagRewriteSetClear(&rewrite, PB_TRUE);
    EXPECT_EQ(encoded(Ref(pbTagRewriteApply(rewrite, input))), "x");
    set(PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH, "b");
    set(PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH, "c");
    // Passing through rescues a tag from clearing only if the input has it: b returns, c does not
    // appear.
    EXPECT_EQ(encoded(Ref(pbTagRewriteApply(rewrite, input))), "b x");
    EXPECT_EQ(encoded(input), "a b");

    // Four operations from five calls, for a, x, b and c, as a counts once.
    EXPECT_EQ(pbTagRewriteOperationsLength(rewrite), 4);
    EXPECT_TRUE(pbTagRewriteEquals(Ref(pbTagRewriteRestore(Ref(pbTagRewriteStore(rewrite)))), rewrite));
    // The entry without a tag is dropped, the two for a become one with the type of the later, and
    // a clear that is no boolean reads as false.
    rewrite =
        pbTagRewriteRestore(Ref(store("operations [\n { type 2 }\n { tag a }\n { tag a\n type 2 }\n ]\nclear x")));
    EXPECT_EQ(shown(Ref(pbTagRewriteStore(rewrite))), R"(clear      false
operations [
    {
        tag  "a"
        type "PB_TAG_REWRITE_OPERATION_TYPE_PASSTHROUGH"
    }
]
)");
}
