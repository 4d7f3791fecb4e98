/*
 * Checks two ordered containers through their C interface: one that sorts objects by an integer
 * priority and one that gives closed integer ranges a value. The tests change a map by setters
 * that take the address of the reference, then compare its text with a literal. A setter may put a
 * new map behind that reference, so a second reference taken earlier keeps the old contents. Where
 * the two still compare equal as pointers after a call, the call has copied nothing.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

static Ref<PbObj> textObj(const char* cstr) { return pbStringObj(text(cstr)); }

// The values of a priority map in order.
static std::string order(PbPriorityMap* map) {
    return pb::text(Ref(pbVectorToString(Ref(pbPriorityMapValuesVector(map)))));
}

TEST(PriorityMap, KeepsValuesInTheOrderOfTheirPriorities) {
    Ref<PbPriorityMap> map = pbPriorityMapCreate();
    Ref<PbPriorityMap> held;
    Ref<PbObj> a = textObj("a");
    Ref<PbObj> b = textObj("b");
    Ref<PbObj> c = textObj("c");
    Ref<PbObj> d = textObj("d");
    // c goes in before a at the same priority, so "a, c" in the result can't come from the order
    // of insertion.
    pbPriorityMapSet(&map, 5, c);
    pbPriorityMapSet(&map, 1, b);
    pbPriorityMapSet(&map, -3, d);
    pbPriorityMapSet(&map, 5, a);
    EXPECT_EQ(order(map), "<d, b, a, c>") << "a and c by their own order";
    held = map;
    // A new string equal to b moves the existing entry from 1 to 9 instead of adding a second one,
    // so members are matched by value. held shares the map and has to keep the old order.
    pbPriorityMapSet(&map, 9, textObj("b"));
    EXPECT_EQ(order(map) + order(held), "<d, a, c, b><d, b, a, c>");
    EXPECT_GT(pbPriorityMapCompare(map, held), 0);

    int64_t priority;
    EXPECT_EQ(Ref(pbPriorityMapLowest(map, &priority)), d);
    EXPECT_EQ(priority, -3);
    EXPECT_TRUE(pbPriorityMapEquals(map, map));
    EXPECT_TRUE(Ref(pbPriorityMapHighest(map, &priority)));
    EXPECT_EQ(priority, 9);
    // Entries of equal priority are neighbours too: from a the next higher is c, both at 5.
    EXPECT_EQ(Ref(pbPriorityMapHigher(map, a, &priority)), c);
    EXPECT_EQ(priority, 5);
    EXPECT_EQ(Ref(pbPriorityMapLower(map, c, nullptr)), a);
    // b is the last entry, so there is no result and the priority is set to 0 instead of keeping
    // the 5 from above. An object that isn't in the map gives the same below.
    EXPECT_FALSE(Ref(pbPriorityMapHigher(map, b, &priority)));
    EXPECT_EQ(priority, 0);
    EXPECT_FALSE(Ref(pbPriorityMapLower(map, textObj("x"), &priority)));
    EXPECT_EQ(priority, 0);

    // From d, a, c, b this takes a by value and then d by index, which leaves c, b.
    pbPriorityMapDel(&map, a);
    pbPriorityMapDelAt(&map, 0);
    EXPECT_EQ(order(map), "<c, b>");
    EXPECT_EQ(pbPriorityMapIndexOf(map, b), 1);
    EXPECT_FALSE(pbPriorityMapHas(map, a));
    held = map;
    pbPriorityMapDel(&map, a);
    EXPECT_EQ(map, held);
    pbPriorityMapClear(&map);
    EXPECT_FALSE(Ref(pbPriorityMapLowest(map, &priority)));
    EXPECT_EQ(priority, 0);
}

TEST(RangeMap, CutsAndMergesRanges) {
    // Both ends belong to the range, so {5, 5} is the single key 5.
    struct Set {
        int64_t start, end;
        const char* value;  // or null: delete
    };

    // The sets are applied in turn, later ones cutting what they overlap: [5,25]=c shortens [1,10]
    // to [1,4] and [20,30] to [26,30]. A null collapsed means that merging changes nothing. The
    // last row reaches both ends of int64_t, where a neighbouring key start - 1 or end + 1 would
    // overflow.
    struct Case {
        std::vector<Set> sets;
        const char *plain, *collapsed;
    } cases[] = {
        {{{1, 10, "a"}, {5, 5, "b"}}, "{[1,4]=a, [5,5]=b, [6,10]=a}", nullptr},
        {{{1, 10, "a"}, {5, 5, "b"}, {5, 5, "a"}}, "{[1,4]=a, [5,5]=a, [6,10]=a}", "{[1,10]=a}"},
        {{{11, 20, "a"}, {1, 10, "a"}}, "{[1,10]=a, [11,20]=a}", "{[1,20]=a}"},
        {{{1, 10, "a"}, {12, 20, "a"}}, "{[1,10]=a, [12,20]=a}", nullptr},
        {{{1, 10, "a"}, {20, 30, "b"}, {5, 25, "c"}}, "{[1,4]=a, [5,25]=c, [26,30]=b}", nullptr},
        {{{1, 2, "a"}, {4, 5, "b"}, {7, 8, "c"}, {0, 7, "d"}}, "{[0,7]=d, [8,8]=c}", nullptr},
        {{{1, 10, "a"}, {5, 5, nullptr}}, "{[1,4]=a, [6,10]=a}", nullptr},
        {{{1, 10, "a"}, {0, 100, nullptr}}, "{}", nullptr},
        {{{INT64_MIN, INT64_MAX, "a"}, {INT64_MIN, 0, "b"}, {5, INT64_MAX, nullptr}},
         "{[-9223372036854775808,0]=b, [1,4]=a}",
         nullptr},
    };

    for (const Case& c : cases) {
        Ref<PbRangeMap> plain = pbRangeMapCreate();
        Ref<PbRangeMap> collapsing = pbRangeMapCreateAutoCollapsing();
        for (const Set& set : c.sets)
            for (Ref<PbRangeMap>* map : {&plain, &collapsing}) {
                if (set.value) pbRangeMapSetRangeKey(map, set.start, set.end, textObj(set.value));
                else pbRangeMapDelRangeKey(map, set.start, set.end);
            }
        const char* collapsed = c.collapsed ? c.collapsed : c.plain;
        EXPECT_EQ(pb::text(Ref(pbRangeMapToString(plain))), c.plain);
        EXPECT_EQ(pb::text(Ref(pbRangeMapToString(collapsing))), collapsed);
        // Switching the merging on also joins ranges that are already there, so the plain map must
        // now equal the one that merged from the start.
        pbRangeMapSetAutoCollapse(&plain, 1);
        EXPECT_TRUE(pbRangeMapEquals(plain, collapsing));
    }
}

TEST(RangeMap, FindsKeysAndIsCopiedOnlyForAChange) {
    Ref<PbRangeMap> map = pbRangeMapCreate();
    pbRangeMapSetRangeKey(&map, 1, 2, textObj("a"));
    pbRangeMapSetIntKey(&map, 4, textObj("b"));
    std::string found;
    for (int64_t key = 0; key < 6; ++key) {
        Ref<PbObj> value = pbRangeMapIntKey(map, key);
        found += value ? pb::text(pbStringFrom(value)) : "-";
    }
    EXPECT_EQ(found, "-aa-b-");
    Ref<PbRangeMap> held = map;
    // Neither call changes anything, as key 3 lies in no range and merging is already off. The map
    // must stay the same object although held shares it.
    pbRangeMapDelIntKey(&map, 3);
    pbRangeMapSetAutoCollapse(&map, 0);
    EXPECT_EQ(map, held);
    // The map becomes a value inside itself. As held shares it, the setter works on a copy and the
    // value stays the old map, so no cycle arises.
    pbRangeMapSetIntKey(&map, 3, pbRangeMapObj(map));
    EXPECT_EQ(pb::text(Ref(pbRangeMapToString(map))), "{[1,2]=a, [3,3]={[1,2]=a, [4,4]=b}, [4,4]=b}");
    EXPECT_LT(pbRangeMapCompare(map, held), 0);
    EXPECT_DEATH(pbRangeMapSetRangeKey(&map, 2, 1, textObj("a")), "Expression: endingKey >= startingKey\n");
    EXPECT_DEATH(pbRangeMapStartingKeyAt(map, 3), "Expression: idx < pbRangeMapLength\\( map \\)\n");
}
