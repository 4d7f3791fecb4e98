/*
 * Tests the two observers that follow several names and fixed objects of the object table
 * together. The multi observer yields the set of objects found, the domain observer a map with one
 * object for each sort. Both are driven the same way: a watch is added, the table or the
 * observer's settings are changed, and then the result and the signal are compared. The object
 * table is shared by the whole process, so the fixture removes the names that the tests enter.
 */
#include "cs/cs.h"
#include "support/probe.h"
#include "support/values.h"

static Ref<PbObj> signal() { return New(pbSignalObj(pbSignalCreate().obj)); }

static Ref<PbObj> alert() { return New(pbAlertObj(pbAlertCreate().obj)); }

// Makes a new record on each call, so entering the same name and object again still replaces the
// record.
static void enter(const char* name, PbObj* object) { csObjectTableSet(Ref(csObjectRecordCreate(text(name), object))); }

static New<PbVector> vec(std::initializer_list<PbObj*> objects) {
    return pbVectorCreateFromObjsCopy(objects.begin(), int64_t(objects.size()));
}

static New<PbVector> names(std::initializer_list<const char*> names) {
    Ref<PbVector> result = pbVectorCreate();
    for (const char* name : names) pbVectorAppendStringCstr(&result, name, -1);
    return result;
}

// A test that enters a name other than these three has to delete it itself. Names that were not
// entered do no harm here.
struct GroupObservers : testing::Test {
    ~GroupObservers() {
        for (const char* name : {"a", "b", "c"}) csObjectTableDelByName(text(name));
    }
};

// The observer is a member of the derived class, so it is gone before the base destructor deletes
// the names.
struct MultiObserver : GroupObservers {
    Ref<CsObjectMultiObserver> observer = csObjectMultiObserverCreate();

    // Whether a change is told, and leads to these objects.
    testing::AssertionResult leadsTo(std::initializer_list<PbObj*> objects, const std::function<void()>& change,
                                     bool isUpdate = true) {
        // The watch is fresh and is added just before the change, so it can't be told of an
        // earlier one.
        Watch watch;
        csObjectMultiObserverUpdateAddSignalable(observer, watch);
        change();
        csObjectMultiObserverUpdateDelSignalable(observer, watch);
        Ref<PbDict> found = csObjectMultiObserverObjectsDict(observer);
        // Equal size plus the presence of each expected object means equal sets, as long as the
        // list names no object twice.
        if (pbDictLength(found) != int64_t(objects.size()))
            return testing::AssertionFailure() << pbDictLength(found) << " objects are found";
        for (PbObj* object : objects)
            if (!pbDictHasObjKey(found, object)) return testing::AssertionFailure() << "an object is missing";
        if (watch.isTold() != isUpdate) return testing::AssertionFailure() << "signalled: " << watch.isTold();
        return testing::AssertionSuccess();
    }
};

TEST_F(MultiObserver, FindsEachObjectOnce) {
    Ref<PbObj> a = signal(), b = signal(), c = alert();
    // The steps build on one another. Neither name is in the table yet, so nothing is found and
    // nothing is signalled.
    EXPECT_TRUE(leadsTo(
        {},
        [&] {
            csObjectMultiObserverSetObservedNamesVector(observer, Ref(names({"b", "a"})));
        },
        false));
    EXPECT_TRUE(leadsTo({a}, [&] { enter("a", a); }));
    // The object is already found by its name. Finding it a second way leaves the set as it was,
    // so there is no signal.
    EXPECT_TRUE(leadsTo(
        {a}, [&] { csObjectMultiObserverSetFixedObject(observer, a); }, false));
    EXPECT_TRUE(leadsTo(
        {a}, [&] { enter("a", a); }, false));  // in another record
    EXPECT_TRUE(leadsTo({a, c}, [&] { enter("b", c); }));
    // The name b is still observed, but its object is an alert and is filtered out. It comes back
    // once the sort is no longer required.
    EXPECT_TRUE(leadsTo({a}, [&] { csObjectMultiObserverSetRequiredSort(observer, pbSignalSort()); }));
    EXPECT_TRUE(leadsTo({a, c}, [&] { csObjectMultiObserverDelRequiredSort(observer); }));
    EXPECT_TRUE(leadsTo({a}, [&] { csObjectMultiObserverDelObservedName(observer, text("b")); }));
    // Configuring replaces both the names and the fixed objects: without names, a is no longer
    // found, and b given twice counts once.
    EXPECT_TRUE(leadsTo({b}, [&] { csObjectMultiObserverConfigure(observer, nullptr, Ref(vec({b, b}))); }));
    EXPECT_EQ(csObjectMultiObserverFixedObjectsLength(observer), 1);
    EXPECT_EQ(Ref(csObjectMultiObserverFixedObjectAt(observer, 0)), b);
    EXPECT_FALSE(csObjectMultiObserverHasObservedName(observer, text("a")));
    EXPECT_DEATH(csObjectMultiObserverSetObservedNamesVector(observer, Ref(names({"a b"}))),
                 "csObjectRecordNameOk\\( pbs \\)");
}

// There is nothing to expect here: the test passes by reaching its end, and a lock held while an
// object is freed could stop it.
TEST_F(MultiObserver, LetsGoOfObjectsOutsideOfItsLock) {
    Ref<CsObjectMultiObserver> inner = csObjectMultiObserverCreate();
    csObjectMultiObserverSetFixedObject(observer, csObjectMultiObserverObj(inner));
    inner = nullptr;
    csObjectMultiObserverClearFixedObjects(observer);  // frees the inner one, which leaves the object table
    // The temporary reference ends with this statement, which leaves the observer to keep the
    // second inner one until it is configured anew.
    csObjectMultiObserverSetFixedObject(observer, csObjectMultiObserverObj(Ref(csObjectMultiObserverCreate())));
    csObjectMultiObserverSetRequiredSort(observer, pbSignalSort());
    csObjectMultiObserverConfigure(observer, nullptr, nullptr);
}

TEST_F(GroupObservers, SeeWhatIsThereWhenTheyAreMadeInABatch) {
    Ref<PbObj> a = signal();
    cs___ObjectTableUpdateBegin();
    enter("a", a);
    // Both are made after the entry but before the batch ends, so they have to read the table as
    // it stands instead of waiting for the end.
    Ref<CsObjectMultiObserver> multi = csObjectMultiObserverCreate();
    Ref<CsObjectDomainObserver> domain = csObjectDomainObserverCreate();
    EXPECT_FALSE(csObjectDomainObserverMapHasObject(Ref(csObjectDomainObserverMap(domain)), pbSignalSort()));
    csObjectMultiObserverSetObservedName(multi, text("no name"));
    csObjectMultiObserverSetObservedName(multi, text("a"));
    csObjectDomainObserverSetObservedName(domain, text("a"));
    EXPECT_TRUE(pbDictHasObjKey(Ref(csObjectMultiObserverObjectsDict(multi)), a));
    EXPECT_EQ(Ref(csObjectDomainObserverMapObject(Ref(csObjectDomainObserverMap(domain)), pbSignalSort())), a);
    // The removal is checked after the batch has ended, when observers that already exist learn of
    // changes.
    csObjectTableDelByName(text("a"));
    cs___ObjectTableUpdateEnd();
    EXPECT_EQ(pbDictLength(Ref(csObjectMultiObserverObjectsDict(multi))), 0);
}

TEST_F(GroupObservers, DomainShowsOneObjectOfEachSort) {
    // Two signals compete for one place in the map, and the one that pbObjCompare puts first is to
    // win. The test works out which that is instead of relying on the order of creation.
    Ref<PbObj> a = signal(), b = signal(), c = alert(), first = pbObjCompare(a, b) < 0 ? a : b;
    Ref<CsObjectDomainObserver> observer = csObjectDomainObserverCreate();
    // A map is a snapshot: this one must still be empty at the end, after the observer has found
    // several objects.
    Ref<CsObjectDomainObserverMap> empty = csObjectDomainObserverMap(observer);
    auto shown = [&](PbSort* sort) {
        return Ref(csObjectDomainObserverMapObject(Ref(csObjectDomainObserverMap(observer)), sort));
    };
    auto isUpdate = [&](const std::function<void()>& change) {
        Watch watch;
        csObjectDomainObserverUpdateAddSignalable(observer, watch);
        change();
        csObjectDomainObserverUpdateDelSignalable(observer, watch);
        return watch.isTold();
    };
    enter("a", a);
    enter("b", b);
    EXPECT_TRUE(isUpdate([&] { csObjectDomainObserverConfigure(observer, Ref(names({"a", "b", "c"})), nullptr); }));
    EXPECT_EQ(shown(pbSignalSort()), first);
    EXPECT_FALSE(isUpdate([&] { enter("a", a); }));
    EXPECT_TRUE(isUpdate([&] { enter("c", c); }));
    EXPECT_EQ(shown(pbAlertSort()), c);
    // Drops the signal that is not shown. The shown one stays, yet the smaller choice still counts
    // as an update.
    EXPECT_TRUE(isUpdate([&] { csObjectDomainObserverDelObservedName(observer, text(first == a ? "b" : "a")); }));
    EXPECT_EQ(shown(pbSignalSort()), first);

    Ref<PbObj> fixed = signal(), other = signal();
    // A fixed object goes before those found by name, whatever their order. Setting the same one
    // again is no update.
    EXPECT_TRUE(isUpdate([&] { csObjectDomainObserverSetFixedObject(observer, fixed); }));
    EXPECT_EQ(shown(pbSignalSort()), fixed);
    EXPECT_FALSE(isUpdate([&] { csObjectDomainObserverSetFixedObject(observer, fixed); }));
    EXPECT_TRUE(isUpdate([&] { csObjectDomainObserverSetFixedObject(observer, other); }));
    EXPECT_FALSE(csObjectDomainObserverMapHasObject(empty, pbSignalSort()));
}
