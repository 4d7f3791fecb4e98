// Where a WebSocket connection leads and what it may speak. It is a value: any thread may read it, and a setter copies
// shared parameters first. A null argument, and a value that is not of the kind named here, end the process.
#pragma once
#include "pb/base/text/pb_string.h"

struct CryX509Sans;

constexpr int64_t INWS_PROTOCOL_WS = 0;
constexpr int64_t INWS_PROTOCOL_WSS = 1;

constexpr bool INWS_PROTOCOL_OK(int64_t protocol) {
    return protocol == INWS_PROTOCOL_WS || protocol == INWS_PROTOCOL_WSS;
}

extern "C" {
// The characters of RFC 3986, where "%" needs its two digits. A query may also hold "[]{}|^" and any "%", which
// browsers leave as they are.
int inwsValidatePath(PbString* path);    // begins with "/"
int inwsValidateQuery(PbString* query);  // without the "?" before it; may be empty

PB_TYPE(InwsParameters, inwsParameters, inws, INWS_PARAMETERS);

// The host and the port pass sipsnHostOk and sipsnPortOk. They go into the Host header.
New<InwsParameters> inwsParametersCreate(int64_t protocol, PbString* host, int64_t port);
int64_t inwsParametersProtocol(InwsParameters* parameters);
New<PbString> inwsParametersHost(InwsParameters* parameters);
int64_t inwsParametersPort(InwsParameters* parameters);

// Null when none is set. No path means "/".
New<PbString> inwsParametersPath(InwsParameters* parameters);
New<PbString> inwsParametersQuery(InwsParameters* parameters);
void inwsParametersSetPath(Ref<InwsParameters>* parameters, PbString* path);
void inwsParametersSetQuery(Ref<InwsParameters>* parameters, PbString* query);

// The subprotocols that the client offers, as strings, in its order. Each is an HTTP token. The vector is never null.
New<PbVector> inwsParametersSubprotocolsVector(InwsParameters* parameters);
void inwsParametersAppendSubprotocolCstr(Ref<InwsParameters>* parameters, const char* subprotocol, int64_t length);

// The names of which a wss server's certificate must show one. While they are null or empty, that name is the host.
New<CryX509Sans> inwsParametersSans(InwsParameters* parameters);
void inwsParametersSetSans(Ref<InwsParameters>* parameters, CryX509Sans* sans);
}

namespace inws {  // for this module only
bool isHttpToken(std::string_view text);
bool offers(InwsParameters* parameters, PbString* subprotocol);
}  // namespace inws
