// A connection's way from its creation until it is active or turned away.
#include "inws/connection/inws_connection.h"
#include "inws/wire/inws_handshake.h"
#include "tr/tr_anchor.h"

static New<InwsChannelState> firstState(InwsParameters* parameters, InTcpChannel* tcp) {
    Ref<InTcpAddress> localAddress = inTcpChannelLocalAddress(tcp);
    return inws::createChannelState(parameters, localAddress, Ref(inTcpChannelRemoteAddress(tcp)));
}

void InwsConnection::startAsClient(const inws::Transport& newTransport, InwsParameters* parameters) {
    pb::Guard guard(monitor);
    isClient = true;
    state = firstState(parameters, newTransport.tcp);
    output = inws::requestFor(parameters, &proof);
    start(newTransport);
}

void InwsConnection::startAsServer(const inws::Transport& newTransport, InwsLobby* stackLobby) {
    pb::Guard guard(monitor);
    lobby = stackLobby;
    ticket = lobby->enter(this, Ref(inTcpChannelRemoteAddress(newTransport.tcp)));
    newTransport.traceCompleteAnchor(tr::anchor(trace, TR_ANCHOR_USES));
    start(newTransport);
}

void InwsConnection::start(const inws::Transport& newTransport) {
    transport = newTransport;
    Ref<InTcpAddress> remoteAddress = inTcpChannelRemoteAddress(transport.tcp);
    tr::set(trace, "inwsRemoteAddress", remoteAddress);
    pbTimerSchedule(deadline, inws::patienceWithPeer);
    transport.wakeWhenActiveOrEnded(signalable);
}

// A TLS channel that fails becomes active as well.
void InwsConnection::connect() {
    if (transport.isActive() && !transport.hasEnded()) stage = Stage::Handshaking;
}

// Reads no more than a head may have, so what follows it in the input is limited too.
void InwsConnection::readHead() {
    constexpr std::string_view emptyLine = "\r\n\r\n";
    char room[INWS_MAX_HEAD_SIZE];
    size_t end = input.npos;
    while (end == input.npos && input.size() < INWS_MAX_HEAD_SIZE) {
        std::span<char> bytes = transport.receive(std::span(room).subspan(input.size()));
        if (bytes.empty()) {
            transport.wakeToReceive(alertable);
            return;
        }
        size_t searched = input.size() - std::min(input.size(), emptyLine.size());
        input.append(bytes.data(), bytes.size());
        end = input.find(emptyLine, searched);
    }

    if (end == input.npos) {
        if (isClient) fail("the answer is too long");
        else refuse(INWS_HTTP_HEADERS_TOO_LARGE);
        return;
    }
    std::string head = input.substr(0, end + emptyLine.size());
    input.erase(0, head.size());
    if (isClient) readAnswer(head);
    else readRequest(head);
}

void InwsConnection::readRequest(std::string_view head) {
    int64_t protocol = transport.tls ? INWS_PROTOCOL_WSS : INWS_PROTOCOL_WS;
    Ref<InwsParameters> parameters;
    int64_t status = inws___HandshakeReadRequest(head, protocol, &parameters, &proof);
    if (status != INWS_HTTP_SWITCHING_PROTOCOLS) {
        refuse(status);
        return;
    }
    state = firstState(parameters, transport.tcp);
    stage = Stage::Proposed;
    if (!lobby->propose(ticket)) refuse(INWS_HTTP_UNAVAILABLE);
}

void InwsConnection::readAnswer(std::string_view head) {
    Ref<PbString> subprotocol;
    if (inws___HandshakeReadAnswer(head, Ref(inwsChannelStateParameters(state)), proof, &subprotocol))
        activate(subprotocol);
    else fail("the server did not accept the request");
}

void InwsConnection::refuse(int64_t httpStatus) {
    tr::fail(trace, "[inws___ConnectionRefuse()] The request is answered with %i", httpStatus);
    output = inws::refusingAnswer(httpStatus);
    publishEnd(true);
    stage = Stage::Finishing;
}

void InwsConnection::activate(PbString* optionalSubprotocol) {
    stage = Stage::Active;
    pbTimerUnschedule(deadline);
    framing.emplace(isClient, output);
    publish(inws::activeStateAfter(state, optionalSubprotocol));
    tr::set(trace, "inwsChannelActive", true);

    std::string firstFrames;
    firstFrames.swap(input);
    takeFrames(firstFrames);
    if (earlyReceivers) pbAlertSet(earlyReceivers);
}

bool InwsConnection::accept(PbString* optionalSubprotocol) {
    pb::Guard guard(monitor);
    if (stage != Stage::Proposed) return false;
    leaveLobby();
    bool isOffered = optionalSubprotocol && inws::offers(Ref(inwsChannelStateParameters(state)), optionalSubprotocol);
    PbString* subprotocol = isOffered ? optionalSubprotocol : nullptr;
    output = inws::acceptingAnswer(proof, subprotocol);
    activate(subprotocol);
    return true;
}

// Nobody will receive on this connection, so the peer's Close is not read but dropped with whatever else comes.
void InwsConnection::discard(int64_t closeStatusCode) {
    pb::Guard guard(monitor);
    if (stage != Stage::Proposed) return;
    tr::line(trace, "[inwsChannelProposalDiscard()] Closing with %i", closeStatusCode);
    output = inws::acceptingAnswer(proof, nullptr);
    inws::Framing(isClient, output).writeClose(closeStatusCode);
    publishEnd(false);
    stage = Stage::Finishing;
    advance();
}

void InwsConnection::refuseAsUnavailable() {
    pb::Guard guard(monitor);
    if (stage != Stage::Proposed) return;
    refuse(INWS_HTTP_UNAVAILABLE);
    advance();
}

void InwsConnection::dropIfProposed() {
    pb::Guard guard(monitor);
    if (stage == Stage::Proposed) release();
}

void InwsConnection::dropFromLobby() {
    pb::Guard guard(monitor);
    if (lobby) release();
}
