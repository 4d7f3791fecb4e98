// The vault's file and its backup, in the data directory. cry_vault.h says how they are used.
#pragma once
#include "pb/base/store/pb_store.h"

namespace cry {
Ref<PbStore> readVaultFile();  // null when neither file can be used
bool writeVaultFile(PbStore* store);
}  // namespace cry
