// The one HTTP request and its answer with which a WebSocket connection begins (RFC 6455, section 4). A head is such a
// message up to and including its empty line; one that is read may be any bytes. Any thread may call.
#pragma once
#include "inws/base/inws_parameters.h"

// The statuses with which a server answers.
constexpr int64_t INWS_HTTP_SWITCHING_PROTOCOLS = 101;
constexpr int64_t INWS_HTTP_BAD_REQUEST = 400;
constexpr int64_t INWS_HTTP_UPGRADE_REQUIRED = 426;
constexpr int64_t INWS_HTTP_HEADERS_TOO_LARGE = 431;
constexpr int64_t INWS_HTTP_UNAVAILABLE = 503;

constexpr size_t INWS_MAX_HEAD_SIZE = 8 * 1024;

extern "C" {
// The server reads a request, and returns the status that it deserves. With 101 it stores what the client asks for, and
// the proof that the answer must hold.
int64_t inws___HandshakeReadRequest(std::string_view head, int64_t protocol, Ref<InwsParameters>* parameters,
                                    std::string* proof);

// The client reads the answer. False unless it grants what was asked for, with this proof. The subprotocol is stored
// when the answer names one.
int inws___HandshakeReadAnswer(std::string_view head, InwsParameters* parameters, std::string_view proof,
                               Ref<PbString>* subprotocol);
}

namespace inws {  // for this module only
// Has a new random key, and stores the proof for it.
std::string requestFor(InwsParameters* parameters, std::string* proof);

std::string acceptingAnswer(std::string_view proof, PbString* optionalSubprotocol);
std::string refusingAnswer(int64_t status);
}  // namespace inws
