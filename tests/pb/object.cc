/*
 * Checks what objects have in common: counted references, a total order, a text, checked casts and
 * unique ids. For this it declares TestThing with a module of its own, so that the counts of
 * living objects aren't disturbed by other types. The counts must be back at 0 at the end of a
 * test, since the next may start from them.
 */
#include <gtest/gtest.h>
#include <algorithm>
#include <thread>
#include <vector>
#include "pb/pb.h"

// A type without an order or a text of its own.
extern "C" {
PB_TYPE(TestThing, testThing, test, TEST_THING);
}
PB_MODULE(test, "Test", "1.0", "pb", "");

struct TestThing : pb::Object<TestThing, test___sort_TEST_THING> {
    // Released along with its owner, which lets a test see one object keep another alive.
    Ref<PbObj> held;
};

PB_DEFINE_TYPE(TestThing, testThing, test, TEST_THING);

TEST(Object, CountsReferencesAndLivingObjects) {
    EXPECT_EQ(pbSortObjects(testThingSort()), 0);
    Ref<TestThing> a = pb::make<TestThing>();
    Ref<TestThing> b = pb::make<TestThing>();
    b->held = testThingObj(a);
    EXPECT_EQ(pb___RetainCountValue(&a->retainCount), 2);
    EXPECT_EQ(pbSortObjects(testThingSort()), 2);
    // Counts the sorts that have living objects, not the objects: two things, one sort.
    EXPECT_EQ(pb___ModuleLiveSorts(testModule()), 1);
    // Destroying b also gives up its reference to a, whose count falls back to 1.
    b = nullptr;
    EXPECT_EQ(pb___RetainCountValue(&a->retainCount), 1);
    a = nullptr;
    EXPECT_EQ(pbSortObjects(testThingSort()), 0);
    EXPECT_EQ(pb___ModuleLiveSorts(testModule()), 0);
}

// A lent pointer would be released by a function that changes the value behind it.
template <class Pointer>
concept Changeable = requires(Pointer text) {
    pbStringClear(&text);
};

// A function that changes a string takes the address of a Ref. Passing the address of a plain
// pointer must not even compile, because the caller doesn't own the reference that would be
// released.
static_assert(Changeable<Ref<PbString>> && !Changeable<PbString*>);

TEST(Object, HasATotalOrder) {
    Ref<TestThing> a = pb::make<TestThing>();
    Ref<TestThing> b = pb::make<TestThing>();
    // Which of the two comes first is left open. The square is 1 for both 1 and -1, so the test
    // only demands that they differ, that swapping reverses the sign, and that asking again gives
    // the same answer.
    int64_t order = testThingCompare(a, b);
    EXPECT_EQ(order * order, 1);
    EXPECT_EQ(testThingCompare(b, a), -order);
    EXPECT_EQ(testThingCompare(a, a), 0);
    EXPECT_EQ(testThingCompare(a, b), order);

    Ref<PbString> text = pb::string("z");  // sorts order by their names
    // TEST_THING comes after PB_STRING whatever the string contains.
    EXPECT_EQ(pbObjCompare(testThingObj(a), pbStringObj(text)), 1);
    EXPECT_EQ(pbObjCompare(pbStringObj(text), testThingObj(a)), -1);
    EXPECT_EQ(pbObjCompare(pbStringSort(), pbModule()), 1);  // PB_SORT and PB_MODULE
}

TEST(Object, HasAText) {
    Ref<TestThing> thing = pb::make<TestThing>();
    char expected[40];
    // Without a text of its own an object is shown as the name of its sort and its unique id in
    // upper-case hexadecimal.
    snprintf(expected, sizeof expected, "TEST_THING(%llX)", (long long)pb___ObjUnique(testThingObj(thing)));
    EXPECT_EQ(pb::text(Ref(testThingToString(thing))), expected);
    EXPECT_EQ(pb::text(Ref(pbObjToString(testThingSort()))), "TEST_THING");
    EXPECT_EQ(pb::text(Ref(pbObjToString(pbModule()))), "pb");
}

TEST(Object, StaticRecordsAreNeverFreed) {
    PbSort* sort = testThingSort();
    // Two releases without a retain would use up an ordinary count. Here the count reads -1 and
    // the name can still be read.
    pbObjRelease(sort);
    pbObjRelease(sort);
    EXPECT_EQ(pb___RetainCountValue(&sort->retainCount), -1);
    EXPECT_EQ(pb::text(Ref(pbSortName(sort))), "TEST_THING");
    (void)pbObjRetain(sort).obj, (void)pbObjRetain(sort).obj;
    EXPECT_EQ(pb___ObjUnique(sort), -1);
}

TEST(Object, CastsCheckTheSort) {
    Ref<TestThing> thing = pb::make<TestThing>();
    // A cast lets null through, while releasing null is a failed check.
    EXPECT_EQ(pbStringFrom(nullptr), nullptr);
    EXPECT_DEATH(pbStringFrom(testThingObj(thing)),
                 "stdfunc from\n(.|\n)*: !obj \\|\\| pbObjSort\\(obj\\)==&pb___sort_PB_STRING\n");
    EXPECT_DEATH(testThingRelease(nullptr), "stdfunc release\n(.|\n)*Expression: obj\n");
}

TEST(Object, ThereMayBeThousandsOfSorts) {
    constexpr int count = 3000;
    // Static storage sets the fields that aren't filled in below to zero.
    static PbSort sorts[count];
    for (PbSort& sort : sorts) {
        sort.type = PB___OBJ_TYPE_SORT;
        sort.module = testModule();
        sort.name = "TEST_ONE_OF_MANY";
        // The object dies at the end of each round, so the sorts have a living object one after
        // another and none is left for the final count.
        Ref<PbObj> obj = pb___ObjCreate(sizeof(PbObj), &sort);
        ASSERT_EQ(pbSortObjects(&sort), 1);
    }
    EXPECT_EQ(pb___ModuleLiveSorts(testModule()), 0);
}

TEST(Unique, IdsAreUsedAgain) {
    int64_t first = pb___UniqueGet();
    int64_t second = pb___UniqueGet();
    pb___UniquePut(first);
    EXPECT_EQ(pb___UniqueGet(), first);
    std::vector<int64_t> more;
    for (int i = 0; i < 5000; ++i) more.push_back(pb___UniqueGet());
    // Sorting brings equal ids together, so comparing neighbours finds any duplicate.
    std::ranges::sort(more);
    EXPECT_EQ(std::ranges::adjacent_find(more), more.end());
    for (int64_t uni : more) pb___UniquePut(uni);
    pb___UniquePut(first);
    pb___UniquePut(second);
    // Which check fails first depends on whether other ids are still in use.
    EXPECT_DEATH(pb___UniquePut(second), "uniUsed > 0|uniList\\[uni\\] == IN_USE");
}

TEST(Object, ThreadsShareOneUniqueId) {
    for (int round = 0; round < 200; ++round) {
        Ref<TestThing> thing = pb::make<TestThing>();
        int64_t seen[4];
        {
            // The jthreads join when the vector is destroyed at the end of this block, so seen is
            // complete before it is read. Each thread writes only its own element, and the thing
            // is new, so the threads compete for the first request of its id.
            std::vector<std::jthread> threads;
            for (int64_t& uni : seen) threads.emplace_back([&] { uni = pb___ObjUnique(testThingObj(thing)); });
        }
        for (int64_t uni : seen) ASSERT_EQ(uni, seen[0]);
    }
}
