// One DTLS association between a session and a remote address. It shakes hands, has the peer validated, derives the
// SRTP keys and carries datagrams, all in a process of its own. A handshake has no time-out but that of OpenSSL, which
// gives up after twelve repeats, some eight minutes.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional. Releasing the
// last reference terminates the channel. Its address stays taken until it has ended and has been released.
#pragma once
#include "ins/base/ins_mode.h"

struct CryX509Certificate;
struct CryX509Certificates;
struct CryX509Sans;
struct InUdpAddress;
struct InsDtlsSession;
struct InsDtlsSessionImp;
struct InsDtlsSrtpSetup;
struct InsPolicy;
struct PbAlertable;
struct PbBuffer;
struct PbSignalable;
struct TrAnchor;
struct ssl_st;

extern "C" {
PB_TYPE(InsDtlsChannel, insDtlsChannel, ins, INS_DTLS_CHANNEL);

// A client; servers come from insDtlsSessionListen. Null when the address is taken or the session terminates.
New<InsDtlsChannel> insDtlsChannelTryCreate(InsDtlsSession* sess, InsPolicy* optionalPolicy,
                                            InUdpAddress* remoteAddress, TrAnchor* optionalAnchor);
void insDtlsChannelTraceCompleteAnchor(InsDtlsChannel* chan, TrAnchor* anchor);

// These never change.
New<InsDtlsSession> insDtlsChannelSession(InsDtlsChannel* chan);
int64_t insDtlsChannelMode(InsDtlsChannel* chan);
New<InsPolicy> insDtlsChannelPolicy(InsDtlsChannel* chan);  // null when there is none
int insDtlsChannelHasPolicy(InsDtlsChannel* chan);
New<InUdpAddress> insDtlsChannelRemoteAddress(InsDtlsChannel* chan);

// Active comes when the peer is accepted. End brings Active too, and an error brings both: who is woken by Active looks
// at End before anything else.
int insDtlsChannelActive(InsDtlsChannel* chan);
void insDtlsChannelActiveAddSignalable(InsDtlsChannel* chan, PbSignalable* signalable);
void insDtlsChannelActiveDelSignalable(InsDtlsChannel* chan, PbSignalable* signalable);
int insDtlsChannelEnd(InsDtlsChannel* chan);
void insDtlsChannelEndAddSignalable(InsDtlsChannel* chan, PbSignalable* signalable);
void insDtlsChannelEndDelSignalable(InsDtlsChannel* chan, PbSignalable* signalable);
int insDtlsChannelError(InsDtlsChannel* chan);
void insDtlsChannelErrorAddSignalable(InsDtlsChannel* chan, PbSignalable* signalable);
void insDtlsChannelErrorDelSignalable(InsDtlsChannel* chan, PbSignalable* signalable);

// Tells once of the next change: a handshake whose peer is accepted, the first or a later one, or the end.
void insDtlsChannelUpdateAddSignalable(InsDtlsChannel* chan, PbSignalable* signalable);
void insDtlsChannelUpdateDelSignalable(InsDtlsChannel* chan, PbSignalable* signalable);

// What the last handshake has shown, or null. That is there before the peer is accepted, and also when it is refused.
New<CryX509Certificate> insDtlsChannelPeerCertificate(InsDtlsChannel* chan);
int insDtlsChannelHasPeerCertificate(InsDtlsChannel* chan);
New<CryX509Certificates> insDtlsChannelVerifiedCertificateChain(InsDtlsChannel* chan);
int insDtlsChannelHasVerifiedCertificateChain(InsDtlsChannel* chan);
int insDtlsChannelSessionReused(InsDtlsChannel* chan);
New<InsDtlsSrtpSetup> insDtlsChannelDtlsSrtpSetup(InsDtlsChannel* chan);
int insDtlsChannelHasDtlsSrtpSetup(InsDtlsChannel* chan);

// Whether the peer that was accepted last may stand for one of these names. False when none was; true for a client that
// was accepted without a certificate.
int insDtlsChannelCheckSans(InsDtlsChannel* chan, CryX509Sans* sans);

// Each buffer is one record in one datagram. It waits until the channel is active. One that is empty or too long for a
// record (16384 bytes) is dropped, and so is all that comes after the end.
void insDtlsChannelSend(InsDtlsChannel* chan, PbBuffer* buffer);

// The next record, or null. Add asks for one wake-up when one waits; the alertable must not call the channel itself.
New<PbBuffer> insDtlsChannelReceive(InsDtlsChannel* chan);
void insDtlsChannelReceiveAddAlertable(InsDtlsChannel* chan, PbAlertable* alertable);
void insDtlsChannelReceiveDelAlertable(InsDtlsChannel* chan, PbAlertable* alertable);

// Sends what waits, then close_notify. End comes with the peer's answer, or after a second. In the midst of a handshake
// the channel ends with an error.
void insDtlsChannelTerminate(InsDtlsChannel* chan);

// The channel without its handle, as the session makes it. A connection that has passed DTLSv1_listen makes it a
// server, and is taken over even when the result is null.
PB_TYPE(InsDtlsChannelImp, ins___DtlsChannelImp, ins, INS___DTLS_CHANNEL_IMP);
New<InsDtlsChannelImp> ins___DtlsChannelImpTryCreate(InsDtlsSessionImp* sessImp, InsPolicy* optionalPolicy,
                                                     InUdpAddress* remoteAddress, ssl_st* optionalSsl,
                                                     TrAnchor* optionalAnchor);
void ins___DtlsChannelImpTerminate(InsDtlsChannelImp* imp);
New<InsDtlsChannel> ins___DtlsChannelCreate(InsDtlsSession* sess, InsDtlsChannelImp* imp);

void ins___DtlsChannelImpStartup();
void ins___DtlsChannelImpShutdown();
}
