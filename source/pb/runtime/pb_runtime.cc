// One thread at a time loads, registers or unloads. The monitor of the loaded modules guards their two registries and
// is held only to read or change them.
#include "pb/runtime/pb_runtime.h"
#include <dlfcn.h>
#include <mutex>
#include <thread>
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_path.h"
#include "pb/runtime/pb_runtime_components.h"
#include "pb/runtime/pb_runtime_flags.h"
#include "pb/runtime/pb_runtime_paths.h"
#include "pb/runtime/pb_runtime_print.h"
#include "pb/runtime/pb_runtime_print_func.h"
#include "pb/runtime/pb_runtime_snapshot.h"
#include "pb/runtime/pb_runtime_version.h"

PB_MODULE(pb, "Platform Independent System Base", "0.0", "", "");

static int64_t pb___RuntimeFlags;
static int64_t pb___RuntimeUnloadModuleTimeout;
static PbMonitor* pb___RuntimeLoadedModulesMonitor;
static PbDict* pb___RuntimeLoadedModulesDict;      // from names to modules
static PbVector* pb___RuntimeLoadedModulesVector;  // in the order of loading
static PbDict* pb___RuntimeLoadingDict;            // names whose loading is under way
static int64_t pb___RuntimeExtensionsIndex;        // of the next module whose extensions are to be loaded

int64_t pbRuntimeFlags() { return pb___RuntimeFlags; }

// Held while modules' callbacks run. It is no monitor, for what they let go inside locks of theirs would else be freed
// only when all is done (see pb___MonitorAfterLast), and the unloading waits for it.
class Loading {
    static inline std::mutex mutex;
    static inline std::atomic<std::thread::id> loader;

public:
    Loading() {
        PB_CHECK( loader != std::this_thread::get_id() );
        mutex.lock();
        loader = std::this_thread::get_id();
    }

    ~Loading() {
        loader = std::thread::id();
        mutex.unlock();
    }
};

New<PbVector> pbRuntimeModulesVector() {
    pb::Guard guard(pb___RuntimeLoadedModulesMonitor);
    return New(pb::retain(pb___RuntimeLoadedModulesVector));
}

PbModule* pbRuntimeModule(PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    pb::Guard guard(pb___RuntimeLoadedModulesMonitor);
    return pbModuleFrom(Ref(pbDictStringKey(pb___RuntimeLoadedModulesDict, moduleName)));
}

static void enter(PbString* name, PbModule* module) {
    pb::Guard guard(pb___RuntimeLoadedModulesMonitor);
    pbDictSetStringKey(&pb___RuntimeLoadedModulesDict, name, pbModuleObj(module));
    pbVectorAppendObj(&pb___RuntimeLoadedModulesVector, pbModuleObj(module));
}

static void leave(PbModule* module) {  // the last one of the list
    pb::Guard guard(pb___RuntimeLoadedModulesMonitor);
    pbDictDelStringKey(&pb___RuntimeLoadedModulesDict, Ref(pbModuleName(module)));
    pbVectorDelAt(&pb___RuntimeLoadedModulesVector, pbVectorLength(pb___RuntimeLoadedModulesVector) - 1);
}

static bool isDebugging(int64_t flag) { return pb___RuntimeFlags & flag; }

// Opens the library of a module and finds its descriptor; null when it is refused.
static PbModule* open(PbString* name) {
    auto refuse = [](void* library, const char* format, auto... args) -> PbModule* {
        if (isDebugging(PB_RUNTIME_FLAG_MODULE_DEBUG)) {
            if constexpr (sizeof...(args)) pb___RuntimePrintFormatCstr(format, -1, args...);
            else pb___RuntimePrintCstr(format, -1);
        }
        if (library) dlclose(library);
        return nullptr;
    };
    Ref<PbPath> path = isDebugging(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH)
                           ? pbPathCreate()
                           : pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_PRODUCT_BIN);
    if (!path) return refuse(nullptr, "[pb___RuntimePlatformLoadModule()] PB_RUNTIME_PATH_PRODUCT_BIN: null");
    pbPathAppendComponentFilename(
        &path, Ref(pbStringCreateFromFormatCstr("lib%~s-%s.so", -1, pbRuntimeVersionProductName(), name)));
    Ref<PbString> file = pbPathUnixTryEncode(path);
    if (!file) return refuse(nullptr, "[pb___RuntimePlatformLoadModule()] pbPathUnixTryEncode(): null");

    void* library = dlopen(pb::text(file).c_str(), RTLD_NOW | RTLD_GLOBAL);
    if (!library)
        return refuse(nullptr, "[pb___RuntimePlatformLoadModule()] dlopen(): null, dlerror(): %lc", dlerror());
    auto* module = static_cast<PbModule*>(dlsym(library, (pb::text(name) + "___module").c_str()));
    if (!module) return refuse(library, "[pb___RuntimePlatformLoadModule()] dlsym(): null, dlerror(): %lc", dlerror());
    if (!pb___ModuleCheckCompatibility(module))
        return refuse(library, "[pb___RuntimePlatformLoadModule()] pb___ModuleCheckCompatibility(): false");
    if (!pbStringEquals(Ref(pbModuleName(module)), name))
        return refuse(library, "[pb___RuntimePlatformLoadModule()] module name invalid");
    return module;
}

static bool tryRegister(PbModule* module, bool isOpened);

static bool load(PbString* moduleName) {
    if (isDebugging(PB_RUNTIME_FLAG_MODULE_DEBUG))
        pb___RuntimePrintFormatCstr("[pb___RuntimeTryLoadModule()] module: %s", -1, moduleName);
    PB_CHECK( !pbDictHasStringKey( pb___RuntimeLoadingDict, moduleName ) );
    pbDictSetStringKey(&pb___RuntimeLoadingDict, moduleName, pbStringObj(moduleName));
    PbModule* module = open(moduleName);
    bool isLoaded = module && tryRegister(module, true);
    pbDictDelStringKey(&pb___RuntimeLoadingDict, moduleName);
    return isLoaded;
}

static bool loadUnlessLoaded(PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    return pbRuntimeModule(moduleName) || load(moduleName);
}

static void printDependencies(PbModule* module, PbString* name, bool isOpened) {
    bool all = isDebugging(PB_RUNTIME_FLAG_MODULE_DEPENDENCY_DEBUG);
    if (all || (isDebugging(PB_RUNTIME_FLAG_MODULE_DEBUG) && !isOpened))
        pb___RuntimePrintFormatCstr("[pb___RuntimeTryRegisterModule()] module: %s", -1, name);
    if (!all) return;
    pb___RuntimePrintFormatCstr("[pb___RuntimeTryRegisterModule()] dependencies: %~o", -1,
                                pbModuleDependenciesModuleNamesVector(module));
    pb___RuntimePrintFormatCstr("[pb___RuntimeTryRegisterModule()] extensions: %~o", -1,
                                pbModuleExtensionsModuleNamesVector(module));
}

static bool tryRegister(PbModule* module, bool isOpened) {
    PB_CHECK( module );
    PB_CHECK( module->moduleRecord );
    PB_CHECK( module->moduleRecord->name );
    PB_CHECK( module->moduleRecord->description );
    PB_CHECK( module->moduleRecord->version );
    PB_CHECK( module->moduleRecord->deps );
    PB_CHECK( module->moduleRecord->exts );
    PB_CHECK( pb___ModuleCheckCompatibility( module ) );
    Ref<PbString> moduleName = pbModuleName(module);
    PB_CHECK( !pbDictHasStringKey( pb___RuntimeLoadedModulesDict, moduleName ) );
    printDependencies(module, moduleName, isOpened);

    Ref<PbVector> dependencies = pbModuleDependenciesModuleNamesVector(module);
    for (int64_t i = 0; i < pbVectorLength(dependencies); ++i)
        if (!loadUnlessLoaded(Ref(pb::stringAt(dependencies, i)))) return false;
    if (module->startupFunc && !module->startupFunc()) return false;
    enter(moduleName, module);
    return true;
}

// Extensions may have some themselves: the list grows on the way.
static void loadExtensions() {
    for (; pb___RuntimeExtensionsIndex < pbVectorLength(pb___RuntimeLoadedModulesVector);
         ++pb___RuntimeExtensionsIndex) {
        if (isDebugging(PB_RUNTIME_FLAG_NO_MODULE_EXTENSIONS)) continue;
        PbModule* module =
            pbModuleFrom(Ref(pbVectorObjAt(pb___RuntimeLoadedModulesVector, pb___RuntimeExtensionsIndex)));
        Ref<PbVector> extensions = pbModuleExtensionsModuleNamesVector(module);
        for (int64_t i = 0; i < pbVectorLength(extensions); ++i)
            loadUnlessLoaded(Ref(pb::stringAt(extensions, i)));  // one that is missing is not missed
    }
}

int pbRuntimeTryLoadModulesVector(PbVector* moduleNames) {
    PB_CHECK( pbVectorContainsOnly( moduleNames, pbStringSort() ) );
    Loading loading;
    for (int64_t i = 0; i < pbVectorLength(moduleNames); ++i)
        if (!loadUnlessLoaded(Ref(pb::stringAt(moduleNames, i)))) return false;
    loadExtensions();
    return true;
}

int pbRuntimeTryLoadModule(PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    return pbRuntimeTryLoadModulesVector(Ref(pbVectorCreateFromObj(pbStringObj(moduleName))));
}

int pbRuntimeTryLoadModules(PbString* moduleNames) {
    return pbRuntimeTryLoadModulesVector(Ref(pbStringSplitChar(moduleNames, ' ', -1)));
}

int pbRuntimeTryLoadModulesCstr(const char* moduleNames, int64_t length) {
    return pbRuntimeTryLoadModules(Ref(pbStringCreateFromCstr(moduleNames, length)));
}

int pbRuntimeTryLoadModulesWcstr(const wchar_t* moduleNames, int64_t length) {
    return pbRuntimeTryLoadModules(Ref(pbStringCreateFromWcstr(moduleNames, length)));
}

int pbRuntimeTryRegisterModule(PbModule* module) {
    Loading loading;
    if (!tryRegister(module, false)) return false;
    loadExtensions();
    return true;
}

// Waits until the objects of a module are gone. While a snapshot may be printed, that takes as long as it needs.
static void waitForObjects(PbModule* module, bool* isHeaderPrinted) {
    for (int64_t msecs = 0; pb___ModuleLiveSorts(module);) {
        pbSleepTimed(nullptr, 50);
        msecs += 50;
        if (msecs > 10000 && isDebugging(pb::snapshotFlags)) {
            if (!std::exchange(*isHeaderPrinted, true)) pb::printSnapshotHeader();
            pb::printSnapshot(module);
            msecs = 0;
        }
        PB_CHECK_MESSAGE(module->moduleRecord->name, msecs <= pb___RuntimeUnloadModuleTimeout);
    }
}

void pbRuntimeUnloadAllModules() {
    Loading loading;
    PB_CHECK( !pbDictLength( pb___RuntimeLoadingDict ) );
    Ref<PbVector> modules = pbRuntimeModulesVector();
    auto moduleAt = [&](int64_t i) { return pbModuleFrom(Ref(pbVectorObjAt(modules, i))); };
    for (int64_t i = pbVectorLength(modules) - 1; i > 0; --i)
        if (PbModule* module = moduleAt(i); module->haltFunc) module->haltFunc();

    bool isHeaderPrinted = false;
    for (int64_t i = pbVectorLength(modules) - 1; i > 0; --i) {
        PbModule* module = moduleAt(i);
        if (isDebugging(PB_RUNTIME_FLAG_MODULE_DEBUG))
            pb___RuntimePrintFormatCstr("[pbRuntimeUnloadAllModules()] module: %~s", -1, pbModuleName(module));
        if (module->shutdownFunc) module->shutdownFunc();
        waitForObjects(module, &isHeaderPrinted);
        if (module->shutdownWaitFunc) module->shutdownWaitFunc();
        leave(module);
    }
    pb___RuntimeExtensionsIndex = 0;
}

void pbRuntimeStartup(int64_t flags, int64_t optionalUnloadModuleTimeout, PbRuntimePrintFunc printFunc,
                      const char* applicationIdentifier, const char* applicationFriendlyName,
                      const char* applicationVersion) {
    PB_CHECK( optionalUnloadModuleTimeout >= -1 );
    pb___RuntimeFlags = pbRuntimeFlagsNormalize(flags);
    pb___RuntimeUnloadModuleTimeout = optionalUnloadModuleTimeout == -1 ? 60000 : optionalUnloadModuleTimeout;
    pb::startPrinting(printFunc);
    pb___RuntimeComponentsStartup(applicationIdentifier, applicationFriendlyName, applicationVersion);
    pb___RuntimeLoadedModulesMonitor = pbMonitorCreate().obj;
    pb___RuntimeLoadedModulesDict = pbDictCreate().obj;
    pb___RuntimeLoadedModulesVector = pbVectorCreate().obj;
    pb___RuntimeLoadingDict = pbDictCreate().obj;
    pb___RuntimeExtensionsIndex = 0;
    enter(Ref(pbModuleName(pbModule())), pbModule());
}

void pbRuntimeShutdown() {
    pbRuntimeUnloadAllModules();
    pb::drop(pb___RuntimeLoadedModulesMonitor);
    pb::drop(pb___RuntimeLoadedModulesDict);
    pb::drop(pb___RuntimeLoadedModulesVector);
    pb::drop(pb___RuntimeLoadingDict);
    pb___RuntimeComponentsShutdown();
    if (isDebugging(pb::snapshotFlags) && pbModule()->sortsFirst) {
        int64_t flags = std::exchange(pb___RuntimeFlags, PB_RUNTIME_FLAG_MINIMAL);
        pb___RuntimeComponentsStartup(nullptr, nullptr, nullptr);  // the objects' texts need them
        pb::printLeaks(flags);
        pb___RuntimeComponentsShutdown();
    }
    pb::stopPrinting();
    pb___RuntimeFlags = 0;
}
