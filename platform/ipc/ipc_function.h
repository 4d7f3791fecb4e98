// A function that other processes may call by its name, until this object is freed. Any thread may create and release
// one.
//
// All functions run on the server thread of module ipc, one at a time, even while every worker is busy. A call that has
// begun may still be running when the object has been freed.
#pragma once
#include "pb/object/pb_object.h"

struct IpcServerRequest;

extern "C" {
// Answers with ipcServerRequestRespond. To answer later, it retains the request.
using IpcFunctionFunc = void (*)(PbObj* userData, IpcServerRequest* request);

PB_TYPE(IpcFunction, ipcFunction, ipc, IPC_FUNCTION);

// A name that is taken ends the process. The object holds the user data.
New<IpcFunction> ipcFunctionCreateCstr(const char* name, int64_t length, IpcFunctionFunc function,
                                       PbObj* optionalUserData);
}
