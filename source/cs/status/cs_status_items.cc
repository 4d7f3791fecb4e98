/*
 * Keeps named status items in a dictionary and checks names both when items are set and when they
 * are looked up. Lookups by C string or wide string build a PbString and join the same path, down
 * to csStatusItemsItem. The functions that change a set take the address of the caller's
 * reference, as they may have to put a copy there first. Storing walks the set by index, and
 * restoring feeds each usable member back through csStatusItemsSetItem.
 */
#include "cs/status/cs_status_items.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"

struct CsStatusItems : pb::Object<CsStatusItems, cs___sort_CS_STATUS_ITEMS> {
    Ref<PbDict> dict = pbDictCreate();
    auto operator<=>(const CsStatusItems&) const = default;
};

PB_DEFINE_TYPE(CsStatusItems, csStatusItems, cs, CS_STATUS_ITEMS);

New<CsStatusItems> csStatusItemsCreate() { return pb::make<CsStatusItems>(); }

New<CsStatusItems> csStatusItemsCreateFrom(CsStatusItems* source) {
    PB_CHECK( source );
    return pb::make<CsStatusItems>(*source);
}

New<PbStore> csStatusItemsStore(CsStatusItems* items) {
    Ref<PbStore> store = pbStoreCreate();
    for (int64_t i = 0; i < csStatusItemsLength(items); ++i) {
        Ref<PbString> name = csStatusItemsNameAt(items, i);
        Ref<CsStatusItem> item = csStatusItemsItemAt(items, i);
        pbStoreSetStore(&store, name, Ref(csStatusItemStore(item)));
    }
    return store;
}

New<CsStatusItems> csStatusItemsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CsStatusItems> items = csStatusItemsCreate();
    for (const auto& member : pb::members(store)) {
        // The name is tested here because csStatusItemsSetItem ends the process on a bad one; this
        // way a bad name costs only its own member.
        if (!member.store || !pbNameCamelCaseOk(member.address, PB_TRUE)) continue;
        Ref<CsStatusItem> item = csStatusItemRestore(member.store);
        if (item) csStatusItemsSetItem(&items, member.address, item);
    }
    return items;
}

int64_t csStatusItemsLength(CsStatusItems* items) {
    PB_CHECK( items );
    return pbDictLength(items->dict);
}

New<PbString> csStatusItemsNameAt(CsStatusItems* items, int64_t idx) {
    PB_CHECK( items );
    return pb::from<PbString>(pbDictKeyAt(items->dict, idx));
}

New<CsStatusItem> csStatusItemsItemAt(CsStatusItems* items, int64_t idx) {
    PB_CHECK( items );
    return pb::from<CsStatusItem>(pbDictValueAt(items->dict, idx));
}

New<CsStatusItem> csStatusItemsItem(CsStatusItems* items, PbString* name) {
    PB_CHECK( items );
    // A badly formed name ends the process even in a mere query such as csStatusItemsHasItem; null
    // is kept for a good name without an item.
    PB_CHECK( pbNameCamelCaseOk( name, PB_TRUE ) );
    return pb::from<CsStatusItem>(pbDictStringKey(items->dict, name));
}

New<CsStatusItem> csStatusItemsItemCstr(CsStatusItems* items, const char* name, int64_t length) {
    return csStatusItemsItem(items, Ref(pbStringCreateFromCstr(name, length)));
}

New<CsStatusItem> csStatusItemsItemWcstr(CsStatusItems* items, const wchar_t* name, int64_t length) {
    return csStatusItemsItem(items, Ref(pbStringCreateFromWcstr(name, length)));
}

int csStatusItemsHasItem(CsStatusItems* items, PbString* name) {
    return Ref(csStatusItemsItem(items, name)) != nullptr;
}

int csStatusItemsHasItemCstr(CsStatusItems* items, const char* name, int64_t length) {
    return csStatusItemsHasItem(items, Ref(pbStringCreateFromCstr(name, length)));
}

int csStatusItemsHasItemWcstr(CsStatusItems* items, const wchar_t* name, int64_t length) {
    return csStatusItemsHasItem(items, Ref(pbStringCreateFromWcstr(name, length)));
}

void csStatusItemsSetItem(Ref<CsStatusItems>* items, PbString* name, CsStatusItem* item) {
    PB_CHECK( pbNameCamelCaseOk( name, PB_TRUE ) );
    PB_CHECK( item );
    // PB_EDIT gives a set that nobody else holds, copied if need be, so sets that readers took
    // earlier stay as they are.
    pbDictSetStringKey(&PB_EDIT( items ).dict, name, csStatusItemObj(item));
}

void csStatusItemsDelItem(Ref<CsStatusItems>* items, PbString* name) {
    PB_CHECK( pbNameCamelCaseOk( name, PB_TRUE ) );
    // The set is made editable before the dictionary looks for the name, so a shared set is copied
    // even if the name is absent.
    pbDictDelStringKey(&PB_EDIT( items ).dict, name);
}
