#include "dbg/dbg_command.h"

namespace dbg {
void Command::startup(IpcExecuteFunc clientSide, IpcFunctionFunc serverSide) {
    execute = ipcExecuteCreateCstr(name, -1, clientSide, nullptr).obj;
    function = ipcFunctionCreateCstr(name, -1, serverSide, nullptr).obj;
}

void Command::shutdown() {
    pb::drop(execute);
    pb::drop(function);
}

New<IpcClientRequest> Command::send(IpcClientSession* sess, PbBuffer* optionalPayload) const {
    return ipcClientRequestCreateCstr(sess, name, -1, optionalPayload, nullptr);
}

New<PbBuffer> Command::exchange(IpcClientSession* sess, PbBuffer* optionalPayload, PbMessageSink* out,
                                PbSignal* optionalStopSignal, const char* complaint) const {
    Ref<IpcClientRequest> req = send(sess, optionalPayload);
    ipc___ClientRequestEndWait(req, optionalStopSignal);
    if (optionalStopSignal && pbSignalAsserted(optionalStopSignal)) return nullptr;

    PB_CHECK( ipcClientRequestEnd( req ) );
    if (ipcClientRequestError(req)) {
        complain(out, complaint);
        Ref<PbBuffer> reason = ipcClientRequestResponsePayload(req);
        if (pbBufferLength(reason) > 0) complain(out, "%~s", pb::string(pb::bytes(reason)).obj);
        return nullptr;
    }
    return ipcClientRequestResponsePayload(req);
}
}  // namespace dbg
