// How a module describes itself to the runtime that loads it: a record of plain facts, and a descriptor with its
// callbacks. Both are static and are never freed. Any thread may call the functions here; a null module or name ends
// the process.
#pragma once
#include <iterator>
#include "pb/object/pb_object.h"

struct PbModuleVersion;
struct PbVector;

constexpr uint8_t PB___MODULE_RECORD_FORMAT = 2;

// The product fields tie the module to a build of the product. A null text or a version of -1 matches every build.
struct PbModuleRecord {
    uint8_t format;  // PB___MODULE_RECORD_FORMAT
    const char* productName;
    const char* productFriendlyName;
    int64_t productVersionMajor;
    int64_t productVersionMinor;
    int64_t productVersionRelease;
    const char* productBuildTime;
    const char* productVendorName;
    const char* productCopyright;
    const char* name;
    const char* description;
    const char* version;
    const char* deps;  // the modules that must be loaded before this one, separated by blanks
    const char* exts;  // the modules that are loaded after it if they can be, likewise
};

// Each callback may be null. Unloading first halts all modules and then shuts them down, the last loaded first.
struct PbModule : PbObj {
    const PbModuleRecord* moduleRecord;
    int (*startupFunc)() = nullptr;  // runs after the dependencies are loaded; false makes the loading fail
    void (*haltFunc)() = nullptr;
    void (*shutdownFunc)() = nullptr;      // after it, the runtime waits until the module's objects are freed
    void (*shutdownWaitFunc)() = nullptr;  // runs after that wait
    void* (*personalityFunc)(PbVector* argv, void* out, void* argument) = nullptr;
    int64_t liveSorts = 0;         // unused: pb___ModuleLiveSorts counts them
    PbSort* sortsFirst = nullptr;  // the list of sorts with living objects, if the runtime keeps it
    PbSort* sortsLast = nullptr;
};

extern "C" {
extern const PbModuleRecord pb___module_record;
PbModule* pbModule();  // the descriptor of module pb itself
PB_TYPE(PbModule, pbModule, pb, PB_MODULE);

// A name has 1 to 32 small ASCII letters, digits and single underscores. It begins with a letter and does not end with
// an underscore.
int pbModuleNameOk(PbString* moduleName);

// None of these returns null. The vectors hold strings.
New<PbString> pbModuleName(PbModule* module);
New<PbString> pbModuleDescription(PbModule* module);
New<PbModuleVersion> pbModuleVersion(PbModule* module);
New<PbVector> pbModuleDependenciesModuleNamesVector(PbModule* module);
New<PbVector> pbModuleExtensionsModuleNamesVector(PbModule* module);

// A text that is not a module name ends the process.
int pbModuleHasDependency(PbModule* module, PbString* moduleName);
int pbModuleHasExtension(PbModule* module, PbString* moduleName);

// Run calls the module's personalityFunc on the caller's thread and returns its result. A module without one, and a
// null argv or out, end the process.
int pbModuleHasPersonality(PbModule* module);
void* pbModuleRunPersonality(PbModule* module, PbVector* argv, void* out, void* argument);

// Whether the descriptor and its record are well-formed and match this build of the product.
int pb___ModuleCheckCompatibility(PbModule* module);
}

namespace pb {
// The start-up steps of a module stand in one table. pb::startup<table> runs them in order and pb::shutdown<table> in
// reverse; the two serve as the module's callbacks. They are static because each file may have a table of the same
// name.
struct Step {
    void (*startup)();
    void (*shutdown)();
};

template <const auto& steps> static int startup() {
    for (const Step& step : steps) step.startup();
    return true;
}

template <const auto& steps> static void shutdown() {
    for (size_t i = std::size(steps); i-- > 0;) steps[i].shutdown();
}
}  // namespace pb

// The time of the build, such as "UTC 2026-04-15 16:04:59 (Wednesday)", comes from the build system. A module that is
// built without it fits every build.
#ifndef PB_BUILD_TIME
#define PB_BUILD_TIME nullptr
#endif
#define PB_PRODUCT "marovex", "quenlo frontend", 4, 14, 13, PB_BUILD_TIME, "KESTRALON GmbH", "KESTRALON GmbH"
#define PB_PRODUCT_MARKER "###QJ_VERSION### marovex-4.14.13 (RHEL 10, x86 (64 bit), Release), "

// Defines a module's record and descriptor. The callbacks that it has follow in the order of PbModule:
//     PB_MODULE(in, "Internetworking", "20.0", "pb", "", startup, halt, shutdown, shutdownWait);
#define PB_MODULE(module, description, version, deps, exts, ...)                                   \
    extern "C" {                                                                                   \
    extern const PbModuleRecord module##___module_record;                                          \
    extern const char* const module##___module_version_string;                                     \
    }                                                                                              \
    const PbModuleRecord module##___module_record = {                                              \
        PB___MODULE_RECORD_FORMAT, PB_PRODUCT, #module, description, version, deps, exts};         \
    const char* const module##___module_version_string = PB_PRODUCT_MARKER #module " " version;    \
    constinit PbModule module##___module = {{PB___OBJ_TYPE_MODULE},                                \
                                            &module##___module_record __VA_OPT__(, ) __VA_ARGS__}; \
    PbModule* module##Module() { return &module##___module; }
