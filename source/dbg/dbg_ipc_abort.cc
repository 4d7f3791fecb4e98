#include "dbg/dbg_ipc_abort.h"
#include "dbg/dbg_command.h"

static constexpr int64_t maxWaitMilliseconds = 1000;
static constinit dbg::Command command("dbgAbort");

static void serve(PbObj*, IpcServerRequest*) { pb___Abort("Process aborted via IPC.", __FILE__, __LINE__, nullptr); }

static int execute(PbObj*, IpcClientSession* sess, PbVector*, PbMessageSink*, PbSignal* optionalStopSignal) {
    PB_CHECK( sess );
    Ref<IpcClientRequest> req = command.send(sess, nullptr);
    Ref<PbSignal> isOver = pbSignalCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(isOver);
    ipcClientRequestEndAddSignalable(req, signalable);
    if (optionalStopSignal) pbSignalAddSignal(optionalStopSignal, isOver);

    pbSignalWaitTimed(isOver, maxWaitMilliseconds);

    if (optionalStopSignal) pbSignalDelSignal(optionalStopSignal, isOver);
    ipcClientRequestEndDelSignalable(req, signalable);
    return true;
}

void dbg___IpcAbortStartup() { command.startup(execute, serve); }

void dbg___IpcAbortShutdown() { command.shutdown(); }
