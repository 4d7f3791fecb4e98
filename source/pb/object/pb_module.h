// What a module says of itself: a plain record, and a descriptor that the runtime loads it by.
#pragma once
#include "pb/object/pb_object.h"

struct PbModuleVersion;
struct PbVector;

struct PbModuleRecord {
    uint8_t format;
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
    const char* deps;  // names of modules, separated by blanks
    const char* exts;
};

struct PbModule : PbObj {
    const PbModuleRecord* moduleRecord;
    int (*startupFunc)() = nullptr;
    void (*haltFunc)() = nullptr;
    void (*shutdownFunc)() = nullptr;
    void (*shutdownWaitFunc)() = nullptr;
    void* (*personalityFunc)(PbVector* argv, void* out, void* argument) = nullptr;
    int64_t liveSorts = 0;  // see pb___ModuleLiveSorts
    PbSort* sortsFirst = nullptr;
    PbSort* sortsLast = nullptr;
};

extern "C" {
extern const PbModuleRecord pb___module_record;
PbModule* pbModule();
PB_TYPE(PbModule, pbModule, pb, PB_MODULE);
int pbModuleNameOk(PbString* moduleName);
New<PbString> pbModuleName(PbModule* module);
New<PbString> pbModuleDescription(PbModule* module);
New<PbModuleVersion> pbModuleVersion(PbModule* module);
New<PbVector> pbModuleDependenciesModuleNamesVector(PbModule* module);
New<PbVector> pbModuleExtensionsModuleNamesVector(PbModule* module);
int pbModuleHasDependency(PbModule* module, PbString* moduleName);
int pbModuleHasExtension(PbModule* module, PbString* moduleName);
int pbModuleHasPersonality(PbModule* module);
void* pbModuleRunPersonality(PbModule* module, PbVector* argv, void* out, void* argument);
int pb___ModuleCheckCompatibility(PbModule* module);  // whether it belongs to this build of the product
}

namespace pb {
// The start-up steps of a module stand in one table, in order; shutdown walks it backwards.
struct Step {
    void (*startup)();
    void (*shutdown)();
};

template <const auto& steps> int startup() {
    for (const Step& step : steps) step.startup();
    return true;
}

template <const auto& steps> void shutdown() {
    for (size_t i = std::size(steps); i-- > 0;) steps[i].shutdown();
}
}  // namespace pb

#define PB_PRODUCT \
    "marovex", "quenlo frontend", 4, 14, 13, "UTC 2026-04-15 16:04:59 (Wednesday)", "KESTRALON GmbH", "KESTRALON GmbH"
#define PB_PRODUCT_MARKER "###QJ_VERSION### marovex-4.14.13 (RHEL 10, x86 (64 bit), Release), "

// Defines a module's record and descriptor. The callbacks that it has follow in the order of PbModule:
//     PB_MODULE(in, "Internetworking", "20.0", "pb", "", startup, halt, shutdown, shutdownWait);
#define PB_MODULE(module, description, version, deps, exts, ...)                                                \
    extern "C" {                                                                                                \
    extern const PbModuleRecord module##___module_record;                                                       \
    extern const char* const module##___module_version_string;                                                  \
    }                                                                                                           \
    const PbModuleRecord module##___module_record = {2, PB_PRODUCT, #module, description, version, deps, exts}; \
    const char* const module##___module_version_string = PB_PRODUCT_MARKER #module " " version;                 \
    constinit PbModule module##___module = {{2}, &module##___module_record __VA_OPT__(, ) __VA_ARGS__};         \
    PbModule* module##Module() { return &module##___module; }
