// A command by which a user calls a function of a server. It is known by its name until this object is freed. Any
// thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct IpcClientSession;
struct PbMessageSink;
struct PbSignal;
struct PbVector;

extern "C" {
// Gets the arguments behind the command's name, as strings, and writes to the sink what the user should see. Returns
// whether it succeeded.
using IpcExecuteFunc = int (*)(PbObj* userData, IpcClientSession* session, PbVector* arguments,
                               PbMessageSink* messageSink, PbSignal* optionalStopSignal);

PB_TYPE(IpcExecute, ipcExecute, ipc, IPC_EXECUTE);

// A name that is taken ends the process. The object holds the user data.
New<IpcExecute> ipcExecuteCreateCstr(const char* name, int64_t length, IpcExecuteFunc function,
                                     PbObj* optionalUserData);

// Runs the command that the first argument names, on the calling thread. Returns false if it fails, or, with a message,
// if there is no such command. An argument that is no string ends the process.
int ipcExecuteTryRun(IpcClientSession* session, PbVector* arguments, PbMessageSink* messageSink,
                     PbSignal* optionalStopSignal);
}
