// Entries that a record holds by their tags, in a dictionary.
#pragma once
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"
#include "pb/tag/pb_tag.h"

// One row gives the access functions of the entries, which the header declares one by one, and storeEntries and
// restoreEntries:
//     PB_TAG_ENTRIES(pbTagRewrite, rewrite, Operation, operations, pbTagRewriteOperation, op);
//                    type          self     Name       member      type of an entry       argument of the setter
#define PB_TAG_ENTRIES(type, self, Name, member, entryType, entry)                                               \
    int64_t type##Name##sLength(type##___Record* self) {                                                         \
        PB_CHECK( self );                                                                                        \
        return pbDictLength(self->member);                                                                       \
    }                                                                                                            \
    New<entryType##___Record> type##Name##At(type##___Record* self, int64_t idx) {                               \
        PB_CHECK( self );                                                                                        \
        return New(entryType##From(pbDictValueAt(self->member, idx).obj));                                       \
    }                                                                                                            \
    New<PbVector> type##Name##sVector(type##___Record* self) {                                                   \
        PB_CHECK( self );                                                                                        \
        return pbDictValuesVector(self->member);                                                                 \
    }                                                                                                            \
    New<entryType##___Record> type##Name(type##___Record* self, PbString* tag) {                                 \
        PB_CHECK( self );                                                                                        \
        PB_CHECK( pbTagOk( tag ) );                                                                              \
        return New(entryType##From(pbDictStringKey(self->member, tag).obj));                                     \
    }                                                                                                            \
    int type##Has##Name(type##___Record* self, PbString* tag) { return Ref(type##Name(self, tag)) != nullptr; }  \
    void type##Set##Name(type##___Record** self, entryType##___Record* entry) {                                  \
        PB_CHECK( entry );                                                                                       \
        pbDictSetStringKey(&PB_EDIT( self ).member, Ref(entryType##Tag(entry)), entryType##Obj(entry));          \
    }                                                                                                            \
    void type##Del##Name(type##___Record** self, PbString* tag) {                                                \
        PB_CHECK( pbTagOk( tag ) );                                                                              \
        pbDictDelStringKey(&PB_EDIT( self ).member, tag);                                                        \
    }                                                                                                            \
    void type##Del##Name##At(type##___Record** self, int64_t idx) { pbDictDelAt(&PB_EDIT( self ).member, idx); } \
    void type##Clear##Name##s(type##___Record** self) { pbDictClear(&PB_EDIT( self ).member); }                  \
    void type##Set##Name##sVector(type##___Record** self, PbVector* vec) {                                       \
        PB_CHECK( pbVectorContainsOnly( vec, entryType##Sort() ) );                                              \
        type##Clear##Name##s(self);                                                                              \
        for (int64_t i = 0; i < pbVectorLength(vec); ++i)                                                        \
            type##Set##Name(self, entryType##From(Ref(pbVectorObjAt(vec, i))));                                  \
    }                                                                                                            \
    static void storeEntries(type##___Record* self, PbStore** store) {                                           \
        Ref<PbStore> list = pbStoreCreateArray();                                                                \
        for (int64_t i = 0; i < type##Name##sLength(self); ++i)                                                  \
            pbStoreAppendStore(&list, Ref(entryType##Store(Ref(type##Name##At(self, i)))));                      \
        pb::put(store, #member, list);                                                                           \
    }                                                                                                            \
    static void restoreEntries(type##___Record** self, PbStore* store) {                                         \
        Ref<PbStore> list = pbStoreStoreCstr(store, #member, -1);                                                \
        for (int64_t i = 0; list && i < pbStoreLength(list); ++i) {                                              \
            Ref<PbStore> item = pbStoreStoreAt(list, i);                                                         \
            Ref<entryType##___Record> entry = item ? entryType##TryRestore(item) : nullptr;                      \
            if (entry) type##Set##Name(self, entry);                                                             \
        }                                                                                                        \
    }                                                                                                            \
    static_assert(true)
