// Which host a message has to go to, as the message itself says.
#pragma once
#include <optional>
#include "in/endpoint/in_endpoint.h"

struct SipsnMessage;
struct TrStream;

namespace siptp {
struct TopVia;

struct HostQuestion {
    Ref<PbString> host;                    // passes sipsnHostOk; null for a next hop that can't be reached
    int64_t port = -1;                     // -1 when it is not given
    int64_t transport = -1;                // likewise; goes before the options and SIPTP_LOCATE_FLAG_SECURE
    int64_t flags = 0;                     // SIPTP_LOCATE_FLAG_*
    std::optional<InEndpoint> asker = {};  // whose request is answered, when it is for an answer
    int64_t answerSize = 0;                // in bytes
    bool isForServices = false;            // only what SRV records name is wanted
    int64_t maxTime = 8000;                // in milliseconds, for all look-ups together
};

// The first Route of a request, or else its Request-URI. Nothing when that is no SIP IRI. The flags are
// SIPTP_LOCATE_FLAG_*, and the trace may be null.
std::optional<HostQuestion> nextHopOf(SipsnMessage* request, int64_t flags, TrStream* optionalTrace);

// The host that sent the request to which a response belongs. The transport of its Via must be known.
HostQuestion senderOf(SipsnMessage* response, const TopVia& via);
}  // namespace siptp
