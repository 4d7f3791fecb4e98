// A TCP, TLS or WebSocket channel as a flow sees it: whole messages come in, and bytes go out.
//
// Only the flow's process may call watch and read. Any thread may call the rest, also while that is reading.
#pragma once
#include <functional>
#include <memory>
#include <string_view>
#include "pb/object/pb_object.h"

struct CryX509Sans;
struct InStack;
struct InTcpAddress;
struct InTcpChannel;
struct InsTlsChannel;
struct InwsChannel;
struct PbAlertable;
struct PbSignalable;
struct TrAnchor;

namespace siptp {
class Connection {
public:
    struct State {
        bool isActive;
        bool hasEnded;
        bool hasFailed;  // implies the end
    };

    // What the flow's trace says when the channel has ended, has failed or has another peer than a message is meant
    // for.
    struct Texts {
        const char* end;
        const char* error;
        const char* wrongPeer;
    };

    enum class Reading { More, Nothing, TooLarge, NoSpace, FramingLost };
    using Deliver = std::function<void(std::string_view message)>;

    virtual ~Connection() = default;

    virtual const Texts& texts() const = 0;
    virtual void traceCompleteAnchor(TrAnchor* anchor) = 0;

    // Has the signalable told of the next change of the state or of the mapped address. Call it before looking at them.
    virtual void watch(PbSignalable* signalable) = 0;
    virtual State state() = 0;
    virtual New<InTcpAddress> mappedLocalAddress() = 0;  // null until it is known

    // The stack that knows the name of the local address; null when the address itself is to serve.
    virtual New<InStack> namingStack() = 0;

    // What was agreed on in place of SIP, or null.
    virtual New<PbString> foreignSubprotocol() { return nullptr; }

    // Reads once, adds the number of bytes to byteCount, and lends each message that is now whole. The size limit is -1
    // when there is none. After TooLarge, NoSpace and FramingLost the connection is of no more use.
    virtual Reading read(int64_t maxMessageSize, int64_t& byteCount, const Deliver& deliver) = 0;

    // Returns how many bytes were taken, or -1 when the connection is about to end. A WebSocket needs exactly one
    // message.
    virtual int64_t write(std::string_view bytes) = 0;

    // Each asks for one wake-up, when it is worth trying again.
    virtual void wakeToRead(PbAlertable* alertable) = 0;
    virtual void wakeToWrite(PbAlertable* alertable) = 0;

    virtual void terminate() = 0;

    // Whether a message that is meant for one of these names may go to the peer. Without TLS nobody can tell.
    virtual bool peerIsOneOf(CryX509Sans*) { return true; }

    // Whether our identity or trust has changed since the handshake. Those signals are shared by many connections.
    virtual bool identityChanged() { return false; }

    virtual bool trustChanged() { return false; }

    virtual void watchChanges(PbSignalable*) {}

    virtual New<InTcpChannel> tcpChannel() = 0;  // the one beneath; null once it is closed
};

std::unique_ptr<Connection> connectionOn(InTcpChannel* channel);
std::unique_ptr<Connection> connectionOn(InsTlsChannel* channel);
std::unique_ptr<Connection> connectionOn(InwsChannel* channel);

// A client that has shown no certificate passes every check of names. All that is known of it is its address, so it may
// get only messages that are meant for an address. This tells whether the names are such.
bool areAddressesOnly(CryX509Sans* sans);
}  // namespace siptp
