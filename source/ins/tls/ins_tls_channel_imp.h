// The inside of a TLS channel, which three files share: ins_tls_handshake.cc takes it to Active, ins_tls_pump.cc moves
// its data from then on, and ins_tls_channel.cc holds the exported functions.
//
// Inside the monitor, the locks of the TCP channel, the validator, the timer and the alerts are taken.
#pragma once
#include "ins/base/ins_outcome.h"
#include "ins/context/ins_peer.h"
#include "ins/tls/ins_tls_channel.h"
#include "ins/tls/ins_tls_wire.h"
#include "pb/base/sync/pb_alert.h"

struct InsTlsOpensslCtx;
struct PbTimer;

namespace ins {
class TlsHandshake;

// The alert that tells the owner to send, or to receive. Once it has been unset, the end of TCP sets it too.
class TlsAlert {
    Ref<PbAlertable> alertable;  // both set the alert; most channels never need them for sending
    Ref<PbSignalable> signalable;

public:
    const Ref<PbAlert> alert = pbAlertCreate();

    bool isSet() const { return pbAlertIsSet(alert); }

    void set() const {
        if (!isSet()) pbAlertSet(alert);
    }

    // Returns what is to be registered with the readiness that the alert now waits for.
    PbAlertable* unset(InTcpChannel* tcp);
};
}  // namespace ins

struct InsTlsChannelImp : pb::Object<InsTlsChannelImp, ins___sort_INS___TLS_CHANNEL_IMP> {
    const Ref<TrStream> trace;
    const Ref<InsStack> stack;
    const Ref<InsTlsOpensslCtx> context;
    const Ref<CryX509Session> x509Session;
    const ins::Demands demands;
    const Ref<InStack> inStack;
    const Ref<InQosStack> qosStack;
    const Ref<InMapStack> mapStack;
    const Ref<InFilter> filter;
    const Ref<InTcpAddress> localAddress;
    const Ref<InTcpAddress> remoteAddress;
    const int64_t tcpFlags;

    const Ref<PbMonitor> monitor = pbMonitorCreate();
    ins::Outcome outcome;
    ins::TlsAlert sendAlert;
    ins::TlsAlert receiveAlert;
    ins::TlsWire wire PB_GUARDED_BY(monitor);
    ins::Ssl ssl PB_GUARDED_BY(monitor);
    ins::Peer peer PB_GUARDED_BY(monitor);
    ins::Verdict verdict PB_GUARDED_BY(monitor);
    bool isClosing PB_GUARDED_BY(monitor) = false;   // no more is taken from the owner
    Ref<PbTimer> closeTimer PB_GUARDED_BY(monitor);  // null until all that was written has left

    // Deletes itself when it is over, and leaves null here. Until then its process holds the channel.
    ins::TlsHandshake* handshake PB_GUARDED_BY(monitor) = nullptr;

    InsTlsChannelImp(InsStack* stack, InsTlsOpensslCtx* context, int64_t mode, InsPolicy* optionalPolicy,
                     InTcpChannel* tcpChannel, TrStream* trace);

    // In ins_tls_handshake.cc.
    void startHandshake() PB_REQUIRES(monitor);
    void cancelHandshake() PB_REQUIRES(monitor);

    // In ins_tls_pump.cc. The channel must be open.
    int64_t send(const uint8_t* bytes, int64_t byteCount, bool suppressPayloadTrace) PB_REQUIRES(monitor);
    int64_t receive(uint8_t* bytes, int64_t maxByteCount) PB_REQUIRES(monitor);
    void close() PB_REQUIRES(monitor);
    void finish() PB_REQUIRES(monitor);
    void fail() PB_REQUIRES(monitor);

private:
    bool isShakingHands() const PB_REQUIRES(monitor);
    bool isWritable() const PB_REQUIRES(monitor);
    int64_t write(const uint8_t* bytes, int64_t byteCount, bool suppressPayloadTrace) PB_REQUIRES(monitor);
    int64_t read(uint8_t* bytes, int64_t maxByteCount) PB_REQUIRES(monitor);
    void lookAhead() PB_REQUIRES(monitor);
    void writeCloseNotify() PB_REQUIRES(monitor);
    bool hasWrittenCloseNotify() const PB_REQUIRES(monitor);
    void answerCloseNotify() PB_REQUIRES(monitor);
    void waitForInput() PB_REQUIRES(monitor);
    void finishSending() PB_REQUIRES(monitor);
    void finishClosing() PB_REQUIRES(monitor);
    void letGo() PB_REQUIRES(monitor);
    void updateSendAlert() PB_REQUIRES(monitor);
    void tracePayload(const char* format, const uint8_t* bytes, int64_t byteCount, bool isSuppressed) const;
};
