/*
 * Reduces two sets of objects to one object for each sort: the first to arrive keeps its place, so
 * the order of adding decides. The dictionary is filled during creation and only read afterwards.
 */
#include "cs/object/cs_object_domain_observer_map.h"
#include "pb/base/value/pb_dict.h"
#include "pb/object/pb_sort.h"

struct CsObjectDomainObserverMap : pb::Object<CsObjectDomainObserverMap, cs___sort_CS_OBJECT_DOMAIN_OBSERVER_MAP> {
    Ref<PbDict> dict = pbDictCreate();  // from sorts to objects

    void add(PbDict* objects) {
        // Goes through the keys in dictionary order, so if X precedes Y in one set and both have
        // the same sort, X is kept.
        for (int64_t i = 0; i < pbDictLength(objects); ++i) {
            Ref<PbObj> object = pbDictKeyAt(objects, i);
            if (!pbDictHasSortKey(dict, pbObjSort(object))) pbDictSetSortKey(&dict, pbObjSort(object), object);
        }
    }
};

PB_DEFINE_TYPE(CsObjectDomainObserverMap, csObjectDomainObserverMap, cs, CS_OBJECT_DOMAIN_OBSERVER_MAP);

New<CsObjectDomainObserverMap> cs___ObjectDomainObserverMapCreate(PbDict* observedObjects, PbDict* fixedObjects) {
    PB_CHECK( observedObjects );
    PB_CHECK( fixedObjects );
    Ref<CsObjectDomainObserverMap> map = pb::make<CsObjectDomainObserverMap>();
    // Must precede the observed objects: a fixed F takes the sort, and an observed O of that sort
    // is then skipped.
    map->add(fixedObjects);
    map->add(observedObjects);
    return map;
}

New<PbObj> csObjectDomainObserverMapObject(CsObjectDomainObserverMap* map, PbSort* sort) {
    PB_CHECK( map );
    PB_CHECK( sort );
    return pbDictSortKey(map->dict, sort);
}

int csObjectDomainObserverMapHasObject(CsObjectDomainObserverMap* map, PbSort* sort) {
    return Ref(csObjectDomainObserverMapObject(map, sort)) != nullptr;
}
