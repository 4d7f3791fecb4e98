// The directories of a product, one for each PB_RUNTIME_PATH_*. Each may be absent.
//
// A value: any thread may read it, and a function that takes Ref<PbRuntimePaths>* first copies one that is shared. A
// null argument or an invalid PB_RUNTIME_PATH_* ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbEnvironment;
struct PbPath;
struct PbStore;

// The comments give the default of each. The product writes only to the data directory and those below it. For all but
// the first, an environment variable QJ_<PRODUCT>_<LAST WORD>_PATH goes before the default, as in QJ_MAROVEX_BIN_PATH.
enum : int64_t {
    PB_RUNTIME_PATH_INSTALL,       // /opt/kestralon/<product>/
    PB_RUNTIME_PATH_PRODUCT,       // the same
    PB_RUNTIME_PATH_PRODUCT_BIN,   // bin/ in the product directory
    PB_RUNTIME_PATH_PRODUCT_RES,   // res/ in the product directory
    PB_RUNTIME_PATH_DATA,          // ~/.opt/kestralon/<product>/; with PB_RUNTIME_FLAG_SYSTEM in /var/opt/kestralon/
    PB_RUNTIME_PATH_DATA_STORAGE,  // storage/ in the data directory
    PB_RUNTIME_PATH_DATA_TRACE,    // trace/ in the data directory
    PB_RUNTIME_PATH_DATA_ABORT,    // abort/ in the data directory
    PB_RUNTIME_PATH_DATA_TEMP,     // temp/ in the data directory
};

constexpr bool PB_RUNTIME_PATH_OK(int64_t rtp) { return rtp >= 0 && rtp <= PB_RUNTIME_PATH_DATA_TEMP; }

extern "C" {
int64_t pbRuntimePathFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbRuntimePathToString(int64_t rtp);
void pb___RuntimePathStartup();
void pb___RuntimePathShutdown();

PB_TYPE(PbRuntimePaths, pbRuntimePaths, pb, PB_RUNTIME_PATHS);
New<PbRuntimePaths> pbRuntimePathsCreate();  // all are absent
New<PbRuntimePaths> pbRuntimePathsCreateFrom(PbRuntimePaths* source);
New<PbPath> pbRuntimePathsPath(PbRuntimePaths* paths, int64_t rtp);  // null when absent
int pbRuntimePathsHasPath(PbRuntimePaths* paths, int64_t rtp);

// A path without PB_PATH_FLAG_DIRECTORY ends the process.
void pbRuntimePathsSetPath(Ref<PbRuntimePaths>* paths, int64_t rtp, PbPath* path);
void pbRuntimePathsDelPath(Ref<PbRuntimePaths>* paths, int64_t rtp);

// Store leaves out a path that has no text, and Restore a text that is no directory path.
New<PbStore> pbRuntimePathsStore(PbRuntimePaths* paths);
New<PbRuntimePaths> pbRuntimePathsRestore(PbStore* store);

// The directories that a product has under these PB_RUNTIME_FLAG_* bits; none with PB_RUNTIME_FLAG_MINIMAL. For the
// running product it also tries to create the default directories that lie in the home or the data directory. An
// invalid product name ends the process.
New<PbRuntimePaths> pb___RuntimePathsForProduct(int64_t flags, PbString* productName);

// The directories of the running product and the environment, both as they were at start-up. Calling them while the
// runtime is not running ends the process.
New<PbRuntimePaths> pbRuntimePaths();
New<PbEnvironment> pbRuntimeEnvironment();
void pb___RuntimePlatformStartup();
void pb___RuntimePlatformShutdown();
}
