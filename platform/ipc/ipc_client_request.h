// A call of a function of the server. It begins at once, on a thread of its own, and has no time limit. Freeing the
// request gives it up. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct IpcClientSession;
struct PbBuffer;
struct PbSignal;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(IpcClientRequest, ipcClientRequest, ipc, IPC_CLIENT_REQUEST);

// Never returns null: a call that can't be made ends with an error.
New<IpcClientRequest> ipcClientRequestCreateCstr(IpcClientSession* session, const char* name, int64_t length,
                                                 PbBuffer* optionalPayload, TrAnchor* optionalAnchor);

// Whether the call is over, well or badly. A signalable is woken once: then, or at once if it is added later.
int ipcClientRequestEnd(IpcClientRequest* request);
void ipcClientRequestEndAddSignalable(IpcClientRequest* request, PbSignalable* signalable);
void ipcClientRequestEndDelSignalable(IpcClientRequest* request, PbSignalable* signalable);

// Blocks until the call is over or the signal is asserted.
void ipc___ClientRequestEndWait(IpcClientRequest* request, PbSignal* optionalStopSignal);

// Asking before the call is over ends the process. It is an error if no answer came or the function reported a failure.
// The payload is never null. It is empty if no answer came.
int ipcClientRequestError(IpcClientRequest* request);
New<PbBuffer> ipcClientRequestResponsePayload(IpcClientRequest* request);

// The state that the request's thread works on.
PB_TYPE(IpcClientRequestImp, ipc___ClientRequestImp, ipc, IPC___CLIENT_REQUEST_IMP);
}
