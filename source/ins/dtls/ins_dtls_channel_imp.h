// The inside of a DTLS channel. ins_dtls_channel_imp.cc is its process; ins_dtls_channel.cc holds the exported
// functions.
//
// Inside the monitor, no other lock is taken but those of the update signal and the validator. The private fields
// belong to the process, which calls OpenSSL outside of any lock.
#pragma once
#include <optional>
#include "ins/base/ins_outcome.h"
#include "ins/context/ins_peer.h"
#include "ins/dtls/ins_dtls_channel.h"
#include "ins/dtls/ins_queue.h"

struct InsDtlsIo;
struct InsDtlsOpensslCtx;
struct InsDtlsSrtpOptions;
struct PbProcess;
struct PbTimer;

struct InsDtlsChannelImp : pb::Object<InsDtlsChannelImp, ins___sort_INS___DTLS_CHANNEL_IMP> {
    const Ref<TrStream> trace;
    const Ref<PbProcess> process;
    const Ref<InsDtlsSessionImp> session;
    const Ref<InsDtlsOpensslCtx> context;
    const Ref<InsDtlsSrtpOptions> srtpOptions;
    const ins::Demands demands;
    const Ref<InUdpAddress> remoteAddress;
    const Ref<InsDtlsIo> pipe;

    ins::Outcome outcome;
    ins::Queue<PbBuffer> sendQueue;
    ins::Queue<PbBuffer> receiveQueue;
    std::atomic<bool> shallTerminate = false;

    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    ins::Peer peer PB_GUARDED_BY(monitor);
    ins::Verdict verdict PB_GUARDED_BY(monitor);
    Ref<InsDtlsSrtpSetup> srtpSetup PB_GUARDED_BY(monitor);

    InsDtlsChannelImp(InsDtlsSessionImp* session, InsPolicy* optionalPolicy, InUdpAddress* remoteAddress,
                      SSL* optionalSsl, TrAnchor* optionalAnchor);
    ~InsDtlsChannelImp();

    bool tryStart();  // fails when the session refuses the address

private:
    enum State { Connect, Accept, Handshake, Validate, Active, Terminate, End, Error };  // End and Error are final

    // Taken at the moment when a handshake completes: the peer may begin the next before OpenSSL returns.
    struct Completion {
        ins::Peer peer;
        Ref<InsDtlsSrtpSetup> srtpSetup;
        const char* failure = nullptr;  // the trace line
    };

    const Ref<PbAlertable> alertable;
    const Ref<PbSignalable> signalable;
    ins::Ssl ssl;
    State state;
    std::optional<Completion> completion;  // until the state Handshake has looked at it
    Ref<CryX509Validator> validator;       // while it runs
    Ref<PbBuffer> withheldRecord;          // came after a handshake whose peer is not yet accepted
    Ref<PbBuffer> unsentRecord;            // taken from the queue, and held up by a handshake

    const Ref<PbTimer> repeatTimer;  // follows OpenSSL's time for repeating a flight
    int64_t repeatTime = -1;         // for which it is set; -1 while it is not
    int64_t lastFlightDeadline = 0;  // when the client can be taken to have the last handshake's last flight
    Ref<PbTimer> renegotiateTimer;   // these two are null while they are not in use
    Ref<PbTimer> terminateTimer;

    static void run(PbObj* argument);
    static void onInfo(const SSL* ssl, int where, int);
    void configureClient();
    void startRenegotiateTimer();
    Completion takeCompletion() const;

    State step();
    State shakeHands(int (*function)(SSL*), const char* functionName, const char* reporter);
    State checkHandshake();
    State checkAnonymousPeer();
    State validate();
    State acceptPeer();
    State active();
    void renegotiate();
    State readRecords();
    State writeRecords();
    State terminate();
    State awaitCloseNotify();
    void finish();

    bool tryRepeatFlight();
    bool tryFollowRepeatTime();

    void say(const char* text) const;
    State fail(const char* text) const;
};
