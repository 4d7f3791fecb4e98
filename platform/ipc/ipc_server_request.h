// A call from another process. When the last reference goes without an answer, the caller learns that it failed.
#pragma once
#include "pb/object/pb_object.h"

struct PbBuffer;

extern "C" {
PB_TYPE(IpcServerRequest, ipcServerRequest, ipc, IPC_SERVER_REQUEST);
New<PbBuffer> ipcServerRequestPayload(IpcServerRequest* request);  // never null
int64_t ipcServerRequestPayloadLength(IpcServerRequest* request);
void ipcServerRequestRespond(IpcServerRequest* request, int success, PbBuffer* optionalPayload);  // once
}
