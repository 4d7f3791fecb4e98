// The transports that carry SIP, and what each of them offers. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_TRANSPORT_INVALID = -1;
constexpr int64_t SIPBN_TRANSPORT_UDP = 0;       // "udp"
constexpr int64_t SIPBN_TRANSPORT_TCP = 1;       // "tcp"
constexpr int64_t SIPBN_TRANSPORT_TLS = 2;       // "tls"
constexpr int64_t SIPBN_TRANSPORT_SCTP = 3;      // "sctp"
constexpr int64_t SIPBN_TRANSPORT_TLS_SCTP = 4;  // "tls-sctp"
constexpr int64_t SIPBN_TRANSPORT_WS = 5;        // "ws"
constexpr int64_t SIPBN_TRANSPORT_WSS = 6;       // "wss"

constexpr bool SIPBN_TRANSPORT_OK(int64_t transport) {
    return transport >= SIPBN_TRANSPORT_UDP && transport <= SIPBN_TRANSPORT_WSS;
}

extern "C" {
void sipbn___TransportStartup();
void sipbn___TransportShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnTransportFromString(PbString* pbs);
New<PbString> sipbnTransportToString(int64_t transport);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnTransportTryDecode(PbString* pbs);
New<PbString> sipbnTransportEncode(int64_t transport);

// An invalid transport ends the process.
int sipbnTransportIsReliable(int64_t tp);  // all but UDP
int sipbnTransportIsSecure(int64_t tp);    // those over TLS
int sipbnTransportIsIn(int64_t tp);        // carried by modules in and ins: all but the two WebSockets
int sipbnTransportIsInws(int64_t tp);      // carried by module inws
int64_t sipbnTransportDefaultPort(int64_t tp);
}
