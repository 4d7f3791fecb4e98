// Inside the monitor no other lock is taken.
#include "inws/stack/inws_stack.h"
#include "cs/object/cs_object_observer.h"
#include "cs/sort/cs_configurable.h"
#include "in/stack/in_stack.h"
#include "ins/stack/ins_stack.h"
#include "inws/connection/inws_connection.h"
#include "inws/stack/inws_port.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_options.h"
#include "tr/tr_anchor.h"

constexpr int maxConnectionsAtOnce = 64;  // then other processes get their turn
constexpr int64_t timeBetweenLooks = 20;  // in milliseconds, while the lobby is crowded

// The part of a stack that its process works on. Other threads reach the options, the state, the
// signal, the observers and the lobby, but not the ports.
struct InwsStackImp : pb::Object<InwsStackImp, inws___sort_INWS___STACK_IMP> {
    Ref<TrStream> trace = tr::stream("INWS_STACK");
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "inws___StackImpProcessFunc");
    // Turns a change of an observed stack, or of its address, into another run.
    Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    Ref<CsObjectObserver> inStackObserver = csObjectObserverCreateWithRequiredSort(inStackSort());
    Ref<CsObjectObserver> insStackObserver = csObjectObserverCreateWithRequiredSort(insStackSort());
    Ref<InwsLobby> lobby = pb::make<InwsLobby>();
    Ref<PbTimer> crowdTimer = pbTimerCreateWithProcess(process);

    pb::Options<InwsStackOptions> options;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();

    // Changed by the process under the monitor, and read by others under it.
    Ref<InwsStackState> state = inws::createStackState(nullptr, nullptr, nullptr);

    // These belong to the process.
    Ref<InwsStackOptions> appliedOptions;
    // The ports take the trace and the process in their constructors, so they must be declared
    // after both.
    inws::Port wsPort{trace, process};
    inws::Port wssPort{trace, process};

    // The names are looked up at once, so that a new stack can make connections before its process has run.
    explicit InwsStackImp(InwsStackOptions* options) : options(options) { takeOverOptions(); }

    // No run can let another connection in now.
    ~InwsStackImp() {
        // The lobby hands over its whole map and is empty before the first connection is called,
        // so none is called under its monitor.
        for (const auto& [ticket, connection] : lobby->takeAll()) connection->dropFromLobby();
    }

    static void run(PbObj* argument);
    void takeOverOptions();
    void placePorts(InStack* inStack, bool hasTls);
    void publishState();
    void admitConnections(const inws::Port& port, InsStack* optionalInsStack);
    void admit(InTcpChannel* tcp, InsStack* optionalInsStack);
};

PB_DEFINE_TYPE(InwsStackImp, inws___StackImp, inws, INWS___STACK_IMP);

// Each observer was created with the sort that its callers ask for here, so the cast fits. Null
// while there is no such object.
template <class T> static Ref<T> observed(CsObjectObserver* observer) {
    Ref<PbObj> object = csObjectObserverObject(observer);
    return pb::from<T>(object);
}

// A run does not ask what woke it, but goes through everything again. The options come first,
// since they name the stacks. The ports follow from the stacks, and the state from the ports.
void InwsStackImp::run(PbObj* argument) {
    InwsStackImp* imp = inws___StackImpFrom(argument);
    imp->takeOverOptions();
    // Registering comes before reading. A stack replaced between the two then causes another run,
    // and is not missed.
    csObjectObserverUpdateAddSignalable(imp->inStackObserver, imp->signalable);
    csObjectObserverUpdateAddSignalable(imp->insStackObserver, imp->signalable);
    // Read once for the whole run. If it were read again for the wss port, it could be null by
    // then, and admit() would take TLS connections for plain ones.
    Ref<InsStack> insStack = observed<InsStack>(imp->insStackObserver);

    imp->placePorts(observed<InStack>(imp->inStackObserver), insStack != nullptr);
    imp->publishState();
    imp->admitConnections(imp->wsPort, nullptr);
    imp->admitConnections(imp->wssPort, insStack);
}

// The first call comes from the constructor and sets appliedOptions, which the other methods use
// without a test for null. Later calls come from run() and end at once when nothing is new.
void InwsStackImp::takeOverOptions() {
    if (!options.takeNew(appliedOptions)) return;
    trStreamSetConfiguration(trace, Ref(inwsStackOptionsStore(appliedOptions, PB_FALSE)));
    csObjectObserverConfigure(inStackObserver, Ref(inwsStackOptionsInStackName(appliedOptions)), nullptr);
    csObjectObserverConfigure(insStackObserver, Ref(inwsStackOptionsInsStackName(appliedOptions)), nullptr);
}

void InwsStackImp::placePorts(InStack* inStack, bool hasTls) {
    Ref<InAddress> address;
    if (inStack) {
        // Here too the signalable is added before the stack is asked, so that no change falls in
        // between.
        inStackUpdateAddSignalable(inStack, signalable);
        if (inStackUp(inStack)) address = inStackAddress(inStack);
    }
    // When the options change from 80 and 443 to 443 and 80, both old listeners are gone before
    // wsPort.open() asks for 443.
    wsPort.moveTo({inStack, address, inwsStackOptionsPort(appliedOptions)});
    // Without TLS the number is -1, which closes the wss port, so nothing is accepted there that
    // could not be encrypted.
    wssPort.moveTo({inStack, address, hasTls ? inwsStackOptionsTlsPort(appliedOptions) : -1});
    wsPort.open();
    wssPort.open();
}

void InwsStackImp::publishState() {
    Ref<PbString> host = inwsStackOptionsHost(appliedOptions);
    Ref<InwsStackState> fresh = inws::createStackState(wsPort.address(), wssPort.address(), host);
    // Only the process changes the state, so it may read it here without the monitor.
    if (inwsStackStateEquals(fresh, state)) return;

    trStreamDelNotable(trace);
    tr::set(trace, "inwsWsAddress", wsPort.address());
    tr::set(trace, "inwsWssAddress", wssPort.address());
    // The state and the signal change under one guard. Whoever registers and then reads either
    // finds the new state or is signalled.
    pb::Guard guard(monitor);
    pb::replace(state, fresh);
    pb::renew(updateSignal);
}

// When all clients come back at once, as after a restart, those beyond the lobby's limit wait in the system's queue. If
// they were let in, they would push out the ones before them in the midst of the handshake.
void InwsStackImp::admitConnections(const inws::Port& port, InsStack* optionalInsStack) {
    // The limit is for each port, so one run takes up to 128 connections from both.
    for (int i = 0; i < maxConnectionsAtOnce; ++i) {
        // This leaves without wakeToListen(). Otherwise the connections still waiting would
        // schedule the process again at once, and it would spin until the lobby has room.
        if (lobby->isCrowded()) return pbTimerSchedule(crowdTimer, timeBetweenLooks);
        Ref<InTcpChannelProposal> proposal = port.listen();
        if (!proposal) break;
        if (Ref<InTcpChannel> tcp = inTcpChannelProposalAccept(proposal)) admit(tcp, optionalInsStack);
    }
    // If the loop ended at its limit, the connections left over schedule the next run.
    port.wakeToListen();
}

// The filter comes first, so that a refused address pushes nobody out of the lobby. The TLS
// channel comes after the lobby has made room, as it costs the most memory. On an early return the
// channel is left to the caller's reference.
void InwsStackImp::admit(InTcpChannel* tcp, InsStack* optionalInsStack) {
    Ref<InTcpAddress> remoteAddress = inTcpChannelRemoteAddress(tcp);
    if (!lobby->passesFilter(remoteAddress)) {
        tr::message(trace, TR_MESSAGE_FAILURE, nullptr,
                    "[inws___StackImpProcessFunc()] inFilterCheckTcpAddress(): false, %o", remoteAddress);
        return;
    }
    // Say the lobby is full at 5,000 and one party has 501 places, the oldest 1.5 s old. That is
    // past the 1 s of isCrowded(), so the loop goes on. A newcomer of that party is refused here,
    // as 2 s are not over, while any other takes the oldest one's place.
    if (!lobby->tryMakeRoomFor(remoteAddress)) {
        tr::message(trace, TR_MESSAGE_FAILURE, nullptr,
                    "[inws___StackImpProcessFunc()] too many unfinished handshakes, %o", remoteAddress);
        return;
    }
    inws::Transport transport = {tcp, {}};
    if (optionalInsStack) {
        transport.tls = insTlsChannelTryCreateWithTcpChannel(optionalInsStack, INS_MODE_SERVER, nullptr, tcp, nullptr);
        if (!transport.tls) {
            tr::fail(trace, "[inws___StackImpProcessFunc()] insTlsChannelTryCreateWithTcpChannel(): null");
            return;
        }
    }
    Ref<InwsConnection> connection = pb::make<InwsConnection>();
    trAnchorComplete(tr::anchor(trace, TR_ANCHOR_CREATES), connection->trace);
    connection->startAsServer(transport, lobby);
}

// The handle that users hold. InwsStackImp does not refer back to it, so the last user's release
// halts the process, even if something else still holds the InwsStackImp.
struct InwsStack : pb::Object<InwsStack, inws___sort_INWS_STACK> {
    Ref<InwsStackImp> imp;

    explicit InwsStack(InwsStackOptions* options) : imp(pb::make<InwsStackImp>(options)) {}

    ~InwsStack() { pbProcessHalt(imp->process); }
};

PB_DEFINE_TYPE(InwsStack, inwsStack, inws, INWS_STACK);

New<InwsStack> inwsStackCreate(InwsStackOptions* optionalOptions, TrAnchor* optionalAnchor) {
    Ref<InwsStackOptions> options = optionalOptions;
    if (!options) options = inwsStackOptionsCreate();
    Ref<InwsStack> stack = pb::make<InwsStack>(options);
    trAnchorComplete(optionalAnchor, stack->imp->trace);
    // The ports open in the first run, so the state of a new stack has no addresses until then.
    pbProcessSchedule(stack->imp->process);
    return stack;
}

static InwsStackImp* impOf(InwsStack* stack) {
    PB_CHECK( stack );
    return stack->imp;
}

New<InwsStackOptions> inwsStackOptions(InwsStack* stack) { return impOf(stack)->options.get(); }

void inwsStackSetOptions(InwsStack* stack, InwsStackOptions* options) {
    PB_CHECK( options );
    InwsStackImp* imp = impOf(stack);
    // Only leaves the options for the next run, since appliedOptions and the ports belong to the
    // process.
    imp->options.set(options);
    pbProcessSchedule(imp->process);
}

void inwsStackTraceCompleteAnchor(InwsStack* stack, TrAnchor* anchor) { trAnchorComplete(anchor, impOf(stack)->trace); }

New<InwsStackState> inwsStackState(InwsStack* stack) {
    InwsStackImp* imp = impOf(stack);
    pb::Guard guard(imp->monitor);
    // The result takes its reference before the guard ends, so the process cannot replace the
    // state in between.
    return imp->state;
}

// The signal is replaced with each new state, so it too must be read under the monitor.
PB_UPDATE(inwsStack, stack, Update, imp->updateSignal, imp->monitor);

Ref<InStack> inws::inStackOf(InwsStack* stack) { return observed<InStack>(impOf(stack)->inStackObserver); }

Ref<InsStack> inws::insStackOf(InwsStack* stack) { return observed<InsStack>(impOf(stack)->insStackObserver); }

// The pointer is borrowed from the stack. Who may outlive the stack needs a reference to the
// lobby.
InwsLobby* inws::lobbyOf(InwsStack* stack) { return impOf(stack)->lobby; }

static constexpr cs::Configurable<InwsStack, InwsStackOptions> configurable = {
    .create = inwsStackCreate,
    .options = inwsStackOptions,
    .setOptions = inwsStackSetOptions,
    .defaultOptions = inwsStackOptionsCreate,
    .restore = inwsStackOptionsRestore,
    .store = inwsStackOptionsStore,
    .traceCompleteAnchor = inwsStackTraceCompleteAnchor,
};
static CsSortBackend* backend;

// The reference is kept in a plain pointer, so it lasts until inws___StackCsShutdown() drops it.
void inws___StackCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void inws___StackCsShutdown() { pb::drop(backend); }
