// The monitor guards the items, the update signal and isHalted; inside it only the signal's lock is taken. fileMonitor
// is held through a whole load or save, so that they take turns and the later save writes the later items. It is
// entered first, and nobody who only reads or changes the table waits for the disk.
#include "cry/vault/cry_vault.h"
#include "cry/base/cry_store.h"
#include "cry/vault/cry_vault_file.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/value/pb_dict.h"

static TrStream* trace;
static PbMonitor* fileMonitor;
static PbMonitor* monitor;
static PbDict* items;  // by identifier
static PbSignal* updateSignal;
static bool isHalted;

void cry___VaultStartup() {
    trace = trStreamCreateCstr("CRY_VAULT", -1).obj;
    fileMonitor = pbMonitorCreate().obj;
    monitor = pbMonitorCreate().obj;
    items = pbDictCreate().obj;
    updateSignal = pbSignalCreate().obj;
    isHalted = false;
}

void cry___VaultHalt() {
    pb::Guard guard(monitor);
    isHalted = true;
    pbDictClear(pb::refOf(items));
    pb::renew(updateSignal);
}

void cry___VaultShutdown() {
    pb::drop(updateSignal);
    pb::drop(items);
    pb::drop(monitor);
    pb::drop(fileMonitor);
    pb::drop(trace);
}

New<CryVaultItem> cryVaultItem(PbIdentifier* identifier) {
    PB_CHECK( identifier );
    pb::Guard guard(monitor);
    return New(cryVaultItemFrom(pbDictIdentifierKey(items, identifier).obj));
}

New<PbVector> cryVaultItemsVector() {
    pb::Guard guard(monitor);
    return pbDictValuesVector(items);
}

static void insert(Ref<PbDict>* table, CryVaultItem* item) {
    pbDictSetIdentifierKey(table, Ref(cryVaultItemIdentifier(item)), cryVaultItemObj(item));
}

void cryVaultSetItem(CryVaultItem* item) {
    PB_CHECK( item );
    pb::Guard guard(monitor);
    if (isHalted) return;
    insert(pb::refOf(items), item);
    pb::renew(updateSignal);
}

void cryVaultDelItem(PbIdentifier* identifier) {
    PB_CHECK( identifier );
    pb::Guard guard(monitor);
    if (isHalted) return;
    pbDictDelIdentifierKey(pb::refOf(items), identifier);
    pb::renew(updateSignal);
}

void cryVaultUpdateAddSignalable(PbSignalable* signalable) {
    PB_CHECK( signalable );
    pb::Guard guard(monitor);
    if (!isHalted) pbSignalAddSignalable(updateSignal, signalable);
}

void cryVaultUpdateDelSignalable(PbSignalable* signalable) {
    PB_CHECK( signalable );
    pb::Guard guard(monitor);
    pbSignalDelSignalable(updateSignal, signalable);
}

// Null once the vault is halted: its emptiness then is nothing to be saved.
static Ref<PbStore> tryStore() {
    Ref<PbVector> present;
    {
        pb::Guard guard(monitor);
        if (isHalted) return nullptr;
        present = pbDictValuesVector(items);
    }
    return cry::storeOfItems(present);
}

New<PbStore> cry___VaultStore() { return pb::orEmpty(tryStore()); }

int cry___VaultTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbStore> stored = pb::orEmpty(pbStoreStoreCstr(store, "items", -1));
    Ref<PbDict> restored = pbDictCreate();
    for (CryVaultItem* item : pb::elements<CryVaultItem>(cry::restoreEach(stored, cryVaultItemTryRestore)))
        insert(&restored, item);

    pb::Guard guard(monitor);
    if (!isHalted) pb::replace(items, restored);
    pb::renew(updateSignal);
    return !isHalted;
}

int cry___VaultLoad() {
    pb::Guard guard(fileMonitor);
    Ref<PbStore> store = cry::readVaultFile();
    return store && cry___VaultTryRestore(store);
}

int cry___VaultSave() {
    pb::Guard guard(fileMonitor);
    Ref<PbStore> store = tryStore();
    return store && cry::writeVaultFile(store, trace);
}
