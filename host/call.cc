#include "call.h"
#include <cstdio>
#include <thread>
#include "ipc/ipc.h"
#include "pb/pb.h"

static int print(PbObj*, PbMessage* msg) {
    FILE* file = pbMessageLevel(msg) >= PB_MESSAGE_LEVEL_WARNING ? stderr : stdout;
    return fprintf(file, "%s\n", pb::text(Ref(pbMessageToString(msg))).c_str()) >= 0;
}

static int flush(PbObj*) { return !fflush(stdout); }

bool callRunningHost(const std::vector<std::string>& words, const sigset_t& stop) {
    Ref<IpcClientSession> session = pbRuntimeTryLoadModulesCstr("ipc", -1) ? ipcClientSessionTryCreate() : nullptr;
    if (!session) {
        Ref<PbPath> directory = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA);
        fprintf(stderr, "no server that you may call is running in %s\n",
                pb::text(Ref(pbPathTryEncode(directory))).c_str());
        return false;
    }

    Ref<PbVector> arguments = pbVectorCreate();
    for (const std::string& word : words) pbVectorAppendString(&arguments, Ref(pb::string(word)));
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
