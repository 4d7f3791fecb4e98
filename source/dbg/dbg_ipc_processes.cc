#include "dbg/dbg_ipc_processes.h"
#include <optional>
#include "dbg/dbg_command.h"
#include "dbg/dbg_process_report.h"

static constinit dbg::Command command("dbgProcesses");

// The server

static void serve(PbObj*, IpcServerRequest* req) {
    PB_CHECK( req );
    Ref<PbStore> store = pbStoreLegacyBinaryTryDecodeFromBuffer(Ref(ipcServerRequestPayload(req)));
    if (!store) return;
    Ref<PbProcessStatisticsResult> result =
        pbProcessStatisticsQueryExecute(Ref(pbProcessStatisticsQueryRestore(store)));
    Ref<PbBuffer> answer = pbStoreLegacyBinaryEncodeToBuffer(Ref(pbProcessStatisticsResultStore(result)));
    ipcServerRequestRespond(req, PB_TRUE, answer);
}

// The client

namespace {
enum : int64_t { outputFileOption, resetOption, allOption, storeOption, jsonOption, csvOption };

struct Arguments {
    Ref<PbPath> outputFile;
    bool reset = false;
    bool all = false;
    std::optional<int64_t> formatOption;
};
}  // namespace

static New<PbOptDef> defineOptions() {
    Ref<PbOptDef> def = pbOptDefCreate();
    pbOptDefSetLongOptCstr(&def, "output-file", -1, outputFileOption);
    pbOptDefSetShortOpt(&def, 'o', outputFileOption);
    pbOptDefSetFlags(&def, outputFileOption, PB_OPT_FLAG_ARGUMENT | PB_OPT_FLAG_ONCE);
    pbOptDefSetLongOptCstr(&def, "reset", -1, resetOption);
    pbOptDefSetShortOpt(&def, 'r', resetOption);
    pbOptDefSetLongOptCstr(&def, "all", -1, allOption);
    pbOptDefSetShortOpt(&def, 'a', allOption);
    pbOptDefSetLongOptCstr(&def, "store", -1, storeOption);
    pbOptDefSetLongOptCstr(&def, "json", -1, jsonOption);
    pbOptDefSetLongOptCstr(&def, "csv", -1, csvOption);
    return def;
}

static bool takeOutputFile(PbOptSeq* seq, Arguments& arguments, PbMessageSink* out) {
    arguments.outputFile = pbPathTryDecode(Ref(pbOptSeqArgString(seq)));
    if (!arguments.outputFile) dbg::complain(out, "%~s: path invalid", pbOptSeqOpt(seq).obj);
    return arguments.outputFile != nullptr;
}

static bool takeFormat(PbOptSeq* seq, Arguments& arguments, PbMessageSink* out) {
    if (arguments.formatOption && arguments.formatOption != pbOptSeqId(seq)) {
        dbg::complain(out, "[dbg___ExecuteProcesses()] %~s: conflicting formats", pbOptSeqOpt(seq).obj);
        return false;
    }
    arguments.formatOption = pbOptSeqId(seq);
    return true;
}

static bool takeNextOption(PbOptSeq* seq, Arguments& arguments, PbMessageSink* out) {
    int64_t id = pbOptSeqNext(seq);
    if (pbOptSeqHasError(seq)) {
        dbg::complain(out, "[dbg___ExecuteProcesses()] %~s", pbOptSeqError(seq).obj);
        return false;
    }
    if (id == outputFileOption) return takeOutputFile(seq, arguments, out);
    if (id == storeOption || id == jsonOption || id == csvOption) return takeFormat(seq, arguments, out);
    if (id == resetOption) arguments.reset = true;
    if (id == allOption) arguments.all = true;
    return true;
}

static bool readArguments(PbVector* argv, Arguments& arguments, PbMessageSink* out) {
    Ref<PbOptSeq> seq = pbOptSeqCreate(Ref(defineOptions()), argv);
    while (pbOptSeqHasNext(seq))
        if (!takeNextOption(seq, arguments, out)) return false;
    if (arguments.outputFile || arguments.reset) return true;
    dbg::complain(out, "[dbg___ExecuteProcesses()] --output-file/-o is required");
    return false;
}

static int64_t queryFlags(const Arguments& arguments) {
    int64_t flags = PB_PROCESS_STATISTICS_FLAG_FAMILIES | PB_PROCESS_STATISTICS_FLAG_GROUP_PAST |
                    PB_PROCESS_STATISTICS_FLAG_GROUP_PAST_SINCE_RESET |
                    PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_CREATION |
                    PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_RESET;
    if (arguments.all) {
        flags |= PB_PROCESS_STATISTICS_FLAG_PROCESSES | PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_CREATION |
                 PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET;
    }
    if (arguments.reset) {
        flags |= PB_PROCESS_STATISTICS_FLAG_GROUP_PAST_SINCE_RESET_RESET |
                 PB_PROCESS_STATISTICS_FLAG_GROUP_CURRENT_SINCE_RESET_RESET |
                 PB_PROCESS_STATISTICS_FLAG_PROCESSES_INTERVAL_SINCE_RESET_RESET;
    }
    return flags;
}

static New<PbProcessStatisticsResult> tryQuery(IpcClientSession* sess, int64_t flags, PbMessageSink* out,
                                               PbSignal* stopSignal) {
    Ref<PbProcessStatisticsQuery> query = pbProcessStatisticsQueryCreate();
    pbProcessStatisticsQuerySetFlags(&query, flags);
    Ref<PbBuffer> payload = pbStoreLegacyBinaryEncodeToBuffer(Ref(pbProcessStatisticsQueryStore(query, PB_FALSE)));
    Ref<PbBuffer> answer = command.exchange(sess, payload, out, stopSignal,
                                            "[dbg___ExecuteProcessesTryQuery()] ipcClientRequestError(): true");
    if (!answer) return nullptr;
    Ref<PbStore> store = pbStoreLegacyBinaryTryDecodeFromBuffer(answer);
    if (!store) {
        dbg::complain(out, "[dbg___ExecuteProcessesTryQuery()] pbStoreBinaryTryDecodeFromBuffer(): null");
        return nullptr;
    }
    return pbProcessStatisticsResultRestore(store);
}

static int execute(PbObj*, IpcClientSession* sess, PbVector* argv, PbMessageSink* out, PbSignal* stopSignal) {
    PB_CHECK( sess );
    PB_CHECK( argv );
    PB_CHECK( out );
    Arguments arguments;
    if (!readArguments(argv, arguments, out)) return false;
    Ref<PbProcessStatisticsResult> result = tryQuery(sess, queryFlags(arguments), out, stopSignal);
    if (!result) return false;
    if (pbProcessStatisticsResultFamiliesLength(result) == 0)
        dbg::warn(out, "the server keeps no statistics: pb_process.qjstore does not ask for them");

    PbPath* path = arguments.outputFile;
    if (!path) return true;
    if (arguments.formatOption == jsonOption) return dbg::tryWriteJson(result, path, out);
    if (arguments.formatOption != csvOption) return dbg::tryWriteStore(result, path, out);
    return arguments.all ? dbg::tryWriteProcessesCsv(result, path, out) : dbg::tryWriteFamiliesCsv(result, path, out);
}

void dbg___IpcProcessesStartup() { command.startup(execute, serve); }

void dbg___IpcProcessesShutdown() { command.shutdown(); }
