/*
 * Offers a TLS connection over a TCP channel to callers on any thread. Creation takes the stack's
 * present context, opens or adopts a TCP channel, and starts the handshake from the constructor of
 * the imp; success and failure later show in the signals of the outcome. Sending, receiving,
 * closing and reading the peer's data go through the monitor of the imp, while what the
 * constructor fixes is read without it. Data moves only while the outcome is open.
 */
#include "ins/tls/ins_tls_channel.h"
#include <algorithm>
#include "cry/cry.h"
#include "in/in.h"
#include "ins/base/ins_policy.h"
#include "ins/context/ins_tls_openssl_ctx.h"
#include "ins/stack/ins_stack.h"
#include "ins/tls/ins_tls_channel_imp.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/sys/pb_int.h"
#include "tr/tr.h"

PB_DEFINE_TYPE(InsTlsChannelImp, ins___TlsChannelImp, ins, INS___TLS_CHANNEL_IMP);

InsTlsChannelImp::InsTlsChannelImp(InsStack* stack, InsTlsOpensslCtx* context, int64_t mode, InsPolicy* optionalPolicy,
                                   InTcpChannel* tcpChannel, TrStream* trace)
    : trace(trace),
      stack(stack),
      context(context),
      x509Session(ins___TlsOpensslCtxCryX509Session(context)),
      demands{ins___TlsOpensslCtxOptions(context), mode, optionalPolicy},
      inStack(inTcpChannelStack(tcpChannel)),
      qosStack(inTcpChannelQosStack(tcpChannel)),
      mapStack(inTcpChannelMapStack(tcpChannel)),
      filter(inTcpChannelFilter(tcpChannel)),
      localAddress(inTcpChannelLocalAddress(tcpChannel)),
      remoteAddress(inTcpChannelRemoteAddress(tcpChannel)),
      tcpFlags(inTcpChannelFlags(tcpChannel)),
      wire(tcpChannel) {
    // The policy is turned into a store only when the trace system takes messages, which saves
    // that work otherwise.
    if (optionalPolicy && trSystemAcceptsMessages()) tr::set(trace, "insPolicy", insPolicyStore(optionalPolicy));
    pb::Guard guard(monitor);
    // Comes last, since the handshake relies on the fields set above.
    startHandshake();
}

// Begins the end of a connection in whatever state it is. A running handshake is cancelled first,
// and the outcome is tested after that, so the test sees what the cancelling left: an open channel
// is closed, any other just gives up its TCP channel.
static void terminate(InsTlsChannelImp& imp) PB_REQUIRES(imp.monitor) {
    if (imp.handshake) imp.cancelHandshake();
    if (imp.outcome.isOpen()) imp.close();
    else imp.wire.letGo();
}

// The handle that callers hold. Its destructor, not that of the imp, ends the connection, so the
// end does not wait for other references to the imp.
struct InsTlsChannel : pb::Object<InsTlsChannel, ins___sort_INS_TLS_CHANNEL> {
    const Ref<InsTlsChannelImp> imp;

    explicit InsTlsChannel(const auto&... args) : imp(pb::make<InsTlsChannelImp>(args...)) {}

    // Nobody is left to take an orderly close to its end.
    ~InsTlsChannel() {
        pb::Guard guard(imp->monitor);
        terminate(*imp);
        // Still open means that the close has begun but not ended. With bytes unsent the
        // connection counts as failed, since they are lost; with 0 left it ends normally.
        if (!imp->outcome.isOpen()) return;
        if (imp->wire.unsentCount() > 0) imp->fail();
        else imp->finish();
    }
};

PB_DEFINE_TYPE(InsTlsChannel, insTlsChannel, ins, INS_TLS_CHANNEL);

// The one null check for the functions below. The reference is good only as long as the caller
// keeps the channel.
static InsTlsChannelImp& impOf(InsTlsChannel* chan) {
    PB_CHECK( chan );
    return *chan->imp;
}

// Creation.

static New<TrStream> createTrace(InsStack* stack, TrAnchor* optionalAnchor) {
    // Made before the context and the TCP channel, so that a failure to get either is reported on
    // the channel's own trace.
    Ref<TrStream> trace = tr::stream("INS_TLS_CHANNEL", optionalAnchor);
    insStackTraceCompleteAnchor(stack, tr::anchor(trace, TR_ANCHOR_ON));
    trStreamSetPayloadTypeCstr(trace, "PB_BUFFER", -1);
    return trace;
}

// Takes the context that the stack has at this moment; the channel stays with it when the stack
// builds another. The creator is named in the message because two functions share this one.
static New<InsTlsOpensslCtx> takeContext(InsStack* stack, TrStream* trace, const char* creator) {
    Ref<InsTlsOpensslCtx> context = ins___StackTlsOpensslCtx(stack);
    if (context) ins___TlsOpensslCtxTraceCompleteAnchor(context, tr::anchor(trace, TR_ANCHOR_USES));
    else tr::fail(trace, "[%lc()] ins___StackTlsOpensslCtx(): null", creator);
    return context;
}

// Opens the TCP connection itself and is therefore the client. Null means that there was no
// context or no TCP channel, with the reason on the trace. A channel that is returned has merely
// started its handshake, so a caller must still watch Active, End and Error.
New<InsTlsChannel> insTlsChannelTryCreate(InsStack* stack, InsPolicy* optionalPolicy, InStack* inStack,
                                          InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                          InFilter* optionalFilter, int64_t optionalLocalPort,
                                          InTcpAddress* remoteAddress, int64_t tcpFlags, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( inStack );
    Ref<TrStream> trace = createTrace(stack, optionalAnchor);
    Ref<InsTlsOpensslCtx> context = takeContext(stack, trace, "ins___TlsChannelImpTryCreate");
    // Tested before the TCP channel is created, so that no connection is opened in vain.
    if (!context) return nullptr;

    Ref<InTcpChannel> tcpChannel =
        inTcpChannelTryCreate(inStack, optionalQosStack, optionalMapStack, optionalFilter, optionalLocalPort,
                              remoteAddress, tcpFlags, tr::anchor(trace, TR_ANCHOR_USES));
    if (!tcpChannel) {
        tr::fail(trace, "[ins___TlsChannelImpTryCreate()] inTcpChannelTryCreate(): null");
        return nullptr;
    }
    return pb::make<InsTlsChannel>(stack, context, INS_MODE_CLIENT, optionalPolicy, tcpChannel, trace);
}

// Runs TLS over a TCP channel that exists already, in either mode, as a server needs for
// connections it has accepted. From here on the TLS channel must be the sole reader and writer:
// bytes taken or added by others would break the record stream.
New<InsTlsChannel> insTlsChannelTryCreateWithTcpChannel(InsStack* stack, int64_t mode, InsPolicy* optionalPolicy,
                                                        InTcpChannel* tcpChannel, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( INS_MODE_OK( mode ) );
    PB_CHECK( tcpChannel );
    Ref<TrStream> trace = createTrace(stack, optionalAnchor);
    Ref<InsTlsOpensslCtx> context = takeContext(stack, trace, "ins___TlsChannelImpTryCreateWithTcpChannel");
    if (!context) return nullptr;

    // Waits until the context is certain, so that a refused call leaves no mark on the caller's
    // TCP channel.
    inTcpChannelTraceCompleteAnchor(tcpChannel, tr::anchor(trace, TR_ANCHOR_USES));
    return pb::make<InsTlsChannel>(stack, context, mode, optionalPolicy, tcpChannel, trace);
}

void insTlsChannelTraceCompleteAnchor(InsTlsChannel* chan, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(chan).trace);
}

// What never changes.

New<InsStack> insTlsChannelStack(InsTlsChannel* chan) { return impOf(chan).stack; }

// The options that the context was built with. Those of the stack may be newer.
New<InsStackOptions> insTlsChannelOptions(InsTlsChannel* chan) { return impOf(chan).demands.options; }

int64_t insTlsChannelMode(InsTlsChannel* chan) { return impOf(chan).demands.mode; }

New<InsPolicy> insTlsChannelPolicy(InsTlsChannel* chan) { return impOf(chan).demands.policy; }

int insTlsChannelHasPolicy(InsTlsChannel* chan) { return impOf(chan).demands.policy != nullptr; }

New<InStack> insTlsChannelInStack(InsTlsChannel* chan) { return impOf(chan).inStack; }

New<InQosStack> insTlsChannelQosStack(InsTlsChannel* chan) { return impOf(chan).qosStack; }

int insTlsChannelHasQosStack(InsTlsChannel* chan) { return impOf(chan).qosStack != nullptr; }

New<InMapStack> insTlsChannelMapStack(InsTlsChannel* chan) { return impOf(chan).mapStack; }

int insTlsChannelHasMapStack(InsTlsChannel* chan) { return impOf(chan).mapStack != nullptr; }

New<InFilter> insTlsChannelFilter(InsTlsChannel* chan) { return impOf(chan).filter; }

int insTlsChannelHasFilter(InsTlsChannel* chan) { return impOf(chan).filter != nullptr; }

New<InTcpAddress> insTlsChannelLocalAddress(InsTlsChannel* chan) { return impOf(chan).localAddress; }

New<InTcpAddress> insTlsChannelRemoteAddress(InsTlsChannel* chan) { return impOf(chan).remoteAddress; }

int64_t insTlsChannelTcpFlags(InsTlsChannel* chan) { return impOf(chan).tcpFlags; }

// Signals.

PB_EVENT(insTlsChannel, chan, Active, imp->outcome.active);
PB_EVENT(insTlsChannel, chan, End, imp->outcome.end);
PB_EVENT(insTlsChannel, chan, Error, imp->outcome.error);

// Speaks of the session behind this channel's context, not of the stack's present one. Once set, a
// new channel is needed to use the new identity, since this one keeps its context.
int insTlsChannelIdentityChanged(InsTlsChannel* chan) { return cryX509SessionIdentityChanged(impOf(chan).x509Session); }

void insTlsChannelIdentityChangedAddSignalable(InsTlsChannel* chan, PbSignalable* signalable) {
    cryX509SessionIdentityChangedAddSignalable(impOf(chan).x509Session, signalable);
}

void insTlsChannelIdentityChangedDelSignalable(InsTlsChannel* chan, PbSignalable* signalable) {
    cryX509SessionIdentityChangedDelSignalable(impOf(chan).x509Session, signalable);
}

// Like the identity: the session is fixed at creation, so no monitor is needed here or for the
// signalables.
int insTlsChannelTrustChanged(InsTlsChannel* chan) { return cryX509SessionTrustChanged(impOf(chan).x509Session); }

void insTlsChannelTrustChangedAddSignalable(InsTlsChannel* chan, PbSignalable* signalable) {
    cryX509SessionTrustChangedAddSignalable(impOf(chan).x509Session, signalable);
}

void insTlsChannelTrustChangedDelSignalable(InsTlsChannel* chan, PbSignalable* signalable) {
    cryX509SessionTrustChangedDelSignalable(impOf(chan).x509Session, signalable);
}

// The mapping.

New<InTcpChannel> ins___TlsChannelTcpChannel(InsTlsChannel* chan) {
    InsTlsChannelImp& imp = impOf(chan);
    pb::Guard guard(imp.monitor);
    // The reference is taken under the monitor, so the TCP channel stays alive for the caller even
    // if the wire lets it go right after. Null once it has.
    return Ref(imp.wire.tcp());
}

int insTlsChannelMapped(InsTlsChannel* chan) {
    // The monitor is free again before the TCP channel is called, so its own locking cannot
    // interlock with ours.
    Ref<InTcpChannel> tcp = ins___TlsChannelTcpChannel(chan);
    return tcp && inTcpChannelMapped(tcp);
}

void insTlsChannelMappedAddSignalable(InsTlsChannel* chan, PbSignalable* signalable) {
    // Without a TCP channel nothing is registered and the caller is not told; insTlsChannelMapped
    // is then false as well.
    if (Ref<InTcpChannel> tcp = ins___TlsChannelTcpChannel(chan)) inTcpChannelMappedAddSignalable(tcp, signalable);
}

void insTlsChannelMappedDelSignalable(InsTlsChannel* chan, PbSignalable* signalable) {
    if (Ref<InTcpChannel> tcp = ins___TlsChannelTcpChannel(chan)) inTcpChannelMappedDelSignalable(tcp, signalable);
}

New<InTcpAddress> insTlsChannelMappedLocalAddress(InsTlsChannel* chan) {
    Ref<InTcpChannel> tcp = ins___TlsChannelTcpChannel(chan);
    return tcp ? inTcpChannelMappedLocalAddress(tcp) : nullptr;
}

// The peer.

template <class T> static T get(InsTlsChannel* chan, T ins::Peer::*field) {
    // Copies the field under the monitor. For the references this means that the caller gets one
    // of its own, which later changes to the peer do not touch.
    InsTlsChannelImp& imp = impOf(chan);
    pb::Guard guard(imp.monitor);
    return imp.peer.*field;
}

New<CryX509Certificate> insTlsChannelPeerCertificate(InsTlsChannel* chan) { return get(chan, &ins::Peer::certificate); }

int insTlsChannelHasPeerCertificate(InsTlsChannel* chan) { return get(chan, &ins::Peer::certificate) != nullptr; }

New<CryX509Certificates> insTlsChannelPeerCertificateChain(InsTlsChannel* chan) {
    return get(chan, &ins::Peer::sentChain);
}

int insTlsChannelHasPeerCertificateChain(InsTlsChannel* chan) { return get(chan, &ins::Peer::sentChain) != nullptr; }

New<CryX509Certificates> insTlsChannelVerifiedCertificateChain(InsTlsChannel* chan) {
    return get(chan, &ins::Peer::verifiedChain);
}

int insTlsChannelHasVerifiedCertificateChain(InsTlsChannel* chan) {
    return get(chan, &ins::Peer::verifiedChain) != nullptr;
}

int insTlsChannelSessionReused(InsTlsChannel* chan) { return get(chan, &ins::Peer::isResumed); }

int insTlsChannelCheckSans(InsTlsChannel* chan, CryX509Sans* sans) {
    InsTlsChannelImp& imp = impOf(chan);
    PB_CHECK( sans );
    pb::Guard guard(imp.monitor);
    // Before Active is set the answer is false whatever the names are, because the verdict on the
    // peer is not to be relied on until the handshake is through.
    return imp.outcome.active.isSet() && imp.verdict.checkSans(sans);
}

// Data.

int64_t insTlsChannelSend(InsTlsChannel* chan, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    return ins___TlsChannelSend(chan, buf, byteOffset, byteCount, PB_FALSE);
}

// Takes one block at most and returns how much was accepted, so a caller with more must advance
// its offset by the result and call again.
int64_t ins___TlsChannelSend(InsTlsChannel* chan, PbBuffer* buf, int64_t byteOffset, int64_t byteCount,
                             int suppressPayloadTrace) {
    PB_CHECK( chan );
    PB_CHECK( buf );
    PB_CHECK( byteOffset >= 0 );
    PB_CHECK( byteCount >= 0 );
    // Must precede the sum below: an offset of INT64_MAX and a count of 1 would overflow, which is
    // undefined for signed numbers.
    PB_CHECK( PB_INT_ADD_OK( byteOffset, byteCount ) );
    // Cut before the check against the buffer's length, so that check covers just the bytes that
    // this call can read.
    byteCount = std::min(byteCount, INS_TLS_CHANNEL_BLOCK_SIZE);
    PB_CHECK( byteOffset + byteCount <= pbBufferLength( buf ) );
    return ins___TlsChannelSendBytes(chan, pbBufferBacking(buf) + byteOffset, byteCount, suppressPayloadTrace);
}

// Passes the whole count on, without the cut to one block that ins___TlsChannelSend makes. A null
// pointer is fine when the count is 0.
int64_t ins___TlsChannelSendBytes(InsTlsChannel* chan, const uint8_t* bytes, int64_t byteCount,
                                  int suppressPayloadTrace) {
    InsTlsChannelImp& imp = impOf(chan);
    PB_CHECK( byteCount >= 0 );
    PB_CHECK( bytes || !byteCount );
    pb::Guard guard(imp.monitor);
    // An ended channel answers 0 and does not fail, so the signals End and Error, not the count,
    // tell that it is over.
    return imp.outcome.isOpen() ? imp.send(bytes, byteCount, suppressPayloadTrace) : 0;
}

// Appends what has arrived to the caller's buffer. It is read into a local block first, so the
// monitor is not held while the buffer grows or is replaced by a copy.
int64_t insTlsChannelReceive(InsTlsChannel* chan, Ref<PbBuffer>* buf, int64_t optionalMaxByteCount) {
    PB_CHECK( chan );
    PB_CHECK( buf );
    PB_CHECK( *buf );
    PB_CHECK( optionalMaxByteCount >= -1 );
    PB_CHECK( optionalMaxByteCount <= pbBufferSpace( *buf ) );
    // -1 asks for all the room there is: with 100 bytes of space it becomes 100, which the next
    // call still limits to the size of the block.
    int64_t maxByteCount = optionalMaxByteCount == -1 ? pbBufferSpace(*buf) : optionalMaxByteCount;
    uint8_t block[INS_TLS_CHANNEL_BLOCK_SIZE];
    int64_t count = ins___TlsChannelReceiveBytes(chan, block, std::min(maxByteCount, INS_TLS_CHANNEL_BLOCK_SIZE));
    // With nothing received the caller's reference stays as it was.
    if (count > 0) pbBufferAppendBytes(buf, block, count);
    return count;
}

int64_t ins___TlsChannelReceiveBytes(InsTlsChannel* chan, uint8_t* bytes, int64_t maxByteCount) {
    InsTlsChannelImp& imp = impOf(chan);
    PB_CHECK( maxByteCount >= 0 );
    PB_CHECK( bytes || !maxByteCount );
    pb::Guard guard(imp.monitor);
    return imp.outcome.isOpen() ? imp.receive(bytes, maxByteCount) : 0;
}

void insTlsChannelSendAddAlertable(InsTlsChannel* chan, PbAlertable* alertable) {
    // The alert is reached without the monitor, unlike the data calls, so adding a waiter is not
    // held up by a send or receive in progress.
    pbAlertAddAlertable(impOf(chan).sendAlert.alert, alertable);
}

void insTlsChannelSendDelAlertable(InsTlsChannel* chan, PbAlertable* alertable) {
    pbAlertDelAlertable(impOf(chan).sendAlert.alert, alertable);
}

void insTlsChannelReceiveAddAlertable(InsTlsChannel* chan, PbAlertable* alertable) {
    pbAlertAddAlertable(impOf(chan).receiveAlert.alert, alertable);
}

void insTlsChannelReceiveDelAlertable(InsTlsChannel* chan, PbAlertable* alertable) {
    pbAlertDelAlertable(impOf(chan).receiveAlert.alert, alertable);
}

// Stops after terminate, unlike the destructor: an outcome that is still open is left to settle,
// and the caller can keep the channel until End or Error is set.
void insTlsChannelTerminate(InsTlsChannel* chan) {
    InsTlsChannelImp& imp = impOf(chan);
    pb::Guard guard(imp.monitor);
    terminate(imp);
}
