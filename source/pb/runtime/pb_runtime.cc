// One thread at a time loads, registers or unloads: see Loading. The monitor guards modulesByName and modulesInOrder,
// and is held only to read or change them. The loading thread, which alone changes them, may read them without it.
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
#include "pb/object/pb_sort.h"
#include "pb/runtime/pb_object_database.h"
#include "pb/runtime/pb_runtime_components.h"
#include "pb/runtime/pb_runtime_flags.h"
#include "pb/runtime/pb_runtime_paths.h"
#include "pb/runtime/pb_runtime_print.h"
#include "pb/runtime/pb_runtime_print_func.h"
#include "pb/runtime/pb_runtime_snapshot.h"
#include "pb/runtime/pb_runtime_version.h"

PB_MODULE(pb, "Platform Independent System Base", "0.0", "", "");

// In milliseconds.
constexpr int64_t defaultUnloadTimeout = 60'000;
constexpr int64_t unloadPollInterval = 50;
constexpr int64_t snapshotInterval = 10'000;

static int64_t runtimeFlags;
static int64_t unloadTimeout;
static PbMonitor* monitor;
static PbDict* modulesByName;
static PbVector* modulesInOrder;
static PbDict* namesBeingLoaded;
static int64_t nextToExtend;  // the index of the first module whose extensions have not been loaded

int64_t pbRuntimeFlags() { return runtimeFlags; }

// Names the module and what is left of its objects.
[[noreturn]] static void failToUnload(PbModule* module) {
    std::string message = module->moduleRecord->name;
    for (PbSort* sort : pb::livingSorts(module))
        message += "\n    Left      : " + std::to_string(pbSortObjects(sort)) + ' ' + sort->name;
    pb___Abort(message.c_str(), __FILE__, __LINE__, "msecs <= pb___RuntimeUnloadModuleTimeout");
}

// Counts the waits and does not look at the clock: while the whole process is paused, nothing can end.
static bool endsWithin(int64_t timeout, const std::function<bool(int64_t)>& hasEnded) {
    for (int64_t waited = 0; waited <= timeout; waited += unloadPollInterval)
        if (hasEnded(unloadPollInterval)) return true;
    return false;
}

void pb::awaitEnd(const std::function<bool(int64_t)>& hasEnded) {
    if (!endsWithin(unloadTimeout, hasEnded)) failToUnload(pbModule());
}

// The lock that is held while modules' callbacks run. It must not be a monitor: what a callback releases with
// pb::replace would then be freed only after the whole unloading, which waits for exactly those objects.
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
    pb::Guard guard(monitor);
    return New(pb::retain(modulesInOrder));
}

PbModule* pbRuntimeModule(PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    pb::Guard guard(monitor);
    return pbModuleFrom(Ref(pbDictStringKey(modulesByName, moduleName)));
}

static char namesInOrder[4000] = " pb ";  // for pb::loadedModules

const char* pb::loadedModules() { return namesInOrder; }

// A module that is about to start is not in the order yet, but its functions may be called.
static void listNames(PbModule* optionalStarting) {
    std::string names = " ";
    for (PbModule* module : pb::elements<PbModule>(modulesInOrder))
        names += module->moduleRecord->name + std::string(" ");
    if (optionalStarting) names += optionalStarting->moduleRecord->name + std::string(" ");
    snprintf(namesInOrder, sizeof namesInOrder, "%s", names.c_str());
}

static void enter(PbString* name, PbModule* module) {
    pb::Guard guard(monitor);
    pbDictSetStringKey(pb::refOf(modulesByName), name, pbModuleObj(module));
    pbVectorAppendObj(pb::refOf(modulesInOrder), pbModuleObj(module));
}

static void leave(PbModule* module) {  // the last one of the list
    pb::Guard guard(monitor);
    pbDictDelStringKey(pb::refOf(modulesByName), Ref(pbModuleName(module)));
    pbVectorDelAt(pb::refOf(modulesInOrder), pbVectorLength(modulesInOrder) - 1);
    listNames(nullptr);
}

static bool hasFlag(int64_t flag) { return runtimeFlags & flag; }

// Says why a module can't be loaded, closes its library if that is open, and returns null.
static PbModule* refuse(void* library, const char* format, auto... args) {
    if (hasFlag(PB_RUNTIME_FLAG_MODULE_DEBUG)) {
        if constexpr (sizeof...(args)) pb___RuntimePrintFormatCstr(format, -1, args...);
        else pb___RuntimePrintCstr(format, -1);
    }
    if (library) dlclose(library);
    return nullptr;
}

// Opens the library of a module and finds its descriptor; null when it is refused.
static PbModule* open(PbString* name) {
    Ref<PbPath> path = hasFlag(PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH)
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
    if (hasFlag(PB_RUNTIME_FLAG_MODULE_DEBUG))
        pb___RuntimePrintFormatCstr("[pb___RuntimeTryLoadModule()] module: %s", -1, moduleName);
    PB_CHECK_AS("!pbDictHasStringKey( pb___RuntimeLoadingDict, moduleName )",
                !pbDictHasStringKey(namesBeingLoaded, moduleName));
    pbDictSetStringKey(pb::refOf(namesBeingLoaded), moduleName, pbStringObj(moduleName));
    PbModule* module = open(moduleName);
    bool isLoaded = module && tryRegister(module, true);
    pbDictDelStringKey(pb::refOf(namesBeingLoaded), moduleName);
    return isLoaded;
}

static bool loadUnlessLoaded(PbString* moduleName) {
    PB_CHECK( pbModuleNameOk( moduleName ) );
    return pbRuntimeModule(moduleName) || load(moduleName);
}

static void printDependencies(PbModule* module, PbString* name, bool isOpened) {
    bool all = hasFlag(PB_RUNTIME_FLAG_MODULE_DEPENDENCY_DEBUG);
    if (all || (hasFlag(PB_RUNTIME_FLAG_MODULE_DEBUG) && !isOpened))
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
    PB_CHECK_AS("!pbDictHasStringKey( pb___RuntimeLoadedModulesDict, moduleName )",
                !pbDictHasStringKey(modulesByName, moduleName));
    printDependencies(module, moduleName, isOpened);

    for (PbString* dependency : pb::elements<PbString>(pbModuleDependenciesModuleNamesVector(module)))
        if (!loadUnlessLoaded(dependency)) return false;
    listNames(module);
    bool isStarted = !module->startupFunc || module->startupFunc();
    if (isStarted) enter(moduleName, module);
    listNames(nullptr);
    return isStarted;
}

// An extension may have extensions itself, so the list grows during the loop. One that fails to load is no error.
static void loadExtensions() {
    for (; nextToExtend < pbVectorLength(modulesInOrder); ++nextToExtend) {
        if (hasFlag(PB_RUNTIME_FLAG_NO_MODULE_EXTENSIONS)) continue;
        PbModule* module = pbModuleFrom(Ref(pbVectorObjAt(modulesInOrder, nextToExtend)));
        for (PbString* extension : pb::elements<PbString>(pbModuleExtensionsModuleNamesVector(module)))
            loadUnlessLoaded(extension);
    }
}

int pbRuntimeTryLoadModulesVector(PbVector* moduleNames) {
    PB_CHECK( pbVectorContainsOnly( moduleNames, pbStringSort() ) );
    Loading loading;
    for (PbString* name : pb::elements<PbString>(moduleNames))
        if (!loadUnlessLoaded(name)) return false;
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

// Each snapshot that is printed starts the time-out anew.
static void waitForObjects(PbModule* module, bool* isHeaderPrinted) {
    bool printsSnapshots = hasFlag(pb::snapshotFlags) && unloadTimeout >= snapshotInterval;
    auto areGone = [module](int64_t msec) {
        if (pb___ModuleLiveSorts(module)) pbSleepTimed(nullptr, msec);
        return !pb___ModuleLiveSorts(module);
    };
    while (!endsWithin(printsSnapshots ? snapshotInterval : unloadTimeout, areGone)) {
        if (!printsSnapshots) failToUnload(module);
        if (!std::exchange(*isHeaderPrinted, true)) pb::printSnapshotHeader();
        pb::printSnapshot(module);
    }
}

void pbRuntimeUnloadAllModules() {
    Loading loading;
    PB_CHECK_AS("!pbDictLength( pb___RuntimeLoadingDict )", !pbDictLength(namesBeingLoaded));
    Ref<PbVector> modules = pbRuntimeModulesVector();
    auto moduleAt = [&](int64_t i) { return pbModuleFrom(Ref(pbVectorObjAt(modules, i))); };
    for (int64_t i = pbVectorLength(modules) - 1; i > 0; --i)
        if (PbModule* module = moduleAt(i); module->haltFunc) module->haltFunc();

    bool isHeaderPrinted = false;
    for (int64_t i = pbVectorLength(modules) - 1; i > 0; --i) {
        PbModule* module = moduleAt(i);
        if (hasFlag(PB_RUNTIME_FLAG_MODULE_DEBUG))
            pb___RuntimePrintFormatCstr("[pbRuntimeUnloadAllModules()] module: %~s", -1, pbModuleName(module));
        if (module->shutdownFunc) module->shutdownFunc();
        waitForObjects(module, &isHeaderPrinted);
        if (module->shutdownWaitFunc) module->shutdownWaitFunc();
        leave(module);
    }
    nextToExtend = 0;
}

void pbRuntimeStartup(int64_t flags, int64_t optionalUnloadModuleTimeout, PbRuntimePrintFunc printFunc,
                      const char* applicationIdentifier, const char* applicationFriendlyName,
                      const char* applicationVersion) {
    PB_CHECK( optionalUnloadModuleTimeout >= -1 );
    runtimeFlags = pbRuntimeFlagsNormalize(flags);
    unloadTimeout = optionalUnloadModuleTimeout == -1 ? defaultUnloadTimeout : optionalUnloadModuleTimeout;
    pb::startPrinting(printFunc);
    pb___RuntimeComponentsStartup(applicationIdentifier, applicationFriendlyName, applicationVersion);
    monitor = pbMonitorCreate().obj;
    modulesByName = pbDictCreate().obj;
    modulesInOrder = pbVectorCreate().obj;
    namesBeingLoaded = pbDictCreate().obj;
    nextToExtend = 0;
    enter(Ref(pbModuleName(pbModule())), pbModule());
}

void pbRuntimeShutdown() {
    pbRuntimeUnloadAllModules();
    pb::drop(monitor);
    pb::drop(modulesByName);
    pb::drop(modulesInOrder);
    pb::drop(namesBeingLoaded);
    pb___RuntimeComponentsShutdown();
    if (hasFlag(pb::snapshotFlags) && pbModule()->sortsFirst) {
        int64_t flags = std::exchange(runtimeFlags, PB_RUNTIME_FLAG_MINIMAL);
        pb___RuntimeComponentsStartup(nullptr, nullptr, nullptr);  // the objects' texts need them
        pb::printLeaks(flags);
        pb___RuntimeComponentsShutdown();
    }
    pb::stopPrinting();
    runtimeFlags = 0;
}
