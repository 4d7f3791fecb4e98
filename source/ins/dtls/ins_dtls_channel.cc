/*
 * Offers a DTLS connection to callers as a handle around an implementation object that does its
 * work in a process of its own. Calls that want something done, such as sending or terminating,
 * leave a buffer or a flag and then schedule that process; they don't run the protocol themselves.
 * Results travel back through signals, a receive queue, and fields that are copied under the
 * monitor. Releasing the last handle terminates the connection, even while something else still
 * holds the implementation.
 */
#include "ins/dtls/ins_dtls_channel.h"
#include "ins/dtls/ins_dtls_channel_imp.h"
#include "ins/dtls/ins_dtls_session.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/exec/pb_process.h"
#include "tr/tr.h"

// Creation and start are separate steps, so that a failed start can be reported as null; the
// reference then drops the object.
New<InsDtlsChannelImp> ins___DtlsChannelImpTryCreate(InsDtlsSessionImp* sessImp, InsPolicy* optionalPolicy,
                                                     InUdpAddress* remoteAddress, SSL* optionalSsl,
                                                     TrAnchor* optionalAnchor) {
    PB_CHECK( sessImp );
    PB_CHECK( remoteAddress );
    Ref imp = pb::make<InsDtlsChannelImp>(sessImp, optionalPolicy, remoteAddress, optionalSsl, optionalAnchor);
    if (!imp->tryStart()) return nullptr;
    return imp;
}

void ins___DtlsChannelImpTerminate(InsDtlsChannelImp* imp) {
    PB_CHECK( imp );
    // Only the first call gets past this, so an explicit terminate followed by the release of the
    // handle leaves one line in the trace. The flag is set before the process is scheduled, so
    // that the run it causes will see it.
    if (imp->shallTerminate.exchange(true)) return;
    tr::line(imp->trace, "[ins___DtlsChannelImpTerminate()]");
    pbProcessSchedule(imp->process);
}

struct InsDtlsChannel : pb::Object<InsDtlsChannel, ins___sort_INS_DTLS_CHANNEL> {
    // Keeps the session alive for as long as a caller holds the channel.
    const Ref<InsDtlsSession> session;
    const Ref<InsDtlsChannelImp> imp;

    InsDtlsChannel(InsDtlsSession* session, InsDtlsChannelImp* imp) : session(session), imp(imp) {}

    // The reference to the implementation is still held here, since members are released after the
    // body.
    ~InsDtlsChannel() { ins___DtlsChannelImpTerminate(imp); }
};

PB_DEFINE_TYPE(InsDtlsChannel, insDtlsChannel, ins, INS_DTLS_CHANNEL);

// Checks for null on behalf of the functions below. The result is valid only while the caller
// holds the channel.
static InsDtlsChannelImp& impOf(InsDtlsChannel* chan) {
    PB_CHECK( chan );
    return *chan->imp;
}

// For an implementation that has already been started. From here on, the handle decides when it
// ends.
New<InsDtlsChannel> ins___DtlsChannelCreate(InsDtlsSession* sess, InsDtlsChannelImp* imp) {
    PB_CHECK( sess );
    PB_CHECK( imp );
    return pb::make<InsDtlsChannel>(sess, imp);
}

New<InsDtlsChannel> insDtlsChannelTryCreate(InsDtlsSession* sess, InsPolicy* optionalPolicy,
                                            InUdpAddress* remoteAddress, TrAnchor* optionalAnchor) {
    // The implementation is given the inner session object, while the handle keeps the public one.
    Ref<InsDtlsSessionImp> sessImp = ins___DtlsSessionImp(sess);
    Ref imp = ins___DtlsChannelImpTryCreate(sessImp, optionalPolicy, remoteAddress, nullptr, optionalAnchor);
    return imp ? ins___DtlsChannelCreate(sess, imp) : nullptr;
}

void insDtlsChannelTraceCompleteAnchor(InsDtlsChannel* chan, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(chan).trace);
}

// What never changes.

New<InsDtlsSession> insDtlsChannelSession(InsDtlsChannel* chan) {
    PB_CHECK( chan );
    return chan->session;
}

// Needs no monitor, like the other getters of this group, because the demands stay as they were at
// creation.
int64_t insDtlsChannelMode(InsDtlsChannel* chan) { return impOf(chan).demands.mode; }

New<InsPolicy> insDtlsChannelPolicy(InsDtlsChannel* chan) { return impOf(chan).demands.policy; }

int insDtlsChannelHasPolicy(InsDtlsChannel* chan) { return impOf(chan).demands.policy != nullptr; }

New<InUdpAddress> insDtlsChannelRemoteAddress(InsDtlsChannel* chan) { return impOf(chan).remoteAddress; }

// Signals.

PB_EVENT(insDtlsChannel, chan, Active, imp->outcome.active);
PB_EVENT(insDtlsChannel, chan, End, imp->outcome.end);
PB_EVENT(insDtlsChannel, chan, Error, imp->outcome.error);
PB_UPDATE(insDtlsChannel, chan, Update, imp->updateSignal, imp->monitor);

// The last handshake.

template <class T> static T get(InsDtlsChannel* chan, T InsDtlsChannelImp::*field) {
    InsDtlsChannelImp& imp = impOf(chan);
    // A later handshake can replace these fields while a caller reads them. The copy is complete
    // before the guard lets go, and its references keep the objects alive afterwards.
    pb::Guard guard(imp.monitor);
    return imp.*field;
}

// The parts of one copy belong together. Two separate calls may see different handshakes, so a
// caller that asks whether there is a certificate and then fetches it should still expect null.
static ins::Peer peerOf(InsDtlsChannel* chan) { return get(chan, &InsDtlsChannelImp::peer); }

New<CryX509Certificate> insDtlsChannelPeerCertificate(InsDtlsChannel* chan) { return peerOf(chan).certificate; }

int insDtlsChannelHasPeerCertificate(InsDtlsChannel* chan) { return peerOf(chan).certificate != nullptr; }

New<CryX509Certificates> insDtlsChannelVerifiedCertificateChain(InsDtlsChannel* chan) {
    return peerOf(chan).verifiedChain;
}

int insDtlsChannelHasVerifiedCertificateChain(InsDtlsChannel* chan) { return peerOf(chan).verifiedChain != nullptr; }

int insDtlsChannelSessionReused(InsDtlsChannel* chan) { return peerOf(chan).isResumed; }

New<InsDtlsSrtpSetup> insDtlsChannelDtlsSrtpSetup(InsDtlsChannel* chan) {
    return get(chan, &InsDtlsChannelImp::srtpSetup);
}

int insDtlsChannelHasDtlsSrtpSetup(InsDtlsChannel* chan) { return get(chan, &InsDtlsChannelImp::srtpSetup) != nullptr; }

int insDtlsChannelCheckSans(InsDtlsChannel* chan, CryX509Sans* sans) {
    // Works on a copy, so the check of the names runs without holding the monitor.
    ins::Verdict verdict = get(chan, &InsDtlsChannelImp::verdict);
    PB_CHECK( sans );
    return verdict.checkSans(sans);
}

// Data.

static void tracePayload(TrStream* trace, const char* format, PbBuffer* buffer) {
    // Asked first, because this runs for each buffer and such messages are seldom wanted.
    if (trSystemAcceptsHighVolumeMessages())
        tr::message(trace, TR_MESSAGE_HIGH_VOLUME, buffer, format, pbBufferLength(buffer));
}

void insDtlsChannelSend(InsDtlsChannel* chan, PbBuffer* buffer) {
    InsDtlsChannelImp& imp = impOf(chan);
    PB_CHECK( buffer );
    tracePayload(imp.trace, "[ins___DtlsChannelImpSend()] bytesSent: %i", buffer);
    // After the end, data is dropped without an error, though the trace line above has been
    // written. A caller that needs to know has to watch the end signal.
    if (imp.outcome.end.isSet()) return;
    imp.sendQueue.write(buffer);
    // Comes after the write, so that the process finds the buffer when it runs. The caller doesn't
    // wait for the data to be encrypted or sent.
    pbProcessSchedule(imp.process);
}

New<PbBuffer> insDtlsChannelReceive(InsDtlsChannel* chan) {
    InsDtlsChannelImp& imp = impOf(chan);
    Ref<PbBuffer> buffer = imp.receiveQueue.read();
    // An empty queue gives null and leaves no trace, so polling doesn't fill it.
    if (buffer) tracePayload(imp.trace, "[ins___DtlsChannelImpReceive()] bytesReceived: %i", buffer);
    return buffer;
}

void insDtlsChannelReceiveAddAlertable(InsDtlsChannel* chan, PbAlertable* alertable) {
    // Registers with the alert of the very queue that insDtlsChannelReceive reads from.
    pbAlertAddAlertable(impOf(chan).receiveQueue.alert, alertable);
}

void insDtlsChannelReceiveDelAlertable(InsDtlsChannel* chan, PbAlertable* alertable) {
    pbAlertDelAlertable(impOf(chan).receiveQueue.alert, alertable);
}

// Does the same as releasing the last handle, but the channel can still be queried afterwards.
void insDtlsChannelTerminate(InsDtlsChannel* chan) { ins___DtlsChannelImpTerminate(&impOf(chan)); }
