// The way to the server that has the same data directory as this process. It keeps no connection: each request makes
// its own. Any thread may use it.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(IpcClientSession, ipcClientSession, ipc, IPC_CLIENT_SESSION);

// Returns null if no server listens, or if this user may not connect.
New<IpcClientSession> ipcClientSessionTryCreate();
}
