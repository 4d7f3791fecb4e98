// One TLS connection over a TCP channel. The handshake runs by itself, from creation until the channel is active.
// From then on the channel works only inside Send, Receive and Terminate: its owner calls them until they return 0,
// then registers an alertable and calls again when that is alerted. That holds until the end, also after Terminate.
//
// Any thread may call, and several at the same time. Alertables may act inside a call on the channel, and must not
// call it themselves: usually they schedule a process. Null arguments end the process, unless their name says that
// they are optional; nothing that the peer does will.
//
// Releasing the last reference sends close_notify if TCP takes it at once, and lets go of the connection.
#pragma once
#include "ins/base/ins_mode.h"

struct CryX509Certificate;
struct CryX509Certificates;
struct CryX509Sans;
struct InFilter;
struct InMapStack;
struct InQosStack;
struct InStack;
struct InTcpAddress;
struct InTcpChannel;
struct InsPolicy;
struct InsStack;
struct InsStackOptions;
struct PbAlertable;
struct PbBuffer;
struct PbSignalable;
struct TrAnchor;

// The most that one call sends or receives: the content of one record.
constexpr int64_t INS_TLS_CHANNEL_BLOCK_SIZE = 16384;

extern "C" {
PB_TYPE(InsTlsChannel, insTlsChannel, ins, INS_TLS_CHANNEL);

// Both return null when the stack has no TLS context. The first makes a client, on a TCP channel that it opens with
// the arguments of inTcpChannelTryCreate, and returns null when that does. The second takes an INS_MODE_*.
New<InsTlsChannel> insTlsChannelTryCreate(InsStack* stack, InsPolicy* optionalPolicy, InStack* inStack,
                                          InQosStack* optionalQosStack, InMapStack* optionalMapStack,
                                          InFilter* optionalFilter, int64_t optionalLocalPort,
                                          InTcpAddress* remoteAddress, int64_t tcpFlags, TrAnchor* optionalAnchor);
New<InsTlsChannel> insTlsChannelTryCreateWithTcpChannel(InsStack* stack, int64_t mode, InsPolicy* optionalPolicy,
                                                        InTcpChannel* tcpChannel, TrAnchor* optionalAnchor);
void insTlsChannelTraceCompleteAnchor(InsTlsChannel* chan, TrAnchor* anchor);

// These never change. A getter beside a Has function returns null for what is absent.
New<InsStack> insTlsChannelStack(InsTlsChannel* chan);
New<InsStackOptions> insTlsChannelOptions(InsTlsChannel* chan);  // those in force when the channel was made
int64_t insTlsChannelMode(InsTlsChannel* chan);
New<InsPolicy> insTlsChannelPolicy(InsTlsChannel* chan);
int insTlsChannelHasPolicy(InsTlsChannel* chan);
New<InStack> insTlsChannelInStack(InsTlsChannel* chan);
New<InQosStack> insTlsChannelQosStack(InsTlsChannel* chan);
int insTlsChannelHasQosStack(InsTlsChannel* chan);
New<InMapStack> insTlsChannelMapStack(InsTlsChannel* chan);
int insTlsChannelHasMapStack(InsTlsChannel* chan);
New<InFilter> insTlsChannelFilter(InsTlsChannel* chan);
int insTlsChannelHasFilter(InsTlsChannel* chan);
New<InTcpAddress> insTlsChannelLocalAddress(InsTlsChannel* chan);
New<InTcpAddress> insTlsChannelRemoteAddress(InsTlsChannel* chan);
int64_t insTlsChannelTcpFlags(InsTlsChannel* chan);

// Active comes when the handshake is done, the peer is accepted and the local address is mapped. End comes when the
// connection is closed. An error brings both: who is woken by Active looks at End before anything else.
int insTlsChannelActive(InsTlsChannel* chan);
void insTlsChannelActiveAddSignalable(InsTlsChannel* chan, PbSignalable* signalable);
void insTlsChannelActiveDelSignalable(InsTlsChannel* chan, PbSignalable* signalable);
int insTlsChannelEnd(InsTlsChannel* chan);
void insTlsChannelEndAddSignalable(InsTlsChannel* chan, PbSignalable* signalable);
void insTlsChannelEndDelSignalable(InsTlsChannel* chan, PbSignalable* signalable);
int insTlsChannelError(InsTlsChannel* chan);
void insTlsChannelErrorAddSignalable(InsTlsChannel* chan, PbSignalable* signalable);
void insTlsChannelErrorDelSignalable(InsTlsChannel* chan, PbSignalable* signalable);

// Each comes once, when the X.509 stack has another identity or trust than the channel was made with. The channel goes
// on as it is. All channels of a stack share these signals: a signalable that is registered for two channels is
// registered once.
int insTlsChannelIdentityChanged(InsTlsChannel* chan);
void insTlsChannelIdentityChangedAddSignalable(InsTlsChannel* chan, PbSignalable* signalable);
void insTlsChannelIdentityChangedDelSignalable(InsTlsChannel* chan, PbSignalable* signalable);
int insTlsChannelTrustChanged(InsTlsChannel* chan);
void insTlsChannelTrustChangedAddSignalable(InsTlsChannel* chan, PbSignalable* signalable);
void insTlsChannelTrustChangedDelSignalable(InsTlsChannel* chan, PbSignalable* signalable);

// Those of the TCP channel. A call of Send, Receive or Terminate that ends the channel lets go of that, and so does
// Terminate after a failed handshake. From then on it is not mapped, has no address, and ignores a signalable.
int insTlsChannelMapped(InsTlsChannel* chan);
void insTlsChannelMappedAddSignalable(InsTlsChannel* chan, PbSignalable* signalable);
void insTlsChannelMappedDelSignalable(InsTlsChannel* chan, PbSignalable* signalable);
New<InTcpAddress> insTlsChannelMappedLocalAddress(InsTlsChannel* chan);
New<InTcpChannel> ins___TlsChannelTcpChannel(InsTlsChannel* chan);  // null once it has been let go

// What the handshake has shown, or null. The peer's certificate and chain are there even when they were refused. A
// resumed session has no verified chain. A server that renegotiates must show the same names, or the channel fails.
New<CryX509Certificate> insTlsChannelPeerCertificate(InsTlsChannel* chan);
int insTlsChannelHasPeerCertificate(InsTlsChannel* chan);
New<CryX509Certificates> insTlsChannelPeerCertificateChain(InsTlsChannel* chan);
int insTlsChannelHasPeerCertificateChain(InsTlsChannel* chan);
New<CryX509Certificates> insTlsChannelVerifiedCertificateChain(InsTlsChannel* chan);
int insTlsChannelHasVerifiedCertificateChain(InsTlsChannel* chan);
int insTlsChannelSessionReused(InsTlsChannel* chan);

// Whether the peer may stand for one of these names. False unless it was accepted; true for a client that was accepted
// without a certificate.
int insTlsChannelCheckSans(InsTlsChannel* chan, CryX509Sans* sans);

// These return how many bytes the channel has taken, INS_TLS_CHANNEL_BLOCK_SIZE at most. They return 0 before Active,
// after Terminate or End, and while earlier bytes still wait for the peer. With suppressPayloadTrace no trace shows
// the bytes. A negative count or a range beyond the buffer ends the process.
//
// Bytes that were taken but did not fit into the socket move on in later calls of Send and Receive. Both alerts are
// set when that is due.
int64_t insTlsChannelSend(InsTlsChannel* chan, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
int64_t ins___TlsChannelSend(InsTlsChannel* chan, PbBuffer* buf, int64_t byteOffset, int64_t byteCount,
                             int suppressPayloadTrace);
int64_t ins___TlsChannelSendBytes(InsTlsChannel* chan, const uint8_t* bytes, int64_t byteCount,
                                  int suppressPayloadTrace);

// These return how many decrypted bytes they have appended to the buffer or written to bytes,
// INS_TLS_CHANNEL_BLOCK_SIZE at most: 0 when none are there, before Active and after End. The first takes -1 for no
// limit. The call that returns the last bytes may already end the channel.
int64_t insTlsChannelReceive(InsTlsChannel* chan, Ref<PbBuffer>* buf, int64_t optionalMaxByteCount);
int64_t ins___TlsChannelReceiveBytes(InsTlsChannel* chan, uint8_t* bytes, int64_t maxByteCount);

// Add asks for one wake-up, when another call of Send or Receive is worth making, or at once when that is so already.
// It may come when there is nothing to do. It is safe to register after any call, whatever that returned. After End
// both alerts stay set.
void insTlsChannelSendAddAlertable(InsTlsChannel* chan, PbAlertable* alertable);
void insTlsChannelSendDelAlertable(InsTlsChannel* chan, PbAlertable* alertable);
void insTlsChannelReceiveAddAlertable(InsTlsChannel* chan, PbAlertable* alertable);
void insTlsChannelReceiveDelAlertable(InsTlsChannel* chan, PbAlertable* alertable);

// Asks for an orderly close: all that was taken is sent, and then close_notify. Keep receiving, for End comes when the
// peer has closed, too, or some five seconds after everything was sent. A peer that does not read, never stops sending
// or drags out a new handshake delays it without a limit: the owner needs one. A peer that breaks the connection off
// may not have read everything, which is an error. A channel that is not yet active ends with an error at once.
void insTlsChannelTerminate(InsTlsChannel* chan);

PB_TYPE(InsTlsChannelImp, ins___TlsChannelImp, ins, INS___TLS_CHANNEL_IMP);  // what the handshake process holds
void ins___TlsChannelImpStartup();
void ins___TlsChannelImpShutdown();
}
