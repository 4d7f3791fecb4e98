/*
 * Keeps a map with one object of each sort up to date while the names, the fixed objects or the
 * object table change. Every change is stored under the group's monitor and followed by resolve(),
 * which rebuilds the map and renews the signal if the group differs. The functions for the two
 * sets only choose a set and leave locking and resolving to the templates in cs_object_group.h.
 * The state that the object table knows is separate from the handle that callers own.
 */
#include "cs/object/cs_object_domain_observer.h"
#include "cs/object/cs_object_group.h"
#include "cs/object/cs_object_table.h"

struct CsObjectDomainObserverImp : pb::Object<CsObjectDomainObserverImp, cs___sort_CS___OBJECT_DOMAIN_OBSERVER_IMP> {
    cs::Group group;

    // The two sets that the map was made from.
    Ref<PbDict> observedObjects PB_GUARDED_BY(group.monitor) = pbDictCreate();
    // Both start as the same empty dictionary. That is harmless, because resolve() replaces the
    // references and doesn't write into the dictionaries.
    Ref<PbDict> fixedObjects PB_GUARDED_BY(group.monitor) = observedObjects;

    // Must be declared after the two sets: members are initialized in order of declaration, and
    // this one reads both.
    Ref<CsObjectDomainObserverMap> map PB_GUARDED_BY(group.monitor) =
        cs___ObjectDomainObserverMapCreate(observedObjects, fixedObjects);

    void resolve() PB_REQUIRES(group.monitor);
};

PB_DEFINE_TYPE(CsObjectDomainObserverImp, cs___ObjectDomainObserverImp, cs, CS___OBJECT_DOMAIN_OBSERVER_IMP);

// Any change of the group is signalled, even if the new map has the same content.
void CsObjectDomainObserverImp::resolve() {
    Ref<PbDict> found = group.observedObjects();
    // Compares objects, not names. If names a and b both lead to X, the observed set is {X}, and
    // removing b leaves {X}, so the map stays and nobody is woken. The same holds for a new name
    // that leads to nothing.
    if (pbDictEquals(found, observedObjects) && pbDictEquals(group.fixedObjects, fixedObjects)) return;
    pb::replace(observedObjects, found);
    pb::replace(fixedObjects, group.fixedObjects);
    // Built from the two members just stored, so it has to follow them. The monitor is held
    // throughout, so a woken thread that asks for the map gets the new one.
    pb::replace(map, cs___ObjectDomainObserverMapCreate(observedObjects, fixedObjects));
    pb::renew(group.updateSignal);
}

New<CsObjectDomainObserverImp> cs___ObjectDomainObserverImpCreate() {
    Ref<CsObjectDomainObserverImp> imp = pb::make<CsObjectDomainObserverImp>();
    // The imp is complete at this point, which matters because the table may hand it a dictionary
    // from here on.
    cs___ObjectTableObjectDomainObserverImpRegister(imp);
    return imp;
}

void cs___ObjectDomainObserverImpHalt(CsObjectDomainObserverImp* imp) {
    cs___ObjectTableObjectDomainObserverImpUnregister(imp);
}

void cs___ObjectDomainObserverImpSetObjectTable(CsObjectDomainObserverImp* imp, PbDict* objectTable) {
    PB_CHECK( imp );
    PB_CHECK( objectTable );
    pb::Guard guard(imp->group.monitor);
    // Stored before resolve(), which looks up the names in it. Only the observed objects can
    // change through this, as the fixed ones don't depend on the table.
    pb::replace(imp->group.objectTable, objectTable);
    imp->resolve();
}

// The table's reference would keep a registered imp alive for good. The handle is not registered,
// so it is freed with its last user, and its destructor then ends the registration.
struct CsObjectDomainObserver : pb::Object<CsObjectDomainObserver, cs___sort_CS_OBJECT_DOMAIN_OBSERVER> {
    Ref<CsObjectDomainObserverImp> imp = cs___ObjectDomainObserverImpCreate();

    ~CsObjectDomainObserver() { cs___ObjectDomainObserverImpHalt(imp); }
};

PB_DEFINE_TYPE(CsObjectDomainObserver, csObjectDomainObserver, cs, CS_OBJECT_DOMAIN_OBSERVER);

New<CsObjectDomainObserver> csObjectDomainObserverCreate() { return pb::make<CsObjectDomainObserver>(); }

New<CsObjectDomainObserverMap> csObjectDomainObserverMap(CsObjectDomainObserver* obs) {
    PB_CHECK( obs );
    // The monitor protects only the fetching of the reference. The caller reads the map without
    // it.
    pb::Guard guard(obs->imp->group.monitor);
    return obs->imp->map;
}

PB_UPDATE(csObjectDomainObserver, obs, Update, imp->group.updateSignal, imp->group.monitor);

// The observed names.
New<PbVector> csObjectDomainObserverObservedNamesVector(CsObjectDomainObserver* obs) {
    return pbDictKeysVector(cs::currentSet(obs, cs::observedNames));
}

void csObjectDomainObserverSetObservedNamesVector(CsObjectDomainObserver* obs, PbVector* vec) {
    // The set is built and its names are checked before replaceSet enters the monitor.
    cs::replaceSet(obs, cs::observedNames, cs::setOfNames(vec));
}

void csObjectDomainObserverClearObservedNames(CsObjectDomainObserver* obs) {
    cs::replaceSet(obs, cs::observedNames, pbDictCreate());
}

int64_t csObjectDomainObserverObservedNamesLength(CsObjectDomainObserver* obs) {
    return pbDictLength(cs::currentSet(obs, cs::observedNames));
}

// The index applies to the set as it is during this call. Another thread may change the set
// between two calls, while the vector function gives one consistent view.
New<PbString> csObjectDomainObserverObservedNameAt(CsObjectDomainObserver* obs, int64_t idx) {
    return pb::from<PbString>(pbDictKeyAt(cs::currentSet(obs, cs::observedNames), idx));
}

int csObjectDomainObserverHasObservedName(CsObjectDomainObserver* obs, PbString* name) {
    return pbDictHasObjKey(cs::currentSet(obs, cs::observedNames), pbStringObj(name));
}

void csObjectDomainObserverSetObservedName(CsObjectDomainObserver* obs, PbString* name) {
    cs::addToSet(obs, cs::observedNames, pbStringObj(name));
}

void csObjectDomainObserverDelObservedName(CsObjectDomainObserver* obs, PbString* name) {
    // The object leaves the group only if no other observed name leads to it and it isn't fixed.
    cs::delFromSet(obs, cs::observedNames, pbStringObj(name));
}

// The fixed objects.
New<PbVector> csObjectDomainObserverFixedObjectsVector(CsObjectDomainObserver* obs) {
    return pbDictKeysVector(cs::currentSet(obs, cs::fixedObjects));
}

void csObjectDomainObserverSetFixedObjectsVector(CsObjectDomainObserver* obs, PbVector* vec) {
    cs::replaceSet(obs, cs::fixedObjects, cs::setOf(vec));
}

void csObjectDomainObserverClearFixedObjects(CsObjectDomainObserver* obs) {
    // An object that an observed name also leads to remains in the map, yet the signal is renewed,
    // because the fixed set has changed.
    cs::replaceSet(obs, cs::fixedObjects, pbDictCreate());
}

int64_t csObjectDomainObserverFixedObjectsLength(CsObjectDomainObserver* obs) {
    return pbDictLength(cs::currentSet(obs, cs::fixedObjects));
}

New<PbObj> csObjectDomainObserverFixedObjectAt(CsObjectDomainObserver* obs, int64_t idx) {
    return pbDictKeyAt(cs::currentSet(obs, cs::fixedObjects), idx);
}

int csObjectDomainObserverHasFixedObject(CsObjectDomainObserver* obs, PbObj* obj) {
    return pbDictHasObjKey(cs::currentSet(obs, cs::fixedObjects), obj);
}

void csObjectDomainObserverSetFixedObject(CsObjectDomainObserver* obs, PbObj* obj) {
    // Can change the map's choice: the new object displaces an observed one of the same sort.
    cs::addToSet(obs, cs::fixedObjects, obj);
}

void csObjectDomainObserverDelFixedObject(CsObjectDomainObserver* obs, PbObj* obj) {
    cs::delFromSet(obs, cs::fixedObjects, obj);
}

void csObjectDomainObserverConfigure(CsObjectDomainObserver* obs, PbVector* optionalNames, PbVector* optionalObjects) {
    // Works in two steps, each with its own lock and resolve(). A reader in between can see the
    // new names with the old fixed objects, and the signal may be renewed twice.
    cs::configureGroup(obs, optionalNames, optionalObjects);
}
