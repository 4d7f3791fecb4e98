// What the commands share, for the module's own files.
#pragma once
#include "ipc/ipc.h"
#include "pb/pb.h"

namespace dbg {
// Both sides of a command, which module ipc knows from start-up to shutdown.
class Command {
    const char* name;
    IpcExecute* execute = nullptr;
    IpcFunction* function = nullptr;

public:
    constexpr explicit Command(const char* name) : name(name) {}

    void startup(IpcExecuteFunc clientSide, IpcFunctionFunc serverSide);
    void shutdown();

    // For the client side. Sends a request to the server, without waiting.
    New<IpcClientRequest> send(IpcClientSession* sess, PbBuffer* optionalPayload) const;

    // Sends a request and waits for the answer's payload. Null when the stop signal comes first, and when the request
    // fails. Then the complaint is written, and the reason if the answer's payload has one.
    New<PbBuffer> exchange(IpcClientSession* sess, PbBuffer* optionalPayload, PbMessageSink* out,
                           PbSignal* optionalStopSignal, const char* complaint = "ipcClientRequestError(): true") const;
};

// Write a line of output, a warning or an error message. Whoever complains makes the command fail. With arguments, the
// text is a format of module pb.
void write(PbMessageSink* out, int64_t level, const char* text, auto... arguments) {
    if constexpr (sizeof...(arguments) == 0) pbMessageSinkWriteCstr(out, level, nullptr, text, -1);
    else pbMessageSinkWriteFormatCstr(out, level, nullptr, text, -1, arguments...);
}

void print(PbMessageSink* out, const char* text, auto... arguments) {
    write(out, PB_MESSAGE_LEVEL_NORMAL, text, arguments...);
}

void warn(PbMessageSink* out, const char* text, auto... arguments) {
    write(out, PB_MESSAGE_LEVEL_WARNING, text, arguments...);
}

void complain(PbMessageSink* out, const char* text, auto... arguments) {
    write(out, PB_MESSAGE_LEVEL_ERROR, text, arguments...);
}
}  // namespace dbg
