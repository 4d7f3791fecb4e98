// The inside of a component's flow registry, for this module only. Its functions lie in four files:
//     siptp_component_flows.cc      the exported functions, and what the others share
//     siptp_registry_datagrams.cc   the reader of the UDP channels
//     siptp_registry_accept.cc      connections that come in
//     siptp_registry_connect.cc     flows that we open
//
// The monitor guards the configuration, the listeners, the table and the reader; the monitors of flows are entered
// inside it. Sockets are read and accepted outside it, so that a flood keeps nobody waiting.
#pragma once
#include "siptp/registry/siptp_component_flows.h"
#include "siptp/registry/siptp_configuration.h"
#include "siptp/registry/siptp_flow_table.h"

struct InTcpAddress;
struct InTcpChannelProposal;
struct InsTlsChannelProposal;
struct InwsChannelProposal;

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
    const Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);
    const Ref<PbProcess> waker;  // passes a signal that flows share on to them all
    const std::shared_ptr<siptp::FlowContext> context;

    const Ref<PbMonitor> monitor = pbMonitorCreate();
    siptp::Configuration configuration;
    Listeners listeners;
    siptp::FlowTable table;
    Reader reader;

    // Held while datagrams are read, outside the monitor, so that a reader and its successor keep their order.
    std::mutex reading;
    std::atomic<int64_t> readerWorker = siptp::noWorker;
    std::atomic<int64_t> callsFromElsewhere = 0;

    std::atomic<int64_t> proposalsAway = 0;  // left to the workers that will serve them

    SiptpComponentFlows(SiptpOptions* options, TrAnchor* optionalAnchor);

    // These are called outside the monitor. The first is siptp___ComponentFlowsConfigure.
    void configure(const siptp::Configuration& now, InUdpChannel* udpChannel, Listeners newListeners);
    void acceptConnections();
    void readDatagrams();
    void followTaker();

    // As siptp___ComponentFlowsAcquireFlows. A flow that has to be made is put into newFlowUse, so that it can't become
    // idle before the caller has come to use it.
    Ref<PbVector> acquire(SiptpAddress* remote, siptp::FlowUse& newFlowUse, TrAnchor* optionalAnchor);

    // These are called under it.
    void startReader(int64_t worker);
    void removeEndedFlows();
    bool tryMakeRoom(std::optional<siptp::FlowKind> openedByStranger = {});
    const char* objectionToNewPeer() const;  // null when there is none
    void traceDropped(const char* reason, const char* what, SiptpAddress* remote);
    siptp::FlowSetup setupFor(SiptpAddress* remote, int64_t type, TrAnchor* optionalAnchor);
    Ref<SiptpFlow> createUdpFlow(SiptpAddress* remote, TrAnchor* optionalAnchor);
    Ref<SiptpFlow> tryOpenFlow(SiptpLocation* location, TrAnchor* optionalAnchor);
    void add(SiptpFlow* flow);  // and start it

private:
    void dispatch(siptp::UdpPort& port, const InEndpoint& source, std::string_view bytes);
    template <class Proposal> void acceptOnItsWorker(Proposal* proposal);
    void accept(InTcpChannelProposal* proposal, int64_t worker);
    void accept(InsTlsChannelProposal* proposal, int64_t worker);
    void admit(int64_t transport, InTcpAddress* remote, std::unique_ptr<siptp::Connection> connection, int64_t worker);
    void answer(InwsChannelProposal* proposal);
};
