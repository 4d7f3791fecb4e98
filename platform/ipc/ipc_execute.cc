#include "ipc/ipc_execute.h"
#include "ipc/ipc_client_session.h"
#include "ipc/ipc_named.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_message_sink.h"

struct IpcExecute : pb::Object<IpcExecute, ipc___sort_IPC_EXECUTE>, ipc::Named<IpcExecuteFunc> {
    using Named::Named;
};

PB_DEFINE_TYPE(IpcExecute, ipcExecute, ipc, IPC_EXECUTE);

New<IpcExecute> ipcExecuteCreateCstr(const char* name, int64_t length, IpcExecuteFunc function,
                                     PbObj* optionalUserData) {
    PB_CHECK( name );
    PB_CHECK( function );
    return pb::make<IpcExecute>(name, length, function, optionalUserData);
}

int ipcExecuteTryRun(IpcClientSession* session, PbVector* arguments, PbMessageSink* messageSink,
                     PbSignal* optionalStopSignal) {
    PB_CHECK( session );
    PB_CHECK( pbVectorContainsOnly( arguments, pbStringSort() ) );
    PB_CHECK( messageSink );
    Ref<PbVector> others = arguments;
    Ref<PbString> name = pbStringCreate();
    if (pbVectorLength(others) > 0) name = pbStringFrom(Ref(pbVectorUnshift(&others)));
    auto [func, userData] = ipc::Named<IpcExecuteFunc>::find(pb::text(name));
    if (!func) {
        pbMessageSinkWrite(messageSink, PB_MESSAGE_LEVEL_ERROR, nullptr, Ref(pb::format("unknown name '%s'", +name)));
        return false;
    }
    return func(userData, session, others, messageSink, optionalStopSignal);
}
