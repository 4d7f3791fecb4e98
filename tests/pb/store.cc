/*
 * Exercises stores: single values read as several types, members looked up by address or by index,
 * the array form, locations, and the helpers that put settings into a store and take them back.
 * The changing calls take a pointer to a Ref and may leave it on another object, so many tests
 * keep a second Ref and check that it still shows the earlier state. Content and order are mostly
 * compared as one line of text from addresses() or values(). Comparing two Refs compares identity,
 * while pbStoreEquals compares content.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

// Each address is followed by a space, also the last, so an empty store gives "" and an array of
// ten gives "0 1 2 3 4 5 6 7 8 9 ".
static std::string addresses(PbStore* store) {
    std::string result;
    for (int64_t idx = 0; idx < pbStoreLength(store); ++idx) result += printed(pbStoreAddressAt(store, idx)) + ' ';
    return result;
}

// A null value adds nothing but its space, while a member that holds a store has no value and
// prints as "(null)".
static std::string values(PbStore* store) {
    std::string result;
    for (int64_t idx = 0; idx < pbStoreLength(store); ++idx) result += printed(pbStoreValueAt(store, idx)) + ' ';
    return result;
}

// Each value equals its index, so a later expectation shows directly which members moved or
// vanished.
static New<PbStore> arrayOf(int64_t length) {
    Ref<PbStore> store = pbStoreCreateArray();
    for (int64_t i = 0; i < length; ++i) pbStoreAppendValueInt(&store, i);
    return store;
}

TEST(StoreValue, ReadsAsAnyType) {
    // Marks a type the text does not read as. No case may use -9 as a real result, or the two
    // could not be told apart.
    constexpr int none = -9;

    // The text "9223372036854775808" is one above INT64_MAX, so it reads as a real and a bool but
    // not as an integer. A nonzero number counts as true, and words such as "TRUE" are read
    // regardless of case and surrounding blanks.
    struct {
        const char* text;
        int b;
        int64_t i;
        double r;
    } cases[] = {{"42", 1, 42, 42},
                 {" -7 ", 1, -7, -7},
                 {"0x1F", 1, 31, 31},
                 {"16:ff", 1, 255, 255},
                 {"007", 1, 7, 7},
                 {"0", 0, 0, 0},
                 {"1,5", 1, none, 1.5},
                 {".5", 1, none, .5},
                 {"TRUE", 1, none, none},
                 {" false ", 0, none, none},
                 {"yes", none, none, none},
                 {"t", none, none, none},
                 {"1e3", none, none, none},
                 {"NAN", none, none, none},
                 {"", none, none, none},
                 {"42abc", none, none, none},
                 {"9223372036854775808", 1, none, 9223372036854775808.0}};

    for (const auto& c : cases) {
        Ref<PbStoreValue> value = pb___StoreValueCreate(Ref(pb::string(c.text)));
        // These need no initial value because a failed read writes its output too: 0 for the bool,
        // -1 for the integer, 0 for the real.
        int b;
        int64_t i;
        double r;
        EXPECT_EQ(pb___StoreValueValueBool(value, &b), c.b != none) << c.text;
        EXPECT_EQ(b, c.b == none ? 0 : c.b) << c.text;
        EXPECT_EQ(pb___StoreValueValueInt(value, &i), c.i != none) << c.text;
        EXPECT_EQ(i, c.i == none ? -1 : c.i) << c.text;
        EXPECT_EQ(pb___StoreValueValueReal(value, &r), c.r != none) << c.text;
        EXPECT_EQ(r, c.r == none ? 0 : c.r) << c.text;
    }
}

TEST(StoreValue, OfEachType) {
    // Creating -1 twice gives one shared object, creating 1 twice gives two. Both temporaries live
    // until the comparison is done, so their addresses cannot coincide by reuse.
    EXPECT_EQ(Ref(pb___StoreValueCreateInt(-1)), Ref(pb___StoreValueCreateInt(-1)));
    EXPECT_NE(Ref(pb___StoreValueCreateInt(1)), Ref(pb___StoreValueCreateInt(1)));
    Ref<PbStoreValue> real = pb___StoreValueCreateReal(0.57);
    Ref<PbStoreValue> null = pb___StoreValueCreateNull();
    Ref<PbStoreValue> own = null;
    EXPECT_EQ(printed(pb___StoreValueValue(real)), "0.570000");
    EXPECT_EQ(printed(pb___StoreValueHintsToString(pb___StoreValueHints(real) | 0x11)),
              "PB___STORE_VALUE_HINT_NULL|PB___STORE_VALUE_HINT_REAL");
    EXPECT_FALSE(pb___StoreValueValueNull(Ref(pb___StoreValueCreate(Ref(pbStringCreate())))));

    pb___StoreValueSetLocation(&own, Ref(pbLocationCreate()));
    EXPECT_TRUE(pb___StoreValueHasLocation(own));
    EXPECT_FALSE(pb___StoreValueHasLocation(null));
    EXPECT_TRUE(pb___StoreValueValueNull(own));
    // A location takes part in the comparison: the null value without one sorts before the same
    // value with one, and removing it makes them equal again.
    EXPECT_LT(pb___StoreValueCompare(null, own), 0);
    pb___StoreValueDelLocation(&own);
    EXPECT_TRUE(pb___StoreValueEquals(null, own));
}

TEST(Store, MembersByAddress) {
    Ref<PbStore> store = pbStoreCreate();
    Ref<PbStore> same = pbStoreCreate();
    // New empty stores are one shared object, so the first change to one of them must not show in
    // the other.
    EXPECT_EQ(store, same);
    for (const char* address : {"b", "a", "A", "a.b", "ab", "_", "-", "0"})
        pbStoreSetValueCstr(&store, address, -1, Ref(pb::string(address)));
    // The order is that of the code points: '-' (2D), '0' (30), 'A' (41), '_' (5F), 'a' (61).
    // "a.b" precedes "ab" because '.' (2E) is below 'b'.
    EXPECT_EQ(addresses(store), "- 0 A _ a a.b ab b ");
    EXPECT_EQ(pbStoreLength(same), 0);

    pbStoreSetStoreCstr(&store, "a", -1, same);
    // The value 42 comes before the format arguments, and 7 completes the address to "b7". The
    // cast matters because %i takes 64 bits and variable arguments are not converted to a
    // parameter type.
    pbStoreSetValueIntFormatCstr(&store, "b%i", -1, 42, int64_t(7));
    pbStoreSetValueBoolWcstr(&store, L"flag", -1, 2);
    pbStoreSetValueNullFormat(&store, Ref(pb::string("n%i")), int64_t(1));
    int64_t i = 5;
    int b = 5;
    // For the same reason the bare pointer is passed for %s rather than the Ref; the temporary
    // keeps the string alive until the call returns.
    EXPECT_TRUE(pbStoreValueIntFormatWcstr(store, &i, L"%s", -1, Ref(pb::string("b7")).operator->()));
    EXPECT_EQ(i, 42);
    EXPECT_TRUE(pbStoreValueBoolCstr(store, &b, "flag", -1));
    EXPECT_EQ(b, 1);
    EXPECT_TRUE(pbStoreValueNullCstr(store, "n1", -1));
    EXPECT_FALSE(pbStoreValueNullCstr(store, "b", -1));
    EXPECT_FALSE(pbStoreValueIntCstr(store, &i, "absent", -1));
    // A lookup by an absent address overwrites the 42 from before with -1.
    EXPECT_EQ(i, -1);
    EXPECT_TRUE(pbStoreHasStoreCstr(store, "a", -1));
    EXPECT_FALSE(pbStoreHasValueCstr(store, "a", -1));
    EXPECT_EQ(printed(pbStoreValueCstr(store, "a", -1)), "(null)");
    EXPECT_EQ(Ref(pbStoreStoreCstr(store, "b", -1)), nullptr);

    Ref<PbStore> copy = pbStoreCreateFrom(store);
    EXPECT_TRUE(pbStoreEquals(copy, store));
    pbStoreDelCstr(&copy, "b", -1);
    EXPECT_TRUE(pbStoreHasAddressCstr(store, "b", -1));
    EXPECT_FALSE(pbStoreHasAddressCstr(copy, "b", -1));
    EXPECT_FALSE(pbStoreEquals(copy, store));
    pbStoreSetStoreCstr(&copy, "self", -1, copy);  // as it was
    // The store put in is the state before the call, one member shorter, so no store comes to
    // contain itself.
    EXPECT_EQ(pbStoreLength(Ref(pbStoreStoreCstr(copy, "self", -1))), pbStoreLength(copy) - 1);

    for (const char* bad : {"", "a b", "a/b", "\u00E9"}) EXPECT_FALSE(pbStoreAddressOk(Ref(pb::string(bad)))) << bad;
    // The death test runs in a child process, so copy is unchanged here afterwards. The pattern is
    // a regular expression, hence the escaped parentheses.
    EXPECT_DEATH(pbStoreDelCstr(&copy, "", -1), "Expression: pbStoreAddressOk\\( address \\)");
}

TEST(Store, ArraysAddressByIndex) {
    Ref<PbStore> ten = arrayOf(10);
    // Array addresses are padded to the width of the highest index. With 10 members that is 9, so
    // "5" exists; with 11 it is 10, so the same member is "05".
    Ref<PbStore> eleven = arrayOf(11);
    EXPECT_EQ(addresses(ten), "0 1 2 3 4 5 6 7 8 9 ");
    EXPECT_TRUE(pbStoreHasAddressCstr(ten, "5", -1));
    EXPECT_FALSE(pbStoreHasAddressCstr(ten, "05", -1));
    EXPECT_FALSE(pbStoreHasAddressCstr(ten, "-0", -1));
    EXPECT_FALSE(pbStoreHasAddressCstr(ten, "10", -1));
    EXPECT_TRUE(pbStoreHasAddressCstr(eleven, "05", -1));
    EXPECT_FALSE(pbStoreHasAddressCstr(eleven, "5", -1));

    // Index -1 puts the value in front, making 11 members, and index 11, then equal to the length,
    // appends. The store replaces the old 0 at index 1, and the deletion removes the old 1.
    pbStoreSetValueAt(&ten, -1, Ref(pb::string("first")));
    pbStoreSetValueNullAt(&ten, 11);
    pbStoreSetStoreAt(&ten, 1, eleven);
    pbStoreDelAt(&ten, 2);
    EXPECT_EQ(values(ten), "first (null) 2 3 4 5 6 7 8 9  ");
    int64_t i = 5;
    EXPECT_FALSE(pbStoreValueIntAt(ten, &i, 1));
    EXPECT_EQ(i, 5);
    // Eleven members are left, so 11 would still append and 12 is the first index out of range.
    EXPECT_DEATH(pbStoreSetValueNullAt(&ten, 12), "Expression: idx < length");
}

TEST(Store, ChangesBetweenArrayAndKeyed) {
    Ref<PbStore> store = arrayOf(11);
    // Deleting an absent address must leave the array as it is; only the address "x" turns it into
    // a keyed store, whose older members keep their padded indices as addresses.
    pbStoreDelCstr(&store, "absent", -1);
    pbStoreSetValueIntCstr(&store, "x", -1, 11);
    EXPECT_EQ(addresses(store), "00 01 02 03 04 05 06 07 08 09 10 x ");
    EXPECT_EQ(printed(pbStoreHintsToString(pbStoreHints(store))), "PB_STORE_HINT_ARRAY");
    // Unlike an array, a keyed store takes no index -1, since the address decides the place of a
    // member.
    EXPECT_DEATH(pbStoreSetValueNullAt(&store, -1), "Expression: idx >= 0");

    pbStoreClear(&store);
    pbStoreSetHints(&store, 0);
    pbStoreSetValueIntCstr(&store, "b", -1, 2);
    pbStoreSetValueIntCstr(&store, "a", -1, 1);
    // Appending turns the keyed store into an array: "a" and "b" lose their addresses, and their
    // sorted order 1, 2 becomes the order of the indices.
    pbStoreAppendValueInt(&store, 3);
    EXPECT_EQ(values(store), "1 2 3 ");
    EXPECT_EQ(addresses(store), "0 1 2 ");
    pbStoreSetHints(&store, PB_STORE_HINT_ARRAY_MANAGED);
    EXPECT_EQ(pbStoreHints(store), 0);
    EXPECT_TRUE(pbStoreHasAddressCstr(store, "2", -1));
}

// Members lie in several places once there are many.
TEST(Store, HoldsManyMembersInAnyOrder) {
    constexpr int64_t count = 20011;
    Ref<PbStore> keyed = pbStoreCreate();
    Ref<PbStore> array = pbStoreCreate();
    for (int64_t i = 0; i < count; ++i) {
        // 7919 and 20011 have no common factor, so the products modulo count hit each number from
        // 0 to 20010 once, in scattered order. Padding to five digits makes the order of the
        // addresses numeric, so the member at index i has address number i.
        pbStoreSetValueIntFormatCstr(&keyed, "%05i", -1, i, i * 7919 % count);
        pbStoreInsertValueInt(&array, i / 2, i);  // the odd ones before the others, which go backwards
    }
    ASSERT_EQ(pbStoreLength(keyed), count);
    for (int64_t i = 0; i < count; ++i) {
        int64_t value;
        ASSERT_TRUE(pbStoreValueIntAt(keyed, &value, i));
        ASSERT_EQ(value * 7919 % count, i);
        ASSERT_TRUE(pbStoreValueIntAt(array, &value, i));
        // With five insertions the array would be 1 3 4 2 0: indices 0 and 1 hold 2 * i + 1, and
        // indices 2 to 4 hold 2 * (4 - i).
        ASSERT_EQ(value, (i < count / 2 ? 2 * i + 1 : 2 * (count - 1 - i)));
    }
    // The index is taken modulo the shrinking length, which is still 4 at the last deletion, so it
    // stays in range and never divides by zero.
    for (int64_t i = 0; i < count - 3; ++i) pbStoreDelAt(&keyed, i * 31 % pbStoreLength(keyed));
    EXPECT_EQ(pbStoreLength(keyed), 3);
    // Three addresses of five digits, each with its space.
    EXPECT_EQ(addresses(keyed).size(), 18u);
}

TEST(Store, HasALocation) {
    Ref<PbStore> store = pbStoreCreate();
    Ref<PbStore> copy = store;
    Ref<PbLocation> location = pbLocationCreate();
    pbStoreSetLocation(&copy, location);
    EXPECT_TRUE(pbStoreHasLocation(copy));
    EXPECT_FALSE(pbStoreHasLocation(store));
    EXPECT_EQ(Ref(pbStoreLocation(copy)), location);
    EXPECT_FALSE(pbStoreEquals(copy, store));
}

// What the Store and Restore functions of options are made of.
struct Options {
    pb::Setting<int64_t> limit{3}, hints{0};
    pb::Setting<bool> isLoud{false};
    int64_t priority = -1;  // absent
    Ref<PbString> name;
    Ref<PbStore> nested;

    New<PbStore> store(int all) const {
        Ref<PbStore> store = pbStoreCreate();
        // A setting still at its default is left out unless all is set. An absent priority, name
        // or nested store is left out even then.
        pb::put(&store, "limit", limit, all);
        pb::put(&store, "hints", hints, all, pbStoreHintsToString);
        pb::put(&store, "isLoud", isLoud, all);
        pb::put(&store, "priority", priority, pbThreadPriorityToString);
        pb::put(&store, "name", name);
        pb::put(&store, "nested", nested);
        return store;
    }

    explicit Options(PbStore* store) {
        // A missing or refused member leaves the setting at its default. The conversions here must
        // be the inverse of those in store(), or a stored option would not come back.
        pb::take(store, "limit", limit, [](int64_t limit) { return limit > 0; });
        pb::restore(store, "hints", hints, pbStoreHintsFromString);
        pb::take(store, "isLoud", isLoud);
        pb::restore(store, "priority", priority, pbThreadPriorityFromString);
        pb::take(store, "name", name, pbStoreAddressOk);
        pb::restore(store, "nested", nested, pbStoreCreateFrom);
    }
};

TEST(Store, KeepsOptions) {
    Options fresh{Ref(pbStoreCreate())};
    EXPECT_EQ(addresses(Ref(fresh.store(false))), "");
    EXPECT_EQ(addresses(Ref(fresh.store(true))), "hints isLoud limit ");

    // Assigning the default value still counts as setting it, which is why limit is among the six
    // stored members.
    fresh.limit = 3;
    fresh.isLoud = true;
    fresh.hints = PB_STORE_HINT_ARRAY;
    fresh.priority = PB_THREAD_PRIORITY_HIGH;
    fresh.name = pb::string("x");
    fresh.nested = pbStoreCreate();
    Ref<PbStore> stored = fresh.store(false);
    Options restored(stored);
    EXPECT_TRUE(pbStoreEquals(Ref(restored.store(false)), stored));
    EXPECT_EQ(pbStoreLength(stored), 6);

    pbStoreSetValueIntCstr(&stored, "limit", -1, 0);
    pbStoreSetValueIntCstr(&stored, "isLoud", -1, 0);
    // The blank makes this no valid address, so the check in the constructor refuses it and name
    // stays null.
    pbStoreSetValueCstr(&stored, "name", -1, Ref(pb::string("no address")));
    Options partly(stored);
    EXPECT_TRUE(partly.limit.isDefault);
    EXPECT_EQ(partly.limit, 3);
    EXPECT_FALSE(partly.isLoud);
    EXPECT_FALSE(partly.name);
}

TEST(Store, KeepsListsAndSkipsWhatIsUnreadable) {
    Ref<PbVector> identifiers = pbVectorCreate();
    for (int i = 0; i < 3; ++i) pbVectorAppendObj(&identifiers, pbIdentifierObj(Ref(pbIdentifierCreate())));
    Ref<PbStore> list = pb::storeEach(identifiers, pbIdentifierString);
    pbStoreInsertValue(&list, 1, Ref(pb::string("no identifier")));
    // The list is now identifier, text, identifier, store, identifier. Restoring drops the second
    // and fourth and keeps the order of the rest.
    pbStoreInsertStore(&list, 3, Ref(pbStoreCreate()));

    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "list", list);
    Ref<PbVector> restored = pb::restoreEach(store, "list", pbIdentifierTryCreateFromString);
    EXPECT_TRUE(pbVectorEquals(restored, identifiers));
    restored = pb::restoreEach(store, "absent", pbIdentifierTryCreateFromString);
    // An absent list gives an empty vector rather than null.
    EXPECT_EQ(pbVectorLength(restored), 0);
}
