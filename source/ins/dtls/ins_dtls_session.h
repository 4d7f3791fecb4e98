// The DTLS endpoint of one local port. It takes datagrams from a UDP channel or a pipe, and hands each to the channel
// of its sender. With INS_DTLS_FLAG_SERVER it makes a channel for each new peer that has passed the cookie exchange.
// Each association takes the certificate and the options that the stack has when it begins. With SRTP options, all take
// those that the stack had when the session was made: a call's peer learns the certificate's fingerprint in advance.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional. Releasing the
// last reference, which each channel holds too, stops the reading and terminates the channels that nobody has taken.
#pragma once
#include "ins/dtls/ins_dtls_flags.h"

struct CryX509Certificate;
struct InStack;
struct InUdpAddress;
struct InUdpChannel;
struct InUdpPacket;
struct InsDtlsChannel;
struct InsDtlsIo;
struct InsDtlsOpensslCtx;
struct InsDtlsSrtpOptions;
struct InsStack;
struct PbAlertable;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(InsDtlsSession, insDtlsSession, ins, INS_DTLS_SESSION);

// Null when the stack has no DTLS context. With SRTP options, a handshake that agrees on no profile fails. With a pipe,
// the caller moves the datagrams between that and the network.
New<InsDtlsSession> insDtlsSessionTryCreateWithUdpChannel(InsStack* stack, int64_t flags, InUdpChannel* udpChannel,
                                                          InsDtlsSrtpOptions* optionalSrtpOptions,
                                                          TrAnchor* optionalAnchor);
New<InsDtlsSession> insDtlsSessionTryCreateWithIo(InsStack* stack, int64_t flags, InStack* inStack, InsDtlsIo* io,
                                                  InsDtlsSrtpOptions* optionalSrtpOptions, TrAnchor* optionalAnchor);
void insDtlsSessionTraceCompleteAnchor(InsDtlsSession* sess, TrAnchor* anchor);

// These never change. A getter beside a Has function returns null for what is absent.
New<InsStack> insDtlsSessionStack(InsDtlsSession* sess);
int64_t insDtlsSessionFlags(InsDtlsSession* sess);
New<InStack> insDtlsSessionInStack(InsDtlsSession* sess);
New<InUdpChannel> insDtlsSessionUdpChannel(InsDtlsSession* sess);
int insDtlsSessionHasUdpChannel(InsDtlsSession* sess);
New<InsDtlsIo> insDtlsSessionIo(InsDtlsSession* sess);
int insDtlsSessionHasIo(InsDtlsSession* sess);
New<InsDtlsSrtpOptions> insDtlsSessionDtlsSrtpOptions(InsDtlsSession* sess);
int insDtlsSessionHasDtlsSrtpOptions(InsDtlsSession* sess);

// Our own, for the next association.
New<CryX509Certificate> insDtlsSessionCertificate(InsDtlsSession* sess);
int insDtlsSessionHasCertificate(InsDtlsSession* sess);

// The next server channel, in the order of their coming, or null. Its handshake has begun, and may be over. Add asks
// for one wake-up when one waits; the alertable must not call the session itself.
New<InsDtlsChannel> insDtlsSessionListen(InsDtlsSession* sess);
void insDtlsSessionListenAddAlertable(InsDtlsSession* sess, PbAlertable* alertable);
void insDtlsSessionListenDelAlertable(InsDtlsSession* sess, PbAlertable* alertable);

// Terminates all channels, and allows no new ones. End comes when the last of them has ended and has been released,
// those that wait for Listen included.
void insDtlsSessionTerminate(InsDtlsSession* sess);
int insDtlsSessionEnd(InsDtlsSession* sess);
void insDtlsSessionEndAddSignalable(InsDtlsSession* sess, PbSignalable* signalable);
void insDtlsSessionEndDelSignalable(InsDtlsSession* sess, PbSignalable* signalable);

// The session as its channels see it. It outlives the handle while they close.
PB_TYPE(InsDtlsSessionImp, ins___DtlsSessionImp, ins, INS___DTLS_SESSION_IMP);
New<InsDtlsSessionImp> ins___DtlsSessionImp(InsDtlsSession* sess);
void ins___DtlsSessionImpTraceCompleteAnchor(InsDtlsSessionImp* imp, TrAnchor* anchor);
New<InsDtlsOpensslCtx> ins___DtlsSessionImpDtlsOpensslCtx(InsDtlsSessionImp* imp);
New<InsDtlsSrtpOptions> ins___DtlsSessionImpDtlsSrtpOptions(InsDtlsSessionImp* imp);
int ins___DtlsSessionImpTerminating(InsDtlsSessionImp* imp);
void ins___DtlsSessionImpTerminatingAddSignalable(InsDtlsSessionImp* imp, PbSignalable* signalable);
void ins___DtlsSessionImpTerminatingDelSignalable(InsDtlsSessionImp* imp, PbSignalable* signalable);

// Routes a peer's datagrams into a pipe. That fails when the address is taken or the session terminates. Unregister
// does nothing unless the address is registered with this very pipe.
int ins___DtlsSessionImpChannelIoReceiveTryRegister(InsDtlsSessionImp* imp, InUdpAddress* remoteAddress, InsDtlsIo* io);
void ins___DtlsSessionImpChannelIoReceiveUnregister(InsDtlsSessionImp* imp, InUdpAddress* remoteAddress, InsDtlsIo* io);
void ins___DtlsSessionImpChannelIoSend(InsDtlsSessionImp* imp, InUdpPacket* pkt);
}
