// The start-up steps of module pb, which run in order and are undone in reverse.
#pragma once
#include "pb/object/pb_module.h"

// Only pbRuntimeStartup and pbRuntimeShutdown call these. The three texts describe the application and may be null.
void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version);
void pb___RuntimeComponentsShutdown();

namespace pb {
// For how many milliseconds a step may wait while it is undone. If that is not enough, it calls failToUnload.
int64_t unloadTimeout();

// The names of the loaded modules, each between blanks. It is for abort reports, so it takes no lock.
const char* loadedModules();

// Ends the process with a report that names the module and what is left of its objects.
[[noreturn]] void failToUnload(PbModule* module);
}  // namespace pb
