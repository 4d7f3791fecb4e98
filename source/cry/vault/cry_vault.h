// The one table of identities that the process keeps across restarts, in "cry_vault.qjstore" in the data directory. Any
// thread may call. A null argument ends the process. Once the module is halted the vault is empty and stays so, and
// restoring, loading and saving fail.
#pragma once
#include "cry/vault/cry_vault_item.h"
#include "pb/base/sync/pb_signalable.h"

extern "C" {
void cry___VaultStartup();
void cry___VaultHalt();
void cry___VaultShutdown();

New<CryVaultItem> cryVaultItem(PbIdentifier* identifier);  // null for an unknown one
New<PbVector> cryVaultItemsVector();                       // in the order of their identifiers

// These change the table, not the file.
void cryVaultSetItem(CryVaultItem* item);
void cryVaultDelItem(PbIdentifier* identifier);

// Signalled once, by the next Set, Del, restore or halt, even if that changes nothing. Register before reading.
void cryVaultUpdateAddSignalable(PbSignalable* signalable);
void cryVaultUpdateDelSignalable(PbSignalable* signalable);

// All items, with their private keys in the clear. Restoring replaces all, and skips those that don't restore.
New<PbStore> cry___VaultStore();
int cry___VaultTryRestore(PbStore* store);

// Restores from the file, or from "cry_vault-backup.qjstore" when the file is missing or damaged. False when neither
// can be used; the table then stays as it is.
int cry___VaultLoad();

// Writes the file, which only its owner can read, and waits until it is on the disk. After a failure or a crash, the
// file or the backup is whole. A file that did not load in full is renamed first, and the trace has its new name.
int cry___VaultSave();
}
