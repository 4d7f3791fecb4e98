// A call from another process. If it is freed without an answer, the caller sees a failure. Any thread may read it, and
// one of them may respond.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
PB_TYPE(IpcServerRequest, ipcServerRequest, ipc, IPC_SERVER_REQUEST);

// Never null, and at most 16 MiB. The length is in bytes.
New<PbBuffer> ipcServerRequestPayload(IpcServerRequest* request);
int64_t ipcServerRequestPayloadLength(IpcServerRequest* request);

// Sends the answer, and blocks for up to five seconds if the caller does not take it. A second answer ends the process.
void ipcServerRequestRespond(IpcServerRequest* request, int success, PbBuffer* optionalPayload);
}
