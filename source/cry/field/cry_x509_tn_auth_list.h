// The telephone numbers that the holder of a certificate may speak for (RFC 8226). It is a value: any thread may read
// it, and changing functions copy a shared list first. A null argument and an index outside the list end the process.
#pragma once
#include <openssl/types.h>
#include "cry/field/cry_x509_tn_auth_list_entry.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(CryX509TNAuthList, cryX509TNAuthList, cry, CRY_X509_TN_AUTH_LIST);
New<CryX509TNAuthList> cryX509TNAuthListCreate();
New<CryX509TNAuthList> cryX509TNAuthListCreateFrom(CryX509TNAuthList* source);
// Null when the extension is missing or does not decode. An entry whose text is not UTF-8, or whose count is negative
// or too large, is left out.
New<CryX509TNAuthList> cry___X509TNAuthListCreateFromOpensslX509(const X509* x509);
New<PbStore> cryX509TNAuthListStore(CryX509TNAuthList* list);
New<CryX509TNAuthList> cryX509TNAuthListRestore(PbStore* store);  // skips what does not restore

int64_t cryX509TNAuthListEntriesLength(CryX509TNAuthList* list);
New<CryX509TNAuthListEntry> cryX509TNAuthListEntryAt(CryX509TNAuthList* list, int64_t index);
New<PbVector> cryX509TNAuthListEntriesVector(CryX509TNAuthList* list);

void cryX509TNAuthListSetEntriesVector(Ref<CryX509TNAuthList>* list, PbVector* vec);
// An index of -1 prepends, and the length appends.
void cryX509TNAuthListSetEntryAt(Ref<CryX509TNAuthList>* list, int64_t index, CryX509TNAuthListEntry* entry);
void cryX509TNAuthListAppendEntry(Ref<CryX509TNAuthList>* list, CryX509TNAuthListEntry* entry);
void cryX509TNAuthListDelEntryAt(Ref<CryX509TNAuthList>* list, int64_t index);
void cryX509TNAuthListClearEntries(Ref<CryX509TNAuthList>* list);
}
