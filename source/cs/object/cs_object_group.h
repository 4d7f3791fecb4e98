// What the multi observer and the domain observer have in common. Both follow a group: the objects that a set of names
// leads to, and a set of fixed objects. A set is a dictionary in which each key is its own value.
//
// The group's monitor may be entered inside the object table's monitor, and the table's region is entered inside it.
// Objects and sets are released when the thread has left its last lock, because freeing an object may call an observer
// again.
#pragma once
#include "cs/object/cs_object_record.h"
#include "cs/object/cs_object_table.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"

namespace cs {
// Finds a record in the dictionary that the table gave an observer. An observer that was created during a batch has no
// dictionary until the batch ends, and asks the table itself: making a dictionary for each of them would be slow.
inline New<CsObjectRecord> findRecord(PbDict* optionalObjectTable, PbString* name) {
    if (optionalObjectTable) return pb::from<CsObjectRecord>(pbDictStringKey(optionalObjectTable, name));
    return csObjectRecordNameOk(name) ? csObjectTableLookupRecordByName(name) : nullptr;
}

struct Group {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    Ref<PbDict> names PB_GUARDED_BY(monitor) = pbDictCreate();
    Ref<PbDict> fixedObjects PB_GUARDED_BY(monitor) = pbDictCreate();
    Ref<PbDict> objectTable PB_GUARDED_BY(monitor);  // see findRecord

    New<PbDict> observedObjects() const PB_REQUIRES(monitor) {
        Ref<PbDict> objects = pbDictCreate();
        for (int64_t i = 0; i < pbDictLength(names); ++i) {
            Ref<PbObj> name = pbDictKeyAt(names, i);
            Ref<CsObjectRecord> rec = findRecord(objectTable, pbStringFrom(name));
            if (!rec) continue;
            Ref<PbObj> object = csObjectRecordObject(rec);
            pbDictSetObjKey(&objects, object, object);
        }
        return objects;
    }
};

inline New<PbDict> setOf(PbVector* vec) {
    PB_CHECK( vec );
    Ref<PbDict> set = pbDictCreate();
    for (PbObj* obj : pb::elements(vec)) pbDictSetObjKey(&set, obj, obj);
    return set;
}

inline New<PbDict> setOfNames(PbVector* vec) {
    Ref<PbDict> set = setOf(vec);
    for (PbObj* name : pb::elements(pbDictKeysVector(set)))
        PB_CHECK_AS("csObjectRecordNameOk( pbs )", csObjectRecordNameOk(pbStringFrom(name)));
    return set;
}

// The functions below serve both observers. An Observer has a member imp, which has a group and a function resolve()
// that looks for the objects again.
using GroupSet = Ref<PbDict> Group::*;
constexpr GroupSet observedNames = &Group::names;
constexpr GroupSet fixedObjects = &Group::fixedObjects;

// Returns the set as it is now. Later changes don't alter it.
template <class Observer> Ref<PbDict> currentSet(Observer* obs, GroupSet set) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    return obs->imp->group.*set;
}

// Calls change with the address of a second reference to the set. So it changes a copy, and whatever it removes lives
// on in the old set until the lock is left.
template <class Observer> void changeSet(Observer* obs, GroupSet set, auto change) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    Ref<PbDict> members = obs->imp->group.*set;
    change(&members);
    pb::replace(obs->imp->group.*set, members);
    obs->imp->resolve();
}

template <class Observer> void replaceSet(Observer* obs, GroupSet set, Ref<PbDict> members) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    pb::replace(obs->imp->group.*set, std::move(members));
    obs->imp->resolve();
}

template <class Observer> void addToSet(Observer* obs, GroupSet set, PbObj* member) {
    changeSet(obs, set, [member](Ref<PbDict>* members) { pbDictSetObjKey(members, member, member); });
}

template <class Observer> void delFromSet(Observer* obs, GroupSet set, PbObj* member) {
    changeSet(obs, set, [member](Ref<PbDict>* members) { pbDictDelObjKey(members, member); });
}

template <class Observer> void configureGroup(Observer* obs, PbVector* optionalNames, PbVector* optionalObjects) {
    replaceSet(obs, observedNames, optionalNames ? setOfNames(optionalNames) : pbDictCreate());
    replaceSet(obs, fixedObjects, optionalObjects ? setOf(optionalObjects) : pbDictCreate());
}
}  // namespace cs
