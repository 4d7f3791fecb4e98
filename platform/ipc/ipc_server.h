// The thread that accepts calls. It is a thread and not a PbProcess, so that calls are answered even when all workers
// hang.
#pragma once
#include <string>
#include "ipc/ipc_server_request.h"

namespace ipc {
// Listens only if the runtime has PB_RUNTIME_FLAG_SERVER. While another server has the data directory, or the socket
// can't be made, it tries again every few seconds.
int startup();

// Waits for the thread. Afterwards no function is running.
void halt();

// Takes over the descriptor and reads a request. Returns null if it is incomplete, too long or too slow.
New<IpcServerRequest> tryReceive(int descriptor, std::string* name);
}  // namespace ipc
