/*
 * Drives one DTLS connection as a state machine inside a process. A run repeats a flight that is
 * due, steps until the state stays the same, follows OpenSSL's repeat timer and passes what
 * OpenSSL has written to the session. Connect or Accept leads to Handshake, then through Validate,
 * if there is a certificate, to Active; a later handshake goes from Active back to Handshake.
 * OpenSSL's callback fills the completion in the midst of a call, and the states look at it
 * afterwards. The peer, the verdict and the SRTP setup are shared with other threads under the
 * monitor. After construction, tryStart has to be called to set the process going.
 */
#include "ins/dtls/ins_dtls_channel_imp.h"
#include <algorithm>
#include "cry/cry.h"
#include "in/in.h"
#include "ins/base/ins_policy.h"
#include "ins/context/ins_dtls_openssl_ctx.h"
#include "ins/dtls/ins_dtls_bio.h"
#include "ins/dtls/ins_dtls_session.h"
#include "ins/options/ins_stack_options.h"
#include "ins/srtp/ins_dtls_srtp_options.h"
#include "ins/srtp/ins_dtls_srtp_setup.h"
#include "pb/pb.h"
#include "tr/tr.h"

// The most plaintext that one record can hold, so a buffer of this size takes any record in a
// single SSL_read.
constexpr int maxRecordSize = SSL3_RT_MAX_PLAIN_LENGTH;

// In milliseconds.
constexpr int64_t terminateTime = 1000;
// The shortest wait before a new handshake, however small the configured interval, and also the
// pause between two looks while the client may still lack the last flight.
constexpr int64_t leastRenegotiateDelay = 1000;
constexpr int64_t renegotiateJitter = 100;
// The due time is worked out anew in each run and wavers by rounding and by the time the run
// takes. Up to this difference the timer is left as it is.
constexpr int64_t repeatTimeTolerance = 50;
constexpr int64_t longestRepeatDelay = 60'000;  // of OpenSSL
// The waits double, 1 + 2 + 4 + 8 = 15 s, which leaves one second for the fourth repeat to arrive.
constexpr int64_t lastFlightTime = 16'000;      // a client that lacks it asks for it after 1, 3, 7 and 15 s

static int channelSlot = -1;  // where an SSL keeps its channel

// Has to run before the first channel is made: the constructor stores the channel in this slot,
// and onInfo reads it back.
void ins___DtlsChannelImpStartup() {
    channelSlot = SSL_get_ex_new_index(0, nullptr, nullptr, nullptr, nullptr);
    PB_CHECK_AS("ins___DtlsChannelImpOpensslExDataIndex >= 0", channelSlot >= 0);
}

// Must come after the last channel's OpenSSL call, because onInfo would otherwise look into slot
// -1. A later startup takes a new slot.
void ins___DtlsChannelImpShutdown() { channelSlot = -1; }

PB_DEFINE_TYPE(InsDtlsChannelImp, ins___DtlsChannelImp, ins, INS___DTLS_CHANNEL_IMP);

// Takes over optionalSsl. Members are initialised in the order of the class, where the process
// stands before the alertable, the signalable and the timer that are bound to it.
InsDtlsChannelImp::InsDtlsChannelImp(InsDtlsSessionImp* session, InsPolicy* optionalPolicy, InUdpAddress* remoteAddress,
                                     SSL* optionalSsl, TrAnchor* optionalAnchor)
    : trace(tr::stream("INS_DTLS_CHANNEL")),
      process(pb___ProcessCreate(PB_PROCESS_PRIORITY_HIGH, run, this, "ins___DtlsChannelImpProcessFunc")),
      session(session),
      context(ins___DtlsSessionImpDtlsOpensslCtx(session)),
      srtpOptions(ins___DtlsSessionImpDtlsSrtpOptions(session)),
      demands{ins___DtlsOpensslCtxOptions(context), optionalSsl ? INS_MODE_SERVER : INS_MODE_CLIENT, optionalPolicy},
      remoteAddress(remoteAddress),
      pipe(insDtlsIoCreate()),
      alertable(pbAlertableCreateWithProcess(process)),
      signalable(pbSignalableCreateWithProcess(process)),
      ssl(optionalSsl),
      state(optionalSsl ? Accept : Connect),
      repeatTimer(pbTimerCreateWithProcess(process)) {
    trAnchorComplete(optionalAnchor, trace);
    ins___DtlsSessionImpTraceCompleteAnchor(session, tr::anchor(trace, TR_ANCHOR_WITHIN));
    ins___DtlsOpensslCtxTraceCompleteAnchor(context, tr::anchor(trace, TR_ANCHOR_USES));
    trStreamSetPayloadTypeCstr(trace, "PB_BUFFER", -1);
    if (trSystemAcceptsMessages()) {
        tr::line(trace, "[ins___DtlsChannelImpCreate()] mode: %~s", insModeToString(demands.mode));
        tr::line(trace, "[ins___DtlsChannelImpCreate()] remoteAddress: %o", remoteAddress);
        if (optionalPolicy) tr::set(trace, "insPolicy", insPolicyStore(optionalPolicy));
    }

    // A server's connection holds the client's hello already. Only its BIO is replaced.
    if (!ssl) configureClient();
    BIO* bio = ins___DtlsBioCreate(demands.options, ssl.get(), pipe, remoteAddress, trace);
    // With the same BIO for both directions SSL_set_bio takes over one reference, so the SSL alone
    // frees it. It also frees the BIO that a listening connection had, which read from the
    // session's pipe.
    SSL_set_bio(ssl.get(), bio, bio);
    // Must be there before the first handshake call, since onInfo uses the pointer without a
    // check. It holds no reference; the channel owns the SSL.
    SSL_set_ex_data(ssl.get(), channelSlot, this);
    SSL_set_info_callback(ssl.get(), onInfo);
}

// The first SSL_connect builds the hello, so all this has to be set before. A server's connection
// has been configured by the session.
void InsDtlsChannelImp::configureClient() {
    ssl.reset(SSL_new(ins___DtlsOpensslCtxPeekOpensslSslCtx(context)));
    PB_CHECK_AS("imp->intSsl", ssl);
    demands.setServerName(ssl.get());
    // A null callback leaves that of the context in place.
    SSL_set_verify(ssl.get(), demands.verifyMode(), nullptr);
    if (srtpOptions) ins___DtlsSrtpOptionsConfigureSsl(srtpOptions, ssl.get());
}

// Also runs for a channel whose tryStart has failed and which has registered nothing. Giving up
// the address may be what lets a terminating session end.
InsDtlsChannelImp::~InsDtlsChannelImp() {
    ins___DtlsSessionImpTerminatingDelSignalable(session, signalable);
    ins___DtlsSessionImpChannelIoReceiveUnregister(session, remoteAddress, pipe);
}

bool InsDtlsChannelImp::tryStart() {
    if (!ins___DtlsSessionImpChannelIoReceiveTryRegister(session, remoteAddress, pipe)) {
        pbProcessHalt(process);
        return false;
    }
    // A session that begins to terminate just before this line is not missed, because the first
    // run asks for it too.
    ins___DtlsSessionImpTerminatingAddSignalable(session, signalable);
    pbProcessSchedule(process);
    return true;
}

void InsDtlsChannelImp::say(const char* text) const { tr::line(trace, text); }

// Only traces and names the next state. The outcome is set later, in finish.
InsDtlsChannelImp::State InsDtlsChannelImp::fail(const char* text) const {
    tr::fail(trace, text);
    return Error;
}

// What OpenSSL tells from inside its calls.

void InsDtlsChannelImp::onInfo(const SSL* ssl, int where, int) {
    // Runs inside the OpenSSL calls that the process makes, so it may use the private fields
    // without a lock.
    auto* imp = static_cast<InsDtlsChannelImp*>(SSL_get_ex_data(ssl, channelSlot));
    if (where & SSL_CB_HANDSHAKE_START) {
        imp->say("[ins___DtlsChannelImpOpensslInfoCallback()] SSL_CB_HANDSHAKE_START");
        // A handshake has begun, so no other needs to be asked for. The timer is made anew when
        // this one completes.
        imp->renegotiateTimer = nullptr;
    }
    if (where & SSL_CB_HANDSHAKE_DONE) {
        imp->say("[ins___DtlsChannelImpOpensslInfoCallback()] SSL_CB_HANDSHAKE_DONE");
        // A completion taken here would send the channel to Handshake and have the old peer judged
        // again.
        if (SSL_renegotiate_pending(ssl)) return;  // a server has only sent its request for a new handshake
        // Until then renegotiate holds back, unless readRecords gets data and sets this to zero.
        imp->lastFlightDeadline = pbTimestamp() + lastFlightTime;
        imp->startRenegotiateTimer();
        imp->completion = imp->takeCompletion();
    }
}

// Only a server asks for a new handshake. OpenSSL refuses a client that does, and requests that cross block each other.
void InsDtlsChannelImp::startRenegotiateTimer() {
    // An interval of -1 turns this off. With 5000 the delay lies within 100 ms of five seconds;
    // with 500 it would be 600 at most and is raised to 1000. The saturating sum keeps a huge
    // interval from overflowing.
    int64_t interval = insStackOptionsDtlsRenegotiateInterval(demands.options);
    if (interval == -1 || demands.mode != INS_MODE_SERVER) return;
    int64_t jitter = pbRandomNonNegativeIntRange(0, 2 * renegotiateJitter) - renegotiateJitter;
    int64_t delay = std::max(pbIntAddSaturating(interval, jitter), leastRenegotiateDelay);
    tr::line(trace, "[ins___DtlsChannelImpOpensslInfoCallback()] starting renegotiate timer: %i ms", delay);
    renegotiateTimer = pbTimerCreateWithProcess(process);
    pbTimerSchedule(renegotiateTimer, delay);
}

// What the peer has not sent again stays from the handshake before.
InsDtlsChannelImp::Completion InsDtlsChannelImp::takeCompletion() const {
    Completion taken;
    {
        // Only the copy is made inside the monitor; the certificates are converted outside of it.
        pb::Guard guard(monitor);
        taken.peer = peer;
    }
    taken.peer.isResumed = SSL_session_reused(ssl.get());
    // The get0 functions lend what the SSL owns and may replace in the next handshake, so the
    // chain and the certificate are turned into objects of our own.
    if (STACK_OF(X509)* chain = SSL_get0_verified_chain(ssl.get())) {
        taken.peer.verifiedChain = cry___X509CertificatesTryCreateFromOpensslStackOfX509(chain);
        if (!taken.peer.verifiedChain)
            taken.failure =
                "[ins___DtlsChannelImpStateHandshake()] cry___X509CertificatesTryCreateFromOpensslStackOfX509(): null";
    }
    if (X509* certificate = SSL_get0_peer_certificate(ssl.get())) {
        taken.peer.certificate = cry___X509CertificateTryCreateFromOpensslX509Copy(certificate);
        if (!taken.peer.certificate)
            taken.failure =
                "[ins___DtlsChannelImpStateHandshake()] cry___X509CertificateTryCreateFromOpensslX509Copy(): null";
    }
    // With SRTP options a handshake that yields no keys counts as failed, even if OpenSSL is
    // content. A later failure overwrites the text of an earlier one, as one is enough to refuse
    // the peer.
    if (srtpOptions) {
        taken.srtpSetup = ins___DtlsSrtpSetupTryCreateFromOpensslSsl(ssl.get(), demands.mode);
        if (!taken.srtpSetup)
            taken.failure = "[ins___DtlsChannelImpStateHandshake()] ins___DtlsSrtpSetupTryCreateFromSsl(): null";
    }
    return taken;
}

// The process.

void InsDtlsChannelImp::run(PbObj* argument) {
    // Datagrams, timers, signals and senders all wake the process here without telling which it
    // was, so each run looks at everything.
    InsDtlsChannelImp& imp = *ins___DtlsChannelImpFrom(argument);
    // The exchange makes sure that the line is traced once, although the session stays terminating
    // in later runs.
    if (ins___DtlsSessionImpTerminating(imp.session) && !imp.shallTerminate.exchange(true))
        imp.say("[ins___DtlsChannelImpProcessFunc()] ins___DtlsSessionImpTerminating(): true");

    // When this sets Error, step returns Error as well, and the loop below ends at once.
    if (!imp.tryRepeatFlight()) imp.state = Error;
    // Nothing wakes the process for a mere change of state, so a run goes on, for example from
    // Accept through Handshake to Validate, until a state has to wait.
    for (State next = imp.step(); next != imp.state; next = imp.step()) imp.state = next;
    // Comes after the steps, because a flight sent there starts OpenSSL's timer or moves it. The
    // comparison relies on End and Error being last in the enum.
    if (imp.state < End && !imp.tryFollowRepeatTime()) imp.state = Error;

    // A peer that is refused after its handshake takes itself to be accepted, unless it is told.
    if (imp.state == Error && !SSL_in_init(imp.ssl.get())) ins::call(SSL_shutdown, imp.ssl.get());
    // Whatever OpenSSL wrote in this run, the close_notify from above too, lies in the pipe. It
    // has to go out before finish, after which there is no further run.
    while (Ref<InUdpPacket> packet = insDtlsIoSendRead(imp.pipe))
        ins___DtlsSessionImpChannelIoSend(imp.session, packet);
    if (imp.state >= End) return imp.finish();
    // The alert wakes only once, so it is asked for again in each run. It fires at once if a
    // datagram has come since the last read. Validate waits for the validator's signal instead.
    if (imp.state != Validate) ins___DtlsIoReceiveReadAddAlertable(imp.pipe, imp.alertable);  // Validate reads nothing
}

// A state that returns itself waits for the next wake-up.
InsDtlsChannelImp::State InsDtlsChannelImp::step() {
    switch (state) {
        case Connect: return shakeHands(SSL_connect, "SSL_connect", "ins___DtlsChannelImpStateConnect");
        case Accept: return shakeHands(SSL_accept, "SSL_accept", "ins___DtlsChannelImpStateAccept");
        case Handshake: return checkHandshake();
        case Validate: return validate();
        case Active: return active();
        case Terminate: return terminate();
        default: return state;
    }
}

InsDtlsChannelImp::State InsDtlsChannelImp::shakeHands(int (*function)(SSL*), const char* functionName,
                                                       const char* reporter) {
    ins::SslResult result = ins::call(function, ssl.get());
    // Terminate goes before the result of the call, even if the handshake has just completed.
    if (shallTerminate) {
        tr::line(trace, "[%lc()] extTerminate: true", reporter);
        return Terminate;
    }
    if (result.error == SSL_ERROR_WANT_READ) return state;

    // checkHandshake takes the completion without asking whether there is one, so success without
    // it counts as an error.
    bool hasSucceeded = result.error == SSL_ERROR_NONE && completion;
    if (hasSucceeded) tr::line(trace, "[%lc()] success", reporter);
    else ins::traceFailedCall(trace, reporter, functionName, result);
    tr::set(trace, "insDtlsHandshakeSucceeded", hasSucceeded);
    return hasSucceeded ? Handshake : Error;
}

// Only the profile: the keys must not reach a trace.
static void traceSrtpSetup(TrStream* trace, InsDtlsSrtpSetup* setup) {
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "profile", Ref(insDtlsSrtpProfilesToString(insDtlsSrtpSetupProfile(setup))));
    tr::set(trace, "insDtlsSrtpSetup", store);
}

InsDtlsChannelImp::State InsDtlsChannelImp::checkHandshake() {
    // Emptied at once, because active would otherwise send the channel back here.
    Completion taken = *std::exchange(completion, std::nullopt);
    if (taken.failure) return fail(taken.failure);
    Completion exchanged = taken;  // and then the one before, which is freed outside of the monitor
    {
        pb::Guard guard(monitor);
        std::swap(peer, exchanged.peer);
        std::swap(srtpSetup, exchanged.srtpSetup);
    }
    // Traced before the checks, so that the trace shows the certificate of a refused peer too.
    if (taken.srtpSetup) traceSrtpSetup(trace, taken.srtpSetup);
    ins::traceCertificate(trace, "insDtlsPeerCertificate", taken.peer.certificate);
    ins::traceChain(trace, "insDtlsVerifiedCertificateChain", taken.peer.verifiedChain);
    tr::set(trace, "insDtlsSessionReused", taken.peer.isResumed);

    if (taken.peer.isResumed && !demands.acceptsResumption())
        return fail("[ins___DtlsChannelImpStateHandshake()] INS_STACK_FLAG_DISABLE_SESSION_REUSE");
    // A later handshake without a certificate still has the one from before, through
    // takeCompletion. So this holds only if no handshake of this channel has shown one.
    if (!taken.peer.certificate) return checkAnonymousPeer();
    if (!taken.peer.hasCheckedPath())
        return fail("[ins___DtlsChannelImpStateHandshake()] no verified certificate chain");

    Ref<CryX509Session> x509Session = ins___DtlsOpensslCtxCryX509Session(context);
    // Kept apart from the verdict's validator, which stands for the peer accepted before until
    // acceptPeer puts this one in its place.
    validator = demands.createValidator(taken.peer, x509Session, Ref(inUdpAddressAddress(remoteAddress)), trace);
    cryX509ValidatorEndAddSignalable(validator, signalable);
    return Validate;
}

InsDtlsChannelImp::State InsDtlsChannelImp::checkAnonymousPeer() {
    say("[ins___DtlsChannelImpStateHandshake()] no peer certificate");
    if (!demands.acceptsNoCertificate()) return Error;
    say("[ins___DtlsChannelImpStateHandshake()] client certificate not requested");
    return acceptPeer();
}

// Nothing is read or written meanwhile: datagrams wait in the pipe and records in the send queue.
// A wish to terminate is looked at once the state is Active.
InsDtlsChannelImp::State InsDtlsChannelImp::validate() {
    if (!cryX509ValidatorEnd(validator)) return Validate;
    if (cryX509ValidatorError(validator))
        return fail("[ins___DtlsChannelImpStateValidate()] certificate validation failed");
    return acceptPeer();
}

InsDtlsChannelImp::State InsDtlsChannelImp::acceptPeer() {
    {
        // The verdict, the active latch and the update signal change together, so whoever is woken
        // and enters the monitor finds the new verdict.
        pb::Guard guard(monitor);
        verdict.isAccepted = true;
        pb::replace(verdict.validator, std::move(validator));
        outcome.active.set();
        pb::renew(updateSignal);
    }
    // The record came with the new handshake and is given to the reader only now that its peer is
    // accepted.
    if (Ref<PbBuffer> record = std::move(withheldRecord)) receiveQueue.write(record);
    return Active;
}

InsDtlsChannelImp::State InsDtlsChannelImp::active() {
    // A timer that exists but is no longer scheduled has expired.
    if (renegotiateTimer && !pbTimerScheduled(renegotiateTimer)) renegotiate();
    bool isLastRun = shallTerminate;  // asked first, so that what was sent before Terminate is in the queue
    State afterReading = readRecords();
    if (afterReading == Error) return Error;
    // The new peer has to be judged before anything is written to it, so the send queue waits.
    if (completion) return Handshake;
    // Done even if the peer has closed and afterReading is Terminate: what waits is still written
    // before terminate answers.
    State afterWriting = writeRecords();
    if (afterWriting != Active) return afterWriting;
    if (!isLastRun) return afterReading;
    say("[ins___DtlsChannelImpStateActive()] extTerminate: true");
    return Terminate;
}

// A new handshake takes the place of the last flight of the one before, which the client may still lack. Data shows
// that it does not. A client that has only media to send shows nothing.
void InsDtlsChannelImp::renegotiate() {
    // With an interval of 5 s and a client that sends no data, this looks again each second and
    // asks for the handshake only after 16 s.
    if (pbTimestamp() < lastFlightDeadline) return pbTimerSchedule(renegotiateTimer, leastRenegotiateDelay);
    say("[ins___DtlsChannelImpStateActive()] renegotiate timer expired");
    renegotiateTimer = nullptr;
    // Only notes the wish. OpenSSL sends the request in the next call that reads or writes, here
    // the SSL_read that follows in readRecords.
    if (!SSL_renegotiate_pending(ssl.get())) SSL_renegotiate(ssl.get());
}

// Reading also drives a new handshake, and stops when one has completed.
InsDtlsChannelImp::State InsDtlsChannelImp::readRecords() {
    uint8_t bytes[maxRecordSize];
    while (!completion) {
        ins::SslResult result = ins::call(SSL_read, ssl.get(), bytes, maxRecordSize);
        if (result.error == SSL_ERROR_WANT_READ) break;
        if (result.error == SSL_ERROR_ZERO_RETURN) {
            say("[ins___DtlsChannelImpStateActive()] SSL_read(): SSL_ERROR_ZERO_RETURN");
            return Terminate;
        }
        if (result.error != SSL_ERROR_NONE) {
            ins::traceFailedCall(trace, "ins___DtlsChannelImpStateActive", "SSL_read", result);
            return Error;
        }
        lastFlightDeadline = 0;
        Ref<PbBuffer> record = pbBufferCreateFromBytesCopy(bytes, result.value);
        // SSL_read has completed a handshake and then returned a record of a peer not yet judged.
        // There is at most one such record, because the loop ends with the completion.
        if (completion) withheldRecord = record;
        else receiveQueue.write(record);
    }
    return Active;
}

// A client may have asked for smaller records (RFC 6066).
static int64_t recordLimitOf(SSL* ssl) {
    int code = SSL_SESSION_get_max_fragment_length(SSL_get0_session(ssl));
    bool isLimited = code >= TLSEXT_max_fragment_length_512 && code <= TLSEXT_max_fragment_length_4096;
    // The codes run from 1 to 4: 256 << 1 is 512, and 256 << 4 is 4096.
    return isLimited ? 256 << code : maxRecordSize;
}

// Nothing is written in the midst of a handshake: SSL_write would read too, and fail on the peer's data.
InsDtlsChannelImp::State InsDtlsChannelImp::writeRecords() {
    while (!SSL_in_init(ssl.get())) {
        // A record that was held up goes first, which keeps the order.
        Ref<PbBuffer> record = unsentRecord ? std::move(unsentRecord) : sendQueue.read();
        if (!record) break;
        int64_t length = pbBufferLength(record);
        // A longer buffer would not fit into one record. The limit also keeps the length within an
        // int for the call below.
        if (length == 0 || length > recordLimitOf(ssl.get())) {
            tr::fail(trace, "[ins___DtlsChannelImpStateActive()] buffer of %i bytes dropped", length);
            continue;
        }

        ins::SslResult result = ins::call(SSL_write, ssl.get(), pbBufferBacking(record), int(length));
        // A handshake has come in between and the record has not gone out. It is kept for a later
        // run.
        if (result.error == SSL_ERROR_WANT_READ) {
            unsentRecord = record;
            break;
        }
        if (result.error == SSL_ERROR_ZERO_RETURN) {
            say("[ins___DtlsChannelImpStateActive()] SSL_write(): SSL_ERROR_ZERO_RETURN");
            return Terminate;
        }
        if (result.error != SSL_ERROR_NONE) {
            ins::traceFailedCall(trace, "ins___DtlsChannelImpStateActive", "SSL_write", result);
            return Error;
        }
    }
    return Active;
}

// The first run in this state sends close_notify, and those after it only wait for the answer.
InsDtlsChannelImp::State InsDtlsChannelImp::terminate() {
    if (terminateTimer) return awaitCloseNotify();
    say("[ins___DtlsChannelImpStateTerminate()] starting terminate timer: 1000 ms");
    // An alert is not repeated when its datagram is lost, so the wait for the answer needs a
    // limit.
    terminateTimer = pbTimerCreateWithProcess(process);
    pbTimerSchedule(terminateTimer, terminateTime);

    ins::SslResult result = ins::call(SSL_shutdown, ssl.get());
    // 1 means that both sides have closed, as when the peer's close_notify brought the channel
    // here. 0 means that only ours has been sent.
    if (result.value == 1) return End;
    if (result.value == 0 || result.error == SSL_ERROR_WANT_READ) return awaitCloseNotify();
    ins::traceFailedCall(trace, "ins___DtlsChannelImpStateTerminate", "SSL_shutdown", result);
    return Error;
}

// The peer may still be sending. A second SSL_shutdown would fail on that, so its records are read and dropped.
InsDtlsChannelImp::State InsDtlsChannelImp::awaitCloseNotify() {
    if (!pbTimerScheduled(terminateTimer)) {
        say("[ins___DtlsChannelImpStateTerminate()] terminate timer expired");
        return End;
    }
    uint8_t bytes[maxRecordSize];
    ins::SslResult result;
    do result = ins::call(SSL_read, ssl.get(), bytes, maxRecordSize);
    while (result.error == SSL_ERROR_NONE);

    if (result.error == SSL_ERROR_ZERO_RETURN) return End;
    // SSL_ERROR_WANT_READ comes here too: the state stays, and the next datagram or the timer
    // wakes the process.
    if (result.error != SSL_ERROR_SSL)
        return Terminate;  // SSL_ERROR_SYSCALL here is a handshake record that was skipped
    ins::traceFailedCall(trace, "ins___DtlsChannelImpStateTerminate", "SSL_read", result);
    return Error;
}

void InsDtlsChannelImp::finish() {
    if (state == End) say("[ins___DtlsChannelImpStateEnd()]");
    else tr::fail(trace, "[ins___DtlsChannelImpStateError()]");
    pbProcessHalt(process);
    // The outcome and the signal change together, as in acceptPeer, so whoever is woken by the
    // update finds the end already set.
    pb::Guard guard(monitor);
    if (state == Error) outcome.fail();
    else outcome.finish();
    pb::renew(updateSignal);
}

// Repeating a flight that got no answer.

// Fails when OpenSSL has given up. A time that is reached is forgotten, so that the timer is set again even if OpenSSL
// has moved its own only by a little.
bool InsDtlsChannelImp::tryRepeatFlight() {
    // Most wake-ups have another cause. As long as the timer is still scheduled, nothing is due.
    if (repeatTime == -1 || pbTimerScheduled(repeatTimer)) return true;
    repeatTime = -1;
    say("[ins___DtlsChannelImpProcessFunc()] DTLS timer expired.");
    // DTLSv1_handle_timeout is a macro, so it needs a function around it. It returns 0 when by
    // OpenSSL's clock the time is not yet up; tryFollowRepeatTime then sets the timer for the
    // rest.
    ins::SslResult result = ins::call([](SSL* ssl) { return int(DTLSv1_handle_timeout(ssl)); }, ssl.get());
    if (result.value >= 0) return true;
    ins::traceFailedCall(trace, "ins___DtlsChannelImpProcessFunc", "DTLSv1_handle_timeout", result);
    return false;
}

// OpenSSL goes by the calendar time. Fails when that was set back so far that OpenSSL would repeat nothing for long.
bool InsDtlsChannelImp::tryFollowRepeatTime() {
    timeval left;
    // OpenSSL has no time running when no flight awaits an answer.
    if (!DTLSv1_get_timeout(ssl.get(), &left)) {
        if (repeatTime == -1) return true;
        repeatTime = -1;
        pbTimerUnschedule(repeatTimer);
        say("[ins___DtlsChannelImpProcessFunc()] Stopping DTLS timer.");
        return true;
    }
    int64_t delay = left.tv_sec * 1000 + left.tv_usec / 1000;
    // OpenSSL never waits longer than this, so a greater rest can only come from a clock that was
    // set back.
    if (delay > longestRepeatDelay) {
        tr::fail(trace, "[ins___DtlsChannelImpProcessFunc()] DTLSv1_get_timeout(): %i ms", delay);
        return false;
    }
    int64_t time = pbTimestamp() + delay;
    // If the timer is set for 10000 and a run at 9400 finds 620 ms left, the new time is 10020 and
    // the timer stays. A doubled wait after a repeat lies far outside the tolerance and sets it
    // anew.
    if (repeatTime != -1 && std::abs(time - repeatTime) <= repeatTimeTolerance) return true;
    repeatTime = time;
    pbTimerScheduleAt(repeatTimer, time);
    tr::line(trace, "[ins___DtlsChannelImpProcessFunc()] Starting DTLS timer: %i ms.", delay);
    return true;
}
