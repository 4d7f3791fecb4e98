#include "ipc/ipc_client_session.h"
#include <unistd.h>
#include "ipc/ipc_connection.h"

struct IpcClientSession : pb::Object<IpcClientSession, ipc___sort_IPC_CLIENT_SESSION> {
    ipc::Place place;
};

PB_DEFINE_TYPE(IpcClientSession, ipcClientSession, ipc, IPC_CLIENT_SESSION);

New<IpcClientSession> ipcClientSessionTryCreate() {
    Ref<IpcClientSession> session = pb::make<IpcClientSession>();
    int descriptor = ipc::connect(session);
    if (descriptor < 0) return nullptr;
    close(descriptor);
    return session;
}

int ipc::connect(IpcClientSession* session) { return session->place.connect(); }
