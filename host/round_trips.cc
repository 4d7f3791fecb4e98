#include "round_trips.h"
#include <algorithm>
#include <chrono>
#include <list>
#include <thread>
#include "cry/cry.h"
#include "cs/cs.h"
#include "in/in.h"
#include "inws/inws.h"
#include "sipbn/sipbn.h"
#include "sipsn/sipsn.h"

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr auto timeLimit = 3s;
constexpr auto pauseAfterFailure = 20ms;
constexpr auto datagramRepetition = 250ms;

// The configured object of that name and type, or null.
template <class T> static Ref<T> configured(Ref<PbString> optionalName) {
    Ref<PbObj> object = optionalName ? csObjectTableLookupObjectByName(optionalName) : nullptr;
    return object && pbObjSort(object) == pb::sortOf<T>() ? pb::from<T>(object) : nullptr;
}

// The name that the component goes by; null while it has none.
static New<PbString> hostNameOf(SiptpComponent* component) {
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
// The round trip over one transport. The receiver's thread calls notice, the main thread all else.
class Probe {
    const Ref<SiptpComponent> component;
    const int64_t transport;
    const Ref<InStack> optionalStack;
    const int64_t port;
    const std::string callId = pb::text(Ref(sipbnGenerateCallId()));

    Ref<SiptpFlowOwner> owner;
    Clock::time_point sentAt;
    std::atomic<bool> hasRequestArrived = false;  // here, and not at another program on the port
    std::atomic<Clock::time_point> answeredAt = Clock::time_point();

    New<InAddress> address() const { return optionalStack ? inStackAddress(optionalStack) : nullptr; }

    New<SiptpFlowOwner> tryOpenFlow(PbString* host) const;
    void closeFlow();
    void send(SipsnMessage* request) const;

public:
    Probe(SiptpComponent* component, int64_t transport, InStack* optionalStack, int64_t port)
        : component(component), transport(transport), optionalStack(optionalStack), port(port) {}

    ~Probe() { closeFlow(); }

    void notice(SiptpMessageIncoming* incoming);
    void sendIfDue();

    bool isAnswered() const { return answeredAt.load() != Clock::time_point(); }

    RoundTrip result() const;
};
}  // namespace

// The location has the address, so no name server is asked.
New<SiptpFlowOwner> Probe::tryOpenFlow(PbString* host) const {
    Ref<InAddress> inAddress = address();
    Ref<CryX509Sans> sans = acceptableNames(host);
    if (!inAddress || !sans) return nullptr;
    Ref<SiptpLocation> location = siptpLocationCreate(Ref(siptpAddressCreate(transport, inAddress, port)));
    siptpLocationSetHost(&location, host);
    siptpLocationSetSans(&location, sans);
    return siptpFlowOwnerTryCreate(component, location, 0, nullptr);
}

void Probe::closeFlow() {
    if (owner) siptpFlowOwnerTerminate(owner);
    owner = nullptr;
}

// The message may take the owned flow alone: an exclusive group without pools keeps it from looking for another way.
void Probe::send(SipsnMessage* request) const {
    Ref<SiptpPoolGroup> noOtherWay = siptpPoolGroupCreate();
    siptpPoolGroupSetExclusive(&noOtherWay, PB_TRUE);
    Ref<SiptpMessageOutgoing> outgoing =
        siptpMessageOutgoingCreate(component, request, PB_FALSE, Ref(siptpFlowOwnerFlow(owner)), nullptr, noOtherWay,
                                   nullptr, Ref(sipbnGenerateBranch()), nullptr, nullptr);
}

void Probe::sendIfDue() {
    if (isAnswered()) return;
    if (owner && siptpFlowEnd(Ref(siptpFlowOwnerFlow(owner)))) closeFlow();
    if (owner && sipbnTransportIsReliable(transport)) return;
    if (Clock::now() - sentAt < (owner ? datagramRepetition : pauseAfterFailure)) return;

    sentAt = Clock::now();
    Ref<PbString> host = hostNameOf(component);
    if (host && !owner) owner = tryOpenFlow(host);
    if (!host || !owner) return;
    send(Ref(optionsRequest(host, callId)));
}

void Probe::notice(SiptpMessageIncoming* incoming) {
    Ref<SipsnMessage> message = siptpMessageIncomingMessage(incoming);
    if (sipsn___MessageOnlyLine(message, "Call-ID") != callId) return;
    if (siptpFlowTransport(Ref(siptpMessageIncomingFlow(incoming))) != transport) return;
    if (sipsnMessageIsRequest(message)) hasRequestArrived = true;
    else if (hasRequestArrived && sipsnMessageResponseStatusCode(message) == 200) answeredAt = Clock::now();
}

RoundTrip Probe::result() const {
    Ref<InAddress> inAddress = address();
    std::string host = inAddress ? pb::text(Ref(inAddressToHost(inAddress))) : "(no address)";
    RoundTrip row = {pb::text(Ref(sipbnTransportEncode(transport))), host + ':' + std::to_string(port), std::nullopt};
    if (isAnswered()) row.milliseconds = std::chrono::duration<double, std::milli>(answeredAt.load() - sentAt).count();
    return row;
}

static void addProbes(std::list<Probe>& probes, SiptpComponent* component) {
    Ref<SiptpOptions> opt = siptpComponentOptions(component);
    auto add = [&](int64_t transport, int64_t disablingFlag, InStack* stack, int64_t port) {
        if (!(siptpOptionsFlags(opt) & disablingFlag)) probes.emplace_back(component, transport, stack, port);
    };
    Ref<InStack> stack = configured<InStack>(siptpOptionsInStackName(opt));
    add(SIPBN_TRANSPORT_UDP, SIPTP_FLAG_DISABLE_UDP, stack, siptpOptionsPort(opt));
    add(SIPBN_TRANSPORT_TCP, SIPTP_FLAG_DISABLE_TCP, stack, siptpOptionsPort(opt));
    if (siptpOptionsHasInsStackName(opt))
        add(SIPBN_TRANSPORT_TLS, SIPTP_FLAG_DISABLE_TLS, stack, siptpOptionsTlsPort(opt));

    Ref<InwsStack> wsStack = configured<InwsStack>(siptpOptionsInwsStackName(opt));
    if (!wsStack) return;
    Ref<InwsStackOptions> wsOpt = inwsStackOptions(wsStack);
    stack = configured<InStack>(inwsStackOptionsInStackName(wsOpt));
    if (inwsStackOptionsHasPort(wsOpt))
        add(SIPBN_TRANSPORT_WS, SIPTP_FLAG_DISABLE_WS, stack, inwsStackOptionsPort(wsOpt));
    if (inwsStackOptionsHasTlsPort(wsOpt) && inwsStackOptionsHasInsStackName(wsOpt))
        add(SIPBN_TRANSPORT_WSS, SIPTP_FLAG_DISABLE_WSS, stack, inwsStackOptionsTlsPort(wsOpt));
}

std::vector<RoundTrip> makeRoundTrips(const std::vector<Receiver*>& receivers) {
    std::list<Probe> probes;
    for (Receiver* receiver : receivers) addProbes(probes, receiver->component());
    auto observer = [&](SiptpMessageIncoming* incoming) {
        for (Probe& probe : probes) probe.notice(incoming);
    };
    for (Receiver* receiver : receivers) receiver->setObserver(observer);

    auto deadline = Clock::now() + timeLimit;
    while (Clock::now() < deadline && !std::ranges::all_of(probes, &Probe::isAnswered)) {
        for (Probe& probe : probes) probe.sendIfDue();
        std::this_thread::sleep_for(2ms);
    }

    for (Receiver* receiver : receivers) receiver->setObserver(nullptr);
    std::vector<RoundTrip> rows;
    for (const Probe& probe : probes) rows.push_back(probe.result());
    return rows;
}
