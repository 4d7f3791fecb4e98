// A function that other processes may call by its name, as long as this object lives. It runs on a thread of its own
// module, also while every worker is busy.
#pragma once
#include "pb/object/pb_object.h"

struct IpcServerRequest;

extern "C" {
using IpcFunctionFunc = void (*)(PbObj* userData, IpcServerRequest* request);

PB_TYPE(IpcFunction, ipcFunction, ipc, IPC_FUNCTION);
New<IpcFunction> ipcFunctionCreateCstr(const char* name, int64_t length, IpcFunctionFunc function,
                                       PbObj* optionalUserData);
}
