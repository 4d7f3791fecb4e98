// A pipe for datagrams, in place of a socket: one queue from the network to DTLS ("receive"), and one from DTLS to the
// network ("send"). Each keeps its order and has no limit. A packet's remote address is that of the peer.
//
// Any thread may call. Null arguments end the process. Read returns null when the queue is empty. Add asks for one
// wake-up, when the queue holds a packet or at once when it does; the alertable must not call the pipe itself.
#pragma once
#include "pb/object/pb_object.h"

struct InUdpPacket;
struct PbAlertable;

extern "C" {
PB_TYPE(InsDtlsIo, insDtlsIo, ins, INS_DTLS_IO);
New<InsDtlsIo> insDtlsIoCreate();

// The side of the network.
void insDtlsIoReceiveWrite(InsDtlsIo* io, InUdpPacket* pkt);
New<InUdpPacket> insDtlsIoSendRead(InsDtlsIo* io);
int insDtlsIoSendReadable(InsDtlsIo* io);
void insDtlsIoSendReadAddAlertable(InsDtlsIo* io, PbAlertable* alertable);
void insDtlsIoSendReadDelAlertable(InsDtlsIo* io, PbAlertable* alertable);

// The side of DTLS.
void ins___DtlsIoSendWrite(InsDtlsIo* io, InUdpPacket* pkt);
New<InUdpPacket> ins___DtlsIoReceiveRead(InsDtlsIo* io);
int ins___DtlsIoReceiveReadable(InsDtlsIo* io);
void ins___DtlsIoReceiveReadAddAlertable(InsDtlsIo* io, PbAlertable* alertable);
void ins___DtlsIoReceiveReadDelAlertable(InsDtlsIo* io, PbAlertable* alertable);
}
