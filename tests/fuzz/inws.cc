// The two heads of a WebSocket handshake. Their texts go into setters, which end the process on one that fails its
// test.
#include "inws/inws.h"
#include "fuzz.h"
#include "pb/base/text/pb_string.h"

// Reads the same bytes first as a client's request and then as a server's answer, after cutting
// them to the longest head allowed. A request must yield parameters exactly when its status is
// that of an accepted handshake. The answer is read against parameters made here, which offer just
// "sip", so another subprotocol in the result is a failure.
static void feed(std::string_view data) {
    std::string_view head = data.substr(0, INWS_MAX_HEAD_SIZE);
    Ref<InwsParameters> parameters;
    std::string proof;
    bool isAccepted =
        inws___HandshakeReadRequest(head, INWS_PROTOCOL_WSS, &parameters, &proof) == INWS_HTTP_SWITCHING_PROTOCOLS;
    if (isAccepted != (parameters != nullptr)) fuzz::fail("status and parameters disagree", data);

    parameters = inwsParametersCreate(INWS_PROTOCOL_WS, Ref(pb::string("a.test")), 80);
    inwsParametersAppendSubprotocolCstr(&parameters, "sip", -1);
    Ref<PbString> subprotocol;
    inws___HandshakeReadAnswer(head, parameters, "proof", &subprotocol);
    if (subprotocol && pb::text(subprotocol) != "sip") fuzz::fail("a subprotocol that was not offered", data);
}

static std::vector<std::string> samples() {
    std::string common = "Upgrade: websocket\r\nConnection: keep-alive, Upgrade\r\nSec-WebSocket-Protocol: sip\r\n";
    // The answer's Sec-WebSocket-Accept is the same "proof" that feed passes as the expected one;
    // if the two differed, the undamaged sample would not match.
    return {
        "GET /a%20?b=c HTTP/1.1\r\nHost: [::1]:443\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n"
        "Sec-WebSocket-Version: 13\r\n" +
            common + "\r\n",
        "HTTP/1.1 101 Switching Protocols\r\nSec-WebSocket-Accept: proof\r\n" + common + "\r\n"};
}

static const bool isAdded = fuzz::add({
    .name = "inws",
    .samples = samples,
    .tokens = fuzz::split("\r\n|\r\nHost: a|\r|\n| |,|,a|:|[|]|?|%|=|0|99999999999|ä|\xC0\x8D"),
    .beginnings = fuzz::split("|GET /|GET / HTTP/1.1\r\nConnection: a"),
    .feed = feed,
});
