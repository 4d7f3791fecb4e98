// The start-up steps of module pb, which run in order and are undone in reverse.
#pragma once
#include <cstdint>

// Only pbRuntimeStartup and pbRuntimeShutdown call these. The three texts describe the application and may be null.
void pb___RuntimeComponentsStartup(const char* identifier, const char* friendlyName, const char* version);
void pb___RuntimeComponentsShutdown();

namespace pb {
// For how many milliseconds a step may wait while it is undone. If that is not enough, it ends the process.
int64_t unloadTimeout();
}  // namespace pb
