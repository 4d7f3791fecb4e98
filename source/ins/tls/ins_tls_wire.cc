/*
 * Lets OpenSSL talk to a TCP channel through a BIO whose callbacks are read and write. Incoming
 * bytes go directly into OpenSSL's buffer, but only while the turn has reads left and not too much
 * waits to be sent. Outgoing bytes gather in unsent, and reach TCP only when the TLS channel calls
 * flush. The BIO method is shared, so startup must come before the first createBio; beginTurn must
 * come before OpenSSL is to read, since a new wire has no reads left.
 */
#include "ins/tls/ins_tls_wire.h"
#include "in/in.h"
#include "ins/tls/ins_hello_gauge.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/time/pb_time.h"
#include "pb/exec/pb_timer.h"
#include "pb/io/pb_buffer_byte_sink.h"

constexpr int readsInTurn = 4;                 // one that is full of new keys costs OpenSSL 4 ms
constexpr int64_t congestedAbove = 64 * 1024;  // a block of data, cut into the smallest records, has 20 KiB
constexpr int64_t captureLimit = 32768;

static BIO_METHOD* bioMethod;

namespace ins {
struct TlsWire::Capture {
    Ref<PbBufferByteSink> sink = pbBufferByteSinkCreate();
    Ref<InPcapTcpChannel> channel;
};

void TlsWire::startup() {
    bioMethod = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "ins___TlsBioMethod");
    PB_CHECK( bioMethod );
    BIO_meth_set_read(bioMethod, read);
    BIO_meth_set_write(bioMethod, write);
    // OpenSSL flushes its BIO after a flight and takes 0 for a failure. So a flush is answered
    // with 1 although nothing is sent yet, and other commands get 0.
    BIO_meth_set_ctrl(bioMethod, [](BIO*, int command, long, void*) -> long { return command == BIO_CTRL_FLUSH; });
}

void TlsWire::shutdown() { BIO_meth_free(std::exchange(bioMethod, nullptr)); }

TlsWire::TlsWire(InTcpChannel* tcpChannel) : tcpChannel(tcpChannel) {}

TlsWire::~TlsWire() = default;

BIO* TlsWire::createBio() {
    BIO* bio = BIO_new(bioMethod);
    PB_CHECK( bio );
    BIO_set_data(bio, this);
    BIO_set_init(bio, true);
    return bio;
}

void TlsWire::beginTurn(HelloGauge* optionalGauge) {
    readsLeft = readsInTurn;
    gauge = optionalGauge;
}

bool TlsWire::isCongested() const { return unsentCount() > congestedAbove; }

// The end of the connection looks like "try again" to OpenSSL. The TLS channel asks the TCP channel about it.
int TlsWire::read(BIO* bio, char* bytes, int maxCount) {
    auto* wire = static_cast<TlsWire*>(BIO_get_data(bio));
    auto* place = reinterpret_cast<uint8_t*>(bytes);
    // In a turn of 4 reads, a fifth gets "try again" even if the socket has more. Reads that bring
    // nothing are not counted.
    bool mayRead = wire->readsLeft > 0 && !wire->isCongested();
    int64_t count = mayRead ? inTcpChannelReceiveBytes(wire->tcpChannel, place, maxCount) : 0;
    BIO_clear_retry_flags(bio);
    if (count == 0) {
        BIO_set_retry_read(bio);
        return -1;
    }
    --wire->readsLeft;
    if (wire->capture) inPcapTcpChannelReceivedData(wire->capture->channel, pbTimestamp(), place, count);
    // No retry flag is set here, so OpenSSL reports an error instead of waiting for more input.
    // The capture already has the refused bytes.
    if (wire->gauge && !wire->gauge->admits({place, size_t(count)})) {
        ERR_raise(ERR_LIB_SSL, SSL_R_EXCESSIVE_MESSAGE_SIZE);
        return -1;
    }
    return int(count);
}

int TlsWire::write(BIO* bio, const char* bytes, int count) {
    auto* wire = static_cast<TlsWire*>(BIO_get_data(bio));
    auto* first = reinterpret_cast<const uint8_t*>(bytes);
    // Everything is taken at once, so OpenSSL never has to wait for room to write. That is why
    // callers handle only SSL_ERROR_WANT_READ.
    wire->unsent.insert(wire->unsent.end(), first, first + count);
    BIO_clear_retry_flags(bio);
    return count;
}

bool TlsWire::flush() {
    while (!unsent.empty()) {
        int64_t taken = in___TcpChannelSendBytes(tcpChannel, unsent.data(), unsentCount(), isHiddenFromTrace);
        // TCP may take a part: of 1000 bytes it takes 600, and the next round offers 400. When it
        // takes none, the rest stays in order, and stays hidden if it was.
        if (taken == 0) return false;
        if (capture) inPcapTcpChannelSentData(capture->channel, pbTimestamp(), unsent.data(), taken);
        unsent.erase(unsent.begin(), unsent.begin() + taken);
    }
    unsent = std::vector<uint8_t>();  // a connection at rest keeps no room
    isHiddenFromTrace = false;
    return true;
}

void TlsWire::startCapture() {
    capture = std::make_unique<Capture>();
    Ref<PbByteSink> sink = pbBufferByteSinkByteSink(capture->sink);
    Ref<InPcapWriter> writer = inPcapWriterCreate(sink, pbTimestamp(), Ref(pbTimeNow()), captureLimit);
    capture->channel = inPcapTcpChannelCreate(writer, Ref(inTcpChannelLocalAddress(tcpChannel)),
                                              Ref(inTcpChannelRemoteAddress(tcpChannel)));
}

New<PbBuffer> TlsWire::endCapture() {
    std::unique_ptr<Capture> ended = std::move(capture);
    return ended ? pbBufferByteSinkBuffer(ended->sink) : nullptr;
}

// Shutting down a socket that still connects would count as a failed attempt, and blacklist the peer.
void TlsWire::finishSending() {
    if (tcpChannel && inTcpChannelActive(tcpChannel)) inTcpChannelTerminate(tcpChannel);
}

void TlsWire::letGo() {
    // With unsent emptied as well, a later flush returns true without touching the null channel.
    pb::replace(tcpChannel, nullptr);
    unsent = std::vector<uint8_t>();
}
}  // namespace ins
