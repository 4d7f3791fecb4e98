// The object table's region is entered inside the observer's monitor. The table's monitor must never be, because the
// table calls its observers while it holds that monitor.
#include "cs/object/cs_object_observer.h"
#include "cs/object/cs_object_group.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/object/pb_sort.h"

// The sort, the name, the fixed object and the table are the input; `object` and `record` are the
// result. Whoever changes an input must call resolve() in the same hold of the monitor, or the
// getters return a result that does not fit the settings.
struct CsObjectObserverImp : pb::Object<CsObjectObserverImp, cs___sort_CS___OBJECT_OBSERVER_IMP> {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    Ref<PbSort> requiredSort PB_GUARDED_BY(monitor);
    Ref<PbString> observedName PB_GUARDED_BY(monitor);
    Ref<PbObj> fixedObject PB_GUARDED_BY(monitor);
    Ref<PbObj> object PB_GUARDED_BY(monitor);  // what is found
    Ref<CsObjectRecord> record PB_GUARDED_BY(monitor);
    // Null until the table first calls in. For an observer created during a batch, that is when
    // the last open batch ends.
    Ref<PbDict> objectTable PB_GUARDED_BY(monitor);  // see cs::findRecord

    void resolve() PB_REQUIRES(monitor);
};

PB_DEFINE_TYPE(CsObjectObserverImp, cs___ObjectObserverImp, cs, CS___OBJECT_OBSERVER_IMP);

void CsObjectObserverImp::resolve() {
    Ref<CsObjectRecord> foundRecord;
    Ref<PbObj> found = fixedObject;
    // A fixed object wins, and then no record is looked up. With the fixed object X and the name
    // "b" set, the result is X without a record; once X is deleted, the next run looks for "b".
    if (!found && observedName) foundRecord = cs::findRecord(objectTable, observedName);
    if (foundRecord) found = csObjectRecordObject(foundRecord);
    // Both are cleared, so there is no record without its object. A fixed object of the wrong sort
    // does not make the search fall back to the name.
    if (found && requiredSort && pbObjSort(found) != requiredSort) {
        pb::replace(found, nullptr);
        pb::replace(foundRecord, nullptr);
    }
    // The record is compared too, so a new record for the same object counts as a change.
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
    // All observers share this dictionary. The table does not edit it after a change but drops it
    // and builds another, so it can be read here without the table's locks.
    pb::replace(imp->objectTable, objectTable);
    imp->resolve();
}

struct CsObjectObserver : pb::Object<CsObjectObserver, cs___sort_CS_OBJECT_OBSERVER> {
    Ref<CsObjectObserverImp> imp = cs___ObjectObserverImpCreate();

    ~CsObjectObserver() { cs___ObjectObserverImpHalt(imp); }
};

PB_DEFINE_TYPE(CsObjectObserver, csObjectObserver, cs, CS_OBJECT_OBSERVER);

New<CsObjectObserver> csObjectObserverCreate() { return pb::make<CsObjectObserver>(); }

New<CsObjectObserver> csObjectObserverCreateWithRequiredSort(PbSort* sort) {
    Ref<CsObjectObserver> obs = csObjectObserverCreate();
    csObjectObserverSetRequiredSort(obs, sort);
    return obs;
}

PB_UPDATE(csObjectObserver, obs, Update, imp->updateSignal, imp->monitor);

using Imp = CsObjectObserverImp;

// The reference is taken under the monitor, so the value stays alive for the caller even if
// another thread replaces the field right afterwards.
template <class T> static Ref<T> get(CsObjectObserver* obs, Ref<T> Imp::*field) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->monitor);
    return obs->imp->*field;
}

// Changes what is looked for, and looks again.
template <class T> static void set(CsObjectObserver* obs, Ref<T> Imp::*field, std::type_identity_t<T*> value) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->monitor);
    pb::replace(obs->imp->*field, value);
    obs->imp->resolve();
}

New<PbSort> csObjectObserverRequiredSort(CsObjectObserver* obs) { return get(obs, &Imp::requiredSort); }

int csObjectObserverHasRequiredSort(CsObjectObserver* obs) { return get(obs, &Imp::requiredSort) != nullptr; }

void csObjectObserverSetRequiredSort(CsObjectObserver* obs, PbSort* sort) {
    PB_CHECK( obs );
    PB_CHECK( sort );
    set(obs, &Imp::requiredSort, sort);
}

// Null can be passed because set() deduces its type from the field alone.
void csObjectObserverDelRequiredSort(CsObjectObserver* obs) { set(obs, &Imp::requiredSort, nullptr); }

New<PbString> csObjectObserverObservedName(CsObjectObserver* obs) { return get(obs, &Imp::observedName); }

int csObjectObserverHasObservedName(CsObjectObserver* obs) { return get(obs, &Imp::observedName) != nullptr; }

void csObjectObserverSetObservedName(CsObjectObserver* obs, PbString* name) {
    PB_CHECK( obs );
    // The name only has to be well formed; an object of that name may enter the table later.
    PB_CHECK( csObjectRecordNameOk( name ) );
    set(obs, &Imp::observedName, name);
}

void csObjectObserverDelObservedName(CsObjectObserver* obs) { set(obs, &Imp::observedName, nullptr); }

New<PbObj> csObjectObserverFixedObject(CsObjectObserver* obs) { return get(obs, &Imp::fixedObject); }

int csObjectObserverHasFixedObject(CsObjectObserver* obs) { return get(obs, &Imp::fixedObject) != nullptr; }

void csObjectObserverSetFixedObject(CsObjectObserver* obs, PbObj* obj) {
    PB_CHECK( obs );
    PB_CHECK( obj );
    set(obs, &Imp::fixedObject, obj);
}

void csObjectObserverDelFixedObject(CsObjectObserver* obs) { set(obs, &Imp::fixedObject, nullptr); }

New<PbObj> csObjectObserverObject(CsObjectObserver* obs) { return get(obs, &Imp::object); }

int csObjectObserverHasObject(CsObjectObserver* obs) { return get(obs, &Imp::object) != nullptr; }

// The object and the record from two separate calls may stem from different states. A caller who
// needs both should take the record and ask it for its object.
New<CsObjectRecord> csObjectObserverRecord(CsObjectObserver* obs) { return get(obs, &Imp::record); }

int csObjectObserverHasRecord(CsObjectObserver* obs) { return get(obs, &Imp::record) != nullptr; }

// Reads both fields in one hold of the monitor. Two separate questions could fall on either side
// of a switch from a fixed object to a name and find neither.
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
    // One search for both changes, so waiters are woken at most once and nobody sees the new name
    // with the old fixed object.
    obs->imp->resolve();
}
