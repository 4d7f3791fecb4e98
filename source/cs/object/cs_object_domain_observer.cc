#include "cs/object/cs_object_domain_observer.h"
#include "cs/object/cs_object_group.h"
#include "cs/object/cs_object_table.h"

struct CsObjectDomainObserverImp : pb::Object<CsObjectDomainObserverImp, cs___sort_CS___OBJECT_DOMAIN_OBSERVER_IMP> {
    cs::Group group;
    Ref<PbDict> observedObjects = pbDictCreate(), fixedObjects = observedObjects;  // what the map is made from
    Ref<CsObjectDomainObserverMap> map = cs___ObjectDomainObserverMapCreate(observedObjects, fixedObjects);

    void resolve();
};

PB_DEFINE_TYPE(CsObjectDomainObserverImp, cs___ObjectDomainObserverImp, cs, CS___OBJECT_DOMAIN_OBSERVER_IMP);

// Another group is news even when the map says the same.
void CsObjectDomainObserverImp::resolve() {
    Ref<PbDict> found = group.observedObjects();
    if (pbDictEquals(found, observedObjects) && pbDictEquals(group.fixedObjects, fixedObjects)) return;
    pb::replace(observedObjects, found);
    pb::replace(fixedObjects, group.fixedObjects);
    pb::replace(map, cs___ObjectDomainObserverMapCreate(observedObjects, fixedObjects));
    pb::renew(group.updateSignal);
}

New<CsObjectDomainObserverImp> cs___ObjectDomainObserverImpCreate() {
    Ref<CsObjectDomainObserverImp> imp = pb::make<CsObjectDomainObserverImp>();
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
    pb::replace(imp->group.objectTable, objectTable);
    imp->resolve();
}

struct CsObjectDomainObserver : pb::Object<CsObjectDomainObserver, cs___sort_CS_OBJECT_DOMAIN_OBSERVER> {
    Ref<CsObjectDomainObserverImp> imp = cs___ObjectDomainObserverImpCreate();

    ~CsObjectDomainObserver() { cs___ObjectDomainObserverImpHalt(imp); }
};

PB_DEFINE_TYPE(CsObjectDomainObserver, csObjectDomainObserver, cs, CS_OBJECT_DOMAIN_OBSERVER);
CS_GROUP_FUNCTIONS(CsObjectDomainObserver, csObjectDomainObserver);

New<CsObjectDomainObserver> csObjectDomainObserverCreate() { return pb::make<CsObjectDomainObserver>(); }

New<CsObjectDomainObserverMap> csObjectDomainObserverMap(CsObjectDomainObserver* obs) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    return obs->imp->map;
}
