// Messages to frames and back, in memory, for this module only. For one thread at a time.
//
// All but plain frames (inws_plain_frame.h) are left to libwslay: fragments, frames that arrive in parts, and the
// answers to Ping, to Close and to a broken frame. Its 9 KB of state are made when it is first needed.
#pragma once
#include <list>
#include <optional>
#include <span>
#include <string>
#include "inws/wire/inws_frame_gauge.h"
#include "pb/base/value/pb_buffer.h"

struct wslay_event_context;

namespace inws {
constexpr int64_t closeStatusNormal = 1000;
constexpr int64_t closeStatusGoingAway = 1001;

class Framing {
public:
    // Every frame is appended to the output at once, also those that read() answers with.
    Framing(bool isClient, std::string& output);
    Framing(const Framing&) = delete;
    ~Framing();

    std::list<Ref<PbBuffer>> messages;  // the whole ones that were read, for the owner to take

    // A larger message is refused as soon as a frame announces it. In the beginning this is 1 MiB.
    void setMaxMessageSize(uint64_t size) { gauge.maxMessageSize = size; }

    // Takes a stranger's bytes, cut anywhere. They are ignored once isReading() is false.
    void read(std::span<char> bytes);

    // Lends the message of a plain frame that comes next, and takes the frame off the bytes. It is not added to the
    // messages, so call this only when none waits there.
    std::optional<std::string_view> tryReadPlain(std::span<char>& bytes);

    // Reading stops with the peer's Close, or with a fault of the peer's. Our Close is in the output by then.
    bool isReading() const;
    bool hasPeerClosed() const;

    // After a Close, these do nothing. The first lends the frame in place of adding it to the output; it is empty when
    // the message needs write().
    std::string_view tryWritePlain(std::span<char> room, std::string_view message) const;
    void write(std::string_view message);
    void writeClose(int64_t statusCode);

    int64_t sentCloseStatus() const;  // only once reading has stopped

private:
    struct Callbacks;

    const bool isClient;
    wslay_event_context* context = nullptr;  // null until library() is called
    std::string& output;
    FrameGauge gauge;
    std::string_view input;     // what read() has not yet given to the library
    Ref<PbBuffer> collected;    // the fragments so far; null between messages
    uint8_t opcode = 0;         // of the frame that the library reads
    std::string closeReason;    // the payload of the peer's Close
    bool hasNewReason = false;  // the library does not know its status

    wslay_event_context* library();
    void readWithLibrary(std::string_view bytes);
};
}  // namespace inws
