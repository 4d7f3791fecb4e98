// The switches of a component, which its options hold. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

// The component neither listens on such a transport nor chooses it, unless an IRI or a Via names it.
constexpr int64_t SIPTP_FLAG_DISABLE_UDP = 0x1;
constexpr int64_t SIPTP_FLAG_DISABLE_TCP = 0x2;
constexpr int64_t SIPTP_FLAG_DISABLE_TLS = 0x4;
constexpr int64_t SIPTP_FLAG_DISABLE_WS = 0x8;
constexpr int64_t SIPTP_FLAG_DISABLE_WSS = 0x10;

constexpr int64_t SIPTP_FLAG_DISABLE_SRV = 0x20;  // hosts are located without SRV records
constexpr int64_t SIPTP_FLAG_FORCE_SRV = 0x40;    // with them even when a request gives a port

// How the component names itself.
constexpr int64_t SIPTP_FLAG_IRI_SIPS = 0x80;         // its IRI begins with "sips" when its transport is secure
constexpr int64_t SIPTP_FLAG_IRI_ADDRESS = 0x100;     // its IRI has the address in place of a name
constexpr int64_t SIPTP_FLAG_IRI_PORT = 0x200;        // its IRI shows even a default port
constexpr int64_t SIPTP_FLAG_IRI_OMIT_MADDR = 0x400;  // no maddr in its IRI, nor in the IRI and the Via of a flow
constexpr int64_t SIPTP_FLAG_VIA_ADDRESS = 0x800;     // the Via of a flow has the address in place of a name

// A message that is too large for UDP goes by UDP all the same.
constexpr int64_t SIPTP_FLAG_DISABLE_UDP_TO_TCP_REQUEST = 0x1000;
constexpr int64_t SIPTP_FLAG_DISABLE_UDP_TO_TCP_RESPONSE = 0x2000;

constexpr int64_t SIPTP_FLAG_NO_FLOWS = 0x4000;              // no new flows; the others end when nobody holds them
constexpr int64_t SIPTP_FLAG_NO_FLOWS_TERMINATE = 0x8000;    // with the one above: they end within a second
constexpr int64_t SIPTP_FLAG_EXPLICIT_FLOWS_ONLY = 0x10000;  // no new flows but those that an owner creates

constexpr int64_t SIPTP_FLAG_INCOMING_FLOW_ACQUIRABLE = 0x20000;          // accepted connections carry any message
constexpr int64_t SIPTP_FLAG_RESPONSE_REQUEST_FLOW_UNRELIABLE = 0x40000;  // over UDP too, answer on the request's flow
constexpr int64_t SIPTP_FLAG_DISABLE_FLOW_SEND_RETRY = 0x80000;           // no fresh flow in place of one that failed

extern "C" {
// Drops unknown bits, and flags that have no meaning beside the others. Both conversions do so too.
int64_t siptpFlagsNormalize(int64_t flags);
int64_t siptpFlagsFromString(PbString* pbs);
New<PbString> siptpFlagsToString(int64_t flags);

void siptp___FlagsStartup();
void siptp___FlagsShutdown();
}
