// Inside the monitor only the signal's lock is taken. fileMonitor is held through a whole load or save, so that they
// take turns and the later save writes the later items. It is entered first, and nobody who only reads or changes the
// table waits for the disk.
#include "cry/vault/cry_vault.h"
#include "cry/vault/cry_vault_file.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/value/pb_dict.h"

namespace {
struct Vault {
    const Ref<TrStream> trace = tr::stream("CRY_VAULT");
    const Ref<PbMonitor> fileMonitor = pbMonitorCreate();
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbDict> items PB_GUARDED_BY(monitor) = pbDictCreate();  // by identifier
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    bool isHalted PB_GUARDED_BY(monitor) = false;
};
}  // namespace

static Vault* vault;

void cry___VaultStartup() { vault = new Vault; }

void cry___VaultHalt() {
    pb::Guard guard(vault->monitor);
    vault->isHalted = true;
    pbDictClear(&vault->items);
    pb::renew(vault->updateSignal);
}

void cry___VaultShutdown() { delete std::exchange(vault, nullptr); }

New<CryVaultItem> cryVaultItem(PbIdentifier* identifier) {
    PB_CHECK( identifier );
    pb::Guard guard(vault->monitor);
    return pb::from<CryVaultItem>(pbDictIdentifierKey(vault->items, identifier));
}

New<PbVector> cryVaultItemsVector() {
    pb::Guard guard(vault->monitor);
    return pbDictValuesVector(vault->items);
}

static void insert(Ref<PbDict>* table, CryVaultItem* item) {
    pbDictSetIdentifierKey(table, Ref(cryVaultItemIdentifier(item)), cryVaultItemObj(item));
}

void cryVaultSetItem(CryVaultItem* item) {
    PB_CHECK( item );
    pb::Guard guard(vault->monitor);
    if (vault->isHalted) return;
    insert(&vault->items, item);
    pb::renew(vault->updateSignal);
}

void cryVaultDelItem(PbIdentifier* identifier) {
    PB_CHECK( identifier );
    pb::Guard guard(vault->monitor);
    if (vault->isHalted) return;
    pbDictDelIdentifierKey(&vault->items, identifier);
    pb::renew(vault->updateSignal);
}

void cryVaultUpdateAddSignalable(PbSignalable* signalable) {
    PB_CHECK( signalable );
    pb::Guard guard(vault->monitor);
    if (!vault->isHalted) pbSignalAddSignalable(vault->updateSignal, signalable);
}

void cryVaultUpdateDelSignalable(PbSignalable* signalable) {
    PB_CHECK( signalable );
    pb::Guard guard(vault->monitor);
    pbSignalDelSignalable(vault->updateSignal, signalable);
}

// Null once the vault is halted: its emptiness then is nothing to be saved.
static Ref<PbStore> tryStore() {
    Ref<PbVector> present;
    {
        pb::Guard guard(vault->monitor);
        if (vault->isHalted) return nullptr;
        present = pbDictValuesVector(vault->items);
    }
    return cry::storeOfItems(present);
}

New<PbStore> cry___VaultStore() { return pb::orEmpty(tryStore()); }

int cry___VaultTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbDict> restored = pbDictCreate();
    for (CryVaultItem* item : pb::restoreEach(store, "items", cryVaultItemTryRestore)) insert(&restored, item);

    pb::Guard guard(vault->monitor);
    if (!vault->isHalted) pb::replace(vault->items, restored);
    pb::renew(vault->updateSignal);
    return !vault->isHalted;
}

int cry___VaultLoad() {
    pb::Guard guard(vault->fileMonitor);
    Ref<PbStore> store = cry::readVaultFile();
    return store && cry___VaultTryRestore(store);
}

int cry___VaultSave() {
    pb::Guard guard(vault->fileMonitor);
    Ref<PbStore> store = tryStore();
    return store && cry::writeVaultFile(store, vault->trace);
}
