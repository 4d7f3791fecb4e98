// The encrypted side of a TLS channel: a BIO over the TCP channel, and the bytes that TCP has not yet taken. OpenSSL
// reads straight from the socket. What it writes is collected until flush, so that a flight of records takes one system
// call. The monitor of the TLS channel guards all of it.
#pragma once
#include <vector>
#include "ins/base/ins_openssl.h"
#include "pb/object/pb_object.h"

struct InTcpChannel;
struct PbBuffer;

namespace ins {
class HelloGauge;

class TlsWire {
public:
    static void startup();
    static void shutdown();

    explicit TlsWire(InTcpChannel* tcpChannel);
    ~TlsWire();

    InTcpChannel* tcp() const { return tcpChannel; }  // null after letGo

    BIO* createBio();  // must not outlive the wire

    // Allows OpenSSL a limited number of reads, so that a peer's flood of control messages can't hold the caller.
    // The gauge is null unless the peer may send a hello. What it does not admit fails OpenSSL's call.
    void beginTurn(HelloGauge* optionalGauge = nullptr);

    bool isTurnOver() const { return readsLeft == 0; }

    bool flush();  // tells whether TCP has taken everything

    int64_t unsentCount() const { return int64_t(unsent.size()); }

    // More waits than our own data can account for: the peer provokes answers and does not read them. Nothing is read
    // from it until they are gone.
    bool isCongested() const;

    void hideUnsentFromTrace() { isHiddenFromTrace = true; }

    // Records all bytes in both directions as a pcap file, up to 32 KiB.
    void startCapture();
    New<PbBuffer> endCapture();  // null when none was started

    void finishSending();
    void letGo();  // the socket is closed when the thread has left its last lock, unless others hold the TCP channel

private:
    struct Capture;

    Ref<InTcpChannel> tcpChannel;
    std::vector<uint8_t> unsent;
    std::unique_ptr<Capture> capture;
    HelloGauge* gauge = nullptr;
    int readsLeft = 0;
    bool isHiddenFromTrace = false;

    static int read(BIO* bio, char* bytes, int maxCount);
    static int write(BIO* bio, const char* bytes, int count);
};
}  // namespace ins
