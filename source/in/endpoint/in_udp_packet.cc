#include "in/endpoint/in_udp_packet.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

struct InUdpPacket : pb::Object<InUdpPacket, in___sort_IN_UDP_PACKET> {
    Ref<InUdpAddress> remoteAddress;
    Ref<PbBuffer> payload;

    InUdpPacket(InUdpAddress* remoteAddress, PbBuffer* payload) : remoteAddress(remoteAddress), payload(payload) {}
};

PB_DEFINE_TYPE(InUdpPacket, inUdpPacket, in, IN_UDP_PACKET);

New<InUdpPacket> inUdpPacketCreate(InUdpAddress* remoteAddress) {
    return inUdpPacketCreateWithPayload(remoteAddress, Ref(pbBufferCreate()));
}

New<InUdpPacket> inUdpPacketCreateWithPayload(InUdpAddress* remoteAddress, PbBuffer* payload) {
    PB_CHECK( remoteAddress );
    PB_CHECK( payload );
    return pb::make<InUdpPacket>(remoteAddress, payload);
}

New<InUdpPacket> inUdpPacketCreateWithPayloadBytes(InUdpAddress* remoteAddress, const uint8_t* bytes,
                                                   int64_t byteCount) {
    return inUdpPacketCreateWithPayload(remoteAddress, Ref(pbBufferCreateFromBytesCopy(bytes, byteCount)));
}

New<InUdpPacket> inUdpPacketCreateFrom(InUdpPacket* source) {
    PB_CHECK( source );
    return pb::make<InUdpPacket>(*source);
}

PB_FIELD(inUdpPacket, up, RemoteAddress, remoteAddress, remoteAddress, remoteAddress);
PB_FIELD(inUdpPacket, up, Payload, payload, buf, buf);

int64_t inUdpPacketPayloadLength(InUdpPacket* up) {
    PB_CHECK( up );
    return pbBufferLength(up->payload);
}

void inUdpPacketSetPayloadBytes(Ref<InUdpPacket>* up, const uint8_t* bytes, int64_t byteCount) {
    inUdpPacketSetPayload(up, Ref(pbBufferCreateFromBytesCopy(bytes, byteCount)));
}

void inUdpPacketSetPayloadInner(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    PB_CHECK( buf );
    Ref<PbBuffer> payload = pbBufferCreate();
    pbBufferAppendInner(&payload, buf, byteOffset, byteCount);
    inUdpPacketSetPayload(up, payload);
}

void inUdpPacketSetPayloadLeading(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteCount) {
    inUdpPacketSetPayloadInner(up, buf, 0, byteCount);
}

void inUdpPacketSetPayloadTrailing(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteCount) {
    PB_CHECK( buf );
    PB_CHECK( PB_INT_SUB_OK( pbBufferLength( buf ), byteCount ) );
    inUdpPacketSetPayloadInner(up, buf, pbBufferLength(buf) - byteCount, byteCount);
}

void inUdpPacketSetPayloadOuter(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteOffset, int64_t byteCount) {
    PB_CHECK( buf );
    Ref<PbBuffer> payload = pbBufferCreate();
    pbBufferAppendOuter(&payload, buf, byteOffset, byteCount);
    inUdpPacketSetPayload(up, payload);
}
