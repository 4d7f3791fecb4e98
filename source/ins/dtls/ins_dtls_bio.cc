/*
 * Connects OpenSSL to a datagram pipe by means of a custom BIO. Startup registers the callbacks in
 * one shared method table, and each BIO made from it owns a Link with its pipe, its peer and its
 * counters. Reads pull datagrams from the pipe and filter them, writes wrap the bytes in a packet
 * for the current peer, and the control callback answers what OpenSSL asks about MTU and peer.
 * Without a fixed peer, a read has to come before the first write, since it is the read that tells
 * where to write.
 */
#include "ins/dtls/ins_dtls_bio.h"
#include <algorithm>
#include "in/in.h"
#include "ins/base/ins_openssl.h"
#include "ins/options/ins_stack_options.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_enum.h"
#include "tr/tr_stream.h"

// How many datagrams may be taken before a read reports an empty pipe even if there are more.
constexpr int maxReadsInRow = 256;
// The length field of UDP has 16 bits, so no datagram can be larger.
constexpr int64_t largestDatagram = 65535;

namespace {
// The state behind one BIO. It is created with the BIO and deleted by destroy, and has no lock.
struct Link {
    const Ref<TrStream> trace;
    // Not owned. The filter asks it for the state of the handshake.
    SSL* const ssl;
    const Ref<InsDtlsIo> io;
    // Read from the options once, so a later look at them is not needed for each datagram.
    const bool isTraced;
    const int64_t mtu;
    const bool hasFixedPeer;
    // Null until the first datagram has come, unless the peer is fixed.
    Ref<InUdpAddress> peer;
    // Lives across calls, because each read hands over one datagram at most and a flood spans many
    // reads.
    int readsInRow = 0;
};
}  // namespace

static Link& linkOf(BIO* bio) { return *static_cast<Link*>(BIO_get_data(bio)); }

// OpenSSL still takes data while it waits for the other side's hello.
static bool refusesData(SSL* ssl) {
    // Only a handshake after the first one counts: during the first, the number of renegotiations
    // is still zero and everything is passed on.
    if (!SSL_in_init(ssl) || !SSL_total_renegotiations(ssl)) return false;
    OSSL_HANDSHAKE_STATE state = SSL_get_state(ssl);
    // In these three states the new handshake has not yet got past the hellos, so data is still
    // welcome.
    return state != TLS_ST_BEFORE && state != TLS_ST_SR_CLNT_HELLO && state != TLS_ST_CW_CLNT_HELLO;
}

// An empty datagram is skipped: OpenSSL would take it for the end of the connection, and anybody can send one.
static Ref<PbBuffer> nextDatagram(Link& link) {
    // Skipped datagrams count too. After 256 in a row the counter stands at 256, so the next call
    // reads nothing, resets it and returns null; the call after that starts a new run.
    while (link.readsInRow++ < maxReadsInRow) {
        Ref<InUdpPacket> packet = ins___DtlsIoReceiveRead(link.io);
        if (!packet) break;
        if (!link.hasFixedPeer) link.peer = inUdpPacketRemoteAddress(packet);
        Ref<PbBuffer> datagram = inUdpPacketPayload(packet);
        if (pbBufferLength(datagram) == 0) continue;
        // The first byte of a datagram is the content type of its first record. It exists, because
        // empty datagrams were skipped above. The costlier look at the handshake is taken only for
        // application data.
        if (pbBufferBacking(datagram)[0] != SSL3_RT_APPLICATION_DATA || !refusesData(link.ssl)) return datagram;
    }
    // Reached when the pipe is empty and when the run is over, so either way the next run has its
    // full length.
    link.readsInRow = 0;
    return nullptr;
}

static int readDatagram(BIO* bio, char* buf, int size) {
    Link& link = linkOf(bio);
    Ref<PbBuffer> datagram = nextDatagram(link);
    // At most size bytes are copied. The rest of a longer datagram is lost, as with a socket,
    // because the next read takes a new one.
    int64_t count = datagram ? int64_t(pb::bytes(datagram).copy(buf, size_t(size))) : -1;
    if (link.isTraced) tr::line(link.trace, "[ins___DtlsBioRead()] %i/%i", count, size);
    BIO_clear_retry_flags(bio);
    // Together with -1, this tells OpenSSL to try again later. Without the flag, it would take the
    // result for a fatal error.
    if (!datagram) BIO_set_retry_read(bio);
    return int(count);
}

static int writeDatagram(BIO* bio, const char* buf, int num) {
    Link& link = linkOf(bio);
    // Holds for a server too, since it speaks only after it has read a hello.
    PB_CHECK( link.peer );
    BIO_clear_retry_flags(bio);
    Ref<InUdpPacket> packet = inUdpPacketCreateWithPayloadBytes(link.peer, reinterpret_cast<const uint8_t*>(buf), num);
    ins___DtlsIoSendWrite(link.io, packet);
    if (link.isTraced) tr::line(link.trace, "[ins___DtlsBioWrite()] %i", num);
    // A datagram goes out whole or not at all, so there is no partial count to report.
    return num;
}

// Null for a command that is not in the table.
static const char* nameOfCommand(int command) {
    // clang-format off
    static constexpr pb::Name commands[] = {
        PB_NAME(BIO_CTRL_RESET), PB_NAME(BIO_CTRL_EOF), PB_NAME(BIO_CTRL_INFO), PB_NAME(BIO_CTRL_SET),
        PB_NAME(BIO_CTRL_GET), PB_NAME(BIO_CTRL_PUSH), PB_NAME(BIO_CTRL_POP), PB_NAME(BIO_CTRL_GET_CLOSE),
        PB_NAME(BIO_CTRL_SET_CLOSE), PB_NAME(BIO_CTRL_PENDING), PB_NAME(BIO_CTRL_FLUSH), PB_NAME(BIO_CTRL_DUP),
        PB_NAME(BIO_CTRL_WPENDING), PB_NAME(BIO_CTRL_SET_CALLBACK), PB_NAME(BIO_CTRL_GET_CALLBACK),
        PB_NAME(BIO_CTRL_SET_FILENAME), PB_NAME(BIO_CTRL_DGRAM_CONNECT), PB_NAME(BIO_CTRL_DGRAM_SET_CONNECTED),
        PB_NAME(BIO_CTRL_DGRAM_SET_RECV_TIMEOUT), PB_NAME(BIO_CTRL_DGRAM_GET_RECV_TIMEOUT),
        PB_NAME(BIO_CTRL_DGRAM_SET_SEND_TIMEOUT), PB_NAME(BIO_CTRL_DGRAM_GET_SEND_TIMEOUT),
        PB_NAME(BIO_CTRL_DGRAM_GET_RECV_TIMER_EXP), PB_NAME(BIO_CTRL_DGRAM_GET_SEND_TIMER_EXP),
        PB_NAME(BIO_CTRL_DGRAM_MTU_DISCOVER), PB_NAME(BIO_CTRL_DGRAM_QUERY_MTU), PB_NAME(BIO_CTRL_DGRAM_GET_MTU),
        PB_NAME(BIO_CTRL_DGRAM_SET_MTU), PB_NAME(BIO_CTRL_DGRAM_MTU_EXCEEDED), PB_NAME(BIO_CTRL_DGRAM_SET_PEER),
        PB_NAME(BIO_CTRL_DGRAM_SET_NEXT_TIMEOUT), PB_NAME(BIO_CTRL_DGRAM_GET_PEER),
        PB_NAME(BIO_CTRL_DGRAM_GET_FALLBACK_MTU), PB_NAME(BIO_CTRL_DGRAM_SET_DONT_FRAG),
        PB_NAME(BIO_CTRL_DGRAM_GET_MTU_OVERHEAD), PB_NAME(BIO_C_SET_CONNECT), PB_NAME(BIO_C_DO_STATE_MACHINE),
        PB_NAME(BIO_C_SET_NBIO), PB_NAME(BIO_C_SET_FD), PB_NAME(BIO_C_GET_FD), PB_NAME(BIO_C_SET_FILE_PTR),
        PB_NAME(BIO_C_GET_FILE_PTR), PB_NAME(BIO_C_SET_FILENAME), PB_NAME(BIO_C_SET_SSL), PB_NAME(BIO_C_GET_SSL),
        PB_NAME(BIO_C_SET_MD), PB_NAME(BIO_C_GET_MD), PB_NAME(BIO_C_GET_CIPHER_STATUS), PB_NAME(BIO_C_SET_BUF_MEM),
        PB_NAME(BIO_C_GET_BUF_MEM_PTR), PB_NAME(BIO_C_GET_BUFF_NUM_LINES), PB_NAME(BIO_C_SET_BUFF_SIZE),
        PB_NAME(BIO_C_SET_ACCEPT), PB_NAME(BIO_C_SSL_MODE), PB_NAME(BIO_C_GET_MD_CTX),
        PB_NAME(BIO_C_SET_BUFF_READ_DATA), PB_NAME(BIO_C_GET_CONNECT), PB_NAME(BIO_C_GET_ACCEPT),
        PB_NAME(BIO_C_SET_SSL_RENEGOTIATE_BYTES), PB_NAME(BIO_C_GET_SSL_NUM_RENEGOTIATES),
        PB_NAME(BIO_C_SET_SSL_RENEGOTIATE_TIMEOUT), PB_NAME(BIO_C_FILE_SEEK), PB_NAME(BIO_C_GET_CIPHER_CTX),
        PB_NAME(BIO_C_SET_BUF_MEM_EOF_RETURN), PB_NAME(BIO_C_SET_BIND_MODE), PB_NAME(BIO_C_GET_BIND_MODE),
        PB_NAME(BIO_C_FILE_TELL), PB_NAME(BIO_C_GET_SOCKS), PB_NAME(BIO_C_SET_SOCKS),
        PB_NAME(BIO_C_SET_WRITE_BUF_SIZE), PB_NAME(BIO_C_GET_WRITE_BUF_SIZE), PB_NAME(BIO_C_MAKE_BIO_PAIR),
        PB_NAME(BIO_C_DESTROY_BIO_PAIR), PB_NAME(BIO_C_GET_WRITE_GUARANTEE), PB_NAME(BIO_C_GET_READ_REQUEST),
        PB_NAME(BIO_C_SHUTDOWN_WR), PB_NAME(BIO_C_NREAD0), PB_NAME(BIO_C_NREAD), PB_NAME(BIO_C_NWRITE0),
        PB_NAME(BIO_C_NWRITE), PB_NAME(BIO_C_RESET_READ_REQUEST), PB_NAME(BIO_C_SET_MD_CTX), PB_NAME(BIO_C_SET_PREFIX),
        PB_NAME(BIO_C_GET_PREFIX), PB_NAME(BIO_C_SET_SUFFIX), PB_NAME(BIO_C_GET_SUFFIX), PB_NAME(BIO_C_SET_EX_ARG),
        PB_NAME(BIO_C_GET_EX_ARG),
    };
    // clang-format on
    for (const pb::Name& known : commands)
        if (known.value == command) return known.name + std::string_view("BIO_").size();
    return nullptr;
}

// The caller's buffer must have room for any kind of address, such as a sockaddr_storage, since no
// size is passed in. The length is returned as the result of the control call, and the cookie code
// relies on its not being zero.
static long writePeer(const Link& link, void* sockaddr) {
    PB_CHECK( link.peer );
    PB_CHECK( sockaddr );
    int64_t length = 0;
    in___UdpAddressConvertToSockaddr(link.peer, sockaddr, &length);
    return length;
}

static long control(BIO* bio, int command, long, void* pointer) {
    Link& link = linkOf(bio);
    // The name is shown without its prefix, so BIO_CTRL_FLUSH appears as CTRL_FLUSH. The number
    // identifies commands that have no name here.
    if (link.isTraced) tr::line(link.trace, "[ins___DtlsBioCtrl()] %lc (%i)", nameOfCommand(command), command);
    BIO_clear_retry_flags(bio);
    switch (command) {
        // Writes are handed on at once, so there is nothing to flush. It must still report
        // success, or the handshake would fail.
        case BIO_CTRL_FLUSH: return 1;
        case BIO_CTRL_DGRAM_QUERY_MTU:
        case BIO_CTRL_DGRAM_GET_MTU:
        case BIO_CTRL_DGRAM_SET_MTU:
        // The size is fixed when the BIO is made, so a request to set it changes nothing and gets
        // the same answer. An option of 1200 yields 1200, and one of 70000 yields 65535.
        case BIO_CTRL_DGRAM_GET_FALLBACK_MTU: return link.mtu;
        case BIO_CTRL_DGRAM_GET_PEER: return writePeer(link, pointer);
        // Zero tells OpenSSL that the command is not supported.
        default: return 0;
    }
}

// OpenSSL calls this when the last reference to the BIO is freed. Deleting the Link releases the
// trace, the pipe and the peer.
static int destroy(BIO* bio) {
    delete static_cast<Link*>(BIO_get_data(bio));
    BIO_set_data(bio, nullptr);
    BIO_set_init(bio, false);
    return 1;
}

// Shared by all BIOs. It must outlive them, because freeing a BIO calls destroy through it.
static BIO_METHOD* method;

BIO* ins___DtlsBioCreate(InsStackOptions* opt, SSL* ssl, InsDtlsIo* io, InUdpAddress* optionalFixedPeer,
                         TrStream* trs) {
    PB_CHECK( opt );
    PB_CHECK( ssl );
    PB_CHECK( io );
    PB_CHECK( trs );
    BIO* bio = BIO_new(method);
    PB_CHECK( bio );
    auto* link = new Link{
        .trace = trs,
        .ssl = ssl,
        .io = io,
        .isTraced = bool(insStackOptionsDtlsDebug(opt)),
        .mtu = std::min(insStackOptionsDtlsMaxDatagram(opt), largestDatagram),
        .hasFixedPeer = optionalFixedPeer != nullptr,
        .peer = optionalFixedPeer,
    };
    BIO_set_data(bio, link);
    // OpenSSL refuses to read or write before this is set, so it comes after the Link is in place.
    BIO_set_init(bio, true);
    return bio;
}

void ins___DtlsBioStartup() {
    // The new index gives the BIO a type number that no other kind of BIO uses.
    method = BIO_meth_new(BIO_get_new_index(), "in__DtlsBioMethod");
    PB_CHECK( method );
    BIO_meth_set_read(method, readDatagram);
    BIO_meth_set_write(method, writeDatagram);
    BIO_meth_set_ctrl(method, control);
    BIO_meth_set_destroy(method, destroy);
}

// Leaves null behind, so a second shutdown frees nothing.
void ins___DtlsBioShutdown() { BIO_meth_free(std::exchange(method, nullptr)); }
