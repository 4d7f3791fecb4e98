// The directories of a product: a value, and the running product's own, chosen by defaults and the environment.
#pragma once
#include "pb/object/pb_object.h"

struct PbEnvironment;
struct PbPath;
struct PbStore;

enum : int64_t {  // the directory of each; "data" and what lies in it is where the product writes
    PB_RUNTIME_PATH_INSTALL,
    PB_RUNTIME_PATH_PRODUCT,
    PB_RUNTIME_PATH_PRODUCT_BIN,
    PB_RUNTIME_PATH_PRODUCT_RES,
    PB_RUNTIME_PATH_DATA,
    PB_RUNTIME_PATH_DATA_STORAGE,
    PB_RUNTIME_PATH_DATA_TRACE,
    PB_RUNTIME_PATH_DATA_ABORT,
    PB_RUNTIME_PATH_DATA_TEMP,
};

constexpr bool PB_RUNTIME_PATH_OK(int64_t rtp) { return rtp >= 0 && rtp <= PB_RUNTIME_PATH_DATA_TEMP; }

extern "C" {
int64_t pbRuntimePathFromString(PbString* pbs);
New<PbString> pbRuntimePathToString(int64_t rtp);
void pb___RuntimePathStartup();
void pb___RuntimePathShutdown();

PB_TYPE(PbRuntimePaths, pbRuntimePaths, pb, PB_RUNTIME_PATHS);
New<PbRuntimePaths> pbRuntimePathsCreate();
New<PbRuntimePaths> pbRuntimePathsCreateFrom(PbRuntimePaths* source);
New<PbPath> pbRuntimePathsPath(PbRuntimePaths* paths, int64_t rtp);  // null when absent
int pbRuntimePathsHasPath(PbRuntimePaths* paths, int64_t rtp);
void pbRuntimePathsSetPath(PbRuntimePaths** paths, int64_t rtp, PbPath* path);
void pbRuntimePathsDelPath(PbRuntimePaths** paths, int64_t rtp);
New<PbStore> pbRuntimePathsStore(PbRuntimePaths* paths);
New<PbRuntimePaths> pbRuntimePathsRestore(PbStore* store);
New<PbRuntimePaths> pb___RuntimePathsForProduct(int64_t flags, PbString* productName);

New<PbRuntimePaths> pbRuntimePaths();
New<PbEnvironment> pbRuntimeEnvironment();
void pb___RuntimePlatformStartup();
void pb___RuntimePlatformShutdown();
}
