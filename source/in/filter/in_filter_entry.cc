#include "in/filter/in_filter_entry.h"
#include "in/address/in_address.h"
#include "in/name/in_dns_idna.h"

struct InFilterEntry : pb::Object<InFilterEntry, in___sort_IN_FILTER_ENTRY> {
    Ref<PbString> host;
    int64_t flags = 0;
    int64_t addressVersion = -1;
    int64_t addressMatchingBits = -1;
    Ref<PbVector> dnsSrvPrefixes = pbVectorCreate();
};

PB_DEFINE_TYPE(InFilterEntry, inFilterEntry, in, IN_FILTER_ENTRY);

int in___FilterEntryHostOk(PbString* host) {
    return host && (inDnsIdnaDomainNameOk(host) || Ref(inAddressTryCreateFromString(host)));
}

New<InFilterEntry> inFilterEntryCreate(PbString* host) {
    Ref<InFilterEntry> entry = pb::make<InFilterEntry>();
    inFilterEntrySetHost(&entry, host);
    return entry;
}

New<InFilterEntry> inFilterEntryCreateFrom(InFilterEntry* source) {
    PB_CHECK( source );
    return pb::make<InFilterEntry>(*source);
}

New<PbStore> inFilterEntryStore(InFilterEntry* entry) {
    PB_CHECK( entry );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "host", entry->host);
    pb::put(&store, "flags", entry->flags, inFilterEntryFlagsToString);
    pb::put(&store, "addressVersion", entry->addressVersion, inAddressVersionToString);
    if (pb::isPresent(entry->addressMatchingBits)) pb::put(&store, "addressMatchingBits", entry->addressMatchingBits);
    pb::put(&store, "dnsSrvPrefixes", Ref(pb::storeEach(entry->dnsSrvPrefixes, pbStringRetain)));
    return store;
}

static New<PbString> tryRestorePrefix(PbString* text) {
    return inDnsIdnaDomainNameOk(text) ? pbStringRetain(text) : nullptr;
}

New<InFilterEntry> inFilterEntryTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbString> host;
    pb::take(store, "host", host, in___FilterEntryHostOk);
    if (!host) {
        pb___StoreReadingExplain("it needs a host");
        return nullptr;
    }

    Ref<InFilterEntry> entry = inFilterEntryCreate(host);
    pb::restore(store, "flags", entry->flags, inFilterEntryFlagsFromString);
    pb::restore(store, "addressVersion", entry->addressVersion, inAddressVersionFromString);
    pb::take(store, "addressMatchingBits", entry->addressMatchingBits, [](int64_t bits) { return bits >= 0; });
    entry->dnsSrvPrefixes = pb::restoreEach(store, "dnsSrvPrefixes", tryRestorePrefix);
    return entry;
}

PB_FIELD(inFilterEntry, entry, Host, host, host, in___FilterEntryHostOk( host ));
PB_OPTIONAL(inFilterEntry, entry, AddressVersion, addressVersion, version, IN_ADDRESS_VERSION_OK( version ));
PB_OPTIONAL(inFilterEntry, entry, AddressMatchingBits, addressMatchingBits, bits, bits >= 0);
PB_GET(inFilterEntry, entry, Flags, flags);

void inFilterEntrySetFlags(Ref<InFilterEntry>* entry, int64_t flags) {
    PB_EDIT( entry ).flags = inFilterEntryFlagsNormalize(flags);
}

PB_GET(inFilterEntry, entry, DnsSrvPrefixesVector, dnsSrvPrefixes);

int64_t inFilterEntryDnsSrvPrefixesLength(InFilterEntry* entry) {
    PB_CHECK( entry );
    return pbVectorLength(entry->dnsSrvPrefixes);
}

New<PbString> inFilterEntryDnsSrvPrefixAt(InFilterEntry* entry, int64_t idx) {
    PB_CHECK( entry );
    return pb::stringAt(entry->dnsSrvPrefixes, idx);
}

void inFilterEntrySetDnsSrvPrefixesVector(Ref<InFilterEntry>* entry, PbVector* vec) {
    for (PbString* pbs : pb::elements<PbString>(vec)) PB_CHECK( inDnsIdnaDomainNameOk( pbs ) );
    PB_EDIT( entry ).dnsSrvPrefixes = vec;
}

void inFilterEntryClearDnsSrvPrefixes(Ref<InFilterEntry>* entry) { pbVectorClear(&PB_EDIT( entry ).dnsSrvPrefixes); }

void inFilterEntryDelDnsSrvPrefixAt(Ref<InFilterEntry>* entry, int64_t idx) {
    pbVectorDelAt(&PB_EDIT( entry ).dnsSrvPrefixes, idx);
}

static PbString* checked(PbString* dnsSrvPrefix) {
    PB_CHECK( inDnsIdnaDomainNameOk( dnsSrvPrefix ) );
    return dnsSrvPrefix;
}

void inFilterEntrySetDnsSrvPrefixAt(Ref<InFilterEntry>* entry, int64_t idx, PbString* dnsSrvPrefix) {
    pbVectorSetStringAt(&PB_EDIT( entry ).dnsSrvPrefixes, idx, checked(dnsSrvPrefix));
}

void inFilterEntryAppendDnsSrvPrefix(Ref<InFilterEntry>* entry, PbString* dnsSrvPrefix) {
    pbVectorAppendString(&PB_EDIT( entry ).dnsSrvPrefixes, checked(dnsSrvPrefix));
}

void inFilterEntryPrependDnsSrvPrefix(Ref<InFilterEntry>* entry, PbString* dnsSrvPrefix) {
    pbVectorPrependString(&PB_EDIT( entry ).dnsSrvPrefixes, checked(dnsSrvPrefix));
}

void inFilterEntryInsertDnsSrvPrefix(Ref<InFilterEntry>* entry, int64_t idx, PbString* dnsSrvPrefix) {
    pbVectorInsertString(&PB_EDIT( entry ).dnsSrvPrefixes, idx, checked(dnsSrvPrefix));
}
