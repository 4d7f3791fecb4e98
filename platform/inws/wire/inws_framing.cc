// The library is told not to buffer messages, because it would reserve whatever length a frame announces. They are
// collected here instead, as their bytes come.
#include "inws/wire/inws_framing.h"
#include <wslay/wslay.h>
#include "inws/wire/inws_plain_frame.h"
#include "pb/base/value/pb_random.h"
#include "pb/sys/pb_utf8_strict.h"

namespace inws {
// The hooks that libwslay calls from within wslay_event_recv() and wslay_event_send(). Those that
// need the Framing get it back from the user data that library() registered.
struct Framing::Callbacks {
    static Framing& self(void* userData) { return *static_cast<Framing*>(userData); }

    static ssize_t giveInput(wslay_event_context_ptr context, uint8_t* room, size_t size, int, void* userData) {
        std::string_view& input = self(userData).input;
        if (input.empty()) {
            // Makes wslay_event_recv() return without an error, so that a frame cut short here
            // goes on with the next read().
            wslay_event_set_error(context, WSLAY_ERR_WOULDBLOCK);
            return -1;
        }
        size_t count = input.copy(reinterpret_cast<char*>(room), size);
        input.remove_prefix(count);
        return ssize_t(count);
    }

    static ssize_t takeOutput(wslay_event_context_ptr, const uint8_t* bytes, size_t count, int, void* userData) {
        self(userData).output.append(reinterpret_cast<const char*>(bytes), count);
        return ssize_t(count);
    }

    static int giveMask(wslay_event_context_ptr, uint8_t* mask, size_t count, void*) {
        pbRandomBytes(mask, int64_t(count));
        return 0;
    }

    static void beginFrame(wslay_event_context_ptr, const wslay_event_on_frame_recv_start_arg* frame, void* userData) {
        Framing& framing = self(userData);
        framing.opcode = frame->opcode;
        // Later fragments find the buffer there and add to it. It is made even for an empty
        // fragment, because a non-null buffer also tells tryReadPlain() that a message is open.
        if (!wslay_is_ctrl_frame(frame->opcode) && !framing.collected) framing.collected = pbBufferCreate();
    }

    static void takeChunk(wslay_event_context_ptr, const wslay_event_on_frame_recv_chunk_arg* chunk, void* userData) {
        Framing& framing = self(userData);
        if (framing.opcode == WSLAY_CONNECTION_CLOSE)
            framing.closeReason.append(reinterpret_cast<const char*>(chunk->data), chunk->data_length);
        else if (!wslay_is_ctrl_frame(framing.opcode))
            pbBufferAppendBytes(&framing.collected, chunk->data, int64_t(chunk->data_length));
    }

    // The library refuses the statuses 1012 to 1014, which were registered later. Its answer is dropped when there is
    // one already.
    static void endFrame(wslay_event_context_ptr context, void* userData) {
        Framing& framing = self(userData);
        if (framing.opcode != WSLAY_CONNECTION_CLOSE || framing.closeReason.size() < 2) return;
        // The status comes with its high byte first: 0x03 0xF4 gives 3 * 256 + 244 = 1012.
        int status = uint8_t(framing.closeReason[0]) << 8 | uint8_t(framing.closeReason[1]);
        // hasPeerClosed() reads this flag too, so such a Close still counts as the peer's.
        framing.hasNewReason = status >= 1012 && status <= 1014;
        if (framing.hasNewReason) wslay_event_queue_close(context, uint16_t(status), nullptr, 0);
    }

    static void endMessage(wslay_event_context_ptr, const wslay_event_on_msg_recv_arg* message, void* userData) {
        Framing& framing = self(userData);
        // Moving the buffer out leaves null behind, which opens the way for plain frames again. A
        // control message may come between fragments and must not take the buffer.
        if (!wslay_is_ctrl_frame(message->opcode)) framing.messages.push_back(std::move(framing.collected));
    }
};

Framing::Framing(bool isClient, std::string& output) : isClient(isClient), output(output) {}

Framing::~Framing() {
    if (context) wslay_event_context_free(context);
}

wslay_event_context* Framing::library() {
    if (context) return context;
    static constexpr wslay_event_callbacks callbacks = {
        .recv_callback = Callbacks::giveInput,
        .send_callback = Callbacks::takeOutput,
        .genmask_callback = Callbacks::giveMask,
        .on_frame_recv_start_callback = Callbacks::beginFrame,
        .on_frame_recv_chunk_callback = Callbacks::takeChunk,
        .on_frame_recv_end_callback = Callbacks::endFrame,
        .on_msg_recv_callback = Callbacks::endMessage,
    };
    auto initialize = isClient ? wslay_event_context_client_init : wslay_event_context_server_init;
    // The context keeps this pointer for its callbacks, so the object must stay in its place as
    // long as the context lives.
    int result = initialize(&context, &callbacks, this);
    PB_CHECK_MESSAGE("out of memory", result == 0);
    wslay_event_config_set_no_buffering(context, 1);
    return context;
}

std::optional<std::string_view> Framing::tryReadPlain(std::span<char>& bytes) {
    // The gauge alone is not enough: after a first fragment it stands between frames, yet the
    // message is still open, and a plain frame there must go to the library to be refused.
    bool isBetweenMessages = gauge.isBetweenFrames() && !collected;
    if (!isReading() || !isBetweenMessages) return std::nullopt;
    return tryReadPlainFrame(bytes, !isClient, gauge.maxMessageSize);
}

// Plain frames are taken off the front one by one, and the first bytes that are no such frame go
// to the library with all that follows them. A frame begun there is also finished there, since the
// gauge then reports an open frame.
void Framing::read(std::span<char> bytes) {
    while (std::optional<std::string_view> message = tryReadPlain(bytes)) messages.emplace_back(pb::buffer(*message));
    if (!bytes.empty()) readWithLibrary({bytes.data(), bytes.size()});
}

void Framing::readWithLibrary(std::string_view bytes) {
    library();
    // The gauge comes first and cuts the input before a fault, so good frames ahead of it are
    // still delivered.
    input = gauge.pass(bytes);
    while (!input.empty() && isReading())
        if (wslay_event_recv(context) != 0) wslay_event_shutdown_read(context);
    // The view points into the caller's bytes, which need not outlive this call.
    input = {};
    // Moves the answers that the library queued while it read, such as a Pong, to the output.
    wslay_event_send(context);

    // If the library has already stopped reading, because of a Close or a fault that it found
    // itself, its own Close stands and no second one is written.
    if (gauge.closeStatus != 0 && isReading()) {
        wslay_event_shutdown_read(context);
        writeClose(gauge.closeStatus);
    }
}

// Without a context no Close has been read or written, as both need the library.
bool Framing::isReading() const { return !context || wslay_event_get_read_enabled(context); }

bool Framing::hasPeerClosed() const { return context && (wslay_event_get_close_received(context) || hasNewReason); }

std::string_view Framing::tryWritePlain(std::span<char> room, std::string_view message) const {
    // A client's frames need a mask, which tryWritePlainFrame() does not write, so a client gets
    // an empty result and uses write().
    if (isClient || (context && wslay_event_get_close_sent(context))) return {};
    return tryWritePlainFrame(room, message);
}

void Framing::write(std::string_view message) {
    wslay_event_msg queued = {
        .opcode = uint8_t(pb::isStrictUtf8(message) ? WSLAY_TEXT_FRAME : WSLAY_BINARY_FRAME),
        .msg = reinterpret_cast<const uint8_t*>(message.data()),
        .msg_length = message.size(),
    };
    int result = wslay_event_queue_msg(library(), &queued);
    // Other results pass, among them the library's refusal to queue a message after a Close.
    PB_CHECK_MESSAGE("out of memory", result != WSLAY_ERR_NOMEM);
    wslay_event_send(context);
}

void Framing::writeClose(int64_t statusCode) {
    wslay_event_queue_close(library(), uint16_t(statusCode), nullptr, 0);
    wslay_event_send(context);
}

// The context is used unchecked: isReading() can be false only when there is one.
int64_t Framing::sentCloseStatus() const { return wslay_event_get_status_code_sent(context); }
}  // namespace inws
