/*
 * Translates transports between number, constant name and token, and answers what each one offers.
 * The default port is derived from two of these answers, WebSocket or not and TLS or not, so a new
 * transport must be placed in both.
 */
#include "sipbn/word/sipbn_transport.h"
#include "sipbn/word/sipbn_vocabulary.h"

// Rows follow the values from 0 up, as tokenString finds "tls-sctp" at index 4.
static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_TRANSPORT_UDP), "udp"},           {PB_NAME(SIPBN_TRANSPORT_TCP), "tcp"},
    {PB_NAME(SIPBN_TRANSPORT_TLS), "tls"},           {PB_NAME(SIPBN_TRANSPORT_SCTP), "sctp"},
    {PB_NAME(SIPBN_TRANSPORT_TLS_SCTP), "tls-sctp"}, {PB_NAME(SIPBN_TRANSPORT_WS), "ws"},
    {PB_NAME(SIPBN_TRANSPORT_WSS), "wss"},
};
constinit sipbn::Vocabulary sipbn::transports(words, sipbn::LetterCase::ignored);

void sipbn___TransportStartup() { sipbn::transports.startup(); }

void sipbn___TransportShutdown() { sipbn::transports.shutdown(); }

int64_t sipbnTransportFromString(PbString* pbs) { return sipbn::transports.fromName(pbs); }

New<PbString> sipbnTransportToString(int64_t transport) {
    PB_CHECK( SIPBN_TRANSPORT_OK( transport ) );
    return sipbn::transports.name(transport);
}

int64_t sipbnTransportTryDecode(PbString* pbs) { return sipbn::transports.fromToken(pbs); }

New<PbString> sipbnTransportEncode(int64_t transport) {
    PB_CHECK( SIPBN_TRANSPORT_OK( transport ) );
    return sipbn::transports.tokenString(transport);
}

int sipbnTransportIsReliable(int64_t tp) {
    PB_CHECK( SIPBN_TRANSPORT_OK( tp ) );
    return tp != SIPBN_TRANSPORT_UDP;
}

int sipbnTransportIsSecure(int64_t tp) {
    PB_CHECK( SIPBN_TRANSPORT_OK( tp ) );
    return tp == SIPBN_TRANSPORT_TLS || tp == SIPBN_TRANSPORT_TLS_SCTP || tp == SIPBN_TRANSPORT_WSS;
}

// The exact opposite of sipbnTransportIsInws, which also checks the range for it.
int sipbnTransportIsIn(int64_t tp) { return !sipbnTransportIsInws(tp); }

int sipbnTransportIsInws(int64_t tp) {
    PB_CHECK( SIPBN_TRANSPORT_OK( tp ) );
    return tp == SIPBN_TRANSPORT_WS || tp == SIPBN_TRANSPORT_WSS;
}

int64_t sipbnTransportDefaultPort(int64_t tp) {
    // WebSockets use the web's ports, the others SIP's own: WSS gives 443, WS 80, TLS 5061 and UDP
    // 5060. An invalid transport already ends the process in this first test.
    if (sipbnTransportIsInws(tp)) return sipbnTransportIsSecure(tp) ? 443 : 80;
    return sipbnTransportIsSecure(tp) ? 5061 : 5060;
}
