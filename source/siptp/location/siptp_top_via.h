// The first Via of a message, read from its bytes, and where it sends a response. It lends the message's bytes: the
// message must stay as it is for as long as this is used.
#pragma once
#include <optional>
#include "in/endpoint/in_endpoint.h"
#include "sipsn/value/sipsn_via_view.h"
#include "siptp/location/siptp_location.h"

struct SipsnMessage;
struct SiptpOptions;

namespace siptp {
struct TopVia {
    enum class Fault { None, NoHeader, NoEntry, Malformed };

    Fault fault = Fault::None;  // with a fault, all else is without meaning
    SipsnViaView view;
    int64_t transport = -1;  // a SIPBN_TRANSPORT_*, or -1 for one that we don't know

    explicit TopVia(SipsnMessage* message);

    // The rest needs a known transport.
    int64_t port() const;  // the one that is written, else the default one

    // Where a response over UDP goes before anything else. Null without a maddr, and when that is a name or an address
    // of another IP version than our own.
    New<SiptpLocation> maddrLocation(InAddress* optionalOwn) const;

    InEndpoint received() const;  // without a port; empty when the Via has none

    // Where the request came from; nothing when the Via has no "received".
    std::optional<InEndpoint> source(SiptpOptions* opt) const;
    New<SiptpLocation> sourceLocation(SiptpOptions* opt) const;
};
}  // namespace siptp
