#include "siptp/location/siptp_top_via.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/header/sipsn_header_via.h"
#include "sipsn/header/sipsn_top_via.h"
#include "siptp/base/siptp_options.h"

namespace siptp {
// The usual token is recognised without making a string of it.
static int64_t transportOf(std::string_view token) {
    if (token == "UDP") return SIPBN_TRANSPORT_UDP;
    if (token == "TCP") return SIPBN_TRANSPORT_TCP;
    if (token == "TLS") return SIPBN_TRANSPORT_TLS;
    return sipbnTransportTryDecode(Ref(pb::string(token)));
}

static TopVia::Fault faultOf(SipsnMessage* message) {
    Ref<SipsnHeaderVia> header = sipsnHeaderViaTryDecodeFromMessage(message);
    if (!header) return TopVia::Fault::NoHeader;
    return sipsnHeaderViaViasLength(header) == 0 ? TopVia::Fault::NoEntry : TopVia::Fault::Malformed;
}

TopVia::TopVia(SipsnMessage* message) {
    if (sipsn___MessageTryScanTopVia(message, &view)) transport = transportOf(view.transport);
    else fault = faultOf(message);
}

int64_t TopVia::port() const { return view.port != -1 ? view.port : sipbnTransportDefaultPort(transport); }

New<SiptpLocation> TopVia::maddrLocation(InAddress* optionalOwn) const {
    if (view.maddr.empty() || sipbnTransportIsReliable(transport)) return nullptr;
    Ref<InAddress> maddr = inAddressTryCreateFromHost(Ref(pb::string(view.maddr)));
    if (!maddr || !optionalOwn || inAddressVersion(maddr) != inAddressVersion(optionalOwn)) return nullptr;
    return siptpLocationCreate(Ref(siptpAddressCreate(transport, maddr, port())));
}

InEndpoint TopVia::received() const { return {view.received(), 0}; }

std::optional<InEndpoint> TopVia::source(SiptpOptions* opt) const {
    if (view.received().empty()) return std::nullopt;
    bool followsRport = view.rport != -1 && siptpOptionsRfc3581Outgoing(opt);
    return InEndpoint(view.received(), followsRport ? view.rport : port());
}

New<SiptpLocation> TopVia::sourceLocation(SiptpOptions* opt) const {
    std::optional<InEndpoint> endpoint = source(opt);
    if (!endpoint) return nullptr;
    Ref<InAddress> address = endpoint->address();
    Ref<SiptpLocation> location = siptpLocationCreate(Ref(siptpAddressCreate(transport, address, endpoint->port)));
    if (transport == SIPBN_TRANSPORT_TLS) siptpLocationSetSans(&location, Ref(sansOf(address)));
    return location;
}
}  // namespace siptp
