// The connections over TCP and TLS, whose messages have to be cut out of a stream of bytes.
#include "in/tcp/in_tcp_channel.h"
#include "ins/tls/ins_tls_channel.h"
#include "sipsn/message/sipsn_message_stream_decoder.h"
#include "siptp/channel/siptp_connection.h"

using siptp::Connection;

namespace {
// Cuts messages out of the stream in two ways. As long as no part of a message waits, read lends
// whole messages straight from its own buffer. What is left over goes into a decoder, and later
// bytes follow it there until the decoder is empty and is dropped. The derived classes supply only
// the channel calls.
class StreamConnection : public Connection {
    Ref<SipsnMessageStreamDecoder> decoder;  // null unless a part of a message waits
    bool isWatched = false;

    virtual void addSignalable(PbSignalable* signalable) = 0;
    // Zero means that there is nothing to read now; read then returns Nothing.
    virtual int64_t receive(uint8_t* bytes, int64_t maxByteCount) = 0;
    // May take fewer bytes than offered; zero makes write stop.
    virtual int64_t send(const uint8_t* bytes, int64_t byteCount) = 0;

    // A message of exactly the limit still passes: with 1000, a size of 1000 is accepted and 1001
    // is not.
    static bool isTooLarge(int64_t size, int64_t maxMessageSize) {
        return maxMessageSize != -1 && size > maxMessageSize;
    }

    // Takes bytes that continue a waiting message or begin one that is not whole yet. Messages
    // that they complete are delivered before an error in what follows is reported.
    Reading passThroughDecoder(std::string_view bytes, int64_t maxMessageSize, const Deliver& deliver) {
        if (!decoder) decoder = sipsnMessageStreamDecoderCreate();
        // Asked before anything is written, so the decoder never gets just a part of these bytes.
        if (std::ssize(bytes) > sipsnMessageStreamDecoderSpace(decoder)) return Reading::NoSpace;
        sipsn___MessageStreamDecoderWriteBytes(decoder, bytes);

        // One chunk may complete the waiting message and bring further ones behind it.
        for (;;) {
            std::string_view message = sipsn___MessageStreamDecoderReadBytes(decoder);
            if (message.empty()) break;
            if (isTooLarge(std::ssize(message), maxMessageSize)) return Reading::TooLarge;
            deliver(message);
        }
        // What is still incomplete is measured too. With a limit of 1000, a message of which 1200
        // bytes have come is refused now, not when its end arrives.
        if (isTooLarge(sipsnMessageStreamDecoderLength(decoder), maxMessageSize)) return Reading::TooLarge;
        if (sipsnMessageStreamDecoderError(decoder)) return Reading::FramingLost;
        // Without a decoder, the next read can again lend messages directly from its buffer.
        if (sipsnMessageStreamDecoderLength(decoder) == 0) decoder = nullptr;
        return Reading::More;
    }

public:
    // Each of the channel's signals comes only once, so one registration serves for good.
    void watch(PbSignalable* signalable) override {
        // Only the first call registers its signalable; one passed later is ignored, so the caller
        // must use the same one throughout.
        if (!std::exchange(isWatched, true)) addSignalable(signalable);
    }

    Reading read(int64_t maxMessageSize, int64_t& byteCount, const Deliver& deliver) override {
        // Bounds what one call takes from the channel. More may be left there, so after More it is
        // worth reading again.
        uint8_t room[INS_TLS_CHANNEL_BLOCK_SIZE];
        int64_t received = receive(room, sizeof room);
        if (received == 0) return Reading::Nothing;
        byteCount += received;

        std::string_view bytes(reinterpret_cast<char*>(room), size_t(received));
        // With a decoder present, the bytes continue a message whose beginning lies there, so none
        // may be cut off here. Without one, 1500 bytes that hold messages of 600 and 700 bytes
        // yield both at once, and the last 200 go to the decoder.
        while (!decoder) {
            int64_t length = sipsn___MessageLeadingLength(bytes);
            // No whole message was found at the front; the decoder gets the rest and judges it.
            if (length == 0) break;
            if (isTooLarge(length, maxMessageSize)) return Reading::TooLarge;
            // The view points into the buffer on the stack, so whoever needs the message after
            // this read must copy it.
            deliver(bytes.substr(0, size_t(length)));
            bytes.remove_prefix(size_t(length));
        }
        return bytes.empty() ? Reading::More : passThroughDecoder(bytes, maxMessageSize, deliver);
    }

    // Offers the rest again until the channel takes nothing more. If it takes 3000 of 5000 bytes
    // and then none, the result is 3000, and the caller has to keep the other 2000.
    int64_t write(std::string_view bytes) override {
        auto* begin = reinterpret_cast<const uint8_t*>(bytes.data());
        int64_t written = 0;
        while (written < std::ssize(bytes)) {
            int64_t taken = send(begin + written, std::ssize(bytes) - written);
            if (taken == 0) break;
            written += taken;
        }
        return written;
    }
};

class TcpConnection : public StreamConnection {
    Ref<InTcpChannel> channel;

    void addSignalable(PbSignalable* signalable) override {
        inTcpChannelEndAddSignalable(channel, signalable);
        // Only what is still to come needs a registration; what has come already is seen by the
        // caller, who looks at the state after watch.
        if (!inTcpChannelMapped(channel)) inTcpChannelMappedAddSignalable(channel, signalable);
        if (!inTcpChannelActive(channel)) inTcpChannelActiveAddSignalable(channel, signalable);
    }

    int64_t receive(uint8_t* bytes, int64_t max) override { return inTcpChannelReceiveBytes(channel, bytes, max); }

    int64_t send(const uint8_t* bytes, int64_t count) override { return inTcpChannelSendBytes(channel, bytes, count); }

public:
    explicit TcpConnection(InTcpChannel* channel) : channel(channel) {}

    const Texts& texts() const override {
        // There is no text for a wrong peer, since the inherited peerIsOneOf accepts every name.
        static constexpr Texts texts = {"inTcpChannelEnd(): true", "inTcpChannelError(): true", nullptr};
        return texts;
    }

    State state() override {
        bool hasEnded = inTcpChannelEnd(channel);
        // The error counts only together with an end that was seen before it, which keeps the
        // promise that hasFailed implies hasEnded.
        return {bool(inTcpChannelActive(channel)), hasEnded, hasEnded && inTcpChannelError(channel)};
    }

    void traceCompleteAnchor(TrAnchor* anchor) override { inTcpChannelTraceCompleteAnchor(channel, anchor); }

    New<InTcpAddress> mappedLocalAddress() override { return inTcpChannelMappedLocalAddress(channel); }

    New<InStack> namingStack() override { return inTcpChannelStack(channel); }

    void wakeToRead(PbAlertable* alertable) override { inTcpChannelReceiveAddAlertable(channel, alertable); }

    void wakeToWrite(PbAlertable* alertable) override { inTcpChannelSendAddAlertable(channel, alertable); }

    void terminate() override { inTcpChannelTerminate(channel); }

    New<InTcpChannel> tcpChannel() override { return channel; }
};

class TlsConnection : public StreamConnection {
    Ref<InsTlsChannel> channel;

    void addSignalable(PbSignalable* signalable) override {
        insTlsChannelEndAddSignalable(channel, signalable);
        if (!insTlsChannelMapped(channel)) insTlsChannelMappedAddSignalable(channel, signalable);
        insTlsChannelActiveAddSignalable(channel, signalable);
    }

    int64_t receive(uint8_t* bytes, int64_t max) override { return ins___TlsChannelReceiveBytes(channel, bytes, max); }

    int64_t send(const uint8_t* bytes, int64_t count) override {
        return ins___TlsChannelSendBytes(channel, bytes, count, false);
    }

public:
    explicit TlsConnection(InsTlsChannel* channel) : channel(channel) {}

    const Texts& texts() const override {
        static constexpr Texts texts = {"insTlsChannelEnd(): true", "insTlsChannelError(): true",
                                        "insTlsChannelCheckSans(): false"};
        return texts;
    }

    // A failed handshake makes the channel active too, so the end is asked for afterwards.
    State state() override {
        // In the other order, a handshake that fails between the two calls would show as active
        // and not ended.
        bool isActive = insTlsChannelActive(channel);
        bool hasEnded = insTlsChannelEnd(channel);
        return {isActive, hasEnded, hasEnded && insTlsChannelError(channel)};
    }

    void traceCompleteAnchor(TrAnchor* anchor) override { insTlsChannelTraceCompleteAnchor(channel, anchor); }

    New<InTcpAddress> mappedLocalAddress() override { return insTlsChannelMappedLocalAddress(channel); }

    New<InStack> namingStack() override { return insTlsChannelInStack(channel); }

    void wakeToRead(PbAlertable* alertable) override { insTlsChannelReceiveAddAlertable(channel, alertable); }

    void wakeToWrite(PbAlertable* alertable) override { insTlsChannelSendAddAlertable(channel, alertable); }

    void terminate() override { insTlsChannelTerminate(channel); }

    New<InTcpChannel> tcpChannel() override { return ins___TlsChannelTcpChannel(channel); }

    bool peerIsOneOf(CryX509Sans* sans) override {
        bool isAnonymousClient =
            insTlsChannelMode(channel) == INS_MODE_SERVER && !insTlsChannelHasPeerCertificate(channel);
        // Must come before the check of names, which such a client would pass. A message meant for
        // a host name stops here, while one meant for an IP address goes on to the check below.
        if (isAnonymousClient && !siptp::areAddressesOnly(sans)) return false;
        return insTlsChannelCheckSans(channel, sans);
    }

    bool identityChanged() override { return insTlsChannelIdentityChanged(channel); }

    bool trustChanged() override { return insTlsChannelTrustChanged(channel); }

    // Registers only for changes that have not come yet. One that has come already is seen through
    // identityChanged and trustChanged.
    void watchChanges(PbSignalable* signalable) override {
        if (!identityChanged()) insTlsChannelIdentityChangedAddSignalable(channel, signalable);
        if (!trustChanged()) insTlsChannelTrustChangedAddSignalable(channel, signalable);
    }
};
}  // namespace

std::unique_ptr<Connection> siptp::connectionOn(InTcpChannel* channel) {
    return std::make_unique<TcpConnection>(channel);
}

std::unique_ptr<Connection> siptp::connectionOn(InsTlsChannel* channel) {
    return std::make_unique<TlsConnection>(channel);
}
