// What the tests of module siptp need: a component on the loopback address, messages as text, and their outcome.
#pragma once
#include "in/fixtures.h"
#include "sipbn/sipbn.h"
#include "sipsn/fixtures.h"
#include "siptp/siptp.h"
#include "support/network.h"
#include "support/probe.h"
#include "support/socket.h"
#include "support/trace.h"

using namespace std::chrono_literals;

constexpr int sipPort = 5060;
constexpr int sipsPort = 5061;

// How long a test waits for what must not happen.
constexpr auto moment = 100ms;

// Tests with fixed ports. Each ends with all objects of the module freed, and so with its ports free for the next.
struct SiptpTest : testing::Test {
    void SetUp() override { NEEDS_OWN_NETWORK(); }

    ~SiptpTest() override {
        EXPECT_TRUE(eventually([] { return pb___ModuleLiveSorts(siptpModule()) == 0; })) << "objects are left over";
    }
};

// For tests of the roads that are taken only while nobody listens. The test program's trace stays closed.
inline void closeTrace() { TraceRecord replacing; }

// Options from the text of their configuration, as store() reads it, on a stack of their own.
inline Ref<SiptpOptions> optionsWith(const std::string& configuration, Ref<InStack> stack = loopbackStack()) {
    Ref<SiptpOptions> options = siptpOptionsRestore(store(configuration));
    siptpOptionsSetInStack(&options, stack);
    return options;
}

inline Ref<SiptpAddress> sipAddress(int64_t transport, int port, std::string_view address = "127.0.0.1") {
    return siptpAddressCreate(transport, ipAddress(address), port);
}

inline Ref<SiptpLocation> locationAt(int64_t transport, int port, std::string_view address = "127.0.0.1") {
    return siptpLocationCreate(sipAddress(transport, port, address));
}

// A request as a peer sends it. The Via begins with the transport: "UDP phone.test:5070;rport".
inline std::string requestText(const std::string& via, const std::string& id = "1", const std::string& body = "") {
    return withCrlf("OPTIONS sip:a.test SIP/2.0\nVia: SIP/2.0/" + via + "\nCall-ID: " + id +
                    "\nContent-Length: " + std::to_string(body.size()) + "\n\n") +
           body;
}

inline std::string responseText(const std::string& via, const std::string& id = "1") {
    return withCrlf("SIP/2.0 200 OK\nVia: SIP/2.0/" + via + "\nCall-ID: " + id + "\nContent-Length: 0\n\n");
}

// The Via of a peer that wants its answers at this socket.
inline std::string viaOf(const char* transport, const Socket& socket) {
    return transport + (" 127.0.0.1:" + std::to_string(socket.port()));
}

// A request as the SIP stack hands it down: without a Via.
inline Ref<SipsnMessage> requestTo(const std::string& iri, const std::string& id = "1", size_t bodySize = 0) {
    Ref<SipsnMessage> request = sipMessage("OPTIONS " + iri + " SIP/2.0\nCall-ID: " + id + "\n\n");
    if (bodySize > 0) sipsnMessageSetBody(&request, Ref(pb::buffer(std::string(bodySize, 'x'))));
    return request;
}

inline Ref<SipsnMessage> decoded(std::string_view bytes) { return sipsnMessageTryDecode(Ref(pb::buffer(bytes))); }

// The next message that comes on a connection; null when none does.
inline Ref<SipsnMessage> receiveMessage(const Socket& connection) {
    std::string head = connection.receiveUntil("\r\n\r\n");
    size_t place = head.find("Content-Length: ");
    if (place == std::string::npos) return {};
    return decoded(head + connection.receive(std::stoul(head.substr(place + 16))));
}

// The Call-ID, by which tests tell messages apart, or "(null)".
inline std::string idOf(SipsnMessage* optionalMessage) {
    return optionalMessage ? linesOf(optionalMessage, "Call-ID") : "(null)";
}

struct Incoming {
    Ref<SiptpMessageIncoming> incoming;  // null when nothing came

    Ref<SipsnMessage> message() const { return incoming ? siptpMessageIncomingMessage(incoming) : nullptr; }

    Ref<SiptpFlow> flow() const { return incoming ? siptpMessageIncomingFlow(incoming) : nullptr; }

    std::string id() const { return idOf(message()); }

    std::string via() const { return incoming ? linesOf(message(), "Via") : "(null)"; }
};

struct Outgoing {
    Ref<SiptpMessageOutgoing> outgoing;

    // Both wait for the end.
    bool isSent() const { return waitForEnd() && !siptpMessageOutgoingError(outgoing); }

    bool hasFailed() const { return waitForEnd() && siptpMessageOutgoingError(outgoing); }

    bool waitForEnd(std::chrono::milliseconds limit = patience) const {
        Watch end;
        siptpMessageOutgoingEndAddSignalable(outgoing, end);
        return end.wait(limit);
    }

    Ref<SiptpFlow> flow() const { return siptpMessageOutgoingFlow(outgoing); }
};

// A vector of send filters that are C++ functions.
struct Filters {
    std::vector<std::function<bool(Ref<SipsnMessage>*)>> functions;

    operator Ref<PbVector>() const {
        static thread_local Ref<SipsnMessage>* current;
        static thread_local bool passes;
        auto execute = [](PbObj* function, Ref<SipsnMessage>* message, TrAnchor*) -> int {
            current = message;
            call(function);
            return passes;
        };
        Ref<PbVector> filters = pbVectorCreate();
        for (const auto& function : functions) {
            Ref<SiptpSendFilter> filter =
                siptpSendFilterCreate(execute, Ref(probe([=] { passes = function(current); })));
            pbVectorAppendObj(&filters, siptpSendFilterObj(filter));
        }
        return filters;
    }
};

inline bool pass(Ref<SipsnMessage>*) { return true; }

// The optional arguments of siptpMessageOutgoingCreate.
struct Hints {
    bool isStrictRouting = false;
    Ref<SiptpFlow> preferredFlow = {};
    Ref<SiptpFlow> requestFlow = {};
    Ref<SiptpPoolGroup> poolGroup = {};
    Ref<SiptpLocation> location = {};
    Ref<PbString> branch = {};
    Ref<PbVector> filters = {};
};

inline bool becomesActive(SiptpFlow* flow) {
    Watch active;
    siptpFlowActiveAddSignalable(flow, active);
    return active.wait();
}

inline bool ends(SiptpFlow* flow, std::chrono::milliseconds limit = patience) {
    Watch end;
    siptpFlowEndAddSignalable(flow, end);
    return end.wait(limit);
}

inline Ref<SiptpFlow> flowOf(SiptpFlowOwner* owner) { return siptpFlowOwnerFlow(owner); }

// A component whose ports are open when the constructor returns.
struct Component {
    Ref<SiptpComponent> component;

    explicit Component(SiptpOptions* options) : component(siptpComponentCreate(options, nullptr)) {}

    explicit Component(const std::string& configuration = "") : Component(optionsWith(configuration)) {}

    operator SiptpComponent*() const { return component; }

    Ref<SiptpOptions> options() const { return siptpComponentOptions(component); }

    // Returns when they are in effect.
    void setOptions(SiptpOptions* options) const {
        siptpComponentSetOptions(component, options);
        EXPECT_TRUE(eventually([&] {
            Ref<SiptpOptions> inEffect;
            siptpComponentConfiguration(component, &inEffect, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                                        nullptr, nullptr, nullptr, nullptr);
            return inEffect == options;
        }));
    }

    void setFlags(int64_t flags) const {
        Ref<SiptpOptions> changed = options();
        siptpOptionsSetFlags(&changed, flags);
        setOptions(changed);
    }

    // As it is now, or "(null)".
    std::string iri() const {
        Ref<PbString> iri;
        siptpComponentConfiguration(component, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                                    nullptr, &iri, nullptr);
        return printed(iri);
    }

    // Waits for that IRI, and returns the one that it has in the end.
    std::string awaitIri(const std::string& expected) const {
        eventually([&] { return iri() == expected; });
        return iri();
    }

    bool waitForAlert(std::chrono::milliseconds limit = patience) const {
        Watch waiting;
        siptpComponentReceiveAddAlertable(component, waiting);
        return waiting.wait(limit);
    }

    Incoming receive(std::chrono::milliseconds limit = patience) const {
        while (waitForAlert(limit))
            if (Ref<SiptpMessageIncoming> incoming = siptpComponentReceive(component)) return {incoming};
        return {};
    }

    Outgoing send(SipsnMessage* message, const Hints& hints = {}) const {
        return {siptpMessageOutgoingCreate(component, message, hints.isStrictRouting, hints.preferredFlow,
                                           hints.requestFlow, hints.poolGroup, hints.location, hints.branch,
                                           hints.filters, nullptr)};
    }

    Outgoing answer(const Incoming& request) const {
        return send(Ref(sipbnConstructResponse(request.message(), 200)), {.requestFlow = request.flow()});
    }

    Ref<SiptpFlowOwner> own(SiptpLocation* location, int64_t flags = 0) const {
        return siptpFlowOwnerTryCreate(component, location, flags, nullptr);
    }
};

// Answers every request with 200 from a process, as a SIP stack would, or treats it as the test wants, until it is
// destroyed.
class Answerer {
    const Component& component;
    const std::function<void(const Incoming&)> treat;
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, call, Ref(probe([this] { run(); })), "test");
    Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);

    void run() {
        for (int i = 0; i < 64; ++i) {
            Incoming request = {siptpComponentReceive(component)};
            if (!request.incoming) break;
            treat(request);
            ++count;
        }
        siptpComponentReceiveAddAlertable(component, alertable);
    }

public:
    std::atomic<int> count = 0;

    explicit Answerer(const Component& component)
        : Answerer(component, [&component](const Incoming& request) { component.answer(request); }) {}

    Answerer(const Component& component, std::function<void(const Incoming&)> treat)
        : component(component), treat(std::move(treat)) {
        pbProcessSchedule(process);
    }

    ~Answerer() {
        pbProcessHalt(process);
        pb___ProcessEndWait(process);
    }
};
