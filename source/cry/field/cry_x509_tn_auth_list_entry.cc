/*
 * Holds one entry of the list, which is a provider code, a single number or a range of numbers.
 * One type serves all three, with type saying which it is. The create functions set the type and
 * then use the public setters, so their conditions apply there too. Restoring fills the fields
 * directly and brings its own test for the count.
 */
#include "cry/field/cry_x509_tn_auth_list_entry.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(cry, X509TNAuthListEntryType, type, CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_OK( type ),
               PB_NAME(CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_SERVICE_PROVIDER_CODE),
               PB_NAME(CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER_RANGE),
               PB_NAME(CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER));

struct CryX509TNAuthListEntry : pb::Object<CryX509TNAuthListEntry, cry___sort_CRY_X509_TN_AUTH_LIST_ENTRY> {
    int64_t type;
    // -1 stands for no count, which keeps it apart from a count of 0.
    int64_t count = -1;
    Ref<PbString> serviceProviderCode;
    // The number itself, or the first number of a range.
    Ref<PbString> telephoneNumber;

    explicit CryX509TNAuthListEntry(int64_t type) : type(type) {}

    // The count is compared before the number, so ranges sort by length first: 5 numbers from 200
    // come before 10 numbers from 100.
    auto operator<=>(const CryX509TNAuthListEntry&) const = default;
};

PB_DEFINE_TYPE(CryX509TNAuthListEntry, cryX509TNAuthListEntry, cry, CRY_X509_TN_AUTH_LIST_ENTRY);

New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateServiceProviderCode(PbString* code) {
    Ref entry = pb::make<CryX509TNAuthListEntry>(CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_SERVICE_PROVIDER_CODE);
    cryX509TNAuthListEntrySetServiceProviderCode(&entry, code);
    return entry;
}

// The count must not be negative. tryDecodeRange sorts such values out before it calls this.
New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateTelephoneNumberRange(PbString* start, int64_t count) {
    Ref entry = pb::make<CryX509TNAuthListEntry>(CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER_RANGE);
    cryX509TNAuthListEntrySetTelephoneNumber(&entry, start);
    cryX509TNAuthListEntrySetCount(&entry, count);
    return entry;
}

New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateTelephoneNumber(PbString* number) {
    Ref entry = pb::make<CryX509TNAuthListEntry>(CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER);
    cryX509TNAuthListEntrySetTelephoneNumber(&entry, number);
    return entry;
}

New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateFrom(CryX509TNAuthListEntry* source) {
    PB_CHECK( source );
    return pb::make<CryX509TNAuthListEntry>(*source);
}

New<PbStore> cryX509TNAuthListEntryStore(CryX509TNAuthListEntry* entry) {
    PB_CHECK( entry );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "type", entry->type, cryX509TNAuthListEntryTypeToString);
    pb::put(&store, "telephoneNumber", entry->telephoneNumber);
    pb::put(&store, "serviceProviderCode", entry->serviceProviderCode);
    // An entry without a count stores none, so no -1 gets into the store, where the test in
    // cryX509TNAuthListEntryTryRestore would refuse it.
    if (pb::isPresent(entry->count)) pb::put(&store, "count", entry->count);
    return store;
}

New<CryX509TNAuthListEntry> cryX509TNAuthListEntryTryRestore(PbStore* store) {
    PB_CHECK( store );
    int64_t type = -1;
    pb::restore(store, "type", type, cryX509TNAuthListEntryTypeFromString);
    // Only the type decides whether there is an entry. The results of the reads below are not
    // tested, so an entry can come back without its number or code, and users must allow for null.
    if (type == -1) return nullptr;

    Ref entry = pb::make<CryX509TNAuthListEntry>(type);
    pb::take(store, "telephoneNumber", entry->telephoneNumber);
    pb::take(store, "serviceProviderCode", entry->serviceProviderCode);
    // The same bound as in the setter: 0 is accepted and -5 is not.
    pb::take(store, "count", entry->count, [](int64_t count) { return count >= 0; });
    return entry;
}

PB_GET(cryX509TNAuthListEntry, entry, Type, type);
PB_SET(cryX509TNAuthListEntry, entry, EntryType, type, type, CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_OK( type ));
// In this line and the two below, the last argument is the condition for a new value: a string
// must not be null, and a count must not be negative.
PB_OPTIONAL(cryX509TNAuthListEntry, entry, ServiceProviderCode, serviceProviderCode, code, code);
PB_OPTIONAL(cryX509TNAuthListEntry, entry, TelephoneNumber, telephoneNumber, number, number);
PB_OPTIONAL(cryX509TNAuthListEntry, entry, Count, count, count, count >= 0);
