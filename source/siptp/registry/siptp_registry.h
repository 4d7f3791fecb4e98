// The inside of a component's flow registry, for this module only. Its functions lie in five files:
//     siptp_component_flows.cc      the exported functions, and what the others share
//     siptp_registry_datagrams.cc   the reader of the UDP channels
//     siptp_registry_accept.cc      connections that come in
//     siptp_registry_connect.cc     flows that we open
//     siptp_registry_watch.cc       the search for connections whose peer is gone
//
// The monitors of flows are entered inside the registry's. Sockets are read and accepted outside it, so that a flood
// keeps nobody waiting.
#pragma once
#include "siptp/registry/siptp_answer_lookups.h"
#include "siptp/registry/siptp_component_flows.h"
#include "siptp/registry/siptp_configuration.h"
#include "siptp/registry/siptp_flow_table.h"

struct InTcpAddress;
struct InTcpChannelProposal;
struct InsTlsChannelProposal;
struct InwsChannelProposal;

namespace siptp {
// What a flow is wanted for. Whose request is answered is known by its source address, which may be empty.
struct FlowPurpose {
    std::optional<InEndpoint> asker = {};  // for an answer
    int64_t timeToOpen = timeToConnect;    // of a connection that has to be made

    // Whether the connection is only to replace a datagram. Nobody else may depend on so short an attempt.
    bool isHurried() const { return timeToOpen < timeToConnect; }
};
}  // namespace siptp

struct SiptpComponentFlows : pb::Object<SiptpComponentFlows, siptp___sort_SIPTP___COMPONENT_FLOWS> {
    struct Listeners {
        Ref<InTcpChannelListener> tcp;
        Ref<InsTlsChannelListener> tls;
        Ref<InwsChannelListener> inws;
    };

    struct Reader {
        Ref<PbProcess> process;
        Ref<PbAlertable> alertable;
    };

    const Ref<TrStream> trace;
    const Ref<PbProcess> process;  // accepts connections and removes the flows that have ended
    const Ref<PbTimer> processTimer = pbTimerCreateWithProcess(process);
    const Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);
    const Ref<PbProcess> waker;  // passes a signal that flows share on to them all
    const std::shared_ptr<siptp::FlowContext> context;

    const Ref<PbMonitor> monitor = pbMonitorCreate();
    siptp::Configuration configuration PB_GUARDED_BY(monitor);
    Listeners listeners PB_GUARDED_BY(monitor);
    siptp::FlowTable table PB_GUARDED_BY(monitor);
    siptp::AnswerLookups answerLookups PB_GUARDED_BY(monitor);
    Reader reader PB_GUARDED_BY(monitor);

    // Held while datagrams are read, outside the monitor, so that a reader and its successor keep their order.
    std::mutex reading;
    std::atomic<int64_t> readerWorker = siptp::noWorker;
    std::atomic<int64_t> callsFromElsewhere = 0;

    std::atomic<int64_t> proposalsAway = 0;  // left to the workers that will serve them

    // Goes round the connections while places are short, for a while after that, and as long as a peer is lost.
    const Ref<PbProcess> watcher;
    const Ref<PbTimer> watchTimer = pbTimerCreateWithProcess(watcher);
    const int64_t creationTime = pbTimestamp();
    int64_t lastShortage PB_GUARDED_BY(monitor) = 0;
    bool isWatching PB_GUARDED_BY(monitor) = false;
    int64_t watchBegin PB_GUARDED_BY(monitor) = 0;
    siptp::ConnectionKey lastWatched PB_GUARDED_BY(monitor);

    SiptpComponentFlows(SiptpOptions* options, TrAnchor* optionalAnchor);

    // As siptp___ComponentFlowsConfigure.
    void configure(const siptp::Configuration& now, InUdpChannel* udpChannel, Listeners newListeners)
        PB_EXCLUDES(monitor);
    void acceptConnections() PB_EXCLUDES(monitor);
    void readDatagrams() PB_EXCLUDES(monitor);
    void followTaker() PB_EXCLUDES(monitor);

    // As siptp___ComponentFlowsAcquireFlows. A flow that has to be made is put into newFlowUse, so that it can't become
    // idle before the caller has come to use it.
    Ref<PbVector> acquire(SiptpAddress* remote, const siptp::FlowPurpose& purpose, siptp::FlowUse& newFlowUse,
                          TrAnchor* optionalAnchor) PB_EXCLUDES(monitor);

    // Looks up a name for an answer. Null when too many others are being looked up, or too much waits for this one.
    Ref<InDnsQueryAddresses> tryLookUpFor(const InEndpoint& asker, int64_t answerSize, InStack* stack, PbString* name,
                                          TrAnchor* optionalAnchor) PB_EXCLUDES(monitor);

    // Whether datagrams leave as fast as they are sent.
    bool isUdpFlowing() PB_EXCLUDES(monitor);

    void startReader(int64_t worker) PB_REQUIRES(monitor);
    void noteChangedFlows() PB_REQUIRES(monitor);  // see siptp::FlowContext::addChanged
    bool hasRoom() PB_REQUIRES(monitor);           // a connection that is closing gives way
    bool tryMakeRoomForUdp() PB_REQUIRES(monitor);
    bool tryMakeRoomForConnection(const InEndpoint* optionalNewcomer = nullptr) PB_REQUIRES(monitor);
    const char* objectionToNewPeer() const PB_REQUIRES(monitor);  // null when there is none
    siptp::FlowSetup setupFor(SiptpAddress* remote, int64_t type, TrAnchor* optionalAnchor) PB_REQUIRES(monitor);
    Ref<SiptpFlow> createUdpFlow(SiptpAddress* remote, TrAnchor* optionalAnchor) PB_REQUIRES(monitor);
    Ref<SiptpFlow> tryOpenFlow(SiptpLocation* location, const siptp::FlowPurpose& purpose, TrAnchor* optionalAnchor)
        PB_REQUIRES(monitor);
    void add(SiptpFlow* flow, uint64_t asker = 0) PB_REQUIRES(monitor);  // and start it
    void watchPeers() PB_EXCLUDES(monitor);

private:
    void watchIfPlacesAreShort() PB_REQUIRES(monitor);

    // How many connections may come in now. While it is not known yet whose peer is gone, these are only as many as
    // there are places for, and the others wait in the system's queue.
    int64_t placesForNewcomers() const PB_REQUIRES(monitor);

    void dispatch(siptp::UdpPort& port, const InEndpoint& source, std::string_view bytes);
    template <class Proposal> void acceptOnItsWorker(Proposal* proposal);
    void accept(InTcpChannelProposal* proposal, int64_t worker);
    void accept(InsTlsChannelProposal* proposal, int64_t worker);
    void admit(int64_t transport, InTcpAddress* remote, std::unique_ptr<siptp::Connection> connection, int64_t worker);
    void answer(InwsChannelProposal* proposal);
};
