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

static New<PbBuffer> encode(PbStore* config) {
    PB_CHECK( config );
    return pbStoreEncode(config, Ref(pbStoreHeaderCreate(Ref(pb::string("CS_CONFIG")))));
}

int cs___ConfigStoreSave(PbStore* config) {
    Ref<PbBuffer> buf = encode(config);
    Ref<PbPath> path = cs___ConfigStoreFilePath(PB_FALSE), backupPath = cs___ConfigStoreFilePath(PB_TRUE);
    return path && backupPath && pb___PathFileWriteBufferWithMode(path, buf, 0600) &&
           pb___PathFileWriteBufferWithMode(backupPath, buf, 0600);
}

int cs___ConfigStoreSaveToByteSink(PbStore* config, PbByteSink* bs) {
    PB_CHECK( config );
    PB_CHECK( bs );
    pbByteSinkWrite(bs, Ref(encode(config)));
    pbByteSinkFlush(bs);
    return !pbByteSinkError(bs);
}

int cs___ConfigStoreSaveToFile(PbStore* config, PbPath* path) {
    PB_CHECK( config );
    PB_CHECK( path );
    return pbPathFileWriteBuffer(path, Ref(encode(config)));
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
