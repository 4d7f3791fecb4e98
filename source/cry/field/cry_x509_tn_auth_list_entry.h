// One entry of a TNAuthList: a service provider's code, a range of telephone numbers or a single one. Nothing ties the
// fields to the type, and the syntax of numbers is not tested. It is a value: any thread may read it, and setters copy
// a shared one first. A null argument, an invalid type and a negative count end the process.
#pragma once
#include "pb/base/store/pb_store.h"

enum : int64_t {
    CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_SERVICE_PROVIDER_CODE,
    CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER_RANGE,
    CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER,
};

constexpr bool CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_OK(int64_t type) {
    return type >= 0 && type <= CRY_X509_TN_AUTH_LIST_ENTRY_TYPE_TELEPHONE_NUMBER;
}

extern "C" {
PB_TYPE(CryX509TNAuthListEntry, cryX509TNAuthListEntry, cry, CRY_X509_TN_AUTH_LIST_ENTRY);
New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateServiceProviderCode(PbString* code);
New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateTelephoneNumberRange(PbString* start, int64_t count);
New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateTelephoneNumber(PbString* number);
New<CryX509TNAuthListEntry> cryX509TNAuthListEntryCreateFrom(CryX509TNAuthListEntry* source);
New<PbStore> cryX509TNAuthListEntryStore(CryX509TNAuthListEntry* entry);
New<CryX509TNAuthListEntry> cryX509TNAuthListEntryTryRestore(PbStore* store);  // null without a known type

int64_t cryX509TNAuthListEntryType(CryX509TNAuthListEntry* entry);
void cryX509TNAuthListEntrySetEntryType(Ref<CryX509TNAuthListEntry>* entry, int64_t type);

New<PbString> cryX509TNAuthListEntryServiceProviderCode(CryX509TNAuthListEntry* entry);
int cryX509TNAuthListEntryHasServiceProviderCode(CryX509TNAuthListEntry* entry);
void cryX509TNAuthListEntrySetServiceProviderCode(Ref<CryX509TNAuthListEntry>* entry, PbString* code);
void cryX509TNAuthListEntryDelServiceProviderCode(Ref<CryX509TNAuthListEntry>* entry);

// The single number, or the first of a range.
New<PbString> cryX509TNAuthListEntryTelephoneNumber(CryX509TNAuthListEntry* entry);
int cryX509TNAuthListEntryHasTelephoneNumber(CryX509TNAuthListEntry* entry);
void cryX509TNAuthListEntrySetTelephoneNumber(Ref<CryX509TNAuthListEntry>* entry, PbString* number);
void cryX509TNAuthListEntryDelTelephoneNumber(Ref<CryX509TNAuthListEntry>* entry);

// How many numbers a range has; -1 when absent.
int64_t cryX509TNAuthListEntryCount(CryX509TNAuthListEntry* entry);
int cryX509TNAuthListEntryHasCount(CryX509TNAuthListEntry* entry);
void cryX509TNAuthListEntrySetCount(Ref<CryX509TNAuthListEntry>* entry, int64_t count);
void cryX509TNAuthListEntryDelCount(Ref<CryX509TNAuthListEntry>* entry);

void cry___X509TNAuthListEntryTypeStartup();
void cry___X509TNAuthListEntryTypeShutdown();
int64_t cryX509TNAuthListEntryTypeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> cryX509TNAuthListEntryTypeToString(int64_t type);
}
