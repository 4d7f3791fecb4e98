// The flags that the host gives to pbRuntimeStartup. They do not change while the runtime runs. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_RUNTIME_FLAG_MINIMAL = 1,                     // no directories; clears every other flag
    PB_RUNTIME_FLAG_SYSTEM = 2,                      // the data directory is the system's, not the user's
    PB_RUNTIME_FLAG_SERVER = 4,                      // process domains are sized for a server
    PB_RUNTIME_FLAG_MEMORY_DEBUG = 8,                // new blocks are filled
    PB_RUNTIME_FLAG_OBJECT_DATABASE = 16,            // living objects are listed; needed by the next five
    PB_RUNTIME_FLAG_OBJECT_ORIGIN = 32,              // objects log the call stack of their creation
    PB_RUNTIME_FLAG_SNAPSHOT_SORT = 64,              // leak reports list sorts
    PB_RUNTIME_FLAG_SNAPSHOT_OBJECT = 128,           // leak reports list objects; needed by the next two
    PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING = 256,  // with their texts
    PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_LOG = 512,       // with their logs
    PB_RUNTIME_FLAG_NO_EXCEPTION_HANDLERS = 1024,    // no abort report for SIGSEGV and its kin
    PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH = 2048,     // modules are found by the platform's library search
    PB_RUNTIME_FLAG_MODULE_DEBUG = 4096,             // the loader tells what it does; needed by the next
    PB_RUNTIME_FLAG_MODULE_DEPENDENCY_DEBUG = 8192,  // it also lists dependencies and extensions
    PB_RUNTIME_FLAG_NO_MODULE_EXTENSIONS = 16384,    // extensions are not loaded
};

extern "C" {
int64_t pbRuntimeFlags();  // normalized; 0 when the runtime is not running

// Clears unknown bits, and flags that lack the one they need.
int64_t pbRuntimeFlagsNormalize(int64_t flags);

// The text is the names, joined by "|". Both normalize the flags; unknown names are ignored.
int64_t pbRuntimeFlagsFromString(PbString* pbs);
New<PbString> pbRuntimeFlagsToString(int64_t flags);

void pb___RuntimeFlagsStartup();
void pb___RuntimeFlagsShutdown();
}
