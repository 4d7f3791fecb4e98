/*
 * Keeps the set of objects that a group of names and fixed objects leads to, and wakes waiters
 * when that set changes. The object table hands in its records as a dictionary, and the setters
 * change the required sort; both then run resolve() under the group's monitor, which builds the
 * set anew and compares it with the last one. Getters return the stored result without searching.
 * The public handle owns a separate state object, which is registered with the table while the
 * handle lives.
 */
#include "cs/object/cs_object_multi_observer.h"
#include "cs/object/cs_object_group.h"
#include "cs/object/cs_object_table.h"

// The table holds a counted reference to this state while it is registered. If it held the handle
// instead, the handle's count could not drop to zero, and the destructor that unregisters would
// not run.
struct CsObjectMultiObserverImp : pb::Object<CsObjectMultiObserverImp, cs___sort_CS___OBJECT_MULTI_OBSERVER_IMP> {
    cs::Group group;
    Ref<PbSort> requiredSort PB_GUARDED_BY(group.monitor);
    Ref<PbDict> objects PB_GUARDED_BY(group.monitor) = pbDictCreate();  // what is found

    void resolve() PB_REQUIRES(group.monitor);
};

PB_DEFINE_TYPE(CsObjectMultiObserverImp, cs___ObjectMultiObserverImp, cs, CS___OBJECT_MULTI_OBSERVER_IMP);

void CsObjectMultiObserverImp::resolve() {
    Ref<PbDict> found = group.observedObjects();
    // Merged before the sort filter, so a fixed object of another sort is dropped like a named
    // one.
    pbDictInclude(&found, group.fixedObjects, PB_FALSE);
    if (requiredSort) {
        // Runs backwards because a deletion moves the later entries down by one. With three
        // entries and wrong sorts at 1 and 2, it deletes 2 and then 1; running forwards, it would
        // delete 1 and miss the entry that moved there. An empty dictionary starts at -1 and skips
        // the loop.
        for (int64_t i = pbDictLength(found) - 1; i >= 0; --i)
            if (pbObjSort(Ref(pbDictKeyAt(found, i))) != requiredSort) pbDictDelAt(&found, i);
    }
    // Without this test, a change anywhere in the table would wake the waiters even if their
    // objects stayed the same.
    if (pbDictEquals(found, objects)) return;
    pb::replace(objects, found);
    pb::renew(group.updateSignal);
}

// Unless a batch is open, registering calls cs___ObjectMultiObserverImpSetObjectTable() before it
// returns, so the state must be complete by then.
New<CsObjectMultiObserverImp> cs___ObjectMultiObserverImpCreate() {
    Ref<CsObjectMultiObserverImp> imp = pb::make<CsObjectMultiObserverImp>();
    cs___ObjectTableObjectMultiObserverImpRegister(imp);
    return imp;
}

void cs___ObjectMultiObserverImpHalt(CsObjectMultiObserverImp* imp) {
    cs___ObjectTableObjectMultiObserverImpUnregister(imp);
}

// The table calls this inside its own monitor. The order is therefore table first, group second,
// and nothing under the group's monitor may wait for the table's.
void cs___ObjectMultiObserverImpSetObjectTable(CsObjectMultiObserverImp* imp, PbDict* objectTable) {
    PB_CHECK( imp );
    PB_CHECK( objectTable );
    pb::Guard guard(imp->group.monitor);
    pb::replace(imp->group.objectTable, objectTable);
    imp->resolve();
}

struct CsObjectMultiObserver : pb::Object<CsObjectMultiObserver, cs___sort_CS_OBJECT_MULTI_OBSERVER> {
    Ref<CsObjectMultiObserverImp> imp = cs___ObjectMultiObserverImpCreate();

    // Takes the table's monitor, so the last reference to a handle must not be dropped inside an
    // observer's monitor. `imp` is a member and is released only after this body.
    ~CsObjectMultiObserver() { cs___ObjectMultiObserverImpHalt(imp); }
};

PB_DEFINE_TYPE(CsObjectMultiObserver, csObjectMultiObserver, cs, CS_OBJECT_MULTI_OBSERVER);

New<CsObjectMultiObserver> csObjectMultiObserverCreate() { return pb::make<CsObjectMultiObserver>(); }

New<CsObjectMultiObserver> csObjectMultiObserverCreateWithRequiredSort(PbSort* sort) {
    Ref<CsObjectMultiObserver> obs = csObjectMultiObserverCreate();
    csObjectMultiObserverSetRequiredSort(obs, sort);
    return obs;
}

New<PbSort> csObjectMultiObserverRequiredSort(CsObjectMultiObserver* obs) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    return obs->imp->requiredSort;
}

int csObjectMultiObserverHasRequiredSort(CsObjectMultiObserver* obs) {
    return Ref(csObjectMultiObserverRequiredSort(obs)) != nullptr;
}

static void setRequiredSort(CsObjectMultiObserver* obs, PbSort* sort) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    obs->imp->requiredSort = sort;
    // Searches again in the same hold of the monitor, so the result fits the new sort when the
    // setter returns.
    obs->imp->resolve();
}

void csObjectMultiObserverSetRequiredSort(CsObjectMultiObserver* obs, PbSort* sort) {
    PB_CHECK( sort );
    setRequiredSort(obs, sort);
}

void csObjectMultiObserverDelRequiredSort(CsObjectMultiObserver* obs) { setRequiredSort(obs, nullptr); }

New<PbDict> csObjectMultiObserverObjectsDict(CsObjectMultiObserver* obs) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    return obs->imp->objects;
}

New<PbVector> csObjectMultiObserverObjectsVector(CsObjectMultiObserver* obs) {
    return pbDictKeysVector(Ref(csObjectMultiObserverObjectsDict(obs)));
}

PB_UPDATE(csObjectMultiObserver, obs, Update, imp->group.updateSignal, imp->group.monitor);

// The observed names.
New<PbVector> csObjectMultiObserverObservedNamesVector(CsObjectMultiObserver* obs) {
    return pbDictKeysVector(cs::currentSet(obs, cs::observedNames));
}

void csObjectMultiObserverSetObservedNamesVector(CsObjectMultiObserver* obs, PbVector* vec) {
    cs::replaceSet(obs, cs::observedNames, cs::setOfNames(vec));
}

void csObjectMultiObserverClearObservedNames(CsObjectMultiObserver* obs) {
    cs::replaceSet(obs, cs::observedNames, pbDictCreate());
}

int64_t csObjectMultiObserverObservedNamesLength(CsObjectMultiObserver* obs) {
    return pbDictLength(cs::currentSet(obs, cs::observedNames));
}

// Each call reads the current set afresh. A loop over length and index can therefore see two
// different sets if another thread changes the names meanwhile; the vector is one consistent
// state.
New<PbString> csObjectMultiObserverObservedNameAt(CsObjectMultiObserver* obs, int64_t idx) {
    return pb::from<PbString>(pbDictKeyAt(cs::currentSet(obs, cs::observedNames), idx));
}

int csObjectMultiObserverHasObservedName(CsObjectMultiObserver* obs, PbString* name) {
    return pbDictHasObjKey(cs::currentSet(obs, cs::observedNames), pbStringObj(name));
}

void csObjectMultiObserverSetObservedName(CsObjectMultiObserver* obs, PbString* name) {
    cs::addToSet(obs, cs::observedNames, pbStringObj(name));
}

void csObjectMultiObserverDelObservedName(CsObjectMultiObserver* obs, PbString* name) {
    cs::delFromSet(obs, cs::observedNames, pbStringObj(name));
}

// The fixed objects.
New<PbVector> csObjectMultiObserverFixedObjectsVector(CsObjectMultiObserver* obs) {
    return pbDictKeysVector(cs::currentSet(obs, cs::fixedObjects));
}

void csObjectMultiObserverSetFixedObjectsVector(CsObjectMultiObserver* obs, PbVector* vec) {
    cs::replaceSet(obs, cs::fixedObjects, cs::setOf(vec));
}

void csObjectMultiObserverClearFixedObjects(CsObjectMultiObserver* obs) {
    cs::replaceSet(obs, cs::fixedObjects, pbDictCreate());
}

// Counts what was configured, not what is found: a fixed object that the required sort rules out
// is still counted here.
int64_t csObjectMultiObserverFixedObjectsLength(CsObjectMultiObserver* obs) {
    return pbDictLength(cs::currentSet(obs, cs::fixedObjects));
}

New<PbObj> csObjectMultiObserverFixedObjectAt(CsObjectMultiObserver* obs, int64_t idx) {
    return pbDictKeyAt(cs::currentSet(obs, cs::fixedObjects), idx);
}

int csObjectMultiObserverHasFixedObject(CsObjectMultiObserver* obs, PbObj* obj) {
    return pbDictHasObjKey(cs::currentSet(obs, cs::fixedObjects), obj);
}

void csObjectMultiObserverSetFixedObject(CsObjectMultiObserver* obs, PbObj* obj) {
    cs::addToSet(obs, cs::fixedObjects, obj);
}

void csObjectMultiObserverDelFixedObject(CsObjectMultiObserver* obs, PbObj* obj) {
    cs::delFromSet(obs, cs::fixedObjects, obj);
}

void csObjectMultiObserverConfigure(CsObjectMultiObserver* obs, PbVector* optionalNames, PbVector* optionalObjects) {
    cs::configureGroup(obs, optionalNames, optionalObjects);
}
