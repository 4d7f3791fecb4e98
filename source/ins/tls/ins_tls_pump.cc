// The data of an active TLS channel. The channel has no buffers for plain bytes: OpenSSL encrypts from the caller's
// memory, and keeps the rest of a record that the caller has no room for.
//
// While an alert is unset, the call that belongs to it has nothing to do, and the alert is registered for whatever may
// change that. So each step first unsets the alert, then registers it, then asks whether TCP has ended.
#include <algorithm>
#include "in/in.h"
#include "ins/tls/ins_tls_channel_imp.h"
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr.h"

constexpr int64_t timeToClose = 5000;  // in milliseconds

PbAlertable* ins::TlsAlert::unset(InTcpChannel* tcp) {
    pbAlertUnset(alert);
    if (!alertable) {
        alertable = pbAlertableCreateWithAlert(alert);
        signalable = pbSignalableCreateWithAlert(alert);
        inTcpChannelEndAddSignalable(tcp, signalable);
    }
    return alertable;
}

int64_t InsTlsChannelImp::send(const uint8_t* bytes, int64_t byteCount, bool suppressPayloadTrace) {
    wire.beginTurn();
    wire.flush();
    if (isShakingHands()) lookAhead();

    int64_t taken = 0;
    if (byteCount > 0 && isWritable())
        taken = write(bytes, std::min(byteCount, INS_TLS_CHANNEL_BLOCK_SIZE), suppressPayloadTrace);
    if (outcome.isOpen() && !isWritable()) lookAhead();
    updateSendAlert();
    return outcome.error.isSet() ? 0 : taken;
}

int64_t InsTlsChannelImp::receive(uint8_t* bytes, int64_t maxByteCount) {
    if (!receiveAlert.isSet()) return 0;
    wire.beginTurn();
    int64_t count = read(bytes, std::min(maxByteCount, INS_TLS_CHANNEL_BLOCK_SIZE));
    if (count > 0) tracePayload("[ins___TlsChannelImpReceive()] bytesReceived: %i", bytes, count, false);
    updateSendAlert();
    return count;
}

void InsTlsChannelImp::close() {
    wire.beginTurn();
    if (!isClosing) writeCloseNotify();
    lookAhead();
    updateSendAlert();
}

void InsTlsChannelImp::finish() {
    outcome.finish();
    letGo();
}

void InsTlsChannelImp::fail() {
    outcome.fail();
    letGo();
}

void InsTlsChannelImp::letGo() {
    wire.flush();  // OpenSSL may have written an alert that tells the peer why
    wire.finishSending();
    wire.letGo();
    sendAlert.set();
    receiveAlert.set();
}

// Also when the server has asked for a new handshake, which begins when all that came with the request has been read.
bool InsTlsChannelImp::isShakingHands() const { return SSL_in_init(ssl.get()) || SSL_renegotiate_pending(ssl.get()); }

// No more is encrypted while earlier bytes wait, so a peer that does not read costs one block. A new handshake is left
// to reading, which, unlike writing, can take data that arrives in the midst of it.
bool InsTlsChannelImp::isWritable() const {
    return outcome.isOpen() && !isClosing && wire.unsentCount() == 0 && !isShakingHands();
}

int64_t InsTlsChannelImp::write(const uint8_t* bytes, int64_t byteCount, bool suppressPayloadTrace) {
    ins::SslResult result = ins::call(SSL_write, ssl.get(), bytes, int(byteCount));
    if (result.error == SSL_ERROR_WANT_READ) return 0;
    if (result.error != SSL_ERROR_NONE) {
        ins::traceErrorQueue(trace, "[ins___TlsChannelImpOpensslRun()] SSL_write(): ");
        fail();
        return 0;
    }
    tracePayload("[ins___TlsChannelImpSend()] byteCount: %i", bytes, byteCount, suppressPayloadTrace);
    if (suppressPayloadTrace) wire.hideUnsentFromTrace();
    wire.flush();
    return byteCount;
}

// Reads until the room is full, and then looks one byte further. So it always finds out what comes next: more data,
// nothing for now, or the end.
int64_t InsTlsChannelImp::read(uint8_t* bytes, int64_t maxByteCount) {
    int64_t count = 0;
    ins::SslResult result = {0, SSL_ERROR_NONE};
    while (result.error == SSL_ERROR_NONE && count < maxByteCount) {
        result = ins::call(SSL_read, ssl.get(), bytes + count, int(maxByteCount - count));
        if (result.error == SSL_ERROR_NONE) count += result.value;
    }
    uint8_t nextByte;
    if (result.error == SSL_ERROR_NONE) result = ins::call(SSL_peek, ssl.get(), &nextByte, 1);

    switch (result.error) {
        case SSL_ERROR_NONE:
            wire.flush();
            receiveAlert.set();
            break;
        case SSL_ERROR_WANT_READ: waitForInput(); break;
        case SSL_ERROR_ZERO_RETURN: answerCloseNotify(); break;
        default: ins::traceErrorQueue(trace, "[ins___TlsChannelImpOpensslRun()] SSL_read(): "); fail();
    }
    return count;
}

// Lets OpenSSL work off what has arrived, up to the next byte for the owner.
void InsTlsChannelImp::lookAhead() { read(nullptr, 0); }

// OpenSSL can't do this in the midst of a new handshake. Reading gets that to its end, and then calls again. Nobody
// reads what comes behind the close_notify, such as the answer to a peer that asks for new keys: so it is thrown away.
void InsTlsChannelImp::writeCloseNotify() {
    isClosing = true;
    if (SSL_in_init(ssl.get())) return;
    ins::call(SSL_shutdown, ssl.get());
    SSL_set0_wbio(ssl.get(), BIO_new(BIO_s_null()));
    wire.flush();
}

bool InsTlsChannelImp::hasWrittenCloseNotify() const { return SSL_get_shutdown(ssl.get()) & SSL_SENT_SHUTDOWN; }

void InsTlsChannelImp::answerCloseNotify() {
    if (!isClosing) {
        tr::line(trace, "[ins___TlsChannelImpOpensslRun()] remote shutdown");
        writeCloseNotify();
    }
    finishClosing();
}

// All that has arrived is with the owner. Bytes that wait to be sent wake the receiver too, because the sender, whose
// bytes were all taken, has no reason to call again.
void InsTlsChannelImp::waitForInput() {
    if (isClosing && !hasWrittenCloseNotify()) writeCloseNotify();
    bool isFlushed = wire.flush();
    if (hasWrittenCloseNotify() && isFlushed && !closeTimer) finishSending();

    InTcpChannel* tcp = wire.tcp();
    PbAlertable* alertable = receiveAlert.unset(tcp);
    if (!wire.isCongested()) inTcpChannelReceiveAddAlertable(tcp, alertable);
    if (!isFlushed) inTcpChannelSendAddAlertable(tcp, alertable);
    if (closeTimer && !pbTimerScheduled(closeTimer)) return finishClosing();
    if (!inTcpChannelEnd(tcp) || wire.isTurnOver()) return;  // after a failed write, more may still be there to read
    if (closeTimer && !inTcpChannelError(tcp)) return finishClosing();
    tr::fail(trace, "[ins___TlsChannelImpOpensslRun()] TCP channel closed");
    fail();
}

// The peer may still be sending. If the socket were closed under that, the peer's system would get a reset, and throw
// away what the peer has not read yet.
void InsTlsChannelImp::finishSending() {
    wire.finishSending();
    closeTimer = pbTimerCreateWithAlert(receiveAlert.alert);
    pbTimerSchedule(closeTimer, timeToClose);
}

void InsTlsChannelImp::finishClosing() {
    if (wire.flush()) {
        tr::line(trace, "[ins___TlsChannelImpOpensslRun()] normal shutdown");
        finish();
    } else {
        tr::fail(trace, "[ins___TlsChannelImpOpensslRun()] bytesUnsent: %i", wire.unsentCount());
        fail();
    }
}

// While decrypted bytes wait, only the Receive that takes them can get a handshake further or find the end.
void InsTlsChannelImp::updateSendAlert() {
    if (!outcome.isOpen() || isWritable()) return sendAlert.set();

    InTcpChannel* tcp = wire.tcp();
    PbAlertable* alertable = sendAlert.unset(tcp);
    bool hasPlainBytes = SSL_pending(ssl.get()) > 0;
    if (wire.unsentCount() > 0) inTcpChannelSendAddAlertable(tcp, alertable);
    else if (!hasPlainBytes) inTcpChannelReceiveAddAlertable(tcp, alertable);
    if (!hasPlainBytes && inTcpChannelEnd(tcp)) sendAlert.set();
}

void InsTlsChannelImp::tracePayload(const char* format, const uint8_t* bytes, int64_t byteCount,
                                    bool isSuppressed) const {
    if (!trSystemAcceptsHighVolumeMessages()) return;
    Ref<PbBuffer> payload;
    if (!isSuppressed && !(tcpFlags & IN_TCP_FLAG_SUPPRESS_TRACE))
        payload = pbBufferCreateFromBytesCopy(bytes, byteCount);
    tr::message(trace, TR_MESSAGE_HIGH_VOLUME, payload, format, byteCount);
}
