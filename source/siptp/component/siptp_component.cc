// The monitor of the implementation is held for a whole run of its process. Inside it the registry's monitor is
// entered, and the locks of observers, stacks and channels.
#include "siptp/component/siptp_component.h"
#include "cs/object/cs_object_observer.h"
#include "in/in.h"
#include "ins/stack/ins_stack.h"
#include "inws/inws.h"
#include "siptp/component/siptp_own_iri.h"
#include "siptp/registry/siptp_registry.h"
#include "tr/tr.h"

// The milliseconds before the attempts to come up. The first follows soon, because a former socket may hold its port
// for as long as another thread works with it. The intervals between the others double from the second to the last.
constexpr int64_t firstRetryInterval = 50;
constexpr int64_t secondRetryInterval = 1000;
constexpr int64_t lastRetryInterval = 30000;

namespace {
// Follows one of the objects that the options name.
template <class T> class Observer {
    // The options may give an object itself or only its name, and configure() hands over both. The
    // class adds the casts between T and the untyped object that the observer keeps.
    Ref<CsObjectObserver> observer = csObjectObserverCreateWithRequiredSort(pb::sortOf<T>());

public:
    void configure(Ref<PbString> optionalName, Ref<T> optionalObject) {
        csObjectObserverConfigure(observer, optionalName, reinterpret_cast<PbObj*>(static_cast<T*>(optionalObject)));
    }

    // Null when there is none. The signalable is told of the next change.
    Ref<T> look(PbSignalable* signalable) {
        // Registered before the object is read: a change between the two calls leads to one more
        // run, while the other order could miss it.
        csObjectObserverUpdateAddSignalable(observer, signalable);
        return New(pb::from<T>(csObjectObserverObject(observer).obj));
    }

    bool isConfigured() const { return csObjectObserverConfigured(observer); }
};
}  // namespace

// Declared ahead because the initializer of the process needs it, while its body needs the
// finished type.
static void runComponent(PbObj* argument);

struct SiptpComponentImp : pb::Object<SiptpComponentImp, siptp___sort_SIPTP___COMPONENT_IMP> {
    const Ref<TrStream> trace;
    // Members are initialized in the order of their declaration. The signalable and the timer are
    // made from the process, the flows from the trace, and the ports and the own IRI from the
    // trace and the signalable, so none of these may move above what it uses.
    const Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, runComponent, this, "siptp___ComponentImpProcessFunc");
    const Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    const Ref<PbTimer> retryTimer = pbTimerCreateWithProcess(process);
    const Ref<PbMonitor> monitor = pbMonitorCreate();
    const Ref<SiptpComponentFlows> flows;

    siptp::Watchers updateWatchers;
    // What the caller wants. configuration.options is what is in effect, and the two differ
    // between siptpComponentSetOptions() and the next run.
    Ref<SiptpOptions> givenOptions PB_GUARDED_BY(monitor);
    siptp::Configuration configuration PB_GUARDED_BY(monitor) = {};
    // Kept for comparison alone: other options of the stack make followNetworkStack() work out the
    // own IRI again.
    Ref<InOptions> inStackOptions PB_GUARDED_BY(monitor);
    Ref<InwsStackState> inwsState PB_GUARDED_BY(monitor);
    siptp::OwnIri::Result own PB_GUARDED_BY(monitor);
    bool hasChanged PB_GUARDED_BY(monitor) = false;  // in this run, and in something that callers see

    Observer<InStack> inStackObserver PB_GUARDED_BY(monitor);
    Observer<InQosStack> inQosStackObserver PB_GUARDED_BY(monitor);
    Observer<InMapStack> inMapStackObserver PB_GUARDED_BY(monitor);
    Observer<InFilter> inFilterObserver PB_GUARDED_BY(monitor);
    Observer<InsStack> insStackObserver PB_GUARDED_BY(monitor);
    Observer<InwsStack> inwsStackObserver PB_GUARDED_BY(monitor);

    siptp::Ports ports PB_GUARDED_BY(monitor){trace, signalable};
    siptp::OwnIri ownIri PB_GUARDED_BY(monitor){trace, signalable};
    // Zero stands for no attempt yet, so the next interval is the first one.
    int64_t retryInterval PB_GUARDED_BY(monitor) = 0;

    SiptpComponentImp(SiptpOptions* opt, TrAnchor* optionalAnchor)
        : trace(tr::stream("SIPTP_COMPONENT", optionalAnchor)),
          flows(siptp___ComponentFlowsCreate(opt, tr::anchor(trace, TR_ANCHOR_USES))),
          givenOptions(opt) {}

    // One pass over everything, whatever the reason for the wake-up. Each step reads what the
    // steps before it have written: the options name the objects, the objects give the address,
    // the ports need both, the IRI needs the ports, and the retries need the IRI.
    void run() {
        pb::Guard guard(monitor);
        // The destructor of SiptpComponent halts the process under the same monitor. A run that
        // gets the monitor afterwards must end here, because the flows are halted too.
        if (pbProcessHalted(process)) return;
        applyOptions();
        followObjects();
        followWebSocketStack();
        followNetworkStack();
        keepPortsOpen();
        updateOwnIri();
        retryUnlessUp();
        configureFlows();
        // However many steps have found a change, the watchers are told once, and last. A watcher
        // that then asks for the configuration gets the monitor after the run and sees its whole
        // outcome.
        if (std::exchange(hasChanged, false)) updateWatchers.tell();
    }

    void applyOptions() PB_REQUIRES(monitor) {
        SiptpOptions* opt = givenOptions;
        if (opt == configuration.options) return;
        // The old options must still be in place for this comparison. In the first run there are
        // none, and no restart is needed, because a new OwnIri begins in the state that restart()
        // leaves.
        if (configuration.options && siptp::changesOwnIri(configuration.options, opt)) ownIri.restart();
        pb::replace(configuration.options, opt);
        // This tells the observers what to look for; followObjects() fetches the objects later in
        // the same run. Changed port numbers and flags need no step here, because closeUnfit()
        // compares them with what the ports were opened with.
        inStackObserver.configure(siptpOptionsInStackName(opt), siptpOptionsInStack(opt));
        inQosStackObserver.configure(siptpOptionsInQosStackName(opt), siptpOptionsInQosStack(opt));
        inMapStackObserver.configure(siptpOptionsInMapStackName(opt), siptpOptionsInMapStack(opt));
        inFilterObserver.configure(siptpOptionsInFilterName(opt), siptpOptionsInFilter(opt));
        insStackObserver.configure(siptpOptionsInsStackName(opt), siptpOptionsInsStack(opt));
        inwsStackObserver.configure(siptpOptionsInwsStackName(opt), siptpOptionsInwsStack(opt));
        hasChanged = true;
    }

    // Returns whether the object is another one than before.
    template <class T>
    bool take(Ref<T>& field, const Ref<T>& object, const char* annotation, void (*completeAnchor)(T*, TrAnchor*))
        PB_REQUIRES(monitor) {
        if (field == object) return false;
        pb::replace(field, object);
        // Made for null as well: an anchor that stays open under this annotation shows that the
        // former object is no longer used.
        Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_USES, annotation);
        if (object) completeAnchor(object, anchor);
        hasChanged = true;
        return true;
    }

    // Collects the four parts of the network in a separate value, so that they are taken over
    // together or not at all. All four observers are asked even if the first finds nothing, since
    // each call also registers for the next change.
    void followObjects() PB_REQUIRES(monitor) {
        siptp::Configuration found = {};
        found.inStack = inStackObserver.look(signalable);
        found.inQosStack = inQosStackObserver.look(signalable);
        found.inMapStack = inMapStackObserver.look(signalable);
        found.inFilter = inFilterObserver.look(signalable);

        // Without a filter or a mapping that is asked for, the network must not be used at all.
        bool isPartMissing = (!found.inQosStack && inQosStackObserver.isConfigured()) ||
                             (!found.inMapStack && inMapStackObserver.isConfigured()) ||
                             (!found.inFilter && inFilterObserver.isConfigured());
        // If a filter is named but not found, the stack is dropped with it. The address then
        // becomes null in followNetworkStack(), and keepPortsOpen() closes the sockets that were
        // opened with the former one. A part that the options don't mention may be null without
        // this effect.
        if (!found.inStack || isPartMissing) found = {};

        take(configuration.inStack, found.inStack, "siptpInStack", inStackTraceCompleteAnchor);
        take(configuration.inQosStack, found.inQosStack, "siptpInQosStack", inQosStackTraceCompleteAnchor);
        take(configuration.inMapStack, found.inMapStack, "siptpInMapStack", inMapStackTraceCompleteAnchor);
        take(configuration.inFilter, found.inFilter, "siptpInFilter", inFilterTraceCompleteAnchor);
        // These two stand outside the rule above. Without the first, TLS can't be opened, but UDP
        // and TCP can.
        take(configuration.insStack, insStackObserver.look(signalable), "siptpInsStack", insStackTraceCompleteAnchor);
        take(configuration.inwsStack, inwsStackObserver.look(signalable), "siptpInwsStack",
             inwsStackTraceCompleteAnchor);
    }

    void followWebSocketStack() PB_REQUIRES(monitor) {
        Ref<InwsStackState> state;
        if (configuration.inwsStack) {
            // Registered before the state is read, for the same reason as in Observer::look().
            inwsStackUpdateAddSignalable(configuration.inwsStack, signalable);
            state = inwsStackState(configuration.inwsStack);
        }
        if (state == inwsState) return;
        inwsState = state;
        // The own IRI may have been taken from the former state, or may now be found in the new
        // one.
        ownIri.restart();
        hasChanged = true;
    }

    // Without a stack the three locals stay null, which clears the address and the interface that
    // were known before.
    void followNetworkStack() PB_REQUIRES(monitor) {
        Ref<InOptions> options;
        Ref<InAddress> address;
        Ref<InNwInterface> interface;
        if (configuration.inStack) {
            inStackUpdateAddSignalable(configuration.inStack, signalable);
            inStackConfiguration(configuration.inStack, &options, &address, &interface, nullptr, nullptr);
        }

        // The address is compared by its value: a new object for the same address neither closes
        // ports nor restarts anything.
        bool isNewAddress = (address <=> configuration.inStackAddress) != 0;
        if (isNewAddress) {
            configuration.inStackAddress = address;
            tr::set(trace, "siptpInStackAddress", address);
            // With the timer unscheduled, keepPortsOpen() takes a retry to be due, so ports that
            // had failed are tried with the new address in this very run.
            resetRetries();
        }
        // Called before the condition below and not within it, where a new address would cut the
        // evaluation short and the interface would not be taken over.
        bool isNewInterface = take(configuration.primaryInterface, interface, "siptpInStackPrimaryInterface",
                                   inNwInterfaceTraceCompleteAnchor);
        if (!isNewAddress && !isNewInterface && options == inStackOptions) return;
        pb::replace(inStackOptions, options);
        ownIri.restart();
        hasChanged = true;
    }

    // Closing comes first for all ports, then the flows are told, and then the missing ports are
    // opened. A port that moves to another stack or number is thus replaced within one run.
    void keepPortsOpen() PB_REQUIRES(monitor) {
        // While the timer is pending, failed ports are left as they are. A retry is due when it is
        // not.
        bool hasClosed = ports.closeUnfit(configuration, !pbTimerScheduled(retryTimer));
        if (hasClosed) ownIri.restart();
        // This also holds when nothing was closed in this run, for example after an earlier
        // attempt to open the channel has failed.
        bool isUdpMissing = !ports.udp.channel && !configuration.hasAnyFlag(SIPTP_FLAG_DISABLE_UDP);
        if (hasClosed || isUdpMissing) configureFlows();  // the registry lets go of the ports that are to be opened
        if (ports.openMissing(configuration)) ownIri.restart();
    }

    void updateOwnIri() PB_REQUIRES(monitor) {
        std::optional<siptp::OwnIri::Result> result =
            ownIri.advance({configuration, ports, inwsState, flows->context->ownNames});
        // No result means that the work goes on or was finished before. Until there is one, own
        // keeps its former value, so callers see the old IRI during a look-up. A result with two
        // nulls counts as well, and clears it.
        if (!result || ((result->iri <=> own.iri) == 0 && (result->address <=> own.address) == 0)) return;
        own = *result;
        tr::set(trace, "siptpLocalIri", own.iri);
        tr::set(trace, "siptpLocalMappedAddress", own.address);
        hasChanged = true;
    }

    void resetRetries() PB_REQUIRES(monitor) {
        retryInterval = 0;
        pbTimerUnschedule(retryTimer);
    }

    void retryUnlessUp() PB_REQUIRES(monitor) {
        // Open ports are not enough: as long as no IRI is known, the timer goes on. A run that it
        // causes leaves ports open that have not failed.
        if (ports.areUp() && own.iri) {
            trStreamDelNotable(trace);
            resetRetries();
        } else if (!pbTimerScheduled(retryTimer)) {
            // The intervals are 50, then 1000, because twice 50 is raised to the lower bound, then
            // 2000, 4000, 8000 and 16000, and from there on 30000, because 32000 is cut to the
            // upper bound. A pending timer is not touched, so runs for other reasons don't put off
            // the attempt.
            retryInterval = retryInterval == 0 ? firstRetryInterval
                                               : std::clamp(2 * retryInterval, secondRetryInterval, lastRetryInterval);
            tr::line(trace, "[siptp___ComponentImpProcessFunc()] starting timer: %i ms", retryInterval);
            pbTimerSchedule(retryTimer, retryInterval);
        }
    }

    // May be called twice in a run: before ports are opened, to have the closed ones released, and
    // at the end with those that are open then. A port that isn't open is passed as null.
    void configureFlows() PB_REQUIRES(monitor) {
        flows->configure(configuration, ports.udp.channel, {ports.tcp.channel, ports.tls.channel, ports.inws.channel});
    }
};

PB_DEFINE_TYPE(SiptpComponentImp, siptp___ComponentImp, siptp, SIPTP___COMPONENT_IMP);

static void runComponent(PbObj* argument) { siptp___ComponentImpFrom(argument)->run(); }

// What callers hold. The process gets the Imp as its argument and not this object, so it can't
// keep the last release from ending the component.
struct SiptpComponent : pb::Object<SiptpComponent, siptp___sort_SIPTP_COMPONENT> {
    const Ref<SiptpComponentImp> imp;

    SiptpComponent(SiptpOptions* opt, TrAnchor* optionalAnchor)
        : imp(pb::make<SiptpComponentImp>(opt, optionalAnchor)) {}

    ~SiptpComponent() {
        // Waits for a run that is under way. The runs after it find the process halted and leave
        // the flows alone.
        pb::Guard guard(imp->monitor);
        tr::line(imp->trace, "[siptp___ComponentImpHalt()]");
        pbProcessHalt(imp->process);
        siptp___ComponentFlowsHalt(imp->flows);
    }
};

PB_DEFINE_TYPE(SiptpComponent, siptpComponent, siptp, SIPTP_COMPONENT);

New<SiptpComponent> siptpComponentCreate(SiptpOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<SiptpComponent> comp = pb::make<SiptpComponent>(opt, optionalAnchor);
    // The first run takes place on the caller's thread, so that the ports have been tried before
    // anyone gets the component. It also puts the options into effect, on which networkOf()
    // relies.
    comp->imp->run();
    return comp;
}

// The pointer is borrowed from the component and lasts as long as the caller's reference to it.
static SiptpComponentImp* impOf(SiptpComponent* comp) {
    PB_CHECK( comp );
    return comp->imp;
}

void siptpComponentTraceCompleteAnchor(SiptpComponent* comp, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(comp)->trace);
}

void siptpComponentUpdateAddSignalable(SiptpComponent* comp, PbSignalable* signalable) {
    SiptpComponentImp* imp = impOf(comp);
    imp->updateWatchers.add(imp->monitor, signalable);
}

void siptpComponentUpdateDelSignalable(SiptpComponent* comp, PbSignalable* signalable) {
    SiptpComponentImp* imp = impOf(comp);
    imp->updateWatchers.del(imp->monitor, signalable);
}

New<SiptpOptions> siptpComponentOptions(SiptpComponent* comp) {
    SiptpComponentImp* imp = impOf(comp);
    pb::Guard guard(imp->monitor);
    return imp->givenOptions;
}

void siptpComponentSetOptions(SiptpComponent* comp, SiptpOptions* opt) {
    SiptpComponentImp* imp = impOf(comp);
    PB_CHECK( opt );
    pb::Guard guard(imp->monitor);
    pb::replace(imp->givenOptions, opt);
    // The given options have changed already, as siptpComponentOptions() shows. The run that is
    // scheduled next tells the watchers again when the options take effect, but those told here
    // must register anew to learn of it.
    imp->updateWatchers.tell();
    pbProcessSchedule(imp->process);
}

template <class T> static void handOut(Ref<T>* optionalPlace, const Ref<T>& value) {
    if (optionalPlace) pb::replace(*optionalPlace, value);
}

void siptpComponentConfiguration(SiptpComponent* comp, Ref<SiptpOptions>* opt, Ref<InStack>* inStack,
                                 Ref<InAddress>* inStackAddress, Ref<InQosStack>* inQosStack,
                                 Ref<InMapStack>* inMapStack, Ref<InFilter>* inFilter, Ref<InsStack>* insStack,
                                 Ref<InwsStack>* inwsStack, Ref<InwsStackState>* inwsStackState,
                                 Ref<PbString>* localIri, Ref<InAddress>* localMappedAddress) {
    SiptpComponentImp* imp = impOf(comp);
    pb::Guard guard(imp->monitor);
    // The options in effect, which may be older than those that siptpComponentOptions() returns.
    // The single guard makes all the values belong to the same run.
    handOut(opt, imp->configuration.options);
    handOut(inStack, imp->configuration.inStack);
    handOut(inStackAddress, imp->configuration.inStackAddress);
    handOut(inQosStack, imp->configuration.inQosStack);
    handOut(inMapStack, imp->configuration.inMapStack);
    handOut(inFilter, imp->configuration.inFilter);
    handOut(insStack, imp->configuration.insStack);
    handOut(inwsStack, imp->configuration.inwsStack);
    handOut(inwsStackState, imp->inwsState);
    handOut(localIri, imp->own.iri);
    handOut(localMappedAddress, imp->own.address);
}

siptp::Network siptp::networkOf(SiptpComponent* component) {
    SiptpComponentImp* imp = impOf(component);
    pb::Guard guard(imp->monitor);
    // The options are not null here, because siptpComponentCreate() returns after a run that has
    // applied them.
    return {imp->configuration.inStack, imp->configuration.inStackAddress,
            siptpOptionsFlags(imp->configuration.options)};
}

New<SiptpMessageIncoming> siptpComponentReceive(SiptpComponent* comp) {
    // The monitor isn't needed, since the reference to the flows never changes. Receiving
    // therefore doesn't wait for a run.
    return siptp___ComponentFlowsReceive(impOf(comp)->flows);
}

void siptpComponentReceiveAddAlertable(SiptpComponent* comp, PbAlertable* alertable) {
    siptp___ComponentFlowsReceiveAddAlertable(impOf(comp)->flows, alertable);
}

void siptpComponentReceiveDelAlertable(SiptpComponent* comp, PbAlertable* alertable) {
    siptp___ComponentFlowsReceiveDelAlertable(impOf(comp)->flows, alertable);
}

// The reference may outlive the component, but the flows are halted when that ends.
New<SiptpComponentFlows> siptp___ComponentFlows(SiptpComponent* comp) { return impOf(comp)->flows; }
