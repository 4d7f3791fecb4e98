// No other lock is taken inside the monitor. The process changes the interface outside of it, so that no caller waits
// for the kernel.
#include "in/interface_stack/in_nw_stack.h"
#include "cs/condition/cs_condition_observer.h"
#include "cs/object/cs_object_table.h"
#include "cs/sort/cs_configurable.h"
#include "in/interface/in_nw_interfaces.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_options.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "pb/sys/pb_int.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

constexpr int64_t firstRetryInterval = 100;  // milliseconds
constexpr int64_t longestRetryInterval = 300'000;
constexpr int64_t timeForCondition = 1000;

struct InNwStackImp : pb::Object<InNwStackImp, in___sort_IN___NW_STACK_IMP> {
    Ref<TrStream> trace = tr::stream("IN_NW_STACK");
    Ref<PbProcess> process =
        pb___ProcessCreateWithDomain(Ref(in___NwInterfacesProcessDomain()), run, this, "in___NwStackImpProcessFunc");
    std::atomic<bool> isFreed = false;  // the handle is gone, and the next run is the last

    Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    Ref<PbTimer> retryTimer = pbTimerCreateWithProcess(process);
    Ref<PbTimer> conditionTimer = pbTimerCreateWithProcess(process);

    pb::Options<InNwOptions> options;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<InNwStackState> state PB_GUARDED_BY(monitor) = inNwStackStateCreate();
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();

    // These belong to the process.
    Ref<CsConditionObserver> observer =
        csConditionObserverCreate(tr::anchor(trace, TR_ANCHOR_USES, "inCsConditionObserver"));
    Ref<InNwOptions> appliedOptions;
    Ref<InNwInterface> interface;
    int64_t retryInterval = 0;

    explicit InNwStackImp(InNwOptions* options) : options(options) {}

    ~InNwStackImp() {
        inNwInterfacesUpdateDelSignalable(signalable);
        if (interface) inNwInterfaceUpdateDelSignalable(interface, signalable);
    }

    static void run(PbObj* argument);
    bool takeOverOptions();
    bool findInterface();
    void publish();

    bool isConditionFollowed() const;
    bool isConditionKnown();
    void followCondition(bool hasJustReverted);

    bool tryApply(bool hasJustReverted);
    void revert(InNwInterface* from, InNwOptions* opt, InNwOptions* next);
    void retryLater();
    void stopRetrying();
};

PB_DEFINE_TYPE(InNwStackImp, in___NwStackImp, in, IN___NW_STACK_IMP);

void InNwStackImp::run(PbObj* argument) {
    InNwStackImp* imp = in___NwStackImpFrom(argument);
    bool isLastRun = imp->isFreed;
    csConditionObserverUpdateAddSignalable(imp->observer, imp->signalable);

    Ref<InNwOptions> previousOptions = imp->appliedOptions;
    Ref<InNwInterface> previousInterface = imp->interface;
    bool hasOtherOptions = imp->takeOverOptions();
    bool hasOtherInterface = imp->findInterface();
    bool isChange = hasOtherOptions || hasOtherInterface;
    if (isChange) {
        imp->stopRetrying();
        imp->retryInterval = 0;
        Ref<InNwOptions> next = imp->appliedOptions;
        if (hasOtherInterface) next = inNwOptionsCreate();
        if (previousInterface) imp->revert(previousInterface, previousOptions, next);
    }

    if (imp->interface && isLastRun) imp->revert(imp->interface, imp->appliedOptions, Ref(inNwOptionsCreate()));
    else if (imp->interface) imp->followCondition(isChange && previousInterface);
    if (isChange) imp->publish();

    if (isLastRun) pbProcessHalt(imp->process);
}

// Returns whether they differ from those before. Every applied configuration sets options, mostly equal ones.
bool InNwStackImp::takeOverOptions() {
    Ref<InNwOptions> latest = options.get();
    bool areEqual = appliedOptions && inNwOptionsEquals(latest, appliedOptions);
    appliedOptions = latest;
    if (areEqual) return false;
    trStreamSetConfiguration(trace, Ref(inNwOptionsStore(latest)));
    csConditionObserverConfigure(observer, Ref(inNwOptionsCsConditionName(latest)),
                                 Ref(inNwOptionsCsCondition(latest)));
    pbTimerSchedule(conditionTimer, timeForCondition);
    return true;
}

// Returns whether it is another one than before.
bool InNwStackImp::findInterface() {
    inNwInterfacesUpdateAddSignalable(signalable);
    Ref<PbString> identifier = inNwOptionsInterfaceIdentifier(appliedOptions);
    Ref<InNwInterface> found = identifier ? inNwInterfacesInterfaceByIdentifier(identifier) : nullptr;
    if (found == interface) return false;

    if (interface) inNwInterfaceUpdateDelSignalable(interface, signalable);
    interface = found;
    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_USES, "inNwInterface");
    if (found) inNwInterfaceTraceCompleteAnchor(found, anchor);
    return true;
}

void InNwStackImp::publish() {
    Ref<InNwStackState> newState = inNwStackStateCreate();
    if (interface) inNwStackStateSetInterface(&newState, interface);
    pb::Guard guard(monitor);
    if (Ref(inNwStackStateInterface(state)) != interface) pb::replace(state, newState);
    pb::renew(updateSignal);
}

// Whether the observer has the condition that the options mean now, or none when there is none.
bool InNwStackImp::isConditionFollowed() const {
    Ref<PbObj> meant = csConditionObj(Ref(inNwOptionsCsCondition(appliedOptions)));
    Ref<PbString> name = inNwOptionsCsConditionName(appliedOptions);
    if (!meant && name) meant = csObjectTableLookupObjectByNameAndSort(name, csConditionSort());
    return meant == csConditionObj(Ref(csConditionObserverCondition(observer)));
}

// An observer takes up another condition only in a run of its own. Until then it answers for the old one, or says that
// there is none, and acting on that would take the interface down for no reason.
bool InNwStackImp::isConditionKnown() {
    if (isConditionFollowed()) return true;
    csObjectTableUpdateAddSignalable(signalable);  // the table may change back before the observer sees anything
    return isConditionFollowed();
}

// When a configuration is applied, a stack may come before its condition, or before what makes that true. So for the
// first second a condition that does not hold changes nothing: taking the interface down would cost the host its
// routes.
void InNwStackImp::followCondition(bool hasJustReverted) {
    if (!isConditionKnown()) return;
    if (!csConditionObserverConditionValueWithFallback(observer, PB_TRUE, PB_FALSE)) {
        if (pbTimerScheduled(conditionTimer)) return;
        stopRetrying();
        revert(interface, appliedOptions, Ref(inNwOptionsCreate()));
        return;
    }
    if (tryApply(hasJustReverted)) stopRetrying();
    else retryLater();
}

// The published state of the interface may be seconds old. So the status is always set, which writes only a change, and
// so is the address after a revert: taking an interface down removes its IPv6 addresses.
bool InNwStackImp::tryApply(bool hasJustReverted) {
    inNwInterfaceUpdateAddSignalable(interface, signalable);
    if (inNwOptionsStatus(appliedOptions) && !in___NwInterfaceTrySetStatus(interface, IN_NW_INTERFACE_STATUS_UP)) {
        tr::fail(trace, "[in___NwStackImpTryApply()] in___NwInterfaceTrySetStatus(): false");
        return false;
    }

    Ref<InAddress> address = inNwOptionsLayer3UnicastAddress(appliedOptions);
    if (!address) return true;
    bool isThere = inNwInterfaceStateLayer3HasUnicastAddress(Ref(inNwInterfaceState(interface)), address);
    if (isThere && !hasJustReverted) return true;
    Ref<InNetwork> network = inNwOptionsLayer3Network(appliedOptions);
    if (network && !inNetworkContainsAddress(network, address)) {
        tr::fail(trace, "[in___NwStackImpTryApply()] inNetworkContainsAddress(): false");
        return false;
    }
    if (!in___NwInterfaceTrySetLayer3UnicastAddress(interface, address, network)) {
        tr::fail(trace, "[in___NwStackImpTryApply()] in___NwInterfaceTrySetLayer3UnicastAddress(): false");
        return false;
    }
    return true;
}

// Undoes the options, except for what the next ones want as well: the kernel drops the default routes and the static
// IPv6 addresses of an interface that is down only for a moment.
void InNwStackImp::revert(InNwInterface* from, InNwOptions* opt, InNwOptions* next) {
    Ref<InAddress> address = inNwOptionsLayer3UnicastAddress(opt);
    bool keepsAddress = std::is_eq(address <=> Ref(inNwOptionsLayer3UnicastAddress(next))) &&
                        std::is_eq(Ref(inNwOptionsLayer3Network(opt)) <=> Ref(inNwOptionsLayer3Network(next)));
    if (address && !keepsAddress && !in___NwInterfaceTryDelLayer3UnicastAddress(from, address))
        tr::fail(trace, "[in___NwStackImpRevert()] in___NwInterfaceTryDelLayer3UnicastAddress(): false");
    bool staysUp = inNwOptionsStatus(next);
    if (inNwOptionsStatus(opt) && !staysUp && !in___NwInterfaceTrySetStatus(from, IN_NW_INTERFACE_STATUS_DOWN))
        tr::fail(trace, "[in___NwStackImpRevert()] in___NwInterfaceTrySetStatus(): false");
}

// A success does not shorten the interval again: only other options or another interface do.
void InNwStackImp::retryLater() {
    if (pbTimerScheduled(retryTimer)) {
        tr::fail(trace, "[in___NwStackImpProcessFunc()] in___NwStackImpTryApply(): false");
        return;
    }
    retryInterval = pbIntConstrain(2 * retryInterval, firstRetryInterval, longestRetryInterval);
    tr::fail(trace, "[in___NwStackImpProcessFunc()] in___NwStackImpTryApply(): false, starting timer (%i ms)",
             retryInterval);
    pbTimerSchedule(retryTimer, retryInterval);
}

void InNwStackImp::stopRetrying() {
    trStreamDelNotable(trace);
    pbTimerUnschedule(retryTimer);
}

struct InNwStack : pb::Object<InNwStack, in___sort_IN_NW_STACK> {
    Ref<InNwStackImp> imp;

    explicit InNwStack(InNwOptions* opt) : imp(pb::make<InNwStackImp>(opt)) {}

    ~InNwStack() {
        tr::line(imp->trace, "[in___NwStackImpHalt()]");
        imp->isFreed = true;
        pbProcessSchedule(imp->process);
    }
};

PB_DEFINE_TYPE(InNwStack, inNwStack, in, IN_NW_STACK);

static InNwStackImp* impOf(InNwStack* stack) {
    PB_CHECK( stack );
    return stack->imp;
}

New<InNwStack> inNwStackCreate(InNwOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<InNwStack> stack = pb::make<InNwStack>(opt);
    trAnchorComplete(optionalAnchor, stack->imp->trace);
    pb___ProcessRunFirst(stack->imp->process);
    return stack;
}

void inNwStackTraceCompleteAnchor(InNwStack* stack, TrAnchor* anchor) { trAnchorComplete(anchor, impOf(stack)->trace); }

New<InNwOptions> inNwStackOptions(InNwStack* stack) { return impOf(stack)->options.get(); }

void inNwStackSetOptions(InNwStack* stack, InNwOptions* opt) {
    InNwStackImp* imp = impOf(stack);
    PB_CHECK( opt );
    imp->options.set(opt);
    pbProcessSchedule(imp->process);
}

New<InNwStackState> inNwStackState(InNwStack* stack) {
    InNwStackImp* imp = impOf(stack);
    pb::Guard guard(imp->monitor);
    return imp->state;
}

PB_UPDATE(inNwStack, stack, Update, imp->updateSignal, imp->monitor);

static constexpr cs::Configurable<InNwStack, InNwOptions> configurable = {
    .create = inNwStackCreate,
    .options = inNwStackOptions,
    .setOptions = inNwStackSetOptions,
    .defaultOptions = inNwOptionsCreate,
    .restore = inNwOptionsRestore,
    .store = inNwOptionsStore,
    .traceCompleteAnchor = inNwStackTraceCompleteAnchor,
};
static CsSortBackend* backend;

void in___NwStackCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void in___NwStackCsShutdown() { pb::drop(backend); }
