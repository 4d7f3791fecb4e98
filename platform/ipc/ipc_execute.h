// A command by which a user calls a function of a server. It is known by its name as long as this object lives.
#pragma once
#include "pb/object/pb_object.h"

struct IpcClientSession;
struct PbMessageSink;
struct PbSignal;
struct PbVector;

extern "C" {
using IpcExecuteFunc = int (*)(PbObj* userData, IpcClientSession* session, PbVector* arguments,
                               PbMessageSink* messageSink, PbSignal* optionalStopSignal);

PB_TYPE(IpcExecute, ipcExecute, ipc, IPC_EXECUTE);
New<IpcExecute> ipcExecuteCreateCstr(const char* name, int64_t length, IpcExecuteFunc function,
                                     PbObj* optionalUserData);

// Runs the command that the first argument names, with the others. False when it fails or there is none.
int ipcExecuteTryRun(IpcClientSession* session, PbVector* arguments, PbMessageSink* messageSink,
                     PbSignal* optionalStopSignal);
}
