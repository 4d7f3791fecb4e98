// The observer's monitor guards its fields. The object table's region is entered inside it; the table's monitor never
// is, for the table calls its observers inside that.
#include "cs/object/cs_object_observer.h"
#include "cs/object/cs_object_group.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/object/pb_sort.h"

struct CsObjectObserverImp : pb::Object<CsObjectObserverImp, cs___sort_CS___OBJECT_OBSERVER_IMP> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal = pbSignalCreate();
    Ref<PbSort> requiredSort;
    Ref<PbString> observedName;
    Ref<PbObj> fixedObject;
    Ref<PbObj> object;  // what is found
    Ref<CsObjectRecord> record;
    Ref<PbDict> objectTable;  // see cs::findRecord

    void resolve();
};

PB_DEFINE_TYPE(CsObjectObserverImp, cs___ObjectObserverImp, cs, CS___OBJECT_OBSERVER_IMP);

void CsObjectObserverImp::resolve() {
    Ref<CsObjectRecord> foundRecord;
    Ref<PbObj> found = fixedObject;
    if (!found && observedName) foundRecord = cs::findRecord(objectTable, observedName);
    if (foundRecord) found = csObjectRecordObject(foundRecord);
    if (found && requiredSort && pbObjSort(found) != requiredSort) {
        pb::replace(found, nullptr);
        pb::replace(foundRecord, nullptr);
    }
    if (found == object && foundRecord == record) return;
    pb::replace(object, found);
    pb::replace(record, foundRecord);
    pb::renew(updateSignal);
}

New<CsObjectObserverImp> cs___ObjectObserverImpCreate() {
    Ref<CsObjectObserverImp> imp = pb::make<CsObjectObserverImp>();
    cs___ObjectTableObjectObserverImpRegister(imp);
    return imp;
}

void cs___ObjectObserverImpHalt(CsObjectObserverImp* imp) { cs___ObjectTableObjectObserverImpUnregister(imp); }

void cs___ObjectObserverImpSetObjectTable(CsObjectObserverImp* imp, PbDict* objectTable) {
    PB_CHECK( imp );
    PB_CHECK( objectTable );
    pb::Guard guard(imp->monitor);
    pb::replace(imp->objectTable, objectTable);
    imp->resolve();
}

struct CsObjectObserver : pb::Object<CsObjectObserver, cs___sort_CS_OBJECT_OBSERVER> {
    Ref<CsObjectObserverImp> imp = cs___ObjectObserverImpCreate();

    ~CsObjectObserver() { cs___ObjectObserverImpHalt(imp); }

    template <class T> void set(Ref<T> CsObjectObserverImp::*field, T* value) {
        pb::Guard guard(imp->monitor);
        pb::replace(imp->*field, value);
        imp->resolve();
    }
};

PB_DEFINE_TYPE(CsObjectObserver, csObjectObserver, cs, CS_OBJECT_OBSERVER);

New<CsObjectObserver> csObjectObserverCreate() { return pb::make<CsObjectObserver>(); }

New<CsObjectObserver> csObjectObserverCreateWithRequiredSort(PbSort* sort) {
    Ref<CsObjectObserver> obs = csObjectObserverCreate();
    csObjectObserverSetRequiredSort(obs, sort);
    return obs;
}

PB_UPDATE(csObjectObserver, obs, Update, imp->updateSignal, imp->monitor);

#define GET(Name, T, field)                                \
    New<T> csObjectObserver##Name(CsObjectObserver* obs) { \
        PB_CHECK( obs );                                   \
        pb::Guard guard(obs->imp->monitor);                \
        return obs->imp->field;                            \
    }                                                      \
    int csObjectObserverHas##Name(CsObjectObserver* obs) { return Ref(csObjectObserver##Name(obs)) != nullptr; }
#define GET_SET(Name, T, field, argument, check)                         \
    GET(Name, T, field)                                                  \
    void csObjectObserverSet##Name(CsObjectObserver* obs, T* argument) { \
        PB_CHECK( obs );                                                 \
        check;                                                           \
        obs->set(&CsObjectObserverImp::field, argument);                 \
    }                                                                    \
    void csObjectObserverDel##Name(CsObjectObserver* obs) {              \
        PB_CHECK( obs );                                                 \
        obs->set<T>(&CsObjectObserverImp::field, nullptr);               \
    }
GET_SET(RequiredSort, PbSort, requiredSort, sort, PB_CHECK( sort ))
GET_SET(ObservedName, PbString, observedName, name, PB_CHECK( csObjectRecordNameOk( name ) ))
GET_SET(FixedObject, PbObj, fixedObject, obj, PB_CHECK( obj ))
GET(Object, PbObj, object)
GET(Record, CsObjectRecord, record)

int csObjectObserverConfigured(CsObjectObserver* obs) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->monitor);
    return obs->imp->observedName || obs->imp->fixedObject;
}

void csObjectObserverConfigure(CsObjectObserver* obs, PbString* optionalName, PbObj* optionalObject) {
    PB_CHECK( obs );
    PB_CHECK( !optionalName || csObjectRecordNameOk( optionalName ) );
    pb::Guard guard(obs->imp->monitor);
    pb::replace(obs->imp->observedName, optionalName);
    pb::replace(obs->imp->fixedObject, optionalObject);
    obs->imp->resolve();
}
