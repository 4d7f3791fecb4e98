#include "ipc/ipc_module.h"
#include "ipc/ipc_server.h"

PB_MODULE(ipc, "Inter-Process Calls", "0.0", "pb tr", "", ipc::startup, ipc::halt);
