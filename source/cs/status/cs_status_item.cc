/*
 * Holds one value of five possible types in a variant and converts it to and from a store, and to
 * a trace property. The position of the alternative in the variant is also the type number, which
 * the conversions go by. The create functions refuse null objects, so a null from a getter means
 * that the item has another type. Storing and restoring mirror each other: a change to one needs
 * its counterpart in the other.
 */
#include "cs/status/cs_status_item.h"
#include <variant>
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_enum.h"
#include "pb/sys/pb_int.h"
#include "rfc/rfc_base.h"
#include "tr/tr_property_value.h"

struct CsStatusItem : pb::Object<CsStatusItem, cs___sort_CS_STATUS_ITEM> {
    // Moving an alternative changes what csStatusItemType returns, so the enum, the names in
    // PB_DEFINE_ENUM and this list must keep one order: a string sits at index 2, which is
    // CS_STATUS_ITEM_TYPE_STRING.
    std::variant<bool, int64_t, Ref<PbString>, Ref<PbStore>, Ref<PbBuffer>> value;  // in the order of the types

    template <class T> explicit CsStatusItem(const T& value) : value(value) {}

    // The variant compares the index before the value, so a boolean true (index 0) sorts before
    // the integer -5 (index 1).
    auto operator<=>(const CsStatusItem&) const = default;
};

PB_DEFINE_TYPE(CsStatusItem, csStatusItem, cs, CS_STATUS_ITEM);

PB_DEFINE_ENUM(cs, StatusItemType, type, CS_STATUS_ITEM_TYPE_OK( type ), PB_NAME(CS_STATUS_ITEM_TYPE_BOOL),
               PB_NAME(CS_STATUS_ITEM_TYPE_INT), PB_NAME(CS_STATUS_ITEM_TYPE_STRING),
               PB_NAME(CS_STATUS_ITEM_TYPE_STORE), PB_NAME(CS_STATUS_ITEM_TYPE_BUFFER));

template <class T> static New<CsStatusItem> create(T* value) {
    PB_CHECK( value );
    return pb::make<CsStatusItem>(Ref(value));
}

// Any number but 0 counts as true, so 2 is stored as true. The comparison also yields a bool,
// which picks the boolean alternative and not the integer one.
New<CsStatusItem> csStatusItemCreateBool(int value) { return pb::make<CsStatusItem>(value != 0); }

New<CsStatusItem> csStatusItemCreateInt(int64_t value) { return pb::make<CsStatusItem>(value); }

New<CsStatusItem> csStatusItemCreateString(PbString* value) { return create(value); }

New<CsStatusItem> csStatusItemCreateStore(PbStore* value) { return create(value); }

New<CsStatusItem> csStatusItemCreateBuffer(PbBuffer* value) { return create(value); }

int64_t csStatusItemType(CsStatusItem* item) {
    PB_CHECK( item );
    return int64_t(item->value.index());
}

template <class T> static bool has(CsStatusItem* item) {
    PB_CHECK( item );
    return std::holds_alternative<T>(item->value);
}

// The default for otherwise is false for a boolean and an empty reference for the object types.
template <class T> static T valueOf(CsStatusItem* item, T otherwise = {}) {
    return has<T>(item) ? std::get<T>(item->value) : otherwise;
}

int csStatusItemBoolValue(CsStatusItem* item) { return valueOf<bool>(item); }

int csStatusItemHasBoolValue(CsStatusItem* item) { return has<bool>(item); }

// An item may itself hold PB_INT_MIN, so this result alone doesn't prove a wrong type;
// csStatusItemHasIntValue tells the two apart.
int64_t csStatusItemIntValue(CsStatusItem* item) { return valueOf<int64_t>(item, PB_INT_MIN); }

int csStatusItemHasIntValue(CsStatusItem* item) { return has<int64_t>(item); }

New<PbString> csStatusItemStringValue(CsStatusItem* item) { return valueOf<Ref<PbString>>(item); }

int csStatusItemHasStringValue(CsStatusItem* item) { return has<Ref<PbString>>(item); }

New<PbStore> csStatusItemStoreValue(CsStatusItem* item) { return valueOf<Ref<PbStore>>(item); }

int csStatusItemHasStoreValue(CsStatusItem* item) { return has<Ref<PbStore>>(item); }

New<PbBuffer> csStatusItemBufferValue(CsStatusItem* item) { return valueOf<Ref<PbBuffer>>(item); }

int csStatusItemHasBufferValue(CsStatusItem* item) { return has<Ref<PbBuffer>>(item); }

New<PbStore> csStatusItemStore(CsStatusItem* item) {
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "type", Ref(csStatusItemTypeToString(csStatusItemType(item))));
    switch (csStatusItemType(item)) {
        case CS_STATUS_ITEM_TYPE_BOOL: pb::put(&store, "value", valueOf<bool>(item)); break;
        case CS_STATUS_ITEM_TYPE_INT: pb::put(&store, "value", valueOf<int64_t>(item)); break;
        case CS_STATUS_ITEM_TYPE_STRING: pb::put(&store, "value", valueOf<Ref<PbString>>(item)); break;
        case CS_STATUS_ITEM_TYPE_STORE: pb::put(&store, "value", valueOf<Ref<PbStore>>(item)); break;
        case CS_STATUS_ITEM_TYPE_BUFFER:
            // This is text, like the value of a string item; only the member "type" tells the two
            // apart when restoring.
            pb::put(&store, "value", Ref(rfcBaseEncodeToString(valueOf<Ref<PbBuffer>>(item), RFC_BASE_64)));
            break;
    }
    return store;
}

New<CsStatusItem> csStatusItemRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbString> type = pbStoreValueCstr(store, "type", -1);
    Ref<PbString> text = pbStoreValueCstr(store, "value", -1);
    Ref<PbStore> subStore = pbStoreStoreCstr(store, "value", -1);
    Ref<PbBuffer> bytes;
    bool boolean = false;
    int64_t integer = 0;
    // A missing type and an unknown name both give -1, which no case matches, so both end in null.
    switch (type ? csStatusItemTypeFromString(type) : -1) {
        case CS_STATUS_ITEM_TYPE_BOOL:
            // A value that can't be read makes the whole result null; it is not replaced by false.
            return pb::read(store, "value", boolean) ? csStatusItemCreateBool(boolean) : nullptr;
        case CS_STATUS_ITEM_TYPE_INT:
            return pb::read(store, "value", integer) ? csStatusItemCreateInt(integer) : nullptr;
        case CS_STATUS_ITEM_TYPE_STRING: return text ? csStatusItemCreateString(text) : nullptr;
        case CS_STATUS_ITEM_TYPE_STORE: return subStore ? csStatusItemCreateStore(subStore) : nullptr;
        case CS_STATUS_ITEM_TYPE_BUFFER:
            // bytes stays null if the value is no text, and the result is then null too.
            if (text) bytes = rfcBaseTryDecodeString(text, RFC_BASE_64);
            return bytes ? csStatusItemCreateBuffer(bytes) : nullptr;
        default: return nullptr;
    }
}

New<TrPropertyValue> csStatusItemToTrPropertyValue(CsStatusItem* item) {
    switch (csStatusItemType(item)) {
        case CS_STATUS_ITEM_TYPE_BOOL: return trPropertyValueCreateBool(csStatusItemBoolValue(item));
        case CS_STATUS_ITEM_TYPE_INT: return trPropertyValueCreateInt(csStatusItemIntValue(item));
        case CS_STATUS_ITEM_TYPE_STRING: return trPropertyValueCreateString(Ref(csStatusItemStringValue(item)));
        case CS_STATUS_ITEM_TYPE_STORE: return trPropertyValueCreateStore(Ref(csStatusItemStoreValue(item)));
        // Only a buffer is left here: the type is the variant's index, 0 to 4, and the cases above
        // take 0 to 3.
        default: return trPropertyValueCreateBuffer(Ref(csStatusItemBufferValue(item)));
    }
}
