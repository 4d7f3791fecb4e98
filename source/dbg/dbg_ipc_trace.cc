// The monitor guards the current trace file. A new file is opened inside it, so that the file opened last is the one
// that stays; the old one is closed after it is left.
#include "dbg/dbg_ipc_trace.h"
#include <cerrno>
#include <cstring>
#include "dbg/dbg_command.h"
#include "trio/trio.h"

static constinit dbg::Command startCommand("dbgTraceStart");
static constinit dbg::Command stopCommand("dbgTraceStop");
static PbMonitor* monitor;
static TrioFile* currentFile;  // null when none is open

// The server

// Returns why that failed, or an empty text.
static std::string replaceFile(TrioFileOptions* options) {
    pb::Guard guard(monitor);
    Ref<TrioFile> file = trioFileCreate(options, nullptr);
    if (!file) return std::string("the server can't write the file: ") + strerror(errno);
    pb::replace(currentFile, file);
    return {};
}

static void closeFile() {
    pb::Guard guard(monitor);
    pb::replace(currentFile, nullptr);
}

static void serveStart(PbObj*, IpcServerRequest* req) {
    PB_CHECK( req );
    Ref<PbStore> store = pbStoreLegacyBinaryTryDecodeFromBuffer(Ref(ipcServerRequestPayload(req)));
    if (!store) return;
    std::string failure = replaceFile(Ref(trioFileOptionsRestore(store)));
    ipcServerRequestRespond(req, failure.empty(), Ref(pb::buffer(failure)));
}

static void serveStop(PbObj*, IpcServerRequest* req) {
    PB_CHECK( req );
    if (ipcServerRequestPayloadLength(req) != 0) return;
    closeFile();
    ipcServerRequestRespond(req, PB_TRUE, nullptr);
}

// The client

enum : int64_t { filenameOption, versionOption, flagsOption };

static New<PbOptDef> defineOptions() {
    Ref<PbOptDef> def = pbOptDefCreate();
    pbOptDefSetLongOptCstr(&def, "filename", -1, filenameOption);
    pbOptDefSetLongOptCstr(&def, "version", -1, versionOption);
    pbOptDefSetLongOptCstr(&def, "flags", -1, flagsOption);
    for (int64_t id : {filenameOption, versionOption, flagsOption})
        pbOptDefSetFlags(&def, id, PB_OPT_FLAG_ARGUMENT | PB_OPT_FLAG_ONCE);
    return def;
}

static bool takeVersion(PbOptSeq* seq, Ref<TrioFileOptions>* options, PbMessageSink* out) {
    Ref<PbString> name = pbOptSeqArgString(seq);
    int64_t version = trioVersionFromString(name);
    if (!TRIO_VERSION_OK(version)) {
        dbg::complain(out, "%~s: invalid version '%s'", pbOptSeqOpt(seq).obj, static_cast<PbString*>(name));
        return false;
    }
    trioFileOptionsSetVersion(options, version);
    return true;
}

static bool takeNextOption(PbOptSeq* seq, Ref<TrioFileOptions>* options, PbMessageSink* out) {
    int64_t id = pbOptSeqNext(seq);
    if (pbOptSeqHasError(seq)) {
        dbg::complain(out, "%~s", pbOptSeqError(seq).obj);
        return false;
    }
    if (id == versionOption) return takeVersion(seq, options, out);
    if (id == filenameOption) trioFileOptionsSetFilename(options, Ref(pbOptSeqArgString(seq)));
    if (id == flagsOption) trioFileOptionsSetFlags(options, trioFlagsFromString(Ref(pbOptSeqArgString(seq))));
    return true;
}

static int executeStart(PbObj*, IpcClientSession* sess, PbVector* argv, PbMessageSink* out, PbSignal* stopSignal) {
    PB_CHECK( sess );
    PB_CHECK( argv );
    PB_CHECK( out );
    Ref<TrioFileOptions> options = trioFileOptionsCreate();
    Ref<PbOptSeq> seq = pbOptSeqCreate(Ref(defineOptions()), argv);
    while (pbOptSeqHasNext(seq))
        if (!takeNextOption(seq, &options, out)) return false;

    Ref<PbBuffer> payload = pbStoreLegacyBinaryEncodeToBuffer(Ref(trioFileOptionsStore(options, PB_FALSE)));
    Ref<PbBuffer> answer = startCommand.exchange(sess, payload, out, stopSignal);
    return answer != nullptr;
}

static int executeStop(PbObj*, IpcClientSession* sess, PbVector*, PbMessageSink* out, PbSignal* stopSignal) {
    PB_CHECK( sess );
    PB_CHECK( out );
    Ref<PbBuffer> answer = stopCommand.exchange(sess, nullptr, out, stopSignal);
    return answer != nullptr;
}

void dbg___IpcTraceStartup() {
    monitor = pbMonitorCreate().obj;
    currentFile = nullptr;
    startCommand.startup(executeStart, serveStart);
    stopCommand.startup(executeStop, serveStop);
}

void dbg___IpcTraceShutdown() {
    startCommand.shutdown();
    stopCommand.shutdown();
    pb::drop(currentFile);
    pb::drop(monitor);
}
