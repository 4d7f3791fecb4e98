#include "cs/object/cs_object_multi_observer.h"
#include "cs/object/cs_object_group.h"
#include "cs/object/cs_object_table.h"

struct CsObjectMultiObserverImp : pb::Object<CsObjectMultiObserverImp, cs___sort_CS___OBJECT_MULTI_OBSERVER_IMP> {
    cs::Group group;
    Ref<PbSort> requiredSort;
    Ref<PbDict> objects = pbDictCreate();  // what is found

    void resolve();
};

PB_DEFINE_TYPE(CsObjectMultiObserverImp, cs___ObjectMultiObserverImp, cs, CS___OBJECT_MULTI_OBSERVER_IMP);

void CsObjectMultiObserverImp::resolve() {
    Ref<PbDict> found = group.observedObjects();
    pbDictInclude(&found, group.fixedObjects, PB_FALSE);
    for (int64_t i = pbDictLength(found); requiredSort && i-- > 0;)
        if (pbObjSort(Ref(pbDictKeyAt(found, i))) != requiredSort) pbDictDelAt(&found, i);
    if (pbDictEquals(found, objects)) return;
    pb::replace(objects, found);
    pb::renew(group.updateSignal);
}

New<CsObjectMultiObserverImp> cs___ObjectMultiObserverImpCreate() {
    Ref<CsObjectMultiObserverImp> imp = pb::make<CsObjectMultiObserverImp>();
    cs___ObjectTableObjectMultiObserverImpRegister(imp);
    return imp;
}

void cs___ObjectMultiObserverImpHalt(CsObjectMultiObserverImp* imp) {
    cs___ObjectTableObjectMultiObserverImpUnregister(imp);
}

void cs___ObjectMultiObserverImpSetObjectTable(CsObjectMultiObserverImp* imp, PbDict* objectTable) {
    PB_CHECK( imp );
    PB_CHECK( objectTable );
    pb::Guard guard(imp->group.monitor);
    pb::replace(imp->group.objectTable, objectTable);
    imp->resolve();
}

struct CsObjectMultiObserver : pb::Object<CsObjectMultiObserver, cs___sort_CS_OBJECT_MULTI_OBSERVER> {
    Ref<CsObjectMultiObserverImp> imp = cs___ObjectMultiObserverImpCreate();

    ~CsObjectMultiObserver() { cs___ObjectMultiObserverImpHalt(imp); }
};

PB_DEFINE_TYPE(CsObjectMultiObserver, csObjectMultiObserver, cs, CS_OBJECT_MULTI_OBSERVER);
CS_GROUP_FUNCTIONS(CsObjectMultiObserver, csObjectMultiObserver);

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
