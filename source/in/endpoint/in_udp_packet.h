// A datagram: its payload, and the address that it came from or goes to. It is a value: any thread may read it, and a
// setter copies a shared one first. Packets compare by identity. A null argument, or a range that does not lie in its
// buffer, ends the process.
#pragma once
#include "in/endpoint/in_udp_address.h"

extern "C" {
PB_TYPE(InUdpPacket, inUdpPacket, in, IN_UDP_PACKET);
New<InUdpPacket> inUdpPacketCreate(InUdpAddress* remoteAddress);  // with an empty payload
New<InUdpPacket> inUdpPacketCreateWithPayload(InUdpAddress* remoteAddress, PbBuffer* payload);
New<InUdpPacket> inUdpPacketCreateWithPayloadBytes(InUdpAddress* remoteAddress, const uint8_t* bytes,
                                                   int64_t byteCount);
New<InUdpPacket> inUdpPacketCreateFrom(InUdpPacket* source);

New<InUdpAddress> inUdpPacketRemoteAddress(InUdpPacket* up);
void inUdpPacketSetRemoteAddress(Ref<InUdpPacket>* up, InUdpAddress* remoteAddress);

New<PbBuffer> inUdpPacketPayload(InUdpPacket* up);
int64_t inUdpPacketPayloadLength(InUdpPacket* up);

// The payload becomes a buffer, a copy of bytes, or of a buffer a range, the first bytes, the last, or all but a range.
void inUdpPacketSetPayload(Ref<InUdpPacket>* up, PbBuffer* buf);
void inUdpPacketSetPayloadBytes(Ref<InUdpPacket>* up, const uint8_t* bytes, int64_t byteCount);
void inUdpPacketSetPayloadInner(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
void inUdpPacketSetPayloadLeading(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteCount);
void inUdpPacketSetPayloadTrailing(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteCount);
void inUdpPacketSetPayloadOuter(Ref<InUdpPacket>* up, PbBuffer* buf, int64_t byteOffset, int64_t byteCount);
}
