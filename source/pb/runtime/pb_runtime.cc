#include "pb/runtime/pb_runtime.h"
#include <dlfcn.h>
#include <unistd.h>
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <sstream>
#include <vector>
#include "pb/runtime/pb_runtime_components.h"
#include "pb/runtime/pb_runtime_flags.h"

PB_MODULE(pb, "Platform Independent System Base", "0.0", "", "");

static int64_t pb___RuntimeFlags;
int64_t pbRuntimeFlags() { return pb___RuntimeFlags; }

static std::vector<PbModule*>* modules;  // loaded ones, each after those that it needs

void pbRuntimeStartup(int64_t flags, int64_t optionalUnloadModuleTimeout, PbRuntimePrintFunc,
                      const char* applicationIdentifier, const char* applicationFriendlyName,
                      const char* applicationVersion) {
    PB_CHECK( optionalUnloadModuleTimeout >= -1 );
    pb___RuntimeFlags = pbRuntimeFlagsNormalize(flags);
    pb___RuntimeComponentsStartup(applicationIdentifier, applicationFriendlyName, applicationVersion);
    modules = new std::vector{&pb___module};
}

static bool isLoaded(const std::string& name) {
    return std::ranges::any_of(*modules, [&](PbModule* module) { return module->moduleRecord->name == name; });
}
// Modules lie beside this one. Linked or opened, a library is in the process once, and so are its globals.
static bool load(const std::string& name) {
    Dl_info own;
    dladdr(&pb___module, &own);
    auto path = std::filesystem::path(own.dli_fname).replace_filename("libmarovex-" + name + ".so");
    void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_GLOBAL);
    auto* module = library ? static_cast<PbModule*>(dlsym(library, (name + "___module").c_str())) : nullptr;
    if (!module || !pbRuntimeTryLoadModulesCstr(module->moduleRecord->deps, -1)) return false;
    if (module->startupFunc && !module->startupFunc()) return false;
    modules->push_back(module);
    return true;
}
int pbRuntimeTryLoadModulesCstr(const char* moduleNames, int64_t length) {
    PB_CHECK( moduleNames );
    std::istringstream names(std::string(moduleNames, length < 0 ? strlen(moduleNames) : size_t(length)));
    for (std::string name; names >> name;)
        if (!isLoaded(name) && !load(name)) return false;
    return true;
}

void pbRuntimeShutdown() {
    for (auto module = modules->rbegin(); module != modules->rend(); ++module)
        if ((*module)->haltFunc) (*module)->haltFunc();
    for (; modules->size() > 1; modules->pop_back()) {
        PbModule* module = modules->back();
        if (module->shutdownFunc) module->shutdownFunc();
        for (int msecs = 0; pb___ModuleLiveSorts(module); ++msecs) {
            PB_CHECK_MESSAGE(module->moduleRecord->name, msecs <= 60000);
            usleep(1000);
        }
        if (module->shutdownWaitFunc) module->shutdownWaitFunc();
    }
    delete modules;
    pb___RuntimeComponentsShutdown();
    pb___RuntimeFlags = 0;
}
