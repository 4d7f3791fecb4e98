/*
 * Checks boxed values, identifiers and random numbers. Created objects go straight into a Ref,
 * which gives them back, so calls can be nested without cleaning up. The random tests cannot
 * expect particular values and look at sets of many draws instead, or at what two processes draw
 * from the state they share at the fork.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cmath>
#include <set>
#include "pb/pb.h"

TEST(Boxed, Values) {
    // Whatever is not zero counts as true, so 5 and 1 make equal boxes.
    EXPECT_EQ(Ref(pbBoxedBoolCreate(5)), Ref(pbBoxedBoolCreate(1)));
    EXPECT_EQ(Ref(pbBoxedNullCreate()), Ref(pbBoxedNullCreate()));
    EXPECT_EQ(pb::text(Ref(pbBoxedBoolToString(Ref(pbBoxedBoolCreate(5))))), "true");
    EXPECT_LT(pbBoxedBoolCompare(Ref(pbBoxedBoolCreate(0)), Ref(pbBoxedBoolCreate(1))), 0);

    Ref<PbBoxedInt> two = pbBoxedIntCreate(2);
    Ref<PbBoxedInt> ten = pbBoxedIntCreate(10);
    // Ordered as numbers; as texts, "10" would come before "2".
    EXPECT_LT(pbBoxedIntCompare(two, ten), 0);
    EXPECT_EQ(pb::text(Ref(pbBoxedIntToString(ten))), "10");

    Ref<PbBoxedReal> real = pbBoxedRealCreate(3.5);
    Ref<PbBoxedReal> nan = pbBoxedRealCreate(NAN);
    EXPECT_EQ(pb::text(Ref(pbBoxedRealToString(real))), "3.500000");
    // NaN has a fixed place in the order and equals itself, unlike a plain double, for which NAN
    // == NAN is false.
    EXPECT_EQ(pbBoxedRealCompare(real, nan), -pbBoxedRealCompare(nan, real));
    EXPECT_TRUE(pbBoxedRealEquals(nan, Ref(pbBoxedRealCreate(NAN))));

    Ref<PbBoxedUnique> a = pbBoxedUniqueCreate();
    Ref<PbBoxedUnique> b = pbBoxedUniqueCreate();
    EXPECT_TRUE(pbBoxedUniqueEquals(a, a));
    EXPECT_FALSE(pbBoxedUniqueEquals(a, b));
}

TEST(Boxed, PointerFreesWhatItHolds) {
    int freed = 0;
    auto free = [](void* count) { ++*static_cast<int*>(count); };
    Ref<PbBoxedPointer> box = pb___BoxedPointerCreate(&freed, free);
    Ref<PbBoxedPointer> other = pb___BoxedPointerCreate(&freed, nullptr);
    // Equal by the pointer alone, although only one of them has a function to free it. That is why
    // freed ends at 1 when both are gone.
    EXPECT_TRUE(pb___BoxedPointerEquals(box, other));
    box = other = nullptr;
    EXPECT_EQ(freed, 1);
}

TEST(Identifier, IsItsText) {
    Ref<PbIdentifier> id = pbIdentifierCreate();
    Ref<PbString> text = pbIdentifierString(id);
    EXPECT_TRUE(pbIdentifierEquals(id, Ref(pbIdentifierTryCreateFromString(text))));
    EXPECT_TRUE(pbIdentifierEquals(id, Ref(pbIdentifierTryCreateFromBuffer(Ref(pbIdentifierBuffer(id))))));
    EXPECT_FALSE(pbIdentifierEquals(id, Ref(pbIdentifierCreate())));

    std::string digits = "0123456789ABCDEF0123456789ABCDEF";
    EXPECT_TRUE(Ref(pbIdentifierTryCreateFromString(Ref(pb::string(digits)))));
    // One digit too many, one too few, a small letter and a letter beyond F: only 32 digits in
    // capitals are taken.
    for (auto& bad : {digits + "0", digits.substr(1), "a" + digits.substr(1), "G" + digits.substr(1)})
        EXPECT_FALSE(Ref(pbIdentifierTryCreateFromString(Ref(pb::string(bad))))) << bad;
}

TEST(Random, BytesAreNeverGivenTwice) {
    // Runs of eight bytes, across many refills.
    std::set<int64_t> seen;
    // 1000 numbers drawn at once and 1000 drawn singly must all differ. By chance two of 2000
    // would be equal about once in 10^13 runs.
    std::vector<int64_t> bytes(1000);
    pbRandomBytes(reinterpret_cast<uint8_t*>(bytes.data()), 8000);
    seen.insert(bytes.begin(), bytes.end());
    for (int i = 0; i < 1000; ++i) seen.insert(pbRandomInt());
    EXPECT_EQ(seen.size(), 2000);

    Ref<PbBuffer> buf = pbBufferCreate();
    pbRandom(&buf, 1000);
    EXPECT_EQ(pbBufferLength(buf), 1000);
}

TEST(Random, ForkedProcessesDrawDifferentBytes) {
    pbRandomByte();  // so that there are some left to be inherited
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    pid_t child = fork();
    // Runs in both processes, each with its own copy of the state from before the fork.
    int64_t drawn = pbRandomInt();
    // The child leaves here by _exit(), so that it does not go on with the tests of its parent.
    if (child == 0) _exit(write(ends[1], &drawn, sizeof drawn) != sizeof drawn);
    int64_t drawnByChild;
    ASSERT_EQ(read(ends[0], &drawnByChild, sizeof drawnByChild), ssize_t(sizeof drawnByChild));
    EXPECT_NE(drawnByChild, drawn);
    EXPECT_EQ(waitpid(child, nullptr, 0), child);
    close(ends[0]);
    close(ends[1]);
}

TEST(Random, Numbers) {
    EXPECT_EQ(pbRandomBits(0), 0);
    // Both limits belong to the range and may come in either order: 9 and 3 give 3 to 9.
    EXPECT_EQ(pbRandomNonNegativeIntRange(7, 7), 7);
    std::set<int64_t> range, bits;
    for (int i = 0; i < 1000; ++i) {
        range.insert(pbRandomNonNegativeIntRange(9, 3));
        bits.insert(pbRandomBits(2));
        EXPECT_GE(pbRandomNonNegativeIntRange(0, INT64_MAX), 0);
    }
    EXPECT_EQ(range, (std::set<int64_t>{3, 4, 5, 6, 7, 8, 9}));
    EXPECT_EQ(bits, (std::set<int64_t>{0, 1, 2, 3}));
    EXPECT_DEATH(pbRandomBits(65), "bitCount <= PB_INT_BITS");
}
