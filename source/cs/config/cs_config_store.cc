#include "cs/config/cs_config_store.h"
#include "pb/base/store/pb_store.h"
#include "pb/file/pb_path_file.h"
#include "pb/file/pb_store_encoding.h"
#include "pb/file/pb_store_header.h"
#include "pb/runtime/pb_runtime_paths.h"

New<PbPath> cs___ConfigStoreFilePath(int backup) {
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA);
    if (path) pbPathAppendComponentFilenameCstr(&path, backup ? "cs-backup.qjconfig" : "cs.qjconfig", -1);
    return path;
}

// Null for what could not be read again, such as a store that is nested too deeply.
static New<PbBuffer> tryEncode(PbStore* config) {
    PB_CHECK( config );
    Ref<PbBuffer> buf = pbStoreEncode(config, Ref(pbStoreHeaderCreate(Ref(pb::string("CS_CONFIG")))));
    Ref<PbStore> readBack = pbStoreTryDecode(buf, nullptr, nullptr);
    return readBack ? buf : nullptr;
}

int cs___ConfigStoreSave(PbStore* config) {
    Ref<PbBuffer> buf = tryEncode(config);
    Ref<PbPath> path = cs___ConfigStoreFilePath(PB_FALSE);
    Ref<PbPath> backupPath = cs___ConfigStoreFilePath(PB_TRUE);
    if (!buf || !path || !backupPath) return PB_FALSE;
    return pb___PathFileWriteBufferWithMode(path, buf, 0600) && pb___PathFileWriteBufferWithMode(backupPath, buf, 0600);
}

int cs___ConfigStoreSaveToByteSink(PbStore* config, PbByteSink* bs) {
    Ref<PbBuffer> buf = tryEncode(config);
    PB_CHECK( bs );
    if (!buf) return PB_FALSE;
    pbByteSinkWrite(bs, buf);
    pbByteSinkFlush(bs);
    return !pbByteSinkError(bs);
}

int cs___ConfigStoreSaveToFile(PbStore* config, PbPath* path) {
    Ref<PbBuffer> buf = tryEncode(config);
    PB_CHECK( path );
    return buf && pbPathFileWriteBuffer(path, buf);
}

New<PbStore> cs___ConfigStoreLoadFromFile(PbPath* path) {
    PB_CHECK( path );
    Ref<PbStoreHeader> header;
    Ref<PbStore> config = pbPathFileReadStore(path, &header);
    if (!config) return nullptr;
    bool isConfig = header ? pbStoreHeaderIsType(header, Ref(pb::string("CS_CONFIG"))) : pbStoreLength(config) > 0;
    return isConfig ? config : nullptr;
}

// A file that was cut off may still be read. "sorts" is written last, and always; files made by hand have no "info".
static bool isWhole(PbStore* config) {
    if (!pbStoreHasAddressCstr(config, "info", -1)) return pbStoreLength(config) > 0;
    return pbStoreHasStoreCstr(config, "sorts", -1);
}

New<PbStore> cs___ConfigStoreLoad() {
    Ref<PbStore> found;
    for (int backup : {PB_FALSE, PB_TRUE}) {
        Ref<PbPath> path = cs___ConfigStoreFilePath(backup);
        Ref<PbStore> config = path ? cs___ConfigStoreLoadFromFile(path) : nullptr;
        if (config && isWhole(config)) return config;
        if (!found) found = config;
    }
    return found;
}
