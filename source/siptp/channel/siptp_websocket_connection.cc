// The connection over a WebSocket, where each message of the channel is one SIP message (RFC 7118).
#include "inws/inws.h"
#include "siptp/channel/siptp_connection.h"

using siptp::Connection;

namespace {
// Needs neither a decoder nor a buffer, since the channel hands over whole messages. What is known
// of the channel's progress is read from the state object that channelState fetches anew at each
// call.
class WebSocketConnection : public Connection {
    Ref<InwsChannel> channel;

    Ref<InwsChannelState> channelState() { return inwsChannelState(channel); }

public:
    explicit WebSocketConnection(InwsChannel* channel) : channel(channel) {}

    const Texts& texts() const override {
        static constexpr Texts texts = {"inwsChannelStateEnd(): true", "inwsChannelStateError(): true",
                                        "inwsChannelCheckSans(): false"};
        return texts;
    }

    void traceCompleteAnchor(TrAnchor* anchor) override { inwsChannelTraceCompleteAnchor(channel, anchor); }

    // Registers at every call, unlike the stream connections, because this one signal stands for
    // every kind of update.
    void watch(PbSignalable* signalable) override { inwsChannelUpdateAddSignalable(channel, signalable); }

    State state() override {
        // One state object answers all three questions; fetching it for each could mix the states
        // before and after an update.
        Ref<InwsChannelState> now = channelState();
        return {bool(inwsChannelStateActive(now)), bool(inwsChannelStateEnd(now)), bool(inwsChannelStateError(now))};
    }

    New<InTcpAddress> mappedLocalAddress() override { return inwsChannelStateMappedLocalAddress(channelState()); }

    New<InStack> namingStack() override { return nullptr; }

    New<PbString> foreignSubprotocol() override {
        Ref<PbString> subprotocol = inwsChannelStateActiveSubprotocol(channelState());
        // Null comes back both for "sip" and when no subprotocol is known; any other name, such as
        // "chat", is returned.
        if (subprotocol && pb::text(subprotocol) == "sip") return nullptr;
        return subprotocol;
    }

    Reading read(int64_t maxMessageSize, int64_t& byteCount, const Deliver& deliver) override {
        // Stays so if the channel has no message and never calls onMessage.
        Reading result = Reading::Nothing;
        auto onMessage = [&](std::string_view message) {
            // A message that is refused as too large is counted as well.
            byteCount += std::ssize(message);
            // The channel refuses such a message by itself, unless it came with the handshake.
            bool isTooLarge = maxMessageSize != -1 && std::ssize(message) > maxMessageSize;
            result = isTooLarge ? Reading::TooLarge : Reading::More;
            if (!isTooLarge) deliver(message);
        };
        inws___ChannelReceiveMessage(channel, maxMessageSize, std::ref(onMessage));
        return result;
    }

    // The bytes go out as one message, so there is no loop for a remainder as with a stream.
    int64_t write(std::string_view bytes) override { return inws___ChannelTrySendMessage(channel, bytes); }

    void wakeToRead(PbAlertable* alertable) override { inwsChannelReceiveAddAlertable(channel, alertable); }

    void wakeToWrite(PbAlertable* alertable) override { inws___ChannelSendAddAlertable(channel, alertable); }

    void terminate() override { inwsChannelTerminate(channel); }

    New<InTcpChannel> tcpChannel() override { return inws___ChannelTcpChannel(channel); }

    bool peerIsOneOf(CryX509Sans* sans) override {
        // Without TLS there is no certificate to compare the names with, so every peer is
        // accepted.
        if (inwsParametersProtocol(Ref(inwsChannelStateParameters(channelState()))) == INWS_PROTOCOL_WS) return true;
        // An anonymous client is turned away here unless all names are addresses; in that case the
        // channel's own check still decides.
        if (!siptp::areAddressesOnly(sans) && inws___ChannelIsAnonymousClient(channel)) return false;
        return inwsChannelCheckSans(channel, sans);
    }
};
}  // namespace

std::unique_ptr<Connection> siptp::connectionOn(InwsChannel* channel) {
    return std::make_unique<WebSocketConnection>(channel);
}
