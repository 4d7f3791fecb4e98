#include "ipc/ipc_module.h"

PB_MODULE(ipc, "Inter-Process Calls", "0.0", "pb tr", "");
