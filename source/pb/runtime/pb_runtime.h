// The life of the program: the host starts the runtime, loads modules by name, and shuts everything down. The runtime
// may be started again after that.
//
// Startup and Shutdown must be called on the same thread. Between them any thread may call the rest. One thread at a
// time loads or unloads, and the others wait; a module's callback that loads or unloads ends the process. So does a
// module name that pbModuleNameOk refuses.
#pragma once
#include "pb/object/pb_module.h"

struct PbVector;

extern "C" {
// Gets one line of the runtime's own output, as code points and without a line end. It may be called on any thread, but
// never twice at the same time.
using PbRuntimePrintFunc = void (*)(const uint32_t* chs, int64_t chsLength);

// Starts module pb. The flags are PB_RUNTIME_FLAG_* bits. The time-out says for how many milliseconds the unloading
// waits for the objects of a module; -1 is one minute. The print function and the three texts may be null. The texts
// are copied, and appear in abort reports.
void pbRuntimeStartup(int64_t flags, int64_t optionalUnloadModuleTimeout, PbRuntimePrintFunc printFunc,
                      const char* applicationIdentifier, const char* applicationFriendlyName,
                      const char* applicationVersion);

// Load modules, each from the library lib<product>-<name>.so in PB_RUNTIME_PATH_PRODUCT_BIN, and start each after those
// it depends on. Then their extensions are loaded, as far as they can be. A module that is loaded already counts as a
// success.
//
// They return false at the first module that is missing, does not fit this product or fails to start; what was loaded
// before it stays. PB_RUNTIME_FLAG_MODULE_DEBUG prints why a library was refused. Modules that depend on each other in
// a circle end the process.
int pbRuntimeTryLoadModule(PbString* moduleName);
int pbRuntimeTryLoadModules(PbString* moduleNames);  // separated by blanks
int pbRuntimeTryLoadModulesCstr(const char* moduleNames, int64_t length);
int pbRuntimeTryLoadModulesWcstr(const wchar_t* moduleNames, int64_t length);
int pbRuntimeTryLoadModulesVector(PbVector* moduleNames);

// The same for a module that is linked into the host. One that is loaded already or does not fit ends the process.
int pbRuntimeTryRegisterModule(PbModule* module);

// Halts all modules but pb, the last loaded first. Then it shuts them down in the same order, and after each waits
// until its objects have been freed. If that takes longer than the time-out, the process ends. With a snapshot flag,
// the objects are printed every ten seconds instead, and a time-out longer than that never comes.
void pbRuntimeUnloadAllModules();

// Unloads all modules, waits for the runtime's threads, and stops module pb. If a process is still held or a thread
// goes on, the time-out ends the process. With a snapshot flag, it prints the objects of pb that are left.
void pbRuntimeShutdown();

New<PbVector> pbRuntimeModulesVector();           // module pb first, then in the order of loading
PbModule* pbRuntimeModule(PbString* moduleName);  // lent; null when it is not loaded
}
