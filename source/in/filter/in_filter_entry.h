// One rule of a filter: a host whose addresses are admitted. A value: any thread may read it, and a setter copies it
// first when others hold it too. An invalid host, version, number of bits or prefix ends the process.
#pragma once
#include "in/filter/in_filter_entry_flags.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(InFilterEntry, inFilterEntry, in, IN_FILTER_ENTRY);
int in___FilterEntryHostOk(PbString* host);  // whether it is a domain name or the text of an address; false for null
New<InFilterEntry> inFilterEntryCreate(PbString* host);
New<InFilterEntry> inFilterEntryCreateFrom(InFilterEntry* source);
New<PbStore> inFilterEntryStore(InFilterEntry* entry);
New<InFilterEntry> inFilterEntryTryRestore(PbStore* store);  // null without a valid host; other faults are skipped

New<PbString> inFilterEntryHost(InFilterEntry* entry);
void inFilterEntrySetHost(Ref<InFilterEntry>* entry, PbString* host);

// IN_FILTER_ENTRY_FLAG_* bits, none by default.
int64_t inFilterEntryFlags(InFilterEntry* entry);
void inFilterEntrySetFlags(Ref<InFilterEntry>* entry, int64_t flags);

// Only the host's addresses of this IN_ADDRESS_VERSION_* count. -1 when both versions do.
int64_t inFilterEntryAddressVersion(InFilterEntry* entry);
int inFilterEntryHasAddressVersion(InFilterEntry* entry);
void inFilterEntrySetAddressVersion(Ref<InFilterEntry>* entry, int64_t version);
void inFilterEntryDelAddressVersion(Ref<InFilterEntry>* entry);

// How many leading bits an address must share with one of the host's; -1 when it must be equal. 0 admits every address
// of that version, and more bits than an address has admit none.
int64_t inFilterEntryAddressMatchingBits(InFilterEntry* entry);
int inFilterEntryHasAddressMatchingBits(InFilterEntry* entry);
void inFilterEntrySetAddressMatchingBits(Ref<InFilterEntry>* entry, int64_t bits);
void inFilterEntryDelAddressMatchingBits(Ref<InFilterEntry>* entry);

// What stands before the host in SRV lookups, such as "_sip._udp": valid domain names. Indexes are those of a vector.
int64_t inFilterEntryDnsSrvPrefixesLength(InFilterEntry* entry);
New<PbVector> inFilterEntryDnsSrvPrefixesVector(InFilterEntry* entry);
void inFilterEntrySetDnsSrvPrefixesVector(Ref<InFilterEntry>* entry, PbVector* vec);
void inFilterEntryClearDnsSrvPrefixes(Ref<InFilterEntry>* entry);
New<PbString> inFilterEntryDnsSrvPrefixAt(InFilterEntry* entry, int64_t idx);
void inFilterEntrySetDnsSrvPrefixAt(Ref<InFilterEntry>* entry, int64_t idx, PbString* dnsSrvPrefix);
void inFilterEntryDelDnsSrvPrefixAt(Ref<InFilterEntry>* entry, int64_t idx);
void inFilterEntryAppendDnsSrvPrefix(Ref<InFilterEntry>* entry, PbString* dnsSrvPrefix);
void inFilterEntryPrependDnsSrvPrefix(Ref<InFilterEntry>* entry, PbString* dnsSrvPrefix);
void inFilterEntryInsertDnsSrvPrefix(Ref<InFilterEntry>* entry, int64_t idx, PbString* dnsSrvPrefix);
}
