/*
 * Wraps a vector of entries in functions that accept nothing else. Unlike a set of names, the list
 * keeps duplicates and the order in which entries were added. Changes go through PB_EDIT and then
 * to the vector, which also receives each index as the caller gave it.
 */
#include "cry/field/cry_x509_tn_auth_list.h"
#include "pb/base/store/pb_store.h"

struct CryX509TNAuthList : pb::Object<CryX509TNAuthList, cry___sort_CRY_X509_TN_AUTH_LIST> {
    Ref<PbVector> entries = pbVectorCreate();

    auto operator<=>(const CryX509TNAuthList&) const = default;
};

PB_DEFINE_TYPE(CryX509TNAuthList, cryX509TNAuthList, cry, CRY_X509_TN_AUTH_LIST);

New<CryX509TNAuthList> cryX509TNAuthListCreate() { return pb::make<CryX509TNAuthList>(); }

New<CryX509TNAuthList> cryX509TNAuthListCreateFrom(CryX509TNAuthList* source) {
    PB_CHECK( source );
    return pb::make<CryX509TNAuthList>(*source);
}

New<PbStore> cryX509TNAuthListStore(CryX509TNAuthList* list) {
    PB_CHECK( list );
    return pb::storeEach(list->entries, cryX509TNAuthListEntryStore);
}

New<CryX509TNAuthList> cryX509TNAuthListRestore(PbStore* store) {
    Ref<CryX509TNAuthList> list = cryX509TNAuthListCreate();
    // The list is new and has no other holder, so the field is set without PB_EDIT.
    list->entries = pb::restoreEach(store, cryX509TNAuthListEntryTryRestore);
    return list;
}

// The last argument is the condition for a new vector: each element must be an entry. Without it,
// cryX509TNAuthListEntryAt could meet an object of another type.
PB_FIELD(cryX509TNAuthList, list, EntriesVector, entries, vec,
         pbVectorContainsOnly( vec, cryX509TNAuthListEntrySort() ));

int64_t cryX509TNAuthListEntriesLength(CryX509TNAuthList* list) {
    PB_CHECK( list );
    return pbVectorLength(list->entries);
}

New<CryX509TNAuthListEntry> cryX509TNAuthListEntryAt(CryX509TNAuthList* list, int64_t index) {
    PB_CHECK( list );
    return pb::from<CryX509TNAuthListEntry>(pbVectorObjAt(list->entries, index));
}

void cryX509TNAuthListSetEntryAt(Ref<CryX509TNAuthList>* list, int64_t index, CryX509TNAuthListEntry* entry) {
    // A null must stop here, before it reaches the vector, because readers such as
    // cryX509TNAuthListEntryStore expect an entry in each place.
    PB_CHECK( entry );
    pbVectorSetObjAt(&PB_EDIT( list ).entries, index, cryX509TNAuthListEntryObj(entry));
}

void cryX509TNAuthListAppendEntry(Ref<CryX509TNAuthList>* list, CryX509TNAuthListEntry* entry) {
    PB_CHECK( entry );
    pbVectorAppendObj(&PB_EDIT( list ).entries, cryX509TNAuthListEntryObj(entry));
}

void cryX509TNAuthListDelEntryAt(Ref<CryX509TNAuthList>* list, int64_t index) {
    pbVectorDelAt(&PB_EDIT( list ).entries, index);
}

void cryX509TNAuthListClearEntries(Ref<CryX509TNAuthList>* list) { pbVectorClear(&PB_EDIT( list ).entries); }
