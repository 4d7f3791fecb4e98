// Takes a new TLS channel to Active, or to an error, in a process of its own. All of it runs under the channel's
// monitor. Afterwards only the check of the certificate in a later handshake is left of it.
#include "cry/cry.h"
#include "in/in.h"
#include "ins/context/ins_tls_openssl_ctx.h"
#include "ins/options/ins_stack_options.h"
#include "ins/tls/ins_hello_gauge.h"
#include "ins/tls/ins_tls_channel_imp.h"
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "tr/tr.h"

// In bytes. OpenSSL reserves what a client announces, before it has sent any of it. Three certificates with the largest
// post-quantum keys (ML-DSA-87) have some 23 KB. A hello has some 2 KB, but one that resumes a session also has a
// ticket, which holds the client's certificate.
constexpr long maxClientChain = 32 * 1024;
constexpr size_t maxHello = maxClientChain + 4 * 1024;

static int channelSlot = -1;  // where an SSL keeps its channel

void ins___TlsChannelImpStartup() {
    channelSlot = SSL_get_ex_new_index(0, nullptr, nullptr, nullptr, nullptr);
    PB_CHECK( channelSlot >= 0 );
    ins::TlsWire::startup();
}

void ins___TlsChannelImpShutdown() {
    ins::TlsWire::shutdown();
    channelSlot = -1;
}

// For clang, which can't see that the caller has entered the monitor of this very channel.
static void assumeLocked([[maybe_unused]] InsTlsChannelImp& imp) PB___LOCK_RULE(assert_capability(imp.monitor)) {}

// The channel keeps the first certificate and the first chain that it gets to see.
static void keepPeer(InsTlsChannelImp& imp, X509* certificate, STACK_OF(X509) * chain) PB_REQUIRES(imp.monitor) {
    if (certificate && !imp.peer.certificate) {
        imp.peer.certificate = cry___X509CertificateTryCreateFromOpensslX509Copy(certificate);
        ins::traceCertificate(imp.trace, "insTlsPeerCertificate", imp.peer.certificate);
    }
    if (chain && !imp.peer.sentChain) {
        imp.peer.sentChain = cry___X509CertificatesTryCreateFromOpensslStackOfX509(chain);
        ins::traceChain(imp.trace, "insTlsPeerCertificateChain", imp.peer.sentChain);
    }
}

static InsTlsChannelImp& channelOf(X509_STORE_CTX* storeCtx) {
    auto* ssl = static_cast<SSL*>(X509_STORE_CTX_get_ex_data(storeCtx, SSL_get_ex_data_X509_STORE_CTX_idx()));
    return *static_cast<InsTlsChannelImp*>(SSL_get_ex_data(ssl, channelSlot));
}

// OpenSSL calls this while it checks the path. Only here can a certificate be seen that it is going to refuse.
static int onVerify(int isVerified, X509_STORE_CTX* storeCtx) {
    InsTlsChannelImp& imp = channelOf(storeCtx);
    assumeLocked(imp);
    keepPeer(imp, X509_STORE_CTX_get0_cert(storeCtx), X509_STORE_CTX_get0_chain(storeCtx));
    if (isVerified || imp.demands.acceptsAnyPath()) return true;
    const char* reason = X509_verify_cert_error_string(X509_STORE_CTX_get_error(storeCtx));
    tr::fail(imp.trace, "[ins___TlsChannelImpCertificateVerify()] %lc", reason);
    return false;
}

// Null when the certificate has none.
static Ref<CryX509Sans> namesOf(CryX509Certificate* certificate) {
    return cryX509InfoSans(Ref(cryX509CertificateInfo(certificate)));
}

// Takes the place of onVerify for the new handshakes that a TLS 1.2 server may ask for. The validator's verdict, and
// all that the owner has been told by insTlsChannelCheckSans, hold only for a certificate with the same names.
static int onVerifyAgain(int isVerified, X509_STORE_CTX* storeCtx) {
    InsTlsChannelImp& imp = channelOf(storeCtx);
    assumeLocked(imp);
    if (!isVerified && !imp.demands.acceptsAnyPath()) return false;

    Ref<CryX509Certificate> shown =
        cry___X509CertificateTryCreateFromOpensslX509Copy(X509_STORE_CTX_get0_cert(storeCtx));
    if (shown && std::is_eq(namesOf(shown) <=> namesOf(imp.peer.certificate))) return true;
    tr::fail(imp.trace, "[ins___TlsChannelImpCertificateVerify()] the new certificate has other names");
    X509_STORE_CTX_set_error(storeCtx, X509_V_ERR_HOSTNAME_MISMATCH);
    return false;
}

class ins::TlsHandshake {
public:
    explicit TlsHandshake(InsTlsChannelImp& imp);

    // Both delete the handshake when it is over.
    void advance();
    void cancel();

private:
    enum State { Initial, Validate, Mapped, Succeeded, Failed };

    InsTlsChannelImp& imp;
    InTcpChannel* const tcp = imp.wire.tcp();
    const Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, &imp, "ins___TlsChannelImpHandshakeProcessFunc");
    const Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);
    const Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    Ref<PbTimer> timer = pbTimerCreateWithProcess(process);  // null after Initial
    Ref<CryX509Validator> validator;
    State state = Initial;
    bool hasBegun = false;  // OpenSSL has been called
    HelloGauge gauge{maxHello};

    static void run(PbObj* argument);
    State step() PB_REQUIRES(imp.monitor);
    State initial() PB_REQUIRES(imp.monitor);
    State exchangeMessages() PB_REQUIRES(imp.monitor);
    State takeResults() PB_REQUIRES(imp.monitor);
    void leaveInitial(bool hasSucceeded) PB_REQUIRES(imp.monitor);
    State validate() PB_REQUIRES(imp.monitor);
    State accept() PB_REQUIRES(imp.monitor);
    State refuse() PB_REQUIRES(imp.monitor);
    State mapped() PB_REQUIRES(imp.monitor);
    void end(State result) PB_REQUIRES(imp.monitor);

    State fail(const char* text) {
        tr::fail(imp.trace, text);
        return Failed;
    }
};

using ins::TlsHandshake;

TlsHandshake::TlsHandshake(InsTlsChannelImp& imp) : imp(imp) {
    inTcpChannelEndAddSignalable(tcp, signalable);
    pbTimerSchedule(timer, insStackOptionsHandshakeTimeout(imp.demands.options));
    pbProcessSchedule(process);
}

void TlsHandshake::run(PbObj* argument) {
    InsTlsChannelImp* imp = ins___TlsChannelImpFrom(argument);
    pb::Guard guard(imp->monitor);
    if (imp->handshake) imp->handshake->advance();
}

void TlsHandshake::advance() {
    assumeLocked(imp);
    for (State next = step(); next != state; next = step()) {
        if (state == Initial) leaveInitial(next != Failed);
        if (next == Succeeded || next == Failed) return end(next);
        state = next;
    }
}

void TlsHandshake::cancel() {
    assumeLocked(imp);
    constexpr const char* stateNames[] = {"Initial", "Validate", "Mapped"};
    tr::fail(imp.trace, "[ins___TlsChannelImpHandshake%lc()] extTerminateRequested: true", stateNames[state]);
    if (state == Initial) leaveInitial(false);
    end(Failed);
}

TlsHandshake::State TlsHandshake::step() {
    if (state == Initial) return initial();
    if (state == Validate) return validate();
    return mapped();
}

TlsHandshake::State TlsHandshake::initial() {
    if (!pbTimerScheduled(timer)) return fail("[ins___TlsChannelImpHandshakeInitial()] pbTimerScheduled(): false");
    if (inTcpChannelEnd(tcp)) return fail("[ins___TlsChannelImpHandshakeInitial()] inTcpChannelEnd(): true");
    if (inTcpChannelActive(tcp)) return exchangeMessages();
    inTcpChannelActiveAddSignalable(tcp, signalable);
    return Initial;
}

TlsHandshake::State TlsHandshake::exchangeMessages() {
    SSL* ssl = imp.ssl.get();
    if (!std::exchange(hasBegun, true)) ins___TlsOpensslCtxMoveToThisWorker(imp.context, ssl);

    // The first message of a client is a hello. So are all others that it does not encrypt, if the version is 1.3,
    // which is what OpenSSL says until one has been chosen.
    bool mayGetHello = SSL_is_server(ssl) && SSL_version(ssl) == TLS1_3_VERSION;
    imp.wire.beginTurn(mayGetHello ? &gauge : nullptr);
    int error = call(SSL_do_handshake, ssl).error;
    bool hasFailed = error != SSL_ERROR_NONE && error != SSL_ERROR_WANT_READ;
    if (hasFailed) traceErrorQueue(imp.trace, "[ins___TlsChannelImpHandshakeInitial()] error: ");
    bool isFlushed = imp.wire.flush();
    keepPeer(imp, SSL_get0_peer_certificate(ssl), SSL_get_peer_cert_chain(ssl));
    if (hasFailed) return Failed;
    if (error == SSL_ERROR_NONE) return takeResults();

    if (!isFlushed) inTcpChannelSendAddAlertable(tcp, alertable);
    if (!imp.wire.isCongested()) inTcpChannelReceiveAddAlertable(tcp, alertable);
    return Initial;
}

TlsHandshake::State TlsHandshake::takeResults() {
    if (STACK_OF(X509)* chain = SSL_get0_verified_chain(imp.ssl.get()))
        imp.peer.verifiedChain = cry___X509CertificatesTryCreateFromOpensslStackOfX509(chain);
    imp.peer.isResumed = SSL_session_reused(imp.ssl.get());
    traceChain(imp.trace, "insTlsVerifiedCertificateChain", imp.peer.verifiedChain);
    tr::set(imp.trace, "insTlsSessionReused", imp.peer.isResumed);

    if (imp.peer.isResumed && !imp.demands.acceptsResumption())
        return fail("[ins___TlsChannelImpHandshakeInitial()] INS_STACK_FLAG_DISABLE_SESSION_REUSE");
    tr::line(imp.trace, "[ins___TlsChannelImpHandshakeInitial()] success");
    return Validate;
}

void TlsHandshake::leaveInitial(bool hasSucceeded) {
    timer = nullptr;
    tr::set(imp.trace, "insTlsHandshakeSucceeded", hasSucceeded);
    if (Ref<PbBuffer> pcap = imp.wire.endCapture()) tr::set(imp.trace, "insTlsHandshakePcap", pcap);
}

TlsHandshake::State TlsHandshake::validate() {
    if (!imp.peer.certificate && imp.demands.acceptsNoCertificate() && !SSL_get0_peer_certificate(imp.ssl.get())) {
        tr::line(imp.trace,
                 "[ins___TlsChannelImpHandshakeValidate()] no peer certificate, client certificate not requested");
        return accept();
    }
    if (!imp.peer.certificate) {
        tr::fail(imp.trace, "[ins___TlsChannelImpHandshakeValidate()] no peer certificate");
        return refuse();
    }
    if (!imp.peer.hasCheckedPath()) {
        tr::fail(imp.trace, "[ins___TlsChannelImpHandshakeValidate()] no verified certificate chain");
        return refuse();
    }

    if (!validator) {
        Ref<InAddress> address = inTcpAddressAddress(imp.remoteAddress);
        validator = imp.demands.createValidator(imp.peer, imp.x509Session, address, imp.trace);
        cryX509ValidatorEndAddSignalable(validator, signalable);
    }
    if (!cryX509ValidatorEnd(validator)) return Validate;
    if (!cryX509ValidatorError(validator)) return accept();
    tr::fail(imp.trace, "[ins___TlsChannelImpHandshakeValidate()] cryX509ValidatorError(): true");
    return refuse();
}

TlsHandshake::State TlsHandshake::accept() {
    tr::line(imp.trace, "[ins___TlsChannelImpHandshakeValidate()] certificate validation succeeded");
    imp.verdict = {true, validator};

    // Also where any path will do: without SSL_VERIFY_PEER, OpenSSL ignores the callback's answer.
    if (imp.demands.mode == INS_MODE_CLIENT) SSL_set_verify(imp.ssl.get(), SSL_VERIFY_PEER, onVerifyAgain);
    return Mapped;
}

TlsHandshake::State TlsHandshake::refuse() {
    return fail("[ins___TlsChannelImpHandshakeValidate()] certificate validation failed");
}

TlsHandshake::State TlsHandshake::mapped() {
    if (inTcpChannelEnd(tcp)) return fail("[ins___TlsChannelImpHandshakeMapped()] inTcpChannelEnd(): true");
    if (!inTcpChannelMapped(tcp)) {
        inTcpChannelMappedAddSignalable(tcp, signalable);
        return Mapped;
    }
    tr::line(imp.trace, "[ins___TlsChannelImpHandshakeMapped()] inTcpChannelMapped(): true");
    return Succeeded;
}

// After a failure the channel keeps its TCP channel until the owner calls: the owner may be asking for the mapping.
void TlsHandshake::end(State result) {
    pbProcessHalt(process);
    inTcpChannelEndDelSignalable(tcp, signalable);
    if (result == Failed) {
        imp.wire.finishSending();
        imp.outcome.fail();
    } else {
        imp.outcome.active.set();
    }

    // Data that came with the last flight waits inside OpenSSL, where the socket does not show it.
    imp.sendAlert.set();
    imp.receiveAlert.set();
    delete std::exchange(imp.handshake, nullptr);
}

void InsTlsChannelImp::startHandshake() {
    ssl.reset(SSL_new(ins___TlsOpensslCtxPeekOpensslSslCtx(context)));
    PB_CHECK_AS("imp->osSsl", ssl);
    BIO* bio = wire.createBio();
    SSL_set_bio(ssl.get(), bio, bio);
    SSL_set_ex_data(ssl.get(), channelSlot, this);
    SSL_set_verify(ssl.get(), demands.verifyMode(), onVerify);
    if (demands.mode == INS_MODE_CLIENT) {
        SSL_set_connect_state(ssl.get());
        demands.setServerName(ssl.get());
    } else {
        SSL_set_accept_state(ssl.get());
        SSL_set_max_cert_list(ssl.get(), maxClientChain);
    }
    if (trSystemAcceptsMessages()) wire.startCapture();
    handshake = new TlsHandshake(*this);
}

void InsTlsChannelImp::cancelHandshake() { handshake->cancel(); }
