// Starts the runtime, loads the modules named on the command line, and runs until it is told to stop; with --once it
// stops at once. --trace FILE writes what the modules after it trace.
#include <signal.h>
#include <cstdio>
#include <cstring>
#include "pb/pb.h"
#include "trio/trio.h"

static New<TrioFile> startTrace(const char* filename) {
    if (!filename || !pbRuntimeTryLoadModulesCstr("trio", -1)) return nullptr;
    Ref<TrioFileOptions> opt = trioFileOptionsCreate();
    trioFileOptionsSetFilename(&opt, Ref(pb::string(filename)));
    return trioFileCreate(opt, nullptr);
}

int main(int argc, char** argv) {
    sigset_t stop;
    sigemptyset(&stop);
    sigaddset(&stop, SIGINT);
    sigaddset(&stop, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &stop, nullptr);  // for the runtime's threads, too

    pbRuntimeStartup(0, -1, nullptr, "host", nullptr, nullptr);
    Ref<TrioFile> trace;
    bool once = false, failed = false;
    for (int i = 1; i < argc; ++i) {
        if (!strcmp(argv[i], "--once")) once = true;
        else if (!strcmp(argv[i], "--trace")) {
            trace = startTrace(argv[++i]);
            if (!trace) failed = true, fprintf(stderr, "the trace file can't be opened\n");
        } else if (pbRuntimeTryLoadModulesCstr(argv[i], -1)) printf("%s runs\n", argv[i]);
        else failed = true, fprintf(stderr, "%s can't be loaded\n", argv[i]);
    }
    fflush(stdout);
    int signum;
    if (!once && !failed) sigwait(&stop, &signum);
    trace = nullptr;
    pbRuntimeShutdown();
    return failed;
}
