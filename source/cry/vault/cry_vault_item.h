// An identity under the identifier by which the vault knows it. It never changes, so any thread may read it. A null
// argument ends the process.
#pragma once
#include "cry/identity/cry_x509_identity.h"
#include "pb/base/value/pb_identifier.h"

enum : int64_t { CRY_VAULT_ITEM_TYPE_IDENTITY };

constexpr bool CRY_VAULT_ITEM_TYPE_OK(int64_t type) { return type == CRY_VAULT_ITEM_TYPE_IDENTITY; }

extern "C" {
PB_TYPE(CryVaultItem, cryVaultItem, cry, CRY_VAULT_ITEM);
New<CryVaultItem> cryVaultItemCreateIdentity(PbIdentifier* identifier, CryX509Identity* identity);
New<PbStore> cryVaultItemStore(CryVaultItem* item, int includePrivateKey);
New<CryVaultItem> cryVaultItemTryRestore(PbStore* store);  // null unless it has an identifier, a type and an identity

New<PbIdentifier> cryVaultItemIdentifier(CryVaultItem* item);
int64_t cryVaultItemType(CryVaultItem* item);
int cryVaultItemIsIdentity(CryVaultItem* item);
New<CryX509Identity> cryVaultItemIdentity(CryVaultItem* item);

void cry___VaultItemTypeStartup();
void cry___VaultItemTypeShutdown();
int64_t cryVaultItemTypeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> cryVaultItemTypeToString(int64_t type);
}
