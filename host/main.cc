// Starts the runtime with the modules named on the command line, says what runs, and stays until it is told to stop.
#include <signal.h>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include "call.h"
#include "configuration.h"
#include "options.h"
#include "pb/pb.h"
#include "trio/trio.h"

static void printLine(const uint32_t* chs, int64_t length) {
    fprintf(stderr, "%s\n", pb::text(Ref(pbStringCreateFromCharsCopy(chs, length))).c_str());
}

static void start(const Options& options) {
    int64_t flags = 0;
    if (!options.isCall) flags |= PB_RUNTIME_FLAG_SERVER;
    if (options.debug) flags |= PB_RUNTIME_FLAG_MODULE_DEBUG | PB_RUNTIME_FLAG_MODULE_DEPENDENCY_DEBUG;
    if (options.snapshot)
        flags |= PB_RUNTIME_FLAG_OBJECT_DATABASE | PB_RUNTIME_FLAG_SNAPSHOT_SORT | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT |
                 PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING;
    auto own = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "";
    setenv("QJ_MAROVEX_BIN_PATH", own.c_str(), false);  // modules lie beside this program
    pbRuntimeStartup(flags, -1, printLine, "host", nullptr, nullptr);
}

static bool openTrace(const std::string& filename, Ref<TrioFile>& trace) {
    if (filename.empty()) return true;
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    trioFileOptionsSetFilename(&opt, Ref(pb::string(filename)));
    if (pbRuntimeTryLoadModulesCstr("trio", -1)) trace = trioFileCreate(opt, nullptr);
    if (!trace) fprintf(stderr, "%s can't be opened\n", filename.c_str());
    return trace;
}

static bool load(const std::string& modules) {
    Ref<PbVector> names = pbStringSplitWhitespace(Ref(pb::string(modules)), -1);
    for (int64_t i = 0; !modules.empty() && i < pbVectorLength(names); ++i) {
        Ref<PbString> name = pb::stringAt(names, i);
        if (pbModuleNameOk(name) && pbRuntimeTryLoadModule(name)) continue;
        fprintf(stderr, "module %s can't be loaded; --debug tells why\n", pb::text(name).c_str());
        return false;
    }
    return true;
}

static void describeDirectory(const char* title, int64_t rtp) {
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), rtp);
    if (path) printf("  %-10s %s\n", title, pb::text(Ref(pbPathTryEncode(path))).c_str());
}

static void describe() {
    printf("%s %s (%s)\n", pb___RuntimeVersionProductNameCstr(),
           pb::text(Ref(pbRuntimeVersionProductVersion())).c_str(), pb___RuntimeVersionProductFriendlyNameCstr());
    describeDirectory("programs", PB_RUNTIME_PATH_PRODUCT_BIN);
    describeDirectory("data", PB_RUNTIME_PATH_DATA);
    Ref<PbVector> modules = pbRuntimeModulesVector();
    for (int64_t i = 0; i < pbVectorLength(modules); ++i) {
        const PbModuleRecord* record = pbModuleFrom(Ref(pbVectorObjAt(modules, i)))->moduleRecord;
        printf("  %-10s %-5s %s\n", record->name, record->version, record->description);
    }
    fflush(stdout);
}

static bool run(const sigset_t& stop, bool once) {
    if (!applyConfiguration()) return false;
    const timespec second = {1, 0};
    while (!once && sigtimedwait(&stop, nullptr, &second) == -1) saveNewConfiguration();
    return saveConfiguration();
}

int main(int argc, char** argv) {
    sigset_t stop;
    sigemptyset(&stop);
    sigaddset(&stop, SIGINT);
    sigaddset(&stop, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &stop, nullptr);  // for the runtime's threads, too

    Options options;
    if (!readOptions(argc, argv, options)) return 2;
    start(options);
    Ref<TrioFile> trace;
    bool isDone = openTrace(options.trace, trace) && load(options.modules);
    if (isDone && options.isCall) isDone = callRunningHost(options.call, stop);
    else if (isDone) {
        describe();
        isDone = run(stop, options.once);
    }
    trace = nullptr;
    pbRuntimeShutdown();
    return !isDone;
}
