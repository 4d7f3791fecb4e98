#include "ipc/ipc_server_request.h"
#include "ipc/ipc_connection.h"
#include "ipc/ipc_server.h"
#include "pb/base/value/pb_buffer.h"

struct IpcServerRequest : pb::Object<IpcServerRequest, ipc___sort_IPC_SERVER_REQUEST> {
    ipc::Connection connection;
    Ref<PbBuffer> payload;
    bool isAnswered = false;

    explicit IpcServerRequest(int descriptor) : connection(descriptor) {}

    void allowTime() { connection.deadline = std::chrono::steady_clock::now() + ipc::patience; }
};

PB_DEFINE_TYPE(IpcServerRequest, ipcServerRequest, ipc, IPC_SERVER_REQUEST);

New<IpcServerRequest> ipc::tryReceive(int descriptor, std::string* name) {
    constexpr uint32_t longestName = 255;
    constexpr uint32_t longestPayload = 16 << 20;
    Ref<IpcServerRequest> request = pb::make<IpcServerRequest>(descriptor);
    request->allowTime();
    uint32_t nameLength, payloadLength;
    std::string payload;
    if (!request->connection.receive(&nameLength, &payloadLength)) return nullptr;
    if (nameLength > longestName || payloadLength > longestPayload) return nullptr;
    if (!request->connection.receive(nameLength, name)) return nullptr;
    if (!request->connection.receive(payloadLength, &payload)) return nullptr;
    request->payload = pb::buffer(payload);
    return request;
}

New<PbBuffer> ipcServerRequestPayload(IpcServerRequest* request) {
    PB_CHECK( request );
    return request->payload;
}

int64_t ipcServerRequestPayloadLength(IpcServerRequest* request) {
    PB_CHECK( request );
    return pbBufferLength(request->payload);
}

void ipcServerRequestRespond(IpcServerRequest* request, int success, PbBuffer* optionalPayload) {
    PB_CHECK( request );
    PB_CHECK( !request->isAnswered );
    request->isAnswered = true;
    request->allowTime();
    std::string_view payload = optionalPayload ? pb::bytes(optionalPayload) : "";
    if (payload.size() <= UINT32_MAX && request->connection.send(success != 0, uint32_t(payload.size())))
        request->connection.send(payload);
    request->connection.end();
}
