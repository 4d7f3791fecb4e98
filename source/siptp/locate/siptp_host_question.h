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

    // In milliseconds, for all look-ups together: first those for SRV records, and then that for the address of a
    // target. Each takes 2 s when the first name server is down, and 6 s more when the next one is silent about IPv6.
    int64_t maxTime = 12'000;

    const char* errorText = nullptr;  // what a trace tells when there is no network to search in
};

// The first Route of a request, or else its Request-URI. Nothing when that is no SIP IRI. The flags are
// SIPTP_LOCATE_FLAG_*, and the trace may be null.
std::optional<HostQuestion> nextHopOf(SipsnMessage* request, int64_t flags, TrStream* optionalTrace);

// The host that sent the request to which a response belongs, by the response's top Via. Nothing when that can't be
// read or names a transport that we don't know. The trace may be null.
std::optional<HostQuestion> senderOf(SipsnMessage* response, const TopVia& via, TrStream* optionalTrace);
}  // namespace siptp
