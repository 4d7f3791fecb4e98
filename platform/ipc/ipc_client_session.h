// The way to the server that has the same data directory as this process.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(IpcClientSession, ipcClientSession, ipc, IPC_CLIENT_SESSION);
New<IpcClientSession> ipcClientSessionTryCreate();  // null when no server lets this user in
}
