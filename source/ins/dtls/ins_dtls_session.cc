// The monitor also makes halting and adding to the listen queue exclude each other. It is never held while a channel is
// made or freed, because both enter it. The listening connection belongs to the process.
#include "ins/dtls/ins_dtls_session.h"
#include <map>
#include "cry/cry.h"
#include "in/in.h"
#include "ins/base/ins_mode.h"
#include "ins/context/ins_dtls_openssl_ctx.h"
#include "ins/context/ins_peer.h"
#include "ins/dtls/ins_dtls_bio.h"
#include "ins/dtls/ins_dtls_channel.h"
#include "ins/dtls/ins_queue.h"
#include "ins/srtp/ins_dtls_srtp_options.h"
#include "ins/stack/ins_stack.h"
#include "pb/pb.h"
#include "tr/tr.h"

constexpr int maxDatagramsInRun = 256;  // then the other processes of the worker have their turn

// Takes in all datagrams of a session and sorts them by sender. Those of a known peer go into its
// channel's pipe; the others go to the listening connection, which is handed to a new channel once
// its peer has returned the cookie. The handle and the channels hold references to this object, so
// it may outlive the handle.
struct InsDtlsSessionImp : pb::Object<InsDtlsSessionImp, ins___sort_INS___DTLS_SESSION_IMP> {
    const Ref<TrStream> trace = tr::stream("INS_DTLS_SESSION");
    const Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_HIGH, run, this, "ins___DtlsSessionImpProcessFunc");
    const Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);
    // Once this is set no address can be registered any more. hasEnded follows when the last
    // registered pipe is gone.
    pb::Latch terminating;
    pb::Latch hasEnded;

    // Set before the first run.
    Ref<InsStack> stack;
    int64_t flags = 0;
    Ref<InStack> inStack;
    Ref<InsDtlsSrtpOptions> srtpOptions;
    Ref<InUdpChannel> udpChannel;  // either this,
    Ref<InsDtlsIo> io;             // or this

    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<InsDtlsOpensslCtx> latestContext PB_GUARDED_BY(monitor);  // of the stack
    // One entry for each channel that holds its address. That the map is empty is what lets a
    // terminating session end.
    std::map<Ref<InUdpAddress>, Ref<InsDtlsIo>> channelPipes PB_GUARDED_BY(monitor);
    // Each channel in here holds a reference to this session, a cycle that is broken only by
    // taking the channel out.
    ins::Queue<InsDtlsChannelImp> listenQueue;

    Ref<InsDtlsIo> listeningPipe;  // only a server has one
    ins::Ssl listeningSsl;         // made for the first stranger, and handed to the channel of the first that passes

    static void run(PbObj* argument);
    Ref<InsDtlsOpensslCtx> presentContext();
    void route(InUdpPacket* packet);
    void answerStranger(InUdpAddress* sender);
    ins::Ssl createListeningSsl(InsDtlsOpensslCtx* context) const;
    void offerChannel(InUdpAddress* peer, ins::Ssl ssl);
    void halt();
    void end(const char* text);
};

PB_DEFINE_TYPE(InsDtlsSessionImp, ins___DtlsSessionImp, ins, INS___DTLS_SESSION_IMP);

// The stack's context, or the one before while the stack has none. The peer of a call has been told the fingerprint of
// the first certificate, so a session for SRTP keeps that.
Ref<InsDtlsOpensslCtx> InsDtlsSessionImp::presentContext() {
    // The stack is asked before the monitor is entered, which then guards nothing but the
    // replacement.
    Ref<InsDtlsOpensslCtx> present = ins___StackDtlsOpensslCtx(stack);
    pb::Guard guard(monitor);
    bool isFixed = srtpOptions && latestContext;
    if (present && !isFixed) pb::replace(latestContext, present);
    // Once set, this never becomes null again. tryCreate gives up a session that has no context at
    // the start, so later callers can count on one.
    return latestContext;
}

void InsDtlsSessionImp::run(PbObj* argument) {
    InsDtlsSessionImp* imp = ins___DtlsSessionImpFrom(argument);
    for (int i = 0; i < maxDatagramsInRun; ++i) {
        Ref<InUdpPacket> packet =
            imp->io ? ins___DtlsIoReceiveRead(imp->io) : inUdpChannelReceive(imp->udpChannel, PB_INT_MAX);
        // The alert is asked for only when the source is found empty. On a pipe it fires at once
        // if a datagram has come in between, so none is left lying.
        if (!packet) {
            if (imp->io) ins___DtlsIoReceiveReadAddAlertable(imp->io, imp->alertable);
            else inUdpChannelReceiveAddAlertable(imp->udpChannel, imp->alertable);
            return;
        }
        imp->route(packet);
    }
    // Every turn brought a datagram, so more may be waiting. No alert was asked for, and without
    // this the process would not run again.
    pbProcessSchedule(imp->process);
}

void InsDtlsSessionImp::route(InUdpPacket* packet) {
    Ref<InUdpAddress> sender = inUdpPacketRemoteAddress(packet);
    Ref<InsDtlsIo> pipe;
    {
        pb::Guard guard(monitor);
        auto known = channelPipes.find(sender);
        // The reference keeps the pipe alive after the monitor is left, even if the channel
        // unregisters before the packet is written.
        if (known != channelPipes.end()) pipe = known->second;
    }
    if (pipe) return insDtlsIoReceiveWrite(pipe, packet);
    // A session that is only a client drops the datagrams of senders it does not know.
    if (!listeningPipe) return;

    // The BIO refuses a read now and then. The datagram must not stay behind and be taken for the next sender's.
    insDtlsIoReceiveWrite(listeningPipe, packet);
    while (ins___DtlsIoReceiveReadable(listeningPipe)) answerStranger(sender);
}

// OpenSSL answers a hello with a cookie, and keeps nothing of it. It returns 0 for that and for rubbish, and 1 for a
// hello that brings the right cookie back.
void InsDtlsSessionImp::answerStranger(InUdpAddress* sender) {
    Ref<InsDtlsOpensslCtx> context = presentContext();
    // The connection is also made anew when the context has changed, for example with a new
    // certificate, so that the next peer is not served with the old one.
    if (!listeningSsl || SSL_get_SSL_CTX(listeningSsl.get()) != ins___DtlsOpensslCtxPeekOpensslSslCtx(context))
        listeningSsl = createListeningSsl(context);
    // DTLSv1_listen fills this in, but nothing reads it: the sender is known from the packet.
    std::unique_ptr<BIO_ADDR, ins::Freeing<BIO_ADDR_free>> reportedSender(BIO_ADDR_new());
    PB_CHECK( reportedSender );
    ins::SslResult result = ins::call(DTLSv1_listen, listeningSsl.get(), reportedSender.get());
    if (result.value < 0) {
        ins::traceFailedCall(trace, "ins___DtlsSessionImpProcessFunc", "DTLSv1_listen", result);
        listeningSsl = nullptr;
        // A packet left behind would make the loop in route try it again with a new connection,
        // and again after each failure.
        Ref<InUdpPacket> dropped = ins___DtlsIoReceiveRead(listeningPipe);  // if the failure came before the read
    }
    // A datagram that is no proper hello may leave entries in the thread's error queue, where they
    // could be taken for those of a later call.
    ERR_clear_error();

    while (Ref<InUdpPacket> answer = insDtlsIoSendRead(listeningPipe)) ins___DtlsSessionImpChannelIoSend(this, answer);
    // The connection holds the hello that brought the cookie, and the channel's SSL_accept goes on
    // from there. Moving it leaves listeningSsl empty, so the next stranger gets a new one.
    if (result.value > 0) offerChannel(sender, std::move(listeningSsl));
}

ins::Ssl InsDtlsSessionImp::createListeningSsl(InsDtlsOpensslCtx* context) const {
    ins::Ssl ssl(SSL_new(ins___DtlsOpensslCtxPeekOpensslSslCtx(context)));
    PB_CHECK_AS("imp->srvSsl", ssl);
    ins::Demands demands = {ins___DtlsOpensslCtxOptions(context), INS_MODE_SERVER, nullptr};
    // Returning 1 lets the handshake go on whatever OpenSSL finds wrong with the path. The channel
    // looks at the peer after the handshake in either case.
    SSL_verify_cb acceptAnyPath = [](int, X509_STORE_CTX*) { return 1; };
    SSL_set_verify(ssl.get(), demands.verifyMode(), demands.acceptsAnyPath() ? acceptAnyPath : nullptr);
    if (srtpOptions) ins___DtlsSrtpOptionsConfigureSsl(srtpOptions, ssl.get());
    // There is no remote address yet, as datagrams of different strangers come through this pipe.
    // The channel later puts in a BIO for its own pipe and peer.
    BIO* bio = ins___DtlsBioCreate(demands.options, ssl.get(), listeningPipe, nullptr, trace);
    SSL_set_bio(ssl.get(), bio, bio);
    return ssl;
}

// After a halt nobody would take the channel from the queue, and it would hold the session for ever.
void InsDtlsSessionImp::offerChannel(InUdpAddress* peer, ins::Ssl ssl) {
    Ref<InsDtlsChannelImp> channel = ins___DtlsChannelImpTryCreate(this, nullptr, peer, ssl.release(), nullptr);
    // The session may have begun to terminate, or a client channel may have taken the address
    // since route looked for it. The connection is gone in that case too.
    if (!channel) return;
    {
        pb::Guard guard(monitor);
        // halt sets the process to halted inside the same monitor. Either the channel is in the
        // queue before halt empties it, or the halt is seen here.
        if (!pbProcessHalted(process)) return listenQueue.write(channel);
    }
    ins___DtlsChannelImpTerminate(channel);
}

// The process is halted first, so that nothing is added once the queue has been emptied. The
// channels are released outside of the monitor, because their destructors enter it to unregister.
void InsDtlsSessionImp::halt() {
    tr::line(trace, "[ins___DtlsSessionImpHalt()]");
    {
        pb::Guard guard(monitor);
        pbProcessHalt(process);
    }
    while (Ref<InsDtlsChannelImp> channel = listenQueue.read()) ins___DtlsChannelImpTerminate(channel);
}

// Reached only once, with the monitor held: nothing registers after terminating is set, so either
// Terminate finds no pipe or the last Unregister removes it.
void InsDtlsSessionImp::end(const char* text) {
    tr::line(trace, text);
    hasEnded.set();
}

// For the channels.

void ins___DtlsSessionImpTraceCompleteAnchor(InsDtlsSessionImp* imp, TrAnchor* anchor) {
    PB_CHECK( imp );
    trAnchorComplete(anchor, imp->trace);
}

New<InsDtlsOpensslCtx> ins___DtlsSessionImpDtlsOpensslCtx(InsDtlsSessionImp* imp) {
    PB_CHECK( imp );
    return imp->presentContext();
}

PB_GET(ins___DtlsSessionImp, imp, DtlsSrtpOptions, srtpOptions);
PB_EVENT(ins___DtlsSessionImp, imp, Terminating, terminating);

int ins___DtlsSessionImpChannelIoReceiveTryRegister(InsDtlsSessionImp* imp, InUdpAddress* remoteAddress,
                                                    InsDtlsIo* io) {
    PB_CHECK( imp );
    PB_CHECK( remoteAddress );
    PB_CHECK( io );
    pb::Guard guard(imp->monitor);
    // Terminating is asked first, so that a session about to end gets no new entry. If the address
    // is taken, try_emplace leaves the present pipe alone and its second is false.
    return !imp->terminating.isSet() && imp->channelPipes.try_emplace(remoteAddress, io).second;
}

void ins___DtlsSessionImpChannelIoReceiveUnregister(InsDtlsSessionImp* imp, InUdpAddress* remoteAddress,
                                                    InsDtlsIo* io) {
    PB_CHECK( imp );
    PB_CHECK( remoteAddress );
    PB_CHECK( io );
    pb::Guard guard(imp->monitor);
    auto known = imp->channelPipes.find(remoteAddress);
    // A channel that was refused the address calls this as well when it is freed. Its pipe is not
    // the registered one, so the entry of the channel that holds the address stays.
    if (known == imp->channelPipes.end() || known->second != io) return;
    imp->channelPipes.erase(known);
    if (imp->terminating.isSet() && imp->channelPipes.empty())
        imp->end("[ins___DtlsSessionImpChannelIoReceiveUnregister()] End.");
}

void ins___DtlsSessionImpChannelIoSend(InsDtlsSessionImp* imp, InUdpPacket* pkt) {
    PB_CHECK( imp );
    PB_CHECK( pkt );
    if (imp->io) ins___DtlsIoSendWrite(imp->io, pkt);
    else inUdpChannelSend(imp->udpChannel, pkt);
}

// The handle.

struct InsDtlsSession : pb::Object<InsDtlsSession, ins___sort_INS_DTLS_SESSION> {
    const Ref<InsDtlsSessionImp> imp = pb::make<InsDtlsSessionImp>();

    // The inside of a channel refers to imp and not to this handle, so imp can live on. Without
    // the halt its process would keep receiving, and channels that nobody has fetched would keep
    // it alive.
    ~InsDtlsSession() { imp->halt(); }
};

PB_DEFINE_TYPE(InsDtlsSession, insDtlsSession, ins, INS_DTLS_SESSION);

static InsDtlsSessionImp& impOf(InsDtlsSession* sess) {
    PB_CHECK( sess );
    return *sess->imp;
}

// The caller gets a reference of its own, so the result stays valid after the handle is released.
New<InsDtlsSessionImp> ins___DtlsSessionImp(InsDtlsSession* sess) { return New(pb::retain(&impOf(sess))); }

// A session that still lacks its source of datagrams, or null.
static Ref<InsDtlsSession> tryCreate(InsStack* stack, int64_t flags, InStack* inStack,
                                     InsDtlsSrtpOptions* optionalSrtpOptions, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    PB_CHECK( inStack );
    Ref sess = pb::make<InsDtlsSession>();
    InsDtlsSessionImp& imp = *sess->imp;
    imp.stack = stack;
    imp.flags = insDtlsFlagsNormalize(flags);
    imp.inStack = inStack;
    imp.srtpOptions = optionalSrtpOptions;
    if (flags & INS_DTLS_FLAG_SERVER) imp.listeningPipe = insDtlsIoCreate();

    trAnchorComplete(optionalAnchor, imp.trace);
    tr::line(imp.trace, "[ins___DtlsSessionImpCreate()] flags: %~s", insDtlsFlagsToString(flags));
    insStackTraceCompleteAnchor(stack, tr::anchor(imp.trace, TR_ANCHOR_ON));
    inStackTraceCompleteAnchor(inStack, tr::anchor(imp.trace, TR_ANCHOR_USES));
    // This also fills latestContext. With SRTP options it fixes the context for the life of the
    // session.
    Ref<InsDtlsOpensslCtx> context = imp.presentContext();
    if (!context) {
        tr::fail(imp.trace, "[ins___DtlsSessionImpCreate()]  ins___StackDtlsOpensslCtx(): null");
        // Returning null releases the handle, whose destructor halts the process before it has
        // ever run.
        return nullptr;
    }
    ins___DtlsOpensslCtxTraceCompleteAnchor(context, tr::anchor(imp.trace, TR_ANCHOR_USES));
    if (optionalSrtpOptions) tr::set(imp.trace, "insDtlsSrtpOptions", insDtlsSrtpOptionsStore(optionalSrtpOptions));
    return sess;
}

New<InsDtlsSession> insDtlsSessionTryCreateWithUdpChannel(InsStack* stack, int64_t flags, InUdpChannel* udpChannel,
                                                          InsDtlsSrtpOptions* optionalSrtpOptions,
                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( udpChannel );
    Ref sess = tryCreate(stack, flags, Ref(inUdpChannelStack(udpChannel)), optionalSrtpOptions, optionalAnchor);
    if (!sess) return nullptr;
    sess->imp->udpChannel = udpChannel;
    inUdpChannelTraceCompleteAnchor(udpChannel, tr::anchor(sess->imp->trace, TR_ANCHOR_USES));
    // Comes last, because the run reads the source and the other fields without a lock and they
    // all have to be in place.
    pbProcessSchedule(sess->imp->process);
    return sess;
}

New<InsDtlsSession> insDtlsSessionTryCreateWithIo(InsStack* stack, int64_t flags, InStack* inStack, InsDtlsIo* io,
                                                  InsDtlsSrtpOptions* optionalSrtpOptions, TrAnchor* optionalAnchor) {
    PB_CHECK( io );
    Ref sess = tryCreate(stack, flags, inStack, optionalSrtpOptions, optionalAnchor);
    if (!sess) return nullptr;
    sess->imp->io = io;
    pbProcessSchedule(sess->imp->process);
    return sess;
}

void insDtlsSessionTraceCompleteAnchor(InsDtlsSession* sess, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(sess).trace);
}

New<InsStack> insDtlsSessionStack(InsDtlsSession* sess) { return impOf(sess).stack; }

int64_t insDtlsSessionFlags(InsDtlsSession* sess) { return impOf(sess).flags; }

New<InStack> insDtlsSessionInStack(InsDtlsSession* sess) { return impOf(sess).inStack; }

// Null for a session made with a pipe, just as insDtlsSessionIo gives null for one made with a UDP
// channel.
New<InUdpChannel> insDtlsSessionUdpChannel(InsDtlsSession* sess) { return impOf(sess).udpChannel; }

int insDtlsSessionHasUdpChannel(InsDtlsSession* sess) { return impOf(sess).udpChannel != nullptr; }

New<InsDtlsIo> insDtlsSessionIo(InsDtlsSession* sess) { return impOf(sess).io; }

int insDtlsSessionHasIo(InsDtlsSession* sess) { return impOf(sess).io != nullptr; }

New<InsDtlsSrtpOptions> insDtlsSessionDtlsSrtpOptions(InsDtlsSession* sess) { return impOf(sess).srtpOptions; }

int insDtlsSessionHasDtlsSrtpOptions(InsDtlsSession* sess) { return impOf(sess).srtpOptions != nullptr; }

New<CryX509Certificate> insDtlsSessionCertificate(InsDtlsSession* sess) {
    // Without SRTP options this can move on to a newer context of the stack, so two calls may give
    // different certificates.
    Ref<CryX509Session> x509Session = ins___DtlsOpensslCtxCryX509Session(impOf(sess).presentContext());
    Ref<CryX509Identity> identity = cryX509SessionIdentity(x509Session);
    return identity ? cryX509IdentityCertificate(identity) : nullptr;
}

// The Ref takes over the reference that the call returns and releases it after the comparison.
int insDtlsSessionHasCertificate(InsDtlsSession* sess) { return Ref(insDtlsSessionCertificate(sess)) != nullptr; }

New<InsDtlsChannel> insDtlsSessionListen(InsDtlsSession* sess) {
    Ref<InsDtlsChannelImp> channel = impOf(sess).listenQueue.read();
    // Null when no peer waits. Otherwise the channel, which has been running since it was offered,
    // now gets its handle.
    return channel ? ins___DtlsChannelCreate(sess, channel) : nullptr;
}

void insDtlsSessionListenAddAlertable(InsDtlsSession* sess, PbAlertable* alertable) {
    pbAlertAddAlertable(impOf(sess).listenQueue.alert, alertable);
}

void insDtlsSessionListenDelAlertable(InsDtlsSession* sess, PbAlertable* alertable) {
    pbAlertDelAlertable(impOf(sess).listenQueue.alert, alertable);
}

// Only sets the latch, which wakes the registered channels; each closes by itself. The process
// goes on receiving, so that the answers to their close_notify still arrive. Channels in the
// listen queue count too: the end waits until they have been taken out and released.
void insDtlsSessionTerminate(InsDtlsSession* sess) {
    InsDtlsSessionImp& imp = impOf(sess);
    pb::Guard guard(imp.monitor);
    // A second call must not reach the end again.
    if (imp.terminating.isSet()) return;
    tr::line(imp.trace, "[ins___DtlsSessionImpTerminate()]");
    imp.terminating.set();
    if (imp.channelPipes.empty()) imp.end("[ins___DtlsSessionImpTerminate()] End.");
}

PB_EVENT(insDtlsSession, sess, End, imp->hasEnded);
