#include "ipc/ipc_client_request.h"
#include <cstring>
#include "ipc/ipc_connection.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/exec/pb_thread.h"
#include "tr/tr.h"

struct IpcClientRequestImp : pb::Object<IpcClientRequestImp, ipc___sort_IPC___CLIENT_REQUEST_IMP> {
    const ipc::Connection connection;
    const std::string name;
    Ref<PbBuffer> payload;  // of the request, and later of the response
    bool isError = true;
    Ref<PbSignal> end = pbSignalCreate();
    Ref<TrStream> trace = tr::stream("IPC_CLIENT_REQUEST");

    IpcClientRequestImp(IpcClientSession* session, std::string_view name, PbBuffer* payload)
        : connection(ipc::connect(session)), name(name), payload(payload) {}

    void run();
};

PB_DEFINE_TYPE(IpcClientRequestImp, ipc___ClientRequestImp, ipc, IPC___CLIENT_REQUEST_IMP);

void IpcClientRequestImp::run() {
    std::string_view request = payload ? pb::bytes(payload) : "";
    std::string response;
    uint32_t isGood = false;
    uint32_t length;
    bool isAnswered = connection.send(uint32_t(name.size()), uint32_t(request.size())) && connection.send(name) &&
                      connection.send(request) && connection.receive(&isGood, &length) &&
                      connection.receive(length, &response);
    if (!isAnswered) response.clear();
    isError = !isAnswered || !isGood;
    payload = pb::buffer(response);
    if (isError) trStreamSetNotable(trace);
    tr::line(trace, "[ipc___ClientRequestImp()] %lc, error: %b", name.c_str(), isError);
    pbSignalAssert(end);
}

// Freeing the request does not wait for its thread. The thread finds the connection closed, and ends.
struct IpcClientRequest : pb::Object<IpcClientRequest, ipc___sort_IPC_CLIENT_REQUEST> {
    Ref<IpcClientRequestImp> imp;

    explicit IpcClientRequest(const Ref<IpcClientRequestImp>& imp) : imp(imp) {}

    ~IpcClientRequest() { imp->connection.end(); }
};

PB_DEFINE_TYPE(IpcClientRequest, ipcClientRequest, ipc, IPC_CLIENT_REQUEST);

static void run() {
    Ref<PbThread> thread = pbThreadThis();
    Ref<PbObj> imp = pbThreadUnlatchArgument(thread);
    ipc___ClientRequestImpFrom(imp)->run();
}

New<IpcClientRequest> ipcClientRequestCreateCstr(IpcClientSession* session, const char* name, int64_t length,
                                                 PbBuffer* optionalPayload, TrAnchor* optionalAnchor) {
    PB_CHECK( session );
    PB_CHECK( name );
    std::string_view text(name, length < 0 ? strlen(name) : size_t(length));
    Ref<IpcClientRequestImp> imp = pb::make<IpcClientRequestImp>(session, text, optionalPayload);
    trAnchorComplete(optionalAnchor, imp->trace);
    Ref<PbThread> thread = pbThreadTrySpawn(Ref(pb::string("IPC_CLIENT_REQUEST")), PB_THREAD_PRIORITY_NORMAL, run,
                                            ipc___ClientRequestImpObj(imp));
    if (!thread) imp->run();
    return pb::make<IpcClientRequest>(imp);
}

PB_EVENT(ipcClientRequest, request, End, imp->end);

void ipc___ClientRequestEndWait(IpcClientRequest* request, PbSignal* optionalStopSignal) {
    PB_CHECK( request );
    Ref<PbSignal> either = pbSignalCreate();
    pbSignalAddSignal(request->imp->end, either);
    if (optionalStopSignal) pbSignalAddSignal(optionalStopSignal, either);
    pbSignalWait(either);
    if (optionalStopSignal) pbSignalDelSignal(optionalStopSignal, either);
    pbSignalDelSignal(request->imp->end, either);
}

int ipcClientRequestError(IpcClientRequest* request) {
    PB_CHECK( ipcClientRequestEnd( request ) );
    return request->imp->isError;
}

New<PbBuffer> ipcClientRequestResponsePayload(IpcClientRequest* request) {
    PB_CHECK( ipcClientRequestEnd( request ) );
    return request->imp->payload;
}
