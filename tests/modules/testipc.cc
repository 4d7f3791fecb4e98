// Functions that are called from another process, and the command for each: it sends its arguments and prints the
// answer.
#include "ipc/ipc.h"
#include "pb/pb.h"

static void sleepForGood(PbObj*) { pbSleep(nullptr); }

// Made by startup() before the functions that append to it, and dropped by shutdown(). What lands
// here outlives the call that put it there.
static PbVector* kept;

static void echo(PbObj*, IpcServerRequest* request) {
    ipcServerRequestRespond(request, PB_TRUE, Ref(ipcServerRequestPayload(request)));
}

static void refuse(PbObj*, IpcServerRequest* request) { ipcServerRequestRespond(request, PB_FALSE, nullptr); }

// Returns without an answer and, unlike keep(), stores the request nowhere.
static void drop(PbObj*, IpcServerRequest*) {}

static void keep(PbObj*, IpcServerRequest* request) {
    pbVectorAppendObj(pb::refOf(kept), ipcServerRequestObj(request));
}

// The answer is 2 << 20 = 2097152 bytes long; call() prints that number and only the first twenty
// bytes.
static void answerMuch(PbObj*, IpcServerRequest* request) {
    ipcServerRequestRespond(request, PB_TRUE, Ref(pb::buffer(std::string(2 << 20, 'x'))));
}

// Schedules 1000 processes for each of two priorities, 2000 in all, none of which comes back from
// its sleep. The answer is sent last, so a caller that has it knows that they are all scheduled.
static void blockWorkers(PbObj*, IpcServerRequest* request) {
    for (int64_t priority : {PB_PROCESS_PRIORITY_LOW, PB_PROCESS_PRIORITY_HIGH})
        for (int i = 0; i < 1000; ++i) {
            Ref<PbProcess> process = pb___ProcessCreate(priority, sleepForGood, nullptr, "sleepForGood");
            pbVectorAppendObj(pb::refOf(kept), pbProcessObj(process));
            pbProcessSchedule(process);
        }
    ipcServerRequestRespond(request, PB_TRUE, nullptr);
}

static void abort(PbObj*, IpcServerRequest*) { pb___Abort("as it was told", __FILE__, __LINE__, nullptr); }

// Serves every row: userData is the function's name, handed over by startup(). Each argument is
// followed by a space, so "a" and "b" are sent as "a b ".
static int call(PbObj* userData, IpcClientSession* session, PbVector* arguments, PbMessageSink* messageSink,
                PbSignal* stopSignal) {
    std::string name = pb::text(pbStringFrom(userData)), text;
    for (int64_t i = 0; i < pbVectorLength(arguments); ++i) text += pb::text(Ref(pb::stringAt(arguments, i))) + ' ';
    Ref<IpcClientRequest> request =
        ipcClientRequestCreateCstr(session, name.data(), int64_t(name.size()), Ref(pb::buffer(text)), nullptr);
    ipc___ClientRequestEndWait(request, stopSignal);
    // The wait also ends by the stop signal, and then there may be no answer to read.
    if (pbSignalAsserted(stopSignal)) return false;
    Ref<PbBuffer> answer = ipcClientRequestResponsePayload(request);
    std::string_view bytes = pb::bytes(answer);
    pbMessageSinkWriteFormatCstr(messageSink, PB_MESSAGE_LEVEL_NORMAL, nullptr, "%i bytes: %~s", -1,
                                 int64_t(bytes.size()), pb::string(bytes.substr(0, 20)).obj);
    return !ipcClientRequestError(request);
}

static struct {
    const char* name;
    IpcFunctionFunc func;  // null: the server knows nothing of it
    IpcFunction* function;
    IpcExecute* execute;
} rows[] = {
    {"echo", echo, {}, {}},   {"refuse", refuse, {}, {}},         {"drop", drop, {}, {}},
    {"keep", keep, {}, {}},   {"answerMuch", answerMuch, {}, {}}, {"blockWorkers", blockWorkers, {}, {}},
    {"abort", abort, {}, {}}, {"nobody", nullptr, {}, {}},
};

static int startup() {
    kept = pbVectorCreate().obj;
    for (auto& row : rows) {
        // A row without func still gets its command, so "nobody" sends a request for a name that
        // was not registered here.
        if (row.func) row.function = ipcFunctionCreateCstr(row.name, -1, row.func, nullptr).obj;
        row.execute = ipcExecuteCreateCstr(row.name, -1, call, pbStringObj(Ref(pb::string(row.name)))).obj;
    }
    return true;
}

static void shutdown() {
    for (auto& row : rows) {
        // Mirrors startup(): without func there is no function to drop.
        if (row.func) pb::drop(row.function);
        pb::drop(row.execute);
    }
    pb::drop(kept);
}

PB_MODULE(testipc, "Test", "1.0", "ipc pb", "", startup, nullptr, shutdown);
