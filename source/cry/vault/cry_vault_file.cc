#include "cry/vault/cry_vault_file.h"
#include "cry/cry_module.h"
#include "pb/base/text/pb_string.h"
#include "pb/file/pb_path_file.h"
#include "pb/file/pb_store_encoding.h"
#include "pb/file/pb_store_header.h"
#include "pb/runtime/pb_runtime_paths.h"

static constexpr const char* mainName = "cry_vault.qjstore";
static constexpr const char* backupName = "cry_vault-backup.qjstore";  // never written, but an older version may have
static constexpr const char* headerType = "CRY_VAULT";

// Null without a data directory.
static Ref<PbPath> pathOf(const char* name) {
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA);
    if (path) pbPathAppendComponentFilenameCstr(&path, name, -1);
    return path;
}

static Ref<PbStore> tryRead(const char* name) {
    Ref<PbPath> path = pathOf(name);
    if (!path) return nullptr;
    Ref<PbStoreHeader> header;
    Ref<PbStore> store = pbPathFileReadStore(path, &header);
    bool isForeign = header && !pbStoreHeaderIsType(header, Ref(pb::string(headerType)));
    return isForeign ? nullptr : store;
}

// A file that a crash has left empty still reads as a store, but a saved vault always has "items".
static bool hasItems(PbStore* store) { return store && pbStoreHasStoreCstr(store, "items", -1); }

Ref<PbStore> cry::readVaultFile() {
    Ref<PbStore> main = tryRead(mainName);
    if (hasItems(main)) return main;
    Ref<PbStore> backup = tryRead(backupName);
    return hasItems(backup) || !main ? backup : main;
}

bool cry::writeVaultFile(PbStore* store) {
    Ref<PbStoreHeader> header = pbStoreHeaderCreate(Ref(pb::string(headerType)));
    pbStoreHeaderSetModuleVersion(&header, Ref(pbModuleVersion(cryModule())));
    pbStoreHeaderGenerateInfo(&header);

    Ref<PbPath> path = pathOf(mainName);
    if (!path || !pb___PathFileWriteBufferWithMode(path, Ref(pbStoreEncode(store, header)), 0600)) return false;
    pbPathFileDelete(pathOf(backupName));
    return true;
}
