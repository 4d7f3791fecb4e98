// The process chooses outside of the monitor, so readers never wait for the interfaces. Inside it the lock of the
// options is taken, and when something has changed, those of the lookup cache, the status and the trace.
#include "in/stack/in_stack.h"
#include "cs/sort/cs_configurable.h"
#include "cs/status/cs_status_reporter.h"
#include "in/endpoint/in_tcp_options.h"
#include "in/lookup/in_dns_cache.h"
#include "in/stack/in_nw_util.h"
#include "in/stack/in_tcp_blacklist.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_alert.h"
#include "pb/base/sync/pb_alertable.h"
#include "pb/base/sync/pb_options.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/base/value/pb_vector.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "pb/sys/pb_int.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

struct InStackImp : pb::Object<InStackImp, in___sort_IN___STACK_IMP> {
    // What the stack has chosen among the host's addresses and interfaces.
    struct Choice {
        Ref<InAddress> address;
        Ref<InNwInterface> primaryInterface;
        Ref<PbVector> interfaces = pbVectorCreate();
        bool isUp = false;
    };

    Ref<TrStream> trace = tr::stream("IN_STACK");
    Ref<CsStatusReporter> reporter = csStatusReporterCreate(tr::anchor(trace, TR_ANCHOR_USES));
    Ref<PbProcess> process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "in___StackImpProcessFunc");
    Ref<PbAlertable> alertable = pbAlertableCreateWithProcess(process);
    Ref<PbTimer> blacklistTimer = pbTimerCreateWithProcess(process);
    in::TcpBlacklist blacklist;
    in::TcpBlacklist blacklistForHurried;
    Ref<InDnsCache> dnsCache = in___DnsCacheCreate();

    // Every failed connection brings a run. The alert tells whether that has to look at the interfaces.
    Ref<PbAlert> interfacesChanged = pbAlertCreate();
    Ref<PbSignalable> interfacesSignalable = pbSignalableCreateWithAlert(interfacesChanged);

    pb::Options<InOptions> options;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Choice choice;  // changed by the process under the monitor, and read by others under it
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();

    // These belong to the process.
    Ref<InOptions> appliedOptions;
    Ref<TrStream> interfacesTrace;  // links the stack to the interfaces that it has now

    explicit InStackImp(InOptions* options) : options(options) { csStatusReporterSetUp(reporter, PB_FALSE); }

    ~InStackImp() { in___NwUtilInterfacesUpdateDelSignalable(interfacesSignalable); }

    static void run(PbObj* argument);
    bool takeOverOptions();
    Choice choose();
    void configureDnsCache(const Choice& next, bool hasNewOptions);
    void report(const Choice& next);
    void traceInterfaces(const Choice& next);
    void publish(const Choice& next, bool hasNewOptions);
    void expireBlacklists();
};

PB_DEFINE_TYPE(InStackImp, in___StackImp, in, IN___STACK_IMP);

void InStackImp::run(PbObj* argument) {
    InStackImp* imp = in___StackImpFrom(argument);
    bool hasNewOptions = imp->takeOverOptions();
    Choice next = hasNewOptions || pbAlertIsSet(imp->interfacesChanged) ? imp->choose() : imp->choice;
    imp->publish(next, hasNewOptions);
    imp->expireBlacklists();
    pbAlertAddAlertable(imp->interfacesChanged, imp->alertable);
}

bool InStackImp::takeOverOptions() {
    if (!options.takeNew(appliedOptions)) return false;
    trStreamSetConfiguration(trace, Ref(inOptionsStore(appliedOptions, PB_FALSE)));
    return true;
}

static bool isAnyUp(PbVector* interfaces) {
    for (InNwInterface* interface : pb::elements<InNwInterface>(interfaces))
        if (inNwInterfaceStateStatus(Ref(inNwInterfaceState(interface))) == IN_NW_INTERFACE_STATUS_UP) return true;
    return false;
}

InStackImp::Choice InStackImp::choose() {
    pbAlertUnset(interfacesChanged);
    in___NwUtilInterfacesUpdateAddSignalable(interfacesSignalable);
    Choice next;
    in___NwUtilFindAddressAndInterface(appliedOptions, choice.address, choice.primaryInterface, &next.address,
                                       &next.primaryInterface, &next.interfaces);
    next.isUp = isAnyUp(next.interfaces);
    return next;
}

// Another address may mean another network, in which names have other answers.
void InStackImp::configureDnsCache(const Choice& next, bool hasNewOptions) {
    bool hasOtherAddress = std::is_neq(next.address <=> choice.address);
    if (!hasOtherAddress && !hasNewOptions) return;
    in___DnsCacheConfigure(dnsCache, Ref(inOptionsDnsOptions(appliedOptions)), hasOtherAddress);
}

// Shows in the status and the trace what is about to change.
void InStackImp::report(const Choice& next) {
    bool hasOtherAddress = std::is_neq(next.address <=> choice.address);
    if (hasOtherAddress && next.address)
        csStatusReporterSetItemCstrString(reporter, "inStackAddress", -1, Ref(inAddressToString(next.address)));
    if (hasOtherAddress && !next.address) csStatusReporterDelItemCstr(reporter, "inStackAddress", -1);
    if (next.primaryInterface != choice.primaryInterface || !pbVectorEquals(next.interfaces, choice.interfaces))
        traceInterfaces(next);
    if (next.isUp != choice.isUp) csStatusReporterSetUp(reporter, next.isUp);
}

void InStackImp::traceInterfaces(const Choice& next) {
    interfacesTrace = tr::stream("in___StackImpUpdateInterfaces()");
    trAnchorComplete(tr::anchor(trace, TR_ANCHOR_USES), interfacesTrace);
    if (next.primaryInterface) {
        Ref<TrAnchor> anchor = tr::anchor(interfacesTrace, TR_ANCHOR_USES, "inPrimaryInterface");
        inNwInterfaceTraceCompleteAnchor(next.primaryInterface, anchor);
    }
    for (InNwInterface* interface : pb::elements<InNwInterface>(next.interfaces))
        inNwInterfaceTraceCompleteAnchor(interface, tr::anchor(interfacesTrace, TR_ANCHOR_USES));
}

// All under the monitor, so that whoever is woken by the status or by a failed lookup reads the new choice. Followers
// are told even when nothing has changed: they notice new options by it.
void InStackImp::publish(const Choice& next, bool hasNewOptions) {
    pb::Guard guard(monitor);
    configureDnsCache(next, hasNewOptions);
    report(next);
    pb::replace(choice.address, next.address);
    pb::replace(choice.primaryInterface, next.primaryInterface);
    pb::replace(choice.interfaces, next.interfaces);
    choice.isUp = next.isUp;
    pb::renew(updateSignal);
}

void InStackImp::expireBlacklists() {
    std::optional<int64_t> nextExpiry;
    for (in::TcpBlacklist* list : {&blacklist, &blacklistForHurried})
        if (std::optional<int64_t> expiry = list->expire(pbTimestamp()))
            nextExpiry = std::min(*expiry, nextExpiry.value_or(PB_INT_MAX));
    if (!nextExpiry) return;
    if (*nextExpiry == PB_INT_MAX) pbTimerScheduleInfinite(blacklistTimer);
    else pbTimerScheduleAt(blacklistTimer, *nextExpiry);
}

struct InStack : pb::Object<InStack, in___sort_IN_STACK> {
    Ref<InStackImp> imp;

    explicit InStack(InOptions* opt) : imp(pb::make<InStackImp>(opt)) {}

    ~InStack() {
        tr::line(imp->trace, "[in___StackImpHalt()]");
        pbProcessHalt(imp->process);
        in___DnsCacheHalt(imp->dnsCache);
    }
};

PB_DEFINE_TYPE(InStack, inStack, in, IN_STACK);

static InStackImp* impOf(InStack* stack) {
    PB_CHECK( stack );
    return stack->imp;
}

New<InStack> inStackCreate(InOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<InStack> stack = pb::make<InStack>(opt);
    trAnchorComplete(optionalAnchor, stack->imp->trace);
    pb___ProcessRunFirst(stack->imp->process);
    return stack;
}

void inStackTraceCompleteAnchor(InStack* stack, TrAnchor* anchor) { trAnchorComplete(anchor, impOf(stack)->trace); }

New<CsStatus> inStackCsStatus(InStack* stack) { return csStatusReporterStatus(impOf(stack)->reporter); }

PB_UPDATE(inStack, stack, Update, imp->updateSignal, imp->monitor);

New<InOptions> inStackOptions(InStack* stack) { return impOf(stack)->options.get(); }

void inStackSetOptions(InStack* stack, InOptions* opt) {
    InStackImp* imp = impOf(stack);
    PB_CHECK( opt );
    imp->options.set(opt);
    pbProcessSchedule(imp->process);
}

template <class Field> static Field chosen(InStack* stack, Field InStackImp::Choice::*field) {
    pb::Guard guard(impOf(stack)->monitor);
    return stack->imp->choice.*field;
}

New<InAddress> inStackAddress(InStack* stack) { return chosen(stack, &InStackImp::Choice::address); }

int inStackHasAddress(InStack* stack) { return Ref(inStackAddress(stack)) != nullptr; }

New<PbVector> inStackInterfacesVector(InStack* stack) { return chosen(stack, &InStackImp::Choice::interfaces); }

New<InNwInterface> inStackPrimaryInterface(InStack* stack) {
    return chosen(stack, &InStackImp::Choice::primaryInterface);
}

int inStackHasPrimaryInterface(InStack* stack) { return Ref(inStackPrimaryInterface(stack)) != nullptr; }

int inStackUp(InStack* stack) { return chosen(stack, &InStackImp::Choice::isUp); }

void inStackConfiguration(InStack* stack, Ref<InOptions>* opt, Ref<InAddress>* address,
                          Ref<InNwInterface>* primaryInterface, Ref<PbVector>* interfacesVector, int* up) {
    InStackImp* imp = impOf(stack);
    pb::Guard guard(imp->monitor);
    if (opt) pb::replace(*opt, imp->options.get());
    if (address) pb::replace(*address, imp->choice.address);
    if (primaryInterface) pb::replace(*primaryInterface, imp->choice.primaryInterface);
    if (interfacesVector) pb::replace(*interfacesVector, imp->choice.interfaces);
    if (up) *up = imp->choice.isUp;
}

New<InDnsQueryAddressesImp> in___StackDnsQueryAddresses(InStack* stack, PbString* domainName,
                                                        TrAnchor* optionalAnchor) {
    PB_CHECK( domainName );
    return in___DnsCacheQueryAddresses(impOf(stack)->dnsCache, domainName, optionalAnchor);
}

New<InDnsQueryDomainNamesImp> in___StackDnsQueryDomainNames(InStack* stack, InAddress* address,
                                                            TrAnchor* optionalAnchor) {
    PB_CHECK( address );
    return in___DnsCacheQueryDomainNames(impOf(stack)->dnsCache, address, optionalAnchor);
}

New<InDnsQuerySrvImp> in___StackDnsQuerySrv(InStack* stack, PbString* service, TrAnchor* optionalAnchor) {
    PB_CHECK( service );
    return in___DnsCacheQuerySrv(impOf(stack)->dnsCache, service, optionalAnchor);
}

static void enter(InStack* stack, in::TcpBlacklist InStackImp::*list, InTcpAddress* remoteAddress) {
    InStackImp* imp = impOf(stack);
    PB_CHECK( remoteAddress );
    Ref<InTcpOptions> tcpOptions = inOptionsTcpOptions(imp->options.get());
    if (!inTcpOptionsBlacklistEnabled(tcpOptions)) return;
    (imp->*list).add(remoteAddress, pbIntAddSaturating(pbTimestamp(), inTcpOptionsBlacklistTimeout(tcpOptions)));
    pbProcessSchedule(imp->process);  // which sets the timer
}

void in___StackTcpBlacklist(InStack* stack, InTcpAddress* remoteAddress) {
    enter(stack, &InStackImp::blacklist, remoteAddress);
}

void in___StackTcpBlacklistForHurried(InStack* stack, InTcpAddress* remoteAddress) {
    enter(stack, &InStackImp::blacklistForHurried, remoteAddress);
}

int in___StackTcpIsBlacklisted(InStack* stack, InTcpAddress* remoteAddress) {
    PB_CHECK( remoteAddress );
    return impOf(stack)->blacklist.contains(remoteAddress);
}

int in___StackTcpIsBlacklistedForHurried(InStack* stack, InTcpAddress* remoteAddress) {
    PB_CHECK( remoteAddress );
    return impOf(stack)->blacklistForHurried.contains(remoteAddress);
}

static constexpr cs::Configurable<InStack, InOptions> configurable = {
    .create = inStackCreate,
    .options = inStackOptions,
    .setOptions = inStackSetOptions,
    .defaultOptions = inOptionsCreate,
    .restore = inOptionsRestore,
    .store = inOptionsStore,
    .traceCompleteAnchor = inStackTraceCompleteAnchor,
    .status = inStackCsStatus,
};
static CsSortBackend* backend;

void in___StackCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void in___StackCsShutdown() { pb::drop(backend); }
