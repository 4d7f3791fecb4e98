// The start-up steps of module pb, which run in order and are undone in reverse.
#pragma once
#include <functional>
#include "pb/object/pb_module.h"

// Only pbRuntimeStartup and pbRuntimeShutdown call these. The three texts describe the application and may be null.
void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version);
void pb___RuntimeComponentsShutdown();

namespace pb {
// For a step that waits while it is undone. The function waits for so many milliseconds at most, and returns whether
// all has ended. It is called until it has. After the runtime's time-out, the process ends with a report of what is
// left.
void awaitEnd(const std::function<bool(int64_t milliseconds)>& hasEnded);

// The names of the loaded modules, each between blanks. It is for abort reports, so it takes no lock.
const char* loadedModules();
}  // namespace pb
