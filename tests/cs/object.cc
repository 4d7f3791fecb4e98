/*
 * Tests the records of the object table, the table itself and the observer that follows one name
 * or object. A record is a value that pairs a name with an object; setting it in the table
 * replaces what stood under that name or held that object. Observers and update signals learn of
 * the change, in a batch at its outermost end. Freed objects may own observers themselves, so
 * several tests replace things that follow names in the table.
 */
#include "thing.h"

TEST(ObjectRecord, IsAValue) {
    // Letters, digits, dash, underscore and dot make a name, in any place. An empty name, a space
    // or a slash is refused.
    for (auto [name, isOk] : std::initializer_list<std::pair<const char*, bool>>{
             {"a", true}, {"-", true}, {".", true}, {"9-x_Y.z", true}, {"", false}, {"a b", false}, {"a/b", false}})
        EXPECT_EQ(csObjectRecordNameOk(text(name)), isOk) << name;
    EXPECT_EQ(pbStringLength(Ref(csObjectRecordNameRandom())), 32);

    Ref<PbObj> object = pbStringObj(text("object"));
    Ref<CsObjectRecord> rec = record("a", object), old = rec;
    EXPECT_TRUE(csObjectRecordVisible(rec));
    EXPECT_FALSE(csObjectRecordProtected(rec));
    EXPECT_FALSE(csObjectRecordTrMark(rec));
    EXPECT_FALSE(csObjectRecordHasComment(rec));
    // A flag is kept as 0 or 1, so 5 reads back as 1. The setters work through the pointer and
    // leave old as it was.
    csObjectRecordSetProtected(&rec, 5);
    csObjectRecordSetComment(&rec, text("why"));
    EXPECT_EQ(csObjectRecordProtected(rec), 1);
    EXPECT_TRUE(csObjectRecordHasComment(rec));
    EXPECT_FALSE(csObjectRecordHasComment(old));
    // Equality goes by identity, so even a fresh copy differs from its source.
    EXPECT_FALSE(csObjectRecordEquals(old, Ref(csObjectRecordCreateFrom(old))));
    EXPECT_DEATH(csObjectRecordSetName(&rec, text("a b")), "csObjectRecordNameOk\\( name \\)");
}

// Empties the table after each test.
struct ObjectTable : testing::Test {
    Ref<PbObj> a = thing(), b = thing();

    // The vector is a snapshot, so deleting records while walking it skips none. The body runs
    // before a and b are released.
    ~ObjectTable() {
        Ref<PbVector> records = csObjectTableRecordsVector();
        for (int64_t i = 0; i < pbVectorLength(records); ++i)
            csObjectTableDelByObject(Ref(csObjectRecordObject(csObjectRecordFrom(pbVectorBacking(records)[i]))));
    }

    static void set(const char* name, PbObj* object) { csObjectTableSet(Ref(record(name, object))); }

    static Ref<PbObj> find(const char* name) { return csObjectTableLookupObjectByName(text(name)); }

    // Lists the names of the test's own sort, each followed by a space. They come in order of
    // name, not of entry.
    static std::string names() {
        std::string names;
        Ref<PbVector> records = csObjectTableRecordsVectorBySort(testThingSort());
        for (int64_t i = 0; i < pbVectorLength(records); ++i)
            names += pb::text(Ref(csObjectRecordName(csObjectRecordFrom(pbVectorBacking(records)[i])))) + ' ';
        return names;
    }
};

TEST_F(ObjectTable, HoldsEachObjectUnderOneName) {
    set("b", b);
    set("a", a);
    EXPECT_EQ(names(), "a b ");
    EXPECT_EQ(find("a"), a);
    EXPECT_EQ(find("b"), b);
    EXPECT_FALSE(find("c"));
    EXPECT_EQ(pb::text(Ref(csObjectTableLookupNameByObject(b))), "b");
    EXPECT_TRUE(isNull(csObjectTableLookupObjectByNameAndSort(text("a"), pbStringSort())));
    EXPECT_EQ(pbVectorLength(Ref(csObjectTableRecordsVectorBySort(pbStringSort()))), 0);

    set("b", a);
    // One call removed two records: the one that held a under its old name, and the one that held
    // b under this name. Thing b is now in no record.
    EXPECT_EQ(names(), "b ");
    EXPECT_EQ(find("b"), a);
    EXPECT_TRUE(isNull(csObjectTableLookupRecordByObject(b)));
    // Deleting an object or a name that isn't there does nothing.
    csObjectTableDelByObject(b);
    csObjectTableDelByName(text("b"));
    csObjectTableDelByName(text("b"));
    EXPECT_EQ(names(), "");
}

TEST_F(ObjectTable, TellsOfABatchAtItsEnd) {
    Watch change, batch;
    // Made before the batch, so it has to wait for the end, unlike the younger one below.
    Ref<CsObjectObserver> older = csObjectObserverCreate();
    csObjectObserverConfigure(older, text("a"), nullptr);
    csObjectTableUpdateAddSignalable(change);
    set("x", b);
    EXPECT_TRUE(change.isTold());

    csObjectTableUpdateAddSignalable(batch);
    // Batches nest. The first end closes the inner one and tells nobody; the second makes the
    // changes known. An end without a begin aborts.
    cs___ObjectTableUpdateBegin();
    cs___ObjectTableUpdateBegin();
    set("a", a);
    Ref<CsObjectObserver> younger = csObjectObserverCreate();
    csObjectObserverConfigure(younger, text("a"), nullptr);
    cs___ObjectTableUpdateEnd();
    EXPECT_FALSE(csObjectObserverHasObject(older));
    EXPECT_FALSE(batch.isTold());
    EXPECT_TRUE(csObjectObserverHasObject(younger)) << "it sees what is there when it is made";
    cs___ObjectTableUpdateEnd();
    EXPECT_TRUE(csObjectObserverHasObject(older));
    EXPECT_TRUE(batch.isTold());
    EXPECT_DEATH(cs___ObjectTableUpdateEnd(), "cs___UpdateInProgress > 0");
}

TEST_F(ObjectTable, KeepsTheTraceMarkOfAnObject) {
    // Reads the trace text line by line. A line with a record name ties its stream to that name,
    // and a later line with a mark is filed under it, so the name has to come first in the trace.
    auto marks = [] {  // the records that have one, with its number
        std::map<std::string, std::string> names;
        std::map<std::string, int> marks;
        std::istringstream lines(traced());
        for (std::string line; std::getline(lines, line);) {
            char stream[100], name[100];
            int mark;
            if (sscanf(line.c_str(), "%*s %*s %99s csObjectRecordName = %99s", stream, name) == 2) names[stream] = name;
            if (sscanf(line.c_str(), "%*s %*s %99s mark %d", stream, &mark) == 2) marks[names[stream]] = mark;
        }
        return marks;
    };
    auto setMarked = [](const char* name, PbObj* object, bool hasMark) {
        Ref<CsObjectRecord> rec = record(name, object);
        csObjectRecordSetTrMark(&rec, hasMark);
        csObjectTableSet(rec);
    };
    setMarked("a", a, true);
    setMarked("b", b, true);
    auto first = marks();
    ASSERT_EQ(first.size(), 2u);
    setMarked("a", a, true);
    EXPECT_EQ(marks(), first) << "configured anew";
    // Object a moves to the name b, where another mark already stands. The number that a had is
    // kept, and the one of the replaced record goes.
    setMarked("b", a, true);
    EXPECT_EQ(marks(), (std::map<std::string, int>{{"b", first["a"]}})) << "the object's goes before the name's";
    setMarked("b", a, false);
    EXPECT_TRUE(marks().empty());
}

// The things named here follow a name, so freeing one has to unregister an observer. That needs
// the table again, which is why it can't be done under the table's locks.
TEST_F(ObjectTable, FreesObjectsOutsideItsLocks) {
    set("owner", Ref(thing("follows a")));
    set("owner", Ref(thing("follows owner")));  // frees the first, which has an observer to unregister
    set("other", Ref(thing("follows owner")));
    csObjectTableDelByName(text("owner"));
    csObjectTableDelByName(text("other"));
    // The two that remain are a and b. A higher number would mean that a replaced or deleted thing
    // is still held.
    EXPECT_EQ(pbSortObjects(testThingSort()), 2) << "but those of the fixture";
}

TEST_F(ObjectTable, ObserversFollowNamesAndObjects) {
    Ref<CsObjectObserver> obs = csObjectObserverCreateWithRequiredSort(testThingSort());
    Ref<PbObj> other = pbStringObj(text("other"));
    set("a", a);
    set("other", other);

    // The steps run in order, and isTold compares with the step before. A fixed object goes before
    // the name and comes without a record, even if the table holds it. If it has the wrong sort
    // nothing is found, with no return to the name: that is the sixth step, with a and other.
    const struct {
        const char* name;
        PbObj *fixed, *found;
        bool isTold, hasRecord;
    } steps[] = {
        {nullptr, nullptr, nullptr, false, false},
        {"missing", nullptr, nullptr, false, false},
        {"a", nullptr, a, true, true},
        {"a", nullptr, a, false, true},
        {"a", b, b, true, false},
        {"a", a, a, true, false},
        {"a", other, nullptr, true, false},
        {"other", nullptr, nullptr, false, false},
    };

    for (auto [name, fixed, found, isTold, hasRecord] : steps) {
        Watch watch;
        csObjectObserverUpdateAddSignalable(obs, watch);
        csObjectObserverConfigure(obs, name ? text(name) : Ref<PbString>(), fixed);
        std::string step = std::string(name ? name : "none") + (fixed ? " and an object" : "");
        EXPECT_EQ(Ref(csObjectObserverObject(obs)), found) << step;
        EXPECT_EQ(csObjectObserverHasRecord(obs), hasRecord) << step;
        EXPECT_EQ(csObjectObserverConfigured(obs), name || fixed) << step;
        EXPECT_EQ(watch.isTold(), isTold) << step;
    }
    // The name other was found all along but had the wrong sort. Without the required sort its
    // object shows up.
    csObjectObserverDelRequiredSort(obs);
    EXPECT_EQ(Ref(csObjectObserverObject(obs)), other);

    Watch sameObject, unrelated;
    csObjectObserverUpdateAddSignalable(obs, unrelated);
    set("unrelated", b);
    EXPECT_FALSE(unrelated.isTold());
    // Here a new record counts as an update even with the same object, whereas the multi observer
    // stays silent in that case.
    csObjectObserverUpdateAddSignalable(obs, sameObject);
    set("other", other);
    EXPECT_TRUE(sameObject.isTold()) << "of the new record";
    EXPECT_DEATH(csObjectObserverConfigure(obs, text("a b"), nullptr),
                 "!optionalName \\|\\| csObjectRecordNameOk\\( optionalName \\)");
}

TEST_F(ObjectTable, Threads) {
    Ref<CsObjectObserver> shared = csObjectObserverCreate();
    set("kept", a);
    // Runs in two threads at once. The things under a and b follow each other's names, so
    // replacing one frees an observer while the other thread changes the table.
    auto change = [&] {
        set("kept", a);
        cs___ObjectTableUpdateBegin();
        set("a", Ref(thing("follows b")));
        set("b", Ref(thing("follows a")));
        cs___ObjectTableUpdateEnd();
        csObjectTableDelByName(text("a"));
    };
    // The shared observer is configured here while the table changes, and a private one is made
    // and freed in the middle of it.
    auto observe = [&] {
        csObjectObserverConfigure(shared, text("b"), nullptr);
        Ref<CsObjectObserver> own = csObjectObserverCreate();
        csObjectObserverConfigure(own, text("a"), nullptr);
        csObjectObserverDelObservedName(shared);
    };
    // Replacing the record of kept must leave no moment without it, neither for a lookup by name
    // nor in the list.
    auto read = [&] {
        EXPECT_EQ(find("kept"), a) << "while it is configured anew";
        EXPECT_NE(names(), "") << "while it is configured anew";
    };
    race(
        2000, [] {}, [] {}, change, change, observe, read);
    // Once the threads are done, the observer must agree with the table, whichever thread set b
    // last.
    csObjectObserverConfigure(shared, text("b"), nullptr);
    EXPECT_EQ(Ref(csObjectObserverObject(shared)), find("b"));
}

TEST(ModuleCs, StartsAgainAndDropsItsObjects) {
    // The second round shows that a module that was loaded again works like the first time. The
    // things are registered anew, and the backend is let go before the modules are unloaded.
    for (int round = 0; round < 2; ++round) {
        Ref<CsSortBackend> backend = registerThings();
        csConfigSetConfig(store("objects { a { sort TEST_THING; config { follows a; }; }; b { sort CS_STUB; }; }"));
        EXPECT_EQ(pbVectorLength(Ref(csObjectTableRecordsVector())), 2);
        backend = nullptr;
        pbRuntimeUnloadAllModules();
        ASSERT_TRUE(pbRuntimeTryLoadModulesCstr("cs", -1));
        // After loading again the module starts from nothing: startup isn't complete, and neither
        // a nor b has outlived the unloading.
        EXPECT_FALSE(csStartupComplete());
        EXPECT_EQ(pbVectorLength(Ref(csObjectTableRecordsVector())), 0);
    }
}
