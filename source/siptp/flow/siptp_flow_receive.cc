// The way in. Whoever reads the channel only cuts out messages and puts their bytes into the receive queue. The thread
// that takes them from there decodes them, and so makes and frees all their objects itself.
#include "sipbn/word/sipbn_transport.h"
#include "sipsn/sipsn.h"
#include "siptp/flow/siptp_flow_imp.h"
#include "siptp/location/siptp_top_via.h"
#include "tr/tr.h"

using siptp::Connection;
using siptp::TopVia;

// After so much of one connection, the other processes of its worker get their turn.
constexpr int64_t messagesPerRun = 64;
constexpr int64_t bytesPerRun = 256 * 1024;

// From the channel to the queue.

bool SiptpFlowImp::addDatagram(SiptpFlow* flow, std::string_view bytes) {
    int64_t maxSize = siptpOptionsReceiveMaxMessageSize(options);
    if (maxSize != -1 && std::ssize(bytes) > maxSize) {
        if (trSystemAcceptsMessages())
            traceDropped(bytes, ("Message size (" + std::to_string(bytes.size()) + " bytes) exceeds maximum (" +
                                 std::to_string(maxSize) + " bytes)")
                                    .c_str());
        return true;
    }
    if (state == State::Active && context->registry) return deliver(flow, bytes);

    pb::Guard guard(monitor);
    if (holds.isClosed()) return false;
    keep(bytes);
    deliverKeptMessages();
    return true;
}

// Null when the last reference to the flow is gone.
Ref<SiptpFlow> SiptpFlowImp::tryHoldHandle() {
    if (!handle) return {};
    int64_t count = handle->retainCount;
    while (count > 0 && !handle->retainCount.compare_exchange_weak(count, count + 1)) {
    }
    if (count == 0) return {};
    return New(handle);
}

// When this is false, the process is woken as soon as it is true again: by the connection, or by the queue's taker.
bool SiptpFlowImp::mayRead() const {
    if (isReadingPaused) return false;
    return queuedBytes < siptp::bytesThatPauseReading || siptpOptionsMaxReceiveQueueLength(options) == -1;
}

SiptpFlowImp::Input SiptpFlowImp::readConnection() {
    Ref<SiptpFlow> flow;
    {
        pb::Guard guard(monitor);
        flow = tryHoldHandle();
    }
    int64_t messageCount = 0;
    auto onMessage = [&](std::string_view bytes) {
        ++messageCount;
        if (!flow) return;
        if (context->registry) {
            deliver(flow, bytes);
        } else {
            pb::Guard guard(monitor);
            keep(bytes);
        }
    };

    int64_t maxSize = siptpOptionsReceiveMaxMessageSize(options);
    for (int64_t byteCount = 0; messageCount < messagesPerRun && byteCount < bytesPerRun;) {
        switch (connection->read(maxSize, byteCount, std::ref(onMessage))) {
            case Connection::Reading::More: continue;
            case Connection::Reading::Nothing: return Input::Exhausted;
            case Connection::Reading::TooLarge:
                tr::fail(trace, "[%lc()] Max message size exceeded", loopName());
                return Input::Broken;
            case Connection::Reading::NoSpace:
                tr::fail(trace, "[%lc()] received > sipsnMessageStreamDecoderSpace()", loopName());
                return Input::Broken;
            case Connection::Reading::FramingLost:
                tr::fail(trace, "[%lc()] sipsnMessageStreamDecoderError(): true", loopName());
                return Input::Broken;
        }
    }
    return Input::Pending;
}

bool SiptpFlowImp::isOverQueueLimit(size_t keptCount, std::string_view bytes) {
    int64_t limit = siptpOptionsMaxReceiveQueueLength(options);
    if (limit == -1 || int64_t(keptCount) < limit) return false;
    trStreamSetNotable(trace);
    traceDropped(bytes, "Receive queue limit exceeded");
    return true;
}

// Returns false when a datagram comes too late for this flow. A connection delivers until it has ended.
bool SiptpFlowImp::deliver(SiptpFlow* flow, std::string_view bytes) {
    siptp::FlowHolds::Added added = holds.addWaiting();
    if (added.isClosed && isUdp()) {
        holds.removeWaiting();
        return false;
    }
    if (!isUdp()) queuedBytes += std::ssize(bytes);
    if (!tryEnqueue(flow, added.othersWaiting, bytes)) removeWaiting(bytes);
    return true;
}

bool SiptpFlowImp::tryEnqueue(SiptpFlow* flow, int64_t othersWaiting, std::string_view bytes) {
    if (isOverQueueLimit(0, bytes)) return false;
    if (context->queue.tryAdd(flow, othersWaiting, bytes)) return true;
    context->traceDropped("Receive queue limit exceeded", "message", remoteAddress);
    return false;
}

void SiptpFlowImp::keep(std::string_view bytes) {
    if (isOverQueueLimit(keptMessages.size(), bytes)) return;
    keptMessages.emplace_back(bytes);
    if (active.isSet()) receiveWaiters.wake();
}

void SiptpFlowImp::deliverKeptMessages() {
    if (!active.isSet() || keptMessages.empty()) return;
    if (!context->registry) return receiveWaiters.wake();

    Ref<SiptpFlow> flow = tryHoldHandle();
    if (!flow) return;
    for (const std::string& bytes : std::exchange(keptMessages, {}))
        if (!tryEnqueue(flow, holds.addWaiting().othersWaiting, bytes)) holds.removeWaiting();
    pb::replace(flow, nullptr);
}

Ref<SipsnMessage> SiptpFlowImp::takeKeptMessage() {
    pb::Guard guard(monitor);
    while (active.isSet() && !keptMessages.empty()) {
        Ref<SipsnMessage> message = decode(keptMessages.front());
        keptMessages.pop_front();
        if (!message) continue;
        holds.touch();
        return message;
    }
    return {};
}

// From bytes to a message.

Ref<SipsnMessage> SiptpFlowImp::decode(std::string_view bytes) {
    Ref<SipsnMessage> message = sipsn___MessageTryDecodeBytes(bytes);
    if (!message) {
        traceDropped(bytes, "sipsnMessageTryDecode(): null");
        return {};
    }
    if (!acceptVia(&message, bytes)) return {};
    if (trSystemAcceptsMessages()) traceMessage(message, Ref(sipsnMessageEncode(message)), "Received");
    return message;
}

// Null when there is nothing to object to.
static const char* objectionTo(const TopVia& via) {
    switch (via.fault) {
        case TopVia::Fault::NoHeader: return "sipsnHeaderViaTryDecode(): null";
        case TopVia::Fault::NoEntry: return "sipsnHeaderViaViasLength(): 0";
        case TopVia::Fault::Malformed: return "sipsnHeaderViaTryDecodeViaAt(): null";
        case TopVia::Fault::None: break;
    }
    return via.view.isSip ? nullptr : "sipsnVersionIsSip(): false";
}

// Checks the top Via, and in a request notes where that came from.
bool SiptpFlowImp::acceptVia(Ref<SipsnMessage>* message, std::string_view bytes) {
    TopVia via(*message);
    if (const char* objection = objectionTo(via)) {
        traceDropped(bytes, objection);
        return false;
    }

    // A response that is too large for UDP comes by a connection, and its Via still says UDP.
    bool isRequest = sipsnMessageIsRequest(*message);
    bool isDivertedResponse = !isRequest && isStream() && via.transport == SIPBN_TRANSPORT_UDP;
    if (via.transport != transport && !isDivertedResponse) {
        if (trSystemAcceptsMessages())
            traceDropped(bytes, ("sipsnViaTransport() != " + pb::text(Ref(sipbnTransportToString(transport)))).c_str());
        return false;
    }
    if (!isRequest) return true;

    int64_t rport = SIPSN_RPORT_KEEP;
    if (isUdp() && via.view.hasRport)
        rport = siptpOptionsRfc3581Incoming(options) ? remoteEndpoint.port : SIPSN_RPORT_DELETE;
    sipsn___MessageSpliceTopVia(message, &via.view, remoteEndpoint.addressBytes(), rport);
    return true;
}

// Tells of a message that this flow has received in vain. Line ends alone are no message: a phone sends them to keep
// its way through a NAT open.
void SiptpFlowImp::traceDropped(std::string_view bytes, const char* reason) {
    if (!trSystemAcceptsMessages()) return;
    Ref<PbBuffer> payload = pb::buffer(bytes);
    int64_t kind = bytes.find_first_not_of("\r\n") == bytes.npos ? TR_MESSAGE_ORDINARY : TR_MESSAGE_DROPPED;
    tr::message(trace, kind, payload, "[%lc()] %lc", loopName(), reason);
}

void SiptpFlowImp::traceMessage(SipsnMessage* message, PbBuffer* bytes, const char* verb) {
    if (sipsnMessageIsRequest(message))
        tr::message(trace, TR_MESSAGE_ORDINARY, bytes, "[%lc()] %lc %~s", loopName(), verb,
                    sipsnMessageRequestMethod(message));
    else
        tr::message(trace, TR_MESSAGE_ORDINARY, bytes, "[%lc()] %lc response (%i %~s)", loopName(), verb,
                    sipsnMessageResponseStatusCode(message), sipsnMessageResponseReasonPhrase(message));
}
