// The thread that takes in calls. It is no process of the system, so that calls are answered also when every worker
// hangs.
#pragma once
#include <string>
#include "ipc/ipc_server_request.h"

namespace ipc {
int startup();
void halt();  // when it returns, no function runs any more

New<IpcServerRequest> tryReceive(int descriptor, std::string* name);  // owns the descriptor; null when it is no request
}  // namespace ipc
