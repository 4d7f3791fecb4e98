// The vault's file and its backup, in the data directory. cry_vault.h says how they are used. The calls must take
// turns.
#pragma once
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"
#include "tr/tr.h"

namespace cry {
// What is saved for the vault's items, with their private keys.
Ref<PbStore> storeOfItems(PbVector* items);

Ref<PbStore> readVaultFile();  // null when neither file can be used

// First renames a file that could not be read in full, and tells the new name to the trace.
bool writeVaultFile(PbStore* store, TrStream* trace);
}  // namespace cry
