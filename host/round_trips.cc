/*
 * Turns each component's options into a list of probes, one for each transport that is left on,
 * and lets every probe send an OPTIONS request to its own component. The main thread polls
 * sendIfDue until all probes are over or the time is up, while the receivers' threads pass
 * incoming messages to notice. What notice changes is atomic; the rest of a probe belongs to the
 * main thread. The observers refer to the local list of probes, so they are removed before the
 * results are read and the list is destroyed.
 */
#include "round_trips.h"
#include <algorithm>
#include <chrono>
#include <list>
#include <thread>
#include "cry/cry.h"
#include "cs/cs.h"
#include "in/in.h"
#include "ins/ins.h"
#include "inws/inws.h"
#include "reasons.h"
#include "sipbn/sipbn.h"
#include "sipsn/sipsn.h"

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Bounds the whole run, not each probe.
constexpr auto timeLimit = 3s;
// The least time between two attempts of the same probe.
constexpr auto repetition = 100ms;

// The name that the component goes by; null while it has none.
static New<PbString> hostNameOf(SiptpComponent* component) {
    // A host set in the options wins over the one in the component's own IRI. A text that does not
    // decode as a SIP IRI counts as no name.
    if (Ref<PbString> host = siptpOptionsOverrideHost(Ref(siptpComponentOptions(component)))) return host;
    Ref<PbString> iriText;
    siptpComponentConfiguration(component, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                                nullptr, &iriText, nullptr);
    Ref<SipbnSipIri> iri = iriText ? sipbnSipIriTryDecode(iriText) : nullptr;
    return iri ? sipbnSipIriHost(iri) : nullptr;
}

// What the certificate of a host must name; null for a host that no certificate can name.
static New<CryX509Sans> acceptableNames(PbString* host) {
    Ref<CryX509Sans> sans = cryX509SansCreate();
    if (Ref<InAddress> address = inAddressTryCreateFromHost(host))
        cryX509SansSet(&sans, Ref(cryX509SanCreateIpAddress(address)));
    else if (inDnsIdnaDomainNameOk(host)) cryX509SansSet(&sans, Ref(cryX509SanCreateDnsName(host)));
    else return nullptr;
    return sans;
}

// From and To hold the same IRI, since the component calls itself: host "localhost" gives
// "<sip:localhost>" in both, and From adds a tag. The Call-ID comes from the probe and stays the
// same when it tries again, so notice recognizes the answer to any attempt.
static New<SipsnMessage> optionsRequest(PbString* host, const std::string& callId) {
    std::string iri = "sip:" + pb::text(Ref(sipsn___HostEncode(host)));
    Ref<SipsnMessage> request =
        sipsnMessageCreateRequest(Ref(pb::string("SIP/2.0")), Ref(pb::string("OPTIONS")), Ref(pb::string(iri)));
    sipsn___MessageSetOnlyLine(&request, "Max-Forwards", "70");
    sipsn___MessageSetOnlyLine(&request, "From", '<' + iri + ">;tag=" + pb::text(Ref(sipbnGenerateTag())));
    sipsn___MessageSetOnlyLine(&request, "To", '<' + iri + '>');
    sipsn___MessageSetOnlyLine(&request, "Call-ID", callId);
    sipsn___MessageSetOnlyLine(&request, "CSeq", "1 OPTIONS");
    return request;
}

namespace {
// What a port stands on: the configured objects that the options name. Some are null.
struct Basis {
    Ref<InStack> inStack;
    Ref<InsStack> insStack;  // for TLS and WSS, as the next
    Ref<CryX509Stack> x509Stack;
    Ref<InFilter> filter;
    std::string missing;  // tells of an object that is named and does not exist

    // A component uses no network while one of these is named and missing.
    explicit Basis(SiptpOptions* opt) {
        // The results of these two are dropped on purpose. The calls matter because find notes in
        // "missing" a name that leads to no object.
        find<InQosStack>(siptpOptionsInQosStackName(opt));
        find<InMapStack>(siptpOptionsInMapStackName(opt));
        // Kept, because result asks it whether it admits the component's own address.
        filter = find<InFilter>(siptpOptionsInFilterName(opt));
    }

    // A null name is no error and gives null. A name without an object, or with an object of
    // another sort, gives null too but is noted, and only the first such name is kept for the
    // report.
    template <class T> Ref<T> find(Ref<PbString> optionalName) {
        if (!optionalName) return nullptr;
        Ref<PbObj> object = csObjectTableLookupObjectByName(optionalName);
        if (object && pbObjSort(object) == pb::sortOf<T>()) return pb::from<T>(object);
        std::string sort = pb::text(Ref(pbSortName(pb::sortOf<T>())));
        if (missing.empty()) missing = "no object " + pb::text(optionalName) + " of sort " + sort;
        return nullptr;
    }

    // Changes this basis for the probes that are added afterwards. The second name stands in the
    // options of the first stack, so it can be looked up only when that stack was found; a
    // non-null x509Stack thus implies a non-null insStack.
    void addTls(Ref<PbString> optionalName) {
        insStack = find<InsStack>(optionalName);
        if (insStack) x509Stack = find<CryX509Stack>(insStackOptionsCryX509StackName(Ref(insStackOptions(insStack))));
    }
};

// The round trip over one transport. The receiver's thread calls notice, the main thread all else.
class Probe {
    const Ref<SiptpComponent> component;
    const int64_t transport;
    const Basis basis;
    const int64_t port;
    // One for each probe, by which notice tells the probes apart.
    const std::string callId = pb::text(Ref(sipbnGenerateCallId()));

    Ref<SiptpLocation> location;  // null until the component has a name and an address
    Ref<SiptpFlowOwner> connection;
    // Starts at the clock's epoch, so the first attempt does not wait for the repetition time.
    Clock::time_point sentAt;
    std::atomic<bool> hasRequestArrived = false;  // here, and not at another component or program on the port
    // The epoch stands for "no answer yet".
    std::atomic<Clock::time_point> answeredAt = Clock::time_point();

    New<InAddress> address() const { return basis.inStack ? inStackAddress(basis.inStack) : nullptr; }

    bool areSettingsInEffect() const;
    New<SiptpLocation> locate(PbString* host) const;
    void closeConnection();
    void send(SipsnMessage* request);

    bool isAnswered() const { return answeredAt.load() != Clock::time_point(); }

    bool needsPortOf(const Probe& other) const;

public:
    Probe(SiptpComponent* component, int64_t transport, const Basis& basis, int64_t port)
        : component(component), transport(transport), basis(basis), port(port) {}

    ~Probe() { closeConnection(); }

    void notice(SiptpComponent* receiver, SiptpMessageIncoming* incoming);
    void sendIfDue();

    // A probe with a missing object never sends. It counts as over from the start, so it does not
    // hold up the others until the deadline.
    bool isOver() const { return isAnswered() || !basis.missing.empty(); }

    RoundTrip result(const std::list<Probe>& all) const;
};
}  // namespace

// Whether new TLS connections are made by the settings that both stacks were given last.
static bool isUpToDate(InsStack* insStack, CryX509Stack* x509Stack) {
    Ref<InsTlsOpensslCtx> context = ins___StackTlsOpensslCtx(insStack);
    if (!context) return true;  // there are none
    Ref<CryX509Session> session = ins___TlsOpensslCtxCryX509Session(context);
    // Three things must agree: the context has the stack's present options, a session made now
    // gets the certificate stack's present options, and the older session inside the context
    // reports no change of identity or trust.
    return Ref(ins___TlsOpensslCtxOptions(context)) == Ref(insStackOptions(insStack)) &&
           Ref(cryX509SessionOptions(Ref(cryX509SessionCreate(x509Stack, nullptr)))) ==
               Ref(cryX509StackOptions(x509Stack)) &&
           !cryX509SessionIdentityChanged(session) && !cryX509SessionTrustChanged(session);
}

// Settings take effect a moment after they are applied. An answer before that tells nothing about them.
bool Probe::areSettingsInEffect() const {
    Ref<SiptpOptions> inEffect;
    siptpComponentConfiguration(component, &inEffect, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                                nullptr, nullptr, nullptr);
    return inEffect == Ref(siptpComponentOptions(component)) &&
           (!basis.x509Stack || isUpToDate(basis.insStack, basis.x509Stack));
}

// The location has the address, so no name server is asked.
New<SiptpLocation> Probe::locate(PbString* host) const {
    // The request goes to the numeric address, while the host and its acceptable names go along
    // for the check of a certificate. Without an address or such a name there is no location, and
    // nothing is sent.
    Ref<InAddress> inAddress = address();
    Ref<CryX509Sans> sans = acceptableNames(host);
    if (!inAddress || !sans) return nullptr;
    Ref<SiptpLocation> found = siptpLocationCreate(Ref(siptpAddressCreate(transport, inAddress, port)));
    siptpLocationSetHost(&found, host);
    siptpLocationSetSans(&found, sans);
    return found;
}

void Probe::closeConnection() {
    if (connection) siptpFlowOwnerTerminate(connection);
    // Lets sendIfDue open another connection.
    connection = nullptr;
}

// Datagrams go to the location by any flow. Other transports show that they work by a new connection, which the message
// may take alone: an exclusive group without pools keeps it from looking for another way.
void Probe::send(SipsnMessage* request) {
    Ref<SiptpFlow> flow;
    Ref<SiptpPoolGroup> noOtherWay;
    if (sipbnTransportIsReliable(transport)) {
        // The owner is kept in the probe, since sendIfDue must see later whether the flow has
        // ended. If none can be made, the next attempt follows after the repetition time.
        connection = siptpFlowOwnerTryCreate(component, location, 0, nullptr);
        if (!connection) return;
        flow = siptpFlowOwnerFlow(connection);
        noOtherWay = siptpPoolGroupCreate();
        siptpPoolGroupSetExclusive(&noOtherWay, PB_TRUE);
    }
    // Either the flow or the location is given, never both: a connection already decides the way,
    // and a datagram needs the destination. The new branch makes each attempt a transaction of its
    // own.
    Ref<SiptpMessageOutgoing> outgoing =
        siptpMessageOutgoingCreate(component, request, PB_FALSE, flow, nullptr, noOtherWay, flow ? nullptr : +location,
                                   Ref(sipbnGenerateBranch()), nullptr, nullptr);
}

void Probe::sendIfDue() {
    if (isOver() || !areSettingsInEffect()) return;
    // A connection that has ended, perhaps because the listener was not open yet, makes room for a
    // new one.
    if (connection && siptpFlowEnd(Ref(siptpFlowOwnerFlow(connection)))) closeConnection();
    // A live connection has its request under way, so nothing is repeated on it. A UDP probe has
    // no connection and sends again every 100 ms, which is about 30 times in 3 s if no answer
    // comes.
    if (connection || Clock::now() - sentAt < repetition) return;

    // Taken before the lookup and the connection, so a failed attempt also waits its turn, and the
    // time measured includes the opening of the connection.
    sentAt = Clock::now();
    Ref<PbString> host = hostNameOf(component);
    location = host ? locate(host) : nullptr;
    if (location) send(Ref(optionsRequest(host, callId)));
}

void Probe::notice(SiptpComponent* receiver, SiptpMessageIncoming* incoming) {
    if (receiver != component) return;
    Ref<SipsnMessage> message = siptpMessageIncomingMessage(incoming);
    if (sipsn___MessageOnlyLine(message, "Call-ID") != callId) return;
    // A message with the right Call-ID that came over another transport proves nothing about this
    // one.
    if (siptpFlowTransport(Ref(siptpMessageIncomingFlow(incoming))) != transport) return;
    // The component is both ends of the exchange, so its receiver sees the request first and then
    // the response. A 200 counts only after the request; other status codes are ignored.
    if (sipsnMessageIsRequest(message)) hasRequestArrived = true;
    else if (hasRequestArrived && sipsnMessageResponseStatusCode(message) == 200) answeredAt = Clock::now();
}

// UDP and TCP can both have port 5060 of one address, but TCP and TLS cannot, as both listen on
// TCP. Hence the comparison of reliability and not of the transport itself.
bool Probe::needsPortOf(const Probe& other) const {
    return port == other.port && (Ref(address()) <=> Ref(other.address())) == 0 &&
           sipbnTransportIsReliable(transport) == sipbnTransportIsReliable(other.transport);
}

RoundTrip Probe::result(const std::list<Probe>& all) const {
    Ref<InAddress> inAddress = address();
    RoundTrip row;
    row.transport = pb::text(Ref(sipbnTransportEncode(transport)));
    row.address = inAddress ? pb::text(Ref(inAddressToHost(inAddress))) + ':' + std::to_string(port) : "(no address)";
    // The reasons are tried from the nearest cause to the most remote, and the order matters:
    // whyUnreachable is reached only with a location that is not null.
    if (isAnswered()) row.milliseconds = std::chrono::duration<double, std::milli>(answeredAt.load() - sentAt).count();
    else if (!basis.missing.empty()) row.failure = basis.missing;
    else if (!inAddress) row.failure = "no address of this machine fits";
    else if (!location) row.failure = "no name for this host";
    else if (basis.filter && !inFilterCheck(basis.filter, inAddress))
        row.failure = "the filter does not admit this machine's own address";
    else if (std::ranges::any_of(all, [&](const Probe& other) { return other.isAnswered() && needsPortOf(other); }))
        row.failure = "another transport of this host has the port";
    else row.failure = whyUnreachable(location, basis.x509Stack);
    return row;
}

static void addProbes(std::list<Probe>& probes, SiptpComponent* component) {
    Ref<SiptpOptions> opt = siptpComponentOptions(component);
    auto add = [&](int64_t transport, int64_t disablingFlag, const Basis& basis, int64_t port) {
        // The probe copies the basis as it is now. Later changes to the basis do not reach it.
        if (!(siptpOptionsFlags(opt) & disablingFlag)) probes.emplace_back(component, transport, basis, port);
    };
    Basis basis(opt);
    basis.inStack = basis.find<InStack>(siptpOptionsInStackName(opt));
    add(SIPBN_TRANSPORT_UDP, SIPTP_FLAG_DISABLE_UDP, basis, siptpOptionsPort(opt));
    add(SIPBN_TRANSPORT_TCP, SIPTP_FLAG_DISABLE_TCP, basis, siptpOptionsPort(opt));
    // Done only after UDP and TCP have their copies, so a missing TLS stack fails the TLS row and
    // leaves those two alone.
    basis.addTls(siptpOptionsInsStackName(opt));
    if (siptpOptionsHasInsStackName(opt))
        add(SIPBN_TRANSPORT_TLS, SIPTP_FLAG_DISABLE_TLS, basis, siptpOptionsTlsPort(opt));

    if (!siptpOptionsHasInwsStackName(opt)) return;
    // Starts afresh, because the WebSocket transports stand on the stacks that their own options
    // name. A stack missing above must not count against them.
    basis = Basis(opt);
    Ref<InwsStack> wsStack = basis.find<InwsStack>(siptpOptionsInwsStackName(opt));
    if (!wsStack) {
        // Without the stack its ports are unknown, so one row reports the missing object for both
        // transports. The port -1 is not printed, since this basis has no address.
        add(SIPBN_TRANSPORT_WS, SIPTP_FLAG_DISABLE_WS, basis, -1);
        return;
    }
    Ref<InwsStackOptions> wsOpt = inwsStackOptions(wsStack);
    basis.inStack = basis.find<InStack>(inwsStackOptionsInStackName(wsOpt));
    if (inwsStackOptionsHasPort(wsOpt))
        add(SIPBN_TRANSPORT_WS, SIPTP_FLAG_DISABLE_WS, basis, inwsStackOptionsPort(wsOpt));
    // Again after the plain transport has its copy.
    basis.addTls(inwsStackOptionsInsStackName(wsOpt));
    if (inwsStackOptionsHasTlsPort(wsOpt) && inwsStackOptionsHasInsStackName(wsOpt))
        add(SIPBN_TRANSPORT_WSS, SIPTP_FLAG_DISABLE_WSS, basis, inwsStackOptionsTlsPort(wsOpt));
}

std::vector<RoundTrip> makeRoundTrips(const std::vector<Receiver*>& receivers) {
    // A list, because a probe holds atomics and cannot be moved.
    std::list<Probe> probes;
    for (Receiver* receiver : receivers) addProbes(probes, receiver->component());
    // A second loop, since the list must be complete before a receiver's thread walks through it.
    // The observers are also in place before the first request is sent, so no answer is missed.
    for (Receiver* receiver : receivers) {
        receiver->setObserver([&probes, receiver](SiptpMessageIncoming* incoming) {
            for (Probe& probe : probes) probe.notice(receiver->component(), incoming);
        });
    }

    auto deadline = Clock::now() + timeLimit;
    // With no probes at all the condition holds at once, and the result is empty without a wait.
    while (Clock::now() < deadline && !std::ranges::all_of(probes, &Probe::isOver)) {
        for (Probe& probe : probes) probe.sendIfDue();
        // Only delays the end of the loop. The time of an answer is taken in notice, so the sleep
        // does not blur it.
        std::this_thread::sleep_for(2ms);
    }

    // Waits for a call that is still running. After this no other thread touches the probes.
    for (Receiver* receiver : receivers) receiver->setObserver(nullptr);
    std::vector<RoundTrip> rows;
    for (const Probe& probe : probes) rows.push_back(probe.result(probes));
    return rows;
}
