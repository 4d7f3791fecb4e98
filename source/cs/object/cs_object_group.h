// What the multi observer and the domain observer have in common: they follow those objects that some names lead to,
// and some that are given directly. A set is a dictionary whose keys are its values, too.
//
// The monitor guards the fields. It is entered inside the object table's, and that one's region inside it. Objects and
// sets are let go when the thread has left its last lock, since freeing an object may lead back here.
#pragma once
#include "cs/object/cs_object_record.h"
#include "cs/object/cs_object_table.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"

namespace cs {
// Finds a record for any observer: in the dictionary that the table gave it, or in the table itself until the batch
// ends in whose midst it was made. For each such observer the dictionary would have to be made anew.
inline New<CsObjectRecord> findRecord(PbDict* optionalObjectTable, PbString* name) {
    if (optionalObjectTable) return New(csObjectRecordFrom(pbDictStringKey(optionalObjectTable, name).obj));
    return csObjectRecordNameOk(name) ? csObjectTableLookupRecordByName(name) : nullptr;
}

struct Group {
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal = pbSignalCreate();
    Ref<PbDict> names = pbDictCreate();
    Ref<PbDict> fixedObjects = pbDictCreate();
    Ref<PbDict> objectTable;  // see findRecord

    New<PbDict> observedObjects() const {
        Ref<PbDict> objects = pbDictCreate();
        for (int64_t i = 0; i < pbDictLength(names); ++i)
            if (Ref<CsObjectRecord> rec = findRecord(objectTable, pbStringFrom(Ref(pbDictKeyAt(names, i))))) {
                Ref<PbObj> object = csObjectRecordObject(rec);
                pbDictSetObjKey(&objects, object, object);
            }
        return objects;
    }
};

inline New<PbDict> setOf(PbVector* vec) {
    PB_CHECK( vec );
    Ref<PbDict> set = pbDictCreate();
    for (int64_t i = 0; i < pbVectorLength(vec); ++i) {
        Ref<PbObj> obj = pbVectorObjAt(vec, i);
        pbDictSetObjKey(&set, obj, obj);
    }
    return set;
}

inline New<PbDict> setOfNames(PbVector* vec) {
    Ref<PbDict> set = setOf(vec);
    for (int64_t i = 0; i < pbDictLength(set); ++i) {
        Ref<PbString> pbs = pbStringFrom(Ref(pbDictKeyAt(set, i)));
        PB_CHECK( csObjectRecordNameOk( pbs ) );
    }
    return set;
}

template <class Observer> auto read(Observer* obs, Ref<PbDict> Group::*set, auto get) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    return get(obs->imp->group.*set);
}

// Changes a copy of the set: it is the old one that lets go of objects.
template <class Observer> void change(Observer* obs, Ref<PbDict> Group::*set, auto changed) {
    PB_CHECK( obs );
    pb::Guard guard(obs->imp->group.monitor);
    Ref<PbDict> fresh = changed(Ref(obs->imp->group.*set));
    pb::replace(obs->imp->group.*set, fresh);
    obs->imp->resolve();
}
}  // namespace cs

#define CS_SET_FUNCTIONS(Observer, prefix, Name, T, set, setOf)                                            \
    New<PbVector> prefix##Name##sVector(Observer* obs) { return cs::read(obs, set, pbDictKeysVector); }    \
    int64_t prefix##Name##sLength(Observer* obs) { return cs::read(obs, set, pbDictLength); }              \
    New<T> prefix##Name##At(Observer* obs, int64_t idx) {                                                  \
        New<PbObj> obj = cs::read(obs, set, [idx](PbDict* members) { return pbDictKeyAt(members, idx); }); \
        return New(reinterpret_cast<T*>(obj.obj));                                                         \
    }                                                                                                      \
    int prefix##Has##Name(Observer* obs, T* member) {                                                      \
        auto* obj = reinterpret_cast<PbObj*>(member);                                                      \
        return cs::read(obs, set, [obj](PbDict* members) { return pbDictHasObjKey(members, obj); });       \
    }                                                                                                      \
    void prefix##Set##Name##sVector(Observer* obs, PbVector* vec) {                                        \
        cs::change(obs, set, [vec](Ref<PbDict>) { return setOf(vec); });                                   \
    }                                                                                                      \
    void prefix##Clear##Name##s(Observer* obs) {                                                           \
        cs::change(obs, set, [](Ref<PbDict>) { return pbDictCreate(); });                                  \
    }                                                                                                      \
    void prefix##Set##Name(Observer* obs, T* member) {                                                     \
        auto* obj = reinterpret_cast<PbObj*>(member);                                                      \
        cs::change(obs, set, [obj](Ref<PbDict> members) {                                                  \
            pbDictSetObjKey(&members, obj, obj);                                                           \
            return members;                                                                                \
        });                                                                                                \
    }                                                                                                      \
    void prefix##Del##Name(Observer* obs, T* member) {                                                     \
        auto* obj = reinterpret_cast<PbObj*>(member);                                                      \
        cs::change(obs, set, [obj](Ref<PbDict> members) {                                                  \
            pbDictDelObjKey(&members, obj);                                                                \
            return members;                                                                                \
        });                                                                                                \
    }

// The functions of both observers, whose record has a member imp with a group and a function resolve().
#define CS_GROUP_FUNCTIONS(Observer, prefix)                                                                    \
    CS_SET_FUNCTIONS(Observer, prefix, ObservedName, PbString, &cs::Group::names, cs::setOfNames)               \
    CS_SET_FUNCTIONS(Observer, prefix, FixedObject, PbObj, &cs::Group::fixedObjects, cs::setOf)                 \
    void prefix##Configure(Observer* obs, PbVector* optionalNames, PbVector* optionalObjects) {                 \
        optionalNames ? prefix##SetObservedNamesVector(obs, optionalNames) : prefix##ClearObservedNames(obs);   \
        optionalObjects ? prefix##SetFixedObjectsVector(obs, optionalObjects) : prefix##ClearFixedObjects(obs); \
    }                                                                                                           \
    PB_UPDATE(prefix, obs, Update, imp->group.updateSignal, imp->group.monitor)
