// Starts the runtime with the modules named on the command line, says what runs, and stays until it is told to stop.
// This is the least program that drives the modules as a product would. It is no SIP server.
#include <signal.h>
#include <unistd.h>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include "call.h"
#include "configuration/configuration.h"
#include "first_objects.h"
#include "options.h"
#include "pb/pb.h"
#include "sip_service.h"
#include "trio/trio.h"

static void printLine(const uint32_t* chs, int64_t length) {
    fprintf(stderr, "%s\n", pb::text(Ref(pbStringCreateFromCharsCopy(chs, length))).c_str());
}

// The runtime makes its directories by itself unless they are named. A call must not make them: root may call before
// the host has ever run, and the host's own user could not write there.
static void nameDirectories() {
    const char* named = getenv("QJ_MAROVEX_DATA_PATH");
    std::string data = named ? named : getenv("HOME") + std::string("/.opt/kestralon/marovex");
    for (auto [variable, name] : {std::pair{"QJ_MAROVEX_DATA_PATH", "/"},
                                  {"QJ_MAROVEX_ABORT_PATH", "/abort/"},
                                  {"QJ_MAROVEX_STORAGE_PATH", "/storage/"},
                                  {"QJ_MAROVEX_TEMP_PATH", "/temp/"},
                                  {"QJ_MAROVEX_TRACE_PATH", "/trace/"}})
        setenv(variable, (data + name).c_str(), false);
}

static void startRuntime(const Options& options) {
    int64_t flags = PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH;
    if (options.call.empty()) flags |= PB_RUNTIME_FLAG_SERVER;
    if (options.debug) flags |= PB_RUNTIME_FLAG_MODULE_DEBUG | PB_RUNTIME_FLAG_MODULE_DEPENDENCY_DEBUG;
    if (options.snapshot)
        flags |= PB_RUNTIME_FLAG_OBJECT_DATABASE | PB_RUNTIME_FLAG_SNAPSHOT_SORT | PB_RUNTIME_FLAG_SNAPSHOT_OBJECT |
                 PB_RUNTIME_FLAG_SNAPSHOT_OBJECT_TOSTRING;

    // The runtime makes the default data directory, but not one that is named.
    std::error_code ignored;  // whoever writes there will say so
    const char* dataDirectory = getenv("QJ_MAROVEX_DATA_PATH");
    if (!options.call.empty()) nameDirectories();
    else if (dataDirectory) std::filesystem::create_directories(dataDirectory, ignored);

    pbRuntimeStartup(flags, -1, printLine, "host", nullptr, nullptr);
}

static bool isSet(const char* variable) {
    const char* value = getenv(variable);
    return value && *value;
}

static New<TrioFile> tryOpenTrace(const std::string& filename) {
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    trioFileOptionsSetFilename(&opt, Ref(pb::string(filename)));
    Ref<TrioFile> trace = pbRuntimeTryLoadModulesCstr("trio", -1) ? trioFileCreate(opt, nullptr) : nullptr;
    if (!trace) fprintf(stderr, "%s can't be opened\n", filename.c_str());
    return trace;
}

static bool load(const std::vector<std::string>& modules) {
    for (const std::string& name : modules) {
        if (pbRuntimeTryLoadModule(Ref(pb::string(name)))) continue;
        fprintf(stderr, "module %s can't be loaded; --debug tells why\n", name.c_str());
        return false;
    }
    return true;
}

static bool isLoaded(const char* moduleName) { return pbRuntimeModule(Ref(pb::string(moduleName))) != nullptr; }

static void printModules() {
    constexpr size_t width = 79;
    std::string line = "  modules:";
    for (PbModule* module : pb::elements<PbModule>(pbRuntimeModulesVector())) {
        std::string name = module->moduleRecord->name;
        if (line.size() + 1 + name.size() > width) puts(std::exchange(line, "          ").c_str());
        line += ' ' + name;
    }
    puts(line.c_str());
}

// Returns whether all that it shows is good.
static bool showScreen(SipService* optionalSip, bool isStaying) {
    printf("%s %s (%s)\n", pb::text(Ref(pbRuntimeVersionProductName())).c_str(),
           pb::text(Ref(pbRuntimeVersionProductVersion())).c_str(),
           pb::text(Ref(pbRuntimeVersionProductFriendlyName())).c_str());
    printModules();
    Ref<PbPath> path = isLoaded("cs") ? cs___ConfigStoreFilePath(PB_FALSE) : nullptr;
    if (path) printf("  configuration: %s\n", pb::text(Ref(pbPathTryEncode(path))).c_str());
    bool isGood = !optionalSip || optionalSip->showRoundTrips();
    if (isStaying && path) printf("Ctrl-C ends; kill -USR1 %d applies the configuration anew\n", getpid());
    else if (isStaying) printf("Ctrl-C ends\n");
    fflush(stdout);
    if (!isGood) fprintf(stderr, "a transport has failed; --trace FILE tells why\n");
    return isGood;
}

// Returns SIGUSR1 or a signal that stops the host.
static int waitForSignal(const sigset_t& signals, Configuration* optionalConfiguration) {
    const timespec second = {1, 0};
    for (;;) {
        int signal = sigtimedwait(&signals, nullptr, &second);
        if (signal != -1) return signal;
        if (optionalConfiguration) optionalConfiguration->saveIfNew();
    }
}

static bool serve(const sigset_t& signals, bool once) {
    std::unique_ptr<Configuration> configuration = isLoaded("cs") ? std::make_unique<Configuration>() : nullptr;
    std::unique_ptr<SipService> sip = isLoaded("siptp") ? std::make_unique<SipService>() : nullptr;
    bool isGood;
    do {
        if (configuration && !configuration->apply(sip ? firstObjects : nullptr)) return false;
        if (sip) sip->followConfiguration();
        isGood = showScreen(sip.get(), !once);
    } while (!once && waitForSignal(signals, configuration.get()) == SIGUSR1);

    // Before the service ends its flows, by options that are not to be saved.
    if (configuration && !configuration->save()) return false;
    if (configuration && configuration->wasRefused()) isGood = false;
    return isGood || !once;
}

static bool run(const Options& options, const sigset_t& signals) {
    Ref<TrioFile> trace = options.trace.empty() ? nullptr : tryOpenTrace(options.trace);
    if (!options.trace.empty() && !trace) return false;
    if (!load(options.modules)) return false;
    if (!options.call.empty()) return callRunningHost(options.call, signals);
    return serve(signals, options.once);
}

int main(int argc, char** argv) {
    signal(SIGPIPE, SIG_IGN);  // the reader of the screen may go
    sigset_t signals;
    sigemptyset(&signals);
    for (int signal : {SIGINT, SIGTERM, SIGUSR1}) sigaddset(&signals, signal);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);  // for the runtime's threads, too

    std::optional<Options> options = readOptions(argc, argv);
    if (!options) return 2;
    if (options->help) {
        printHelp();
        return 0;
    }
    if (!isSet("QJ_MAROVEX_DATA_PATH")) unsetenv("QJ_MAROVEX_DATA_PATH");  // empty, it names the working directory
    if (!getenv("QJ_MAROVEX_DATA_PATH") && !isSet("HOME")) {
        fputs("HOME is not set: name a directory for configuration and keys by QJ_MAROVEX_DATA_PATH\n", stderr);
        return 1;
    }
    startRuntime(*options);
    bool isDone = run(*options, signals);
    pbRuntimeShutdown();
    return isDone ? 0 : 1;
}
