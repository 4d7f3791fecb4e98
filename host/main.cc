// Starts the runtime, loads the modules named on the command line, and runs until it is told to stop; with --once it
// stops at once.
#include <signal.h>
#include <cstdio>
#include <cstring>
#include "pb/pb.h"

int main(int argc, char** argv) {
    sigset_t stop;
    sigemptyset(&stop);
    sigaddset(&stop, SIGINT);
    sigaddset(&stop, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &stop, nullptr);  // for the runtime's threads, too

    pbRuntimeStartup(0, -1, nullptr, "host", nullptr, nullptr);
    bool once = false, failed = false;
    for (int i = 1; i < argc; ++i) {
        if (!strcmp(argv[i], "--once")) once = true;
        else if (pbRuntimeTryLoadModulesCstr(argv[i], -1)) printf("%s runs\n", argv[i]);
        else failed = true, fprintf(stderr, "%s can't be loaded\n", argv[i]);
    }
    fflush(stdout);
    int signum;
    if (!once && !failed) sigwait(&stop, &signum);
    pbRuntimeShutdown();
    return failed;
}
