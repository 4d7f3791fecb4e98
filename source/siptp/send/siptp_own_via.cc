/*
 * Builds a Via from the transport, port, host and options that the flow lends, and puts it above
 * the Vias a request already has. The caller's message is not edited: the result starts as a
 * second reference to it and takes the new header.
 */
#include "siptp/send/siptp_own_via.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/header/sipsn_header_via.h"
#include "siptp/base/siptp_options.h"
#include "siptp/location/siptp_address.h"

static Ref<SipsnVia> createVia(const siptp::OwnVia& own, PbString* version, PbString* optionalBranch) {
    int64_t transport = siptpAddressTransport(own.localAddress);
    int64_t port = siptpAddressPort(own.localAddress);
    Ref<PbString> token = sipbnTransportEncode(transport);
    // The port is written only when it is not the transport's default; UDP on port 5060 gives a
    // Via without one.
    Ref<SipsnVia> via = port == sipbnTransportDefaultPort(transport)
                            ? sipsnViaCreate(version, token, own.host)
                            : sipsnViaCreateWithPort(version, token, own.host, port);
    if (optionalBranch) sipsnViaSetBranch(&via, optionalBranch);
    if (own.optionalMaddr) sipsnViaSetMaddr(&via, own.optionalMaddr);
    // By RFC 3581, an empty rport asks the receiver to answer to the port that the request came
    // from.
    if (transport == SIPBN_TRANSPORT_UDP && siptpOptionsRfc3581Outgoing(own.options)) sipsnViaSetRportEmpty(&via);
    return via;
}

Ref<SipsnMessage> siptp::OwnVia::addTo(SipsnMessage* message, PbString* optionalBranch) const {
    Ref<SipsnMessage> result = message;
    if (!sipsnMessageIsRequest(message)) return result;

    Ref<SipsnHeaderVia> header = sipsnHeaderViaTryDecodeFromMessage(message);
    if (!header) header = sipsnHeaderViaCreate();
    sipsnHeaderViaPrependVia(&header, createVia(*this, Ref(sipsnMessageVersion(message)), optionalBranch));
    sipsnHeaderViaEncodeToMessage(header, &result);
    return result;
}
