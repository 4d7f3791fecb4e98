// The items of a status, in the order of their names. A name must be in camelCase, where private names count too
// (pbNameCamelCaseOk); any other ends the process.
//
// A value: any thread may read it, and a function that changes it makes a copy first if others hold it too.
#pragma once
#include "cs/status/cs_status_item.h"

extern "C" {
PB_TYPE(CsStatusItems, csStatusItems, cs, CS_STATUS_ITEMS);
New<CsStatusItems> csStatusItemsCreate();
New<CsStatusItems> csStatusItemsCreateFrom(CsStatusItems* source);

// Restore skips members that have no valid name or hold no valid item.
New<PbStore> csStatusItemsStore(CsStatusItems* items);
New<CsStatusItems> csStatusItemsRestore(PbStore* store);

int64_t csStatusItemsLength(CsStatusItems* items);
New<PbString> csStatusItemsNameAt(CsStatusItems* items, int64_t idx);
New<CsStatusItem> csStatusItemsItemAt(CsStatusItems* items, int64_t idx);

// These return null if there is no item of that name. A length of -1 means that the name ends with a zero.
New<CsStatusItem> csStatusItemsItem(CsStatusItems* items, PbString* name);
New<CsStatusItem> csStatusItemsItemCstr(CsStatusItems* items, const char* name, int64_t length);
New<CsStatusItem> csStatusItemsItemWcstr(CsStatusItems* items, const wchar_t* name, int64_t length);

int csStatusItemsHasItem(CsStatusItems* items, PbString* name);
int csStatusItemsHasItemCstr(CsStatusItems* items, const char* name, int64_t length);
int csStatusItemsHasItemWcstr(CsStatusItems* items, const wchar_t* name, int64_t length);

void csStatusItemsSetItem(Ref<CsStatusItems>* items, PbString* name, CsStatusItem* item);
void csStatusItemsDelItem(Ref<CsStatusItems>* items, PbString* name);
}
