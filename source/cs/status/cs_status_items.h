// The items of a status by name, in the order of the names. Names are camelCase, also private ones.
#pragma once
#include "cs/status/cs_status_item.h"

extern "C" {
PB_TYPE(CsStatusItems, csStatusItems, cs, CS_STATUS_ITEMS);
New<CsStatusItems> csStatusItemsCreate();
New<CsStatusItems> csStatusItemsCreateFrom(CsStatusItems* source);
New<PbStore> csStatusItemsStore(CsStatusItems* items);
New<CsStatusItems> csStatusItemsRestore(PbStore* store);  // without what is no valid item

int64_t csStatusItemsLength(CsStatusItems* items);
New<PbString> csStatusItemsNameAt(CsStatusItems* items, int64_t idx);
New<CsStatusItem> csStatusItemsItemAt(CsStatusItems* items, int64_t idx);
New<CsStatusItem> csStatusItemsItem(CsStatusItems* items, PbString* name);  // null when there is none
New<CsStatusItem> csStatusItemsItemCstr(CsStatusItems* items, const char* name, int64_t length);
New<CsStatusItem> csStatusItemsItemWcstr(CsStatusItems* items, const wchar_t* name, int64_t length);
int csStatusItemsHasItem(CsStatusItems* items, PbString* name);
int csStatusItemsHasItemCstr(CsStatusItems* items, const char* name, int64_t length);
int csStatusItemsHasItemWcstr(CsStatusItems* items, const wchar_t* name, int64_t length);
void csStatusItemsSetItem(CsStatusItems** items, PbString* name, CsStatusItem* item);
void csStatusItemsDelItem(CsStatusItems** items, PbString* name);
}
