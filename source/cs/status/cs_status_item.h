// One value of a component's status: a boolean, an integer, a string, a store or a buffer. It never changes, so any
// thread may read it. Items are ordered by type, then by value.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;
struct PbStore;
struct TrPropertyValue;

enum : int64_t {
    CS_STATUS_ITEM_TYPE_BOOL,
    CS_STATUS_ITEM_TYPE_INT,
    CS_STATUS_ITEM_TYPE_STRING,
    CS_STATUS_ITEM_TYPE_STORE,
    CS_STATUS_ITEM_TYPE_BUFFER,
};

constexpr bool CS_STATUS_ITEM_TYPE_OK(int64_t type) { return type >= 0 && type <= CS_STATUS_ITEM_TYPE_BUFFER; }

extern "C" {
PB_TYPE(CsStatusItem, csStatusItem, cs, CS_STATUS_ITEM);
New<CsStatusItem> csStatusItemCreateBool(int value);
New<CsStatusItem> csStatusItemCreateInt(int64_t value);
New<CsStatusItem> csStatusItemCreateString(PbString* value);
New<CsStatusItem> csStatusItemCreateStore(PbStore* value);
New<CsStatusItem> csStatusItemCreateBuffer(PbBuffer* value);

// The store has the members "type" and "value"; a buffer is written in Base64. Restore returns null if the store holds
// no valid item.
New<PbStore> csStatusItemStore(CsStatusItem* item);
New<CsStatusItem> csStatusItemRestore(PbStore* store);

New<TrPropertyValue> csStatusItemToTrPropertyValue(CsStatusItem* item);

// Asking for a value of another type than the item's returns false, PB_INT_MIN or null.
int64_t csStatusItemType(CsStatusItem* item);
int csStatusItemBoolValue(CsStatusItem* item);
int csStatusItemHasBoolValue(CsStatusItem* item);
int64_t csStatusItemIntValue(CsStatusItem* item);
int csStatusItemHasIntValue(CsStatusItem* item);
New<PbString> csStatusItemStringValue(CsStatusItem* item);
int csStatusItemHasStringValue(CsStatusItem* item);
New<PbStore> csStatusItemStoreValue(CsStatusItem* item);
int csStatusItemHasStoreValue(CsStatusItem* item);
New<PbBuffer> csStatusItemBufferValue(CsStatusItem* item);
int csStatusItemHasBufferValue(CsStatusItem* item);

// FromString returns -1 for an unknown name. ToString ends the process for an unknown number.
int64_t csStatusItemTypeFromString(PbString* pbs);
New<PbString> csStatusItemTypeToString(int64_t type);
void cs___StatusItemTypeStartup();
void cs___StatusItemTypeShutdown();
}
