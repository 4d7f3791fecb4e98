/*
 * Exercises PbVector as a value that several references may share. A change goes through the
 * address of a Ref, so a shared vector is replaced by a changed copy while the other holders keep
 * the old one. Comparing two Refs asks whether they hold the same object, whereas pbVectorEquals
 * compares contents. Misuse such as a bad index ends the process, which the death tests match by
 * its message.
 */
#include <gtest/gtest.h>
#include <random>
#include "pb/pb.h"
#include "support/values.h"

// A vector with a string for each letter.
static New<PbVector> letters(const char* text) {
    Ref<PbVector> vec = pbVectorCreate();
    // The length 1 takes a single character from the rest of the text, so "ab" gives <a, b>.
    for (; *text; ++text) pbVectorAppendStringCstr(&vec, text, 1);
    return vec;
}

TEST(Vector, SharedOnesAreCopiedBeforeAChange) {
    Ref<PbVector> a = pbVectorCreate();
    Ref<PbVector> b = pbVectorCreate();
    EXPECT_EQ(a, b);
    pbVectorAppendStringCstr(&a, "x", -1);
    EXPECT_EQ(printed(a) + printed(b), "<x><>");

    b = a;
    // Empty ranges must not cause a copy: nothing is deleted or inserted by these three calls, so
    // b still holds the very object of a.
    pbVectorDelInner(&b, 1, 0);
    pbVectorDelOuter(&b, 0, 1);
    pbVectorInsertInner(&b, 1, a, 1, 0);
    EXPECT_EQ(a, b) << "nothing was changed";
    pbVectorSetStringCstrAt(&b, 0, "y", -1);
    EXPECT_EQ(printed(a) + printed(b), "<x><y>");
}

TEST(Vector, InsertsRangesOfAnotherOrOfItself) {
    Ref<PbVector> src = letters("abcd");
    Ref<PbVector> vec;
    // Step by step: <a>, then <a, c, d>, then b and c in front. "Outer" with 1, 2 leaves out two
    // elements from offset 1, so a and d go in at index 1.
    vec = pbVectorCreateFromLeading(src, 1);
    pbVectorAppendTrailing(&vec, src, 2);
    pbVectorPrependInner(&vec, src, 1, 2);
    pbVectorInsertOuter(&vec, 1, src, 1, 2);
    EXPECT_EQ(printed(vec), "<b, a, d, c, a, c, d>");
    // Leaving out all four elements appends nothing.
    pbVectorAppendOuter(&vec, src, 0, 4);
    EXPECT_EQ(pbVectorLength(vec), 7);

    // With a second holder the insertion has to build a new vector, and held must keep <a, b>.
    Ref<PbVector> held = vec = letters("ab");
    pbVectorInsert(&vec, 1, vec);
    EXPECT_EQ(printed(vec) + printed(held), "<a, a, b, b><a, b>");
    // Now vec is the only holder, so source and target are one object that nobody else keeps
    // alive.
    held = nullptr;
    pbVectorAppendOuter(&vec, vec, 1, 2);
    EXPECT_EQ(printed(vec), "<a, a, b, b, a, b>");
    // The element added is the vector as it was before the call, so it does not come to contain
    // itself.
    pbVectorAppendObj(&vec, pbVectorObj(vec));
    EXPECT_EQ(printed(vec), "<a, a, b, b, a, b, <a, a, b, b, a, b>>");

    vec = letters("abc");
    // The source pointer lies inside the storage being changed; c must still be read correctly
    // when room is made at index 1.
    pbVectorInsertObjs(&vec, 1, pbVectorBacking(vec) + 2, 1);
    EXPECT_EQ(printed(vec), "<a, c, b, c>");
}

TEST(Vector, SetsAndFindsElements) {
    Ref<PbVector> vec = pbVectorCreate();
    pbVectorSetIntAt(&vec, 0, -7);
    // Index -1 puts the element in front: <-7> becomes <true, -7>. Index 2 then equals the length
    // and appends null, and index 1 replaces -7 with x.
    pbVectorSetBoolAt(&vec, -1, 5);
    pbVectorSetNullAt(&vec, 2);
    pbVectorSetStringCstrAt(&vec, 1, "x", -1);
    pbVectorAppendStringWcstr(&vec, L"\u00E4", -1);
    // The vector is formatted before it grows, so the text shows four elements.
    pbVectorSetStringFormatCstrAt(&vec, 4, "%i.%s", -1, int64_t(5), pbVectorObj(vec));
    EXPECT_EQ(printed(vec), "<true, x, null, \u00E4, 5.<true, x, null, \u00E4>>");

    Ref<PbString> x = pbStringCreateFromCstr("x", -1);
    EXPECT_EQ(pbVectorIndexOfObj(vec, pbStringObj(x), 1), 1);
    // False although x stands at 1: the call does not search onward from 0.
    EXPECT_FALSE(pbVectorHasObj(vec, pbStringObj(x), 0));
    EXPECT_EQ(pbVectorSortAt(vec, 1), pbStringSort());
    EXPECT_FALSE(pbVectorContainsOnly(vec, pbStringSort()));
    pbVectorStringize(&vec);
    EXPECT_TRUE(pbVectorContainsOnly(vec, pbStringSort()));

    // Five elements are present. Setting at 5 would append, but 6 would leave a gap; reading at 5
    // is already out of range.
    EXPECT_DEATH(pbVectorSetIntAt(&vec, 6, 0), "Expression: idx <= \\(\\*vec\\)->length\n");
    EXPECT_DEATH(Ref(pbVectorObjAt(vec, 5)), "Expression: idx < vec->length\n");
}

TEST(Vector, RemovingAllLeavesTheSharedEmptyVector) {
    Ref<PbVector> empty = pbVectorCreate();
    Ref<PbVector> vec;
    // The plus sign turns each lambda into a plain function pointer, so that all entries have the
    // type of pbVectorClear. Deleting outside an empty range removes everything.
    for (auto remove :
         {+[](Ref<PbVector>* v) { pbVectorDelLeading(v, 2); }, +[](Ref<PbVector>* v) { pbVectorDelTrailing(v, 2); },
          +[](Ref<PbVector>* v) { pbVectorDelOuter(v, 1, 0); }, pbVectorClear}) {
        vec = letters("ab");
        remove(&vec);
        EXPECT_EQ(vec, empty);
    }
    vec = letters("x");
    Ref<PbObj> x = pbVectorPop(&vec);
    // Popping the last element leaves an empty vector of its own, unlike the removals above: equal
    // in content, but another object.
    EXPECT_NE(vec, empty);
    EXPECT_TRUE(pbVectorEquals(vec, empty));
    EXPECT_DEATH(Ref(pbVectorPop(&vec)), "Expression: \\(\\*vec\\)->length\n");
    EXPECT_DEATH(Ref(pbVectorUnshift(&vec)), "Expression: pbVectorLength\\( \\*vec \\)\n");
}

TEST(Vector, IsOrderedByItsElements) {
    Ref<PbVector> a = letters("a");
    Ref<PbVector> ab = letters("ab");
    Ref<PbVector> b = letters("b");
    Ref<PbVector> vec = letters("bdac");
    EXPECT_LT(pbVectorCompare(a, ab), 0);
    EXPECT_GT(pbVectorCompare(b, ab), 0);
    pbVectorQsort(&vec);
    EXPECT_EQ(printed(vec), "<a, b, c, d>");
    pbVectorReverse(&vec);
    EXPECT_EQ(printed(vec), "<d, c, b, a>");
    // The order after shuffling is unknown, so only sorting again shows that no element was lost.
    pbVectorShuffle(&vec);
    pbVectorQsort(&vec);
    EXPECT_EQ(printed(vec), "<a, b, c, d>");
}

TEST(Vector, LeavesItsInlineSlotsOnlyWhenTheyAreFull) {
    Ref<PbVector> vec = pbVectorCreate();
    auto allocated = [&] { return pb___ObjDbgAllocationSize(pbVectorObj(vec)); };
    for (int i = 0; i < 64; ++i) pbVectorAppendNull(&vec);
    EXPECT_EQ(allocated(), 0);
    pbVectorAppendNull(&vec);
    // The 65th element moves the vector to allocated storage with room for 97 pointers of eight
    // bytes, 32 more than needed. Once it has shrunk to 32 elements it is back in its inline
    // slots.
    EXPECT_EQ(allocated(), 97 * 8);
    while (pbVectorLength(vec) > 32) Ref(pbVectorPop(&vec));
    EXPECT_EQ(allocated(), 0);
}

TEST(Vector, TakesOverOrCopiesAnArray) {
    Ref<PbString> x = pbStringCreateFromCstr("x", -1);
    PbObj* obj = pbStringObj(x);
    {
        auto* block = static_cast<PbObj**>(pbMemDup(&obj, sizeof obj));
        // The vector takes over the block together with one reference to each element, so that
        // reference must exist beforehand. The same holds for the push without retain below, while
        // the copying constructor takes its own.
        pb::retain(obj);
        Ref<PbVector> used = pbVectorCreateFromObjsUse(block, 1);
        Ref<PbVector> copied = pbVectorCreateFromObjsCopy(&obj, 1);
        pb::retain(obj);
        pb___VectorPushNoRetain(&copied, &obj, 1);
        EXPECT_EQ(printed(used) + printed(copied), "<x><x, x>");
    }
    // Both vectors are gone, so only x still counts. A retain too many or too few above would show
    // here.
    EXPECT_EQ(pb___RetainCountValue(&obj->retainCount), 1);
    PbObj* none = nullptr;
    EXPECT_DEATH(Ref(pbVectorCreateFromObjsUse(&none, 1)), "Expression: src\\[i\\]\n");
}

// Against a plain list, through every way of making and closing room.
TEST(Vector, KeepsItsElementsThroughRandomChanges) {
    // A fixed seed repeats the same steps in every run.
    std::mt19937 random(1);
    auto below = [&](int64_t n) { return int64_t(random() % uint64_t(n)); };
    Ref<PbVector> vec = pbVectorCreate();
    Ref<PbVector> src = pbVectorCreate();
    for (int i = 0; i < 300; ++i) pbVectorAppendStringCstr(&src, "", 0);
    PbObj* const* objs = pbVectorBacking(src);
    std::vector<PbObj*> list;
    for (int step = 0; step < 5000; ++step) {
        int64_t size = int64_t(list.size());
        int64_t most = step % 7 ? 5 : 300;
        // Start, end and any place between are equally likely. The size + 1 also keeps the divisor
        // in below() from being zero for an empty list.
        int64_t where[] = {0, size, below(size + 1)};
        int64_t idx = where[below(3)];
        // Fifty insertions alternate with fifty deletions, so the vector keeps growing and
        // shrinking. Every seventh step may move up to 299 elements, the others at most four.
        if (step % 100 < 50) {
            int64_t offset = below(300);
            int64_t count = std::min(300 - offset, below(most));
            pbVectorInsertInner(&vec, idx, src, offset, count);
            list.insert(list.begin() + idx, objs + offset, objs + offset + count);
        } else {
            int64_t count = std::min(size - idx, below(most));
            pbVectorDelInner(&vec, idx, count);
            list.erase(list.begin() + idx, list.begin() + idx + count);
        }
        ASSERT_EQ(std::vector(pbVectorBacking(vec), pbVectorBacking(vec) + pbVectorLength(vec)), list);
    }
}

TEST(Vector, RangeKeepsTheElementsItBeganWith) {
    Ref<PbVector> vec = pbVectorCreate();
    pbVectorAppendStringCstr(&vec, "a", -1);
    pbVectorAppendStringCstr(&vec, "b", -1);
    std::string seen;
    for (PbString* element : pb::elements<PbString>(vec)) {
        // Clearing vec inside the loop must not end it: the range still visits b, as it holds on
        // to the vector it started with.
        pbVectorClear(&vec);
        seen += pb::text(element);
    }
    EXPECT_EQ(seen, "ab");

    pbVectorAppendInt(&vec, 1);
    // An element's type is checked when it is read, so an integer met as a PbString ends the
    // process.
    EXPECT_DEATH(*pb::elements<PbString>(vec).begin(), "stdfunc from");
}
