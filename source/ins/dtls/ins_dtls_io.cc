/*
 * Carries datagrams between the network and DTLS through two queues, one for each direction,
 * without a socket. What one side writes the other reads in the same order, and each queue has its
 * own alert to wake its reader.
 */
#include "ins/dtls/ins_dtls_io.h"
#include "ins/dtls/ins_queue.h"

// Both queues are made with the pipe and live as long as it does. Reading one never touches the
// other, so the two directions do not hold each other up.
struct InsDtlsIo : pb::Object<InsDtlsIo, ins___sort_INS_DTLS_IO> {
    ins::Queue<InUdpPacket> received;
    ins::Queue<InUdpPacket> toSend;
};

PB_DEFINE_TYPE(InsDtlsIo, insDtlsIo, ins, INS_DTLS_IO);

New<InsDtlsIo> insDtlsIoCreate() { return pb::make<InsDtlsIo>(); }

void insDtlsIoReceiveWrite(InsDtlsIo* io, InUdpPacket* pkt) {
    PB_CHECK( io );
    PB_CHECK( pkt );
    io->received.write(pkt);
}

New<InUdpPacket> ins___DtlsIoReceiveRead(InsDtlsIo* io) {
    PB_CHECK( io );
    return io->received.read();
}

int ins___DtlsIoReceiveReadable(InsDtlsIo* io) {
    PB_CHECK( io );
    return io->received.isReadable();
}

void ins___DtlsIoReceiveReadAddAlertable(InsDtlsIo* io, PbAlertable* alertable) {
    PB_CHECK( io );
    pbAlertAddAlertable(io->received.alert, alertable);
}

void ins___DtlsIoReceiveReadDelAlertable(InsDtlsIo* io, PbAlertable* alertable) {
    PB_CHECK( io );
    pbAlertDelAlertable(io->received.alert, alertable);
}

void ins___DtlsIoSendWrite(InsDtlsIo* io, InUdpPacket* pkt) {
    PB_CHECK( io );
    PB_CHECK( pkt );
    io->toSend.write(pkt);
}

New<InUdpPacket> insDtlsIoSendRead(InsDtlsIo* io) {
    PB_CHECK( io );
    return io->toSend.read();
}

int insDtlsIoSendReadable(InsDtlsIo* io) {
    PB_CHECK( io );
    return io->toSend.isReadable();
}

void insDtlsIoSendReadAddAlertable(InsDtlsIo* io, PbAlertable* alertable) {
    PB_CHECK( io );
    pbAlertAddAlertable(io->toSend.alert, alertable);
}

void insDtlsIoSendReadDelAlertable(InsDtlsIo* io, PbAlertable* alertable) {
    PB_CHECK( io );
    pbAlertDelAlertable(io->toSend.alert, alertable);
}
