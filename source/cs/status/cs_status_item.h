// One typed value of a component's status. It never changes.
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
New<PbStore> csStatusItemStore(CsStatusItem* item);
New<CsStatusItem> csStatusItemRestore(PbStore* store);  // null when the store holds no valid item
New<TrPropertyValue> csStatusItemToTrPropertyValue(CsStatusItem* item);

// The value of an item of another type reads as false, the smallest integer, or null.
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

int64_t csStatusItemTypeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> csStatusItemTypeToString(int64_t type);
void cs___StatusItemTypeStartup();
void cs___StatusItemTypeShutdown();
}
