// A call of a function of the server. It begins at once, and is given up with the last reference.
#pragma once
#include "pb/object/pb_object.h"

struct IpcClientSession;
struct PbBuffer;
struct PbSignal;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(IpcClientRequest, ipcClientRequest, ipc, IPC_CLIENT_REQUEST);
New<IpcClientRequest> ipcClientRequestCreateCstr(IpcClientSession* session, const char* name, int64_t length,
                                                 PbBuffer* optionalPayload, TrAnchor* optionalAnchor);
int ipcClientRequestEnd(IpcClientRequest* request);
void ipcClientRequestEndAddSignalable(IpcClientRequest* request, PbSignalable* signalable);
void ipcClientRequestEndDelSignalable(IpcClientRequest* request, PbSignalable* signalable);
void ipc___ClientRequestEndWait(IpcClientRequest* request, PbSignal* optionalStopSignal);  // or until that is asserted

// Of a request that has ended.
int ipcClientRequestError(IpcClientRequest* request);                      // whether there was no good answer
New<PbBuffer> ipcClientRequestResponsePayload(IpcClientRequest* request);  // never null

PB_TYPE(IpcClientRequestImp, ipc___ClientRequestImp, ipc, IPC___CLIENT_REQUEST_IMP);  // what its thread works on
}
