// One listening port of a stack, for ws or for wss. For this module only. It belongs to the stack's process.
#pragma once
#include "in/tcp/in_tcp_channel_listener.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr_stream.h"

namespace inws {
// Each message is one write, which must not wait for the answer to the one before.
constexpr int64_t tcpFlags = IN_TCP_FLAG_NO_DELAY;

class Port {
public:
    // Where to listen. A place without an address or a number is nowhere.
    struct Place {
        Ref<InStack> inStack;
        Ref<InAddress> address;
        int64_t number = -1;
    };

    // The process is scheduled when connections wait, and when it is time to try again after a failure.
    Port(TrStream* trace, PbProcess* process);

    // Two steps, so that two ports can swap their numbers: the first closes the old place, the second opens the new.
    void moveTo(const Place& newPlace);
    void open();

    Ref<InTcpAddress> address() const;  // null while it is closed

    Ref<InTcpChannelProposal> listen() const;  // the next connection, or null
    void wakeToListen() const;

private:
    Ref<TrStream> trace;
    Ref<PbSignalable> signalable;
    Ref<PbAlertable> alertable;
    Ref<PbTimer> retry;  // while it is pending, a failed listener is kept and a missing one is not made
    Place place;
    Ref<InTcpChannelListener> listener;
    bool hasFailed = false;  // the listener's error was seen, and has not passed

    void watchForError();
};
}  // namespace inws
