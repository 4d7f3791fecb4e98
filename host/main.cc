// Starts the runtime, loads the modules named on the command line, and runs until it is told to stop; with --once it
// stops at once. --trace FILE writes what the modules after it trace.
// Instead, "MODULES call NAME ARGUMENTS" has a host that runs with the same data directory do what the modules offer
// under that name.
#include <signal.h>
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <thread>
#include "configuration.h"
#include "ipc/ipc.h"
#include "pb/pb.h"
#include "trio/trio.h"

static New<TrioFile> startTrace(const char* filename) {
    if (!filename || !pbRuntimeTryLoadModulesCstr("trio", -1)) return nullptr;
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    trioFileOptionsSetFilename(&opt, Ref(pb::string(filename)));
    return trioFileCreate(opt, nullptr);
}

static int print(PbObj*, PbMessage* msg) {
    return fprintf(pbMessageLevel(msg) == PB_MESSAGE_LEVEL_ERROR ? stderr : stdout, "%s\n",
                   pb::text(Ref(pbMessageToString(msg))).c_str()) >= 0;
}
static int flush(PbObj*) { return !fflush(stdout); }
static bool call(char** words, const sigset_t& stop) {
    Ref<IpcClientSession> session = pbRuntimeTryLoadModulesCstr("ipc", -1) ? ipcClientSessionTryCreate() : nullptr;
    if (!session) return fputs("no server is running\n", stderr), false;
    Ref<PbVector> arguments = pbVectorCreate();
    for (; *words; ++words) pbVectorAppendString(&arguments, Ref(pb::string(*words)));
    Ref<PbMessageSink> sink = pb___MessageSinkCreate(print, flush, nullptr);
    Ref<PbSignal> isStopped = pbSignalCreate();
    std::jthread watcher([&] {
        int signum;
        sigwait(&stop, &signum);
        pbSignalAssert(isStopped);
    });
    bool isDone = ipcExecuteTryRun(session, arguments, sink, isStopped);
    pthread_kill(watcher.native_handle(), SIGTERM);
    return isDone;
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

    char** end = argv + argc;
    char** command = std::find_if(argv + 1, end, [](const char* argument) { return !strcmp(argument, "call"); });
    bool isServer = command == end, once = false, failed = false;
    int64_t flags = PB_RUNTIME_FLAG_IMPLICIT_MODULE_PATH;
    if (isServer) flags |= PB_RUNTIME_FLAG_SERVER;
    pbRuntimeStartup(flags, -1, nullptr, "host", nullptr, nullptr);
    Ref<TrioFile> trace;
    for (char** argument = argv + 1; argument < command; ++argument) {
        if (!strcmp(*argument, "--once")) once = true;
        else if (!strcmp(*argument, "--trace")) {
            trace = startTrace(*++argument);
            if (!trace) failed = true, fprintf(stderr, "the trace file can't be opened\n");
        } else if (!pbRuntimeTryLoadModulesCstr(*argument, -1))
            failed = true, fprintf(stderr, "%s can't be loaded\n", *argument);
        else if (isServer) printf("%s runs\n", *argument);
    }
    fflush(stdout);
    if (!failed) failed = isServer ? !run(stop, once) : !call(command + 1, stop);
    trace = nullptr;
    pbRuntimeShutdown();
    return failed;
}
