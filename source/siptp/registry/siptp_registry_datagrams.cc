// The reader of a component's UDP channels. For each datagram it only finds the flow and queues the bytes. It runs on
// the worker that takes the messages from the queue, so that they never leave that core.
#include "sipbn/word/sipbn_transport.h"
#include "siptp/registry/siptp_registry.h"

// After so many datagrams of one channel, the other processes of the worker get their turn, the taker among them.
constexpr int datagramsPerRun = 64;

// The reader moves to a worker from which so many calls in a row have asked for messages.
constexpr int64_t callsThatMoveReader = 16;

static void runReader(PbObj* argument) { siptp___ComponentFlowsFrom(argument)->readDatagrams(); }

void SiptpComponentFlows::startReader(int64_t worker) {
    if (reader.process) pbProcessHalt(reader.process);
    reader.process = siptp::createProcessOn(worker, runReader, this, "siptp___ComponentFlowsReadFunc");
    reader.alertable = pbAlertableCreateWithProcess(reader.process);
    readerWorker = worker;
}

void SiptpComponentFlows::followTaker() {
    int64_t worker = pb___ProcessSystemThisWorker();
    if (worker == siptp::noWorker) return;
    if (context->takerWorker != worker) context->takerWorker = worker;
    if (worker == readerWorker) {
        if (callsFromElsewhere != 0) callsFromElsewhere = 0;
        return;
    }
    if (++callsFromElsewhere < callsThatMoveReader) return;

    callsFromElsewhere = 0;
    pb::Guard guard(monitor);
    if (pbProcessHalted(process)) return;
    startReader(worker);
    pbProcessSchedule(reader.process);
}

void SiptpComponentFlows::readDatagrams() {
    std::vector<std::shared_ptr<siptp::UdpPort>> ports;
    Reader self;
    {
        pb::Guard guard(monitor);
        ports = table.udpPorts();
        self = reader;
    }

    std::lock_guard lock(reading);
    for (const auto& port : ports) {
        InUdpChannel* channel = port->sender->channel;
        auto onDatagram = [&](const InEndpoint& source, std::string_view bytes) { dispatch(*port, source, bytes); };
        int64_t count = 0;
        while (count < datagramsPerRun) {
            int64_t taken = in___UdpChannelReceiveDatagrams(channel, onDatagram);
            if (taken == 0) break;
            count += taken;
        }
        // An error wakes the component, which configures us anew and so has the channel read again.
        if (count >= datagramsPerRun) pbProcessSchedule(self.process);
        else if (!inUdpChannelError(channel)) inUdpChannelReceiveAddAlertable(channel, self.alertable);
    }
}

bool SiptpComponentFlows::isUdpFlowing() {
    constexpr int64_t mostUnsentBytes = 64 * 1024;
    pb::Guard guard(monitor);
    siptp::UdpPort* port = table.currentUdpPort();
    return port && in___UdpChannelUnsentBytes(port->sender->channel) < mostUnsentBytes;
}

void SiptpComponentFlows::dispatch(siptp::UdpPort& port, const InEndpoint& source, std::string_view bytes) {
    pb::Guard guard(monitor);
    if (SiptpFlow* flow = table.findUdp(port, source)) {
        if (flow->imp->addDatagram(flow, bytes)) return;
        table.remove(flow->imp);  // it has closed in this very moment
    }

    Ref<SiptpAddress> remote = siptpAddressCreate(SIPBN_TRANSPORT_UDP, Ref(source.address()), source.port);
    if (const char* objection = objectionToNewPeer()) return context->traceDropped(objection, "packet", remote);
    if (&port != table.currentUdpPort()) return context->traceDropped("UDP channel stale", "packet", remote);
    if (!tryMakeRoomForUdp())
        return context->traceDropped("siptp___ComponentFlowsTryPrepareRegisterFlow(): false", "packet", remote);

    Ref<SiptpFlow> flow = createUdpFlow(remote, nullptr);
    flow->imp->addDatagram(flow, bytes);
    add(flow);
}
