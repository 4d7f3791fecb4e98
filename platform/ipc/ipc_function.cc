#include "ipc/ipc_function.h"
#include "ipc/ipc_named.h"

struct IpcFunction : pb::Object<IpcFunction, ipc___sort_IPC_FUNCTION>, ipc::Named<IpcFunctionFunc> {
    using Named::Named;
};

PB_DEFINE_TYPE(IpcFunction, ipcFunction, ipc, IPC_FUNCTION);

New<IpcFunction> ipcFunctionCreateCstr(const char* name, int64_t length, IpcFunctionFunc function,
                                       PbObj* optionalUserData) {
    PB_CHECK( name );
    PB_CHECK( function );
    return pb::make<IpcFunction>(name, length, function, optionalUserData);
}
