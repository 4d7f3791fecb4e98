// The life of the process: the host starts the runtime, loads modules by name, and shuts all down.
#pragma once
#include "pb/object/pb_module.h"

struct PbVector;

extern "C" {
using PbRuntimePrintFunc = void (*)(const uint32_t* chs, int64_t chsLength);  // one line, without its end

// The time-out for unloading a module is in milliseconds; -1 is the default of a minute. The texts may be null.
void pbRuntimeStartup(int64_t flags, int64_t optionalUnloadModuleTimeout, PbRuntimePrintFunc printFunc,
                      const char* applicationIdentifier, const char* applicationFriendlyName,
                      const char* applicationVersion);
int pbRuntimeTryLoadModule(PbString* moduleName);    // true also when it is loaded already
int pbRuntimeTryLoadModules(PbString* moduleNames);  // separated by blanks
int pbRuntimeTryLoadModulesCstr(const char* moduleNames, int64_t length);
int pbRuntimeTryLoadModulesWcstr(const wchar_t* moduleNames, int64_t length);
int pbRuntimeTryLoadModulesVector(PbVector* moduleNames);
int pbRuntimeTryRegisterModule(PbModule* module);  // one that is linked into the host
void pbRuntimeUnloadAllModules();
void pbRuntimeShutdown();  // waits until the modules' objects are gone

New<PbVector> pbRuntimeModulesVector();           // module pb first, then in the order of loading
PbModule* pbRuntimeModule(PbString* moduleName);  // null when it is not loaded
}
