// Messages to frames and back, in memory, for this module only. libwslay does the work: masks, fragments, UTF-8, and
// the answers to Ping, to Close and to a broken frame. For one thread at a time.
#pragma once
#include <list>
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

    // Takes a stranger's bytes, cut anywhere. They are ignored once isReading() is false.
    void read(std::string_view bytes);

    // Reading stops with the peer's Close, or with a fault of the peer's. Our Close is in the output by then.
    bool isReading() const;
    bool hasPeerClosed() const;

    // After a Close, these do nothing.
    void write(std::string_view message);
    void writeClose(int64_t statusCode);

    int64_t sentCloseStatus() const;

private:
    struct Callbacks;

    wslay_event_context* context = nullptr;
    std::string& output;
    FrameGauge gauge;
    std::string_view input;   // what read() has not yet given to the library
    Ref<PbBuffer> collected;  // the fragments so far; null between messages
    bool isInDataFrame = false;
};
}  // namespace inws
