// Inside the monitor no other lock is taken. The fields that it does not guard and that change belong to the process,
// which generates keys and builds contexts outside the monitor, so that no connection waits.
#include "ins/stack/ins_stack.h"
#include "cry/cry.h"
#include "cs/object/cs_object_observer.h"
#include "cs/sort/cs_configurable.h"
#include "ins/context/ins_dtls_openssl_ctx.h"
#include "ins/context/ins_tls_openssl_ctx.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_options.h"
#include "pb/base/sync/pb_signalable.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_process_domain.h"
#include "tr/tr.h"

// The working half of a stack, which its process runs on. Members are built in the order in which
// they stand, so process must stay above signalable, which is made from it. Callers reach the
// options and the two contexts; what stands below the contexts is used by the process alone and so
// needs no lock.
struct InsStackImp : pb::Object<InsStackImp, ins___sort_INS___STACK_IMP> {
    Ref<TrStream> trace = tr::stream("INS_STACK");
    Ref<PbProcess> process =
        pb___ProcessCreateWithDomain(Ref(cry___GenerateDomain()), run, this, "ins___StackImpProcessFunc");
    Ref<PbSignalable> signalable = pbSignalableCreateWithProcess(process);
    pb::Options<InsStackOptions> options;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<InsTlsOpensslCtx> tlsContext PB_GUARDED_BY(monitor);
    Ref<InsDtlsOpensslCtx> dtlsContext PB_GUARDED_BY(monitor);

    // The options of the last pass. They lag behind the options above until the process has run
    // again.
    Ref<InsStackOptions> appliedOptions;
    Ref<CsObjectObserver> observer = csObjectObserverCreateWithRequiredSort(cryX509StackSort());
    // Null while the observer finds no X.509 stack. When set, it goes before the private one.
    Ref<CryX509Stack> observedX509Stack;
    Ref<CryX509Stack> privateX509Stack;
    // Set to null whenever the X.509 stack in use is replaced, which makes renewSession create a
    // new one.
    Ref<CryX509Session> x509Session;

    explicit InsStackImp(InsStackOptions* options) : options(options) {}

    static void run(PbObj* argument);

    // These three tell whether something has changed.
    bool takeOverOptions();
    bool followObserver();
    bool renewSession();

    void choosePrivateStack();
    void rebuildContexts();
};

PB_DEFINE_TYPE(InsStackImp, ins___StackImp, ins, INS___STACK_IMP);

// One pass over everything that may have changed, in order of dependence: the options configure
// the observer, the observer and the options decide on the X.509 stack, the stack gives the
// session, and the contexts are built from session and options. When only the identity changes,
// the first two steps return false, renewSession returns true, and just the session and the
// contexts are made anew.
void InsStackImp::run(PbObj* argument) {
    InsStackImp* imp = ins___StackImpFrom(argument);
    bool hasNewOptions = imp->takeOverOptions();
    // Called on its own and not behind an ||, which would skip it when the options are new. The
    // observer would then be configured but neither read nor waited on.
    bool hasNewX509Stack = imp->followObserver();
    if (hasNewOptions || hasNewX509Stack) imp->choosePrivateStack();
    bool hasNewSession = imp->renewSession();
    if (hasNewOptions || hasNewX509Stack || hasNewSession) imp->rebuildContexts();
}

bool InsStackImp::takeOverOptions() {
    if (!options.takeNew(appliedOptions)) return false;
    // PB_FALSE leaves out the settings that have their default, so the trace shows just what was
    // chosen.
    trStreamSetConfiguration(trace, Ref(insStackOptionsStore(appliedOptions, PB_FALSE)));
    Ref<CryX509Stack> fixedStack = insStackOptionsCryX509Stack(appliedOptions);
    csObjectObserverConfigure(observer, Ref(insStackOptionsCryX509StackName(appliedOptions)),
                              cryX509StackObj(fixedStack));
    return true;
}

bool InsStackImp::followObserver() {
    // The signalable is added before the object is read. The other way round, a change between the
    // two steps would go unnoticed.
    csObjectObserverUpdateAddSignalable(observer, signalable);
    Ref<PbObj> object = csObjectObserverObject(observer);
    if (cryX509StackFrom(object) == observedX509Stack) return false;
    observedX509Stack = cryX509StackFrom(object);
    if (observedX509Stack)
        cryX509StackTraceCompleteAnchor(observedX509Stack, tr::anchor(trace, TR_ANCHOR_USES, "insCryX509Stack"));
    // The old session belongs to the former stack and need not report a change of its own, so
    // renewSession would keep it.
    x509Session = nullptr;
    return true;
}

// While the options name an X.509 stack that does not exist, a private one from before stays in use.
void InsStackImp::choosePrivateStack() {
    if (observedX509Stack) privateX509Stack = nullptr;
    if (csObjectObserverConfigured(observer)) return;

    Ref<CryX509StackOptions> x509Options = cryX509StackOptionsCreate();
    // The DTLS-SRTP fallback lets the private stack generate an identity, which is the slow part
    // of a pass.
    if (insStackOptionsCryX509StackFallbackMode(appliedOptions) == INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP)
        cryX509StackOptionsSetIdentityMode(&x509Options, CRY_X509_STACK_IDENTITY_MODE_GENERATE);
    privateX509Stack = cryX509StackCreate(x509Options, tr::anchor(trace, TR_ANCHOR_USES, "insPrivateCryX509Stack"));
    x509Session = nullptr;
}

// Keeps a session while neither its identity nor its trust has changed. Without an X.509 stack it
// returns false and leaves the session null; if a named stack has just vanished, followObserver
// has already reported the change, so the contexts are still rebuilt, to null.
bool InsStackImp::renewSession() {
    if (x509Session && !cryX509SessionIdentityChanged(x509Session) && !cryX509SessionTrustChanged(x509Session))
        return false;
    CryX509Stack* inUse = observedX509Stack ? observedX509Stack : privateX509Stack;
    if (!inUse) return false;
    x509Session = cryX509SessionCreate(inUse, tr::anchor(trace, TR_ANCHOR_USES));
    cryX509SessionIdentityChangedAddSignalable(x509Session, signalable);
    cryX509SessionTrustChangedAddSignalable(x509Session, signalable);
    return true;
}

// Builds both contexts into locals first and takes the monitor just to swap them in. The two are
// independent: one may fail while the other is put to use.
void InsStackImp::rebuildContexts() {
    Ref<InsDtlsOpensslCtx> dtls;
    Ref<InsTlsOpensslCtx> tls;
    if (x509Session) {
        dtls = ins___DtlsOpensslCtxTryCreate(x509Session, appliedOptions,
                                             tr::anchor(trace, TR_ANCHOR_USES, "insDtlsOpensslCtx"));
        if (!dtls) tr::fail(trace, "[ins___StackImpProcessFunc()] ins___DtlsOpensslCtxTryCreate(): null");
        tls = ins___TlsOpensslCtxTryCreate(x509Session, appliedOptions,
                                           tr::anchor(trace, TR_ANCHOR_USES, "insTtlsOpensslCtx"));
        if (!tls) tr::fail(trace, "[ins___StackImpProcessFunc()] ins___TlsOpensslCtxTryCreate(): null");
    } else {
        tr::fail(trace, "[ins___StackImpProcessFunc()] cryX509Session: null");
    }
    // The mark that a failure leaves on the trace goes away only when both contexts exist.
    if (dtls && tls) trStreamDelNotable(trace);

    pb::Guard guard(monitor);
    // A null is stored as well, so after a failure new connections are refused instead of being
    // made with outdated identity or trust.
    pb::replace(dtlsContext, dtls);
    pb::replace(tlsContext, tls);
}

// The handle that callers hold. The process holds the imp and the imp holds the process, so their
// references alone would not end them; the destructor of this handle halts the process.
struct InsStack : pb::Object<InsStack, ins___sort_INS_STACK> {
    Ref<InsStackImp> imp;

    explicit InsStack(InsStackOptions* opt) : imp(pb::make<InsStackImp>(opt)) {}

    ~InsStack() {
        tr::line(imp->trace, "[ins___StackImpHalt()]");
        pbProcessHalt(imp->process);
    }
};

PB_DEFINE_TYPE(InsStack, insStack, ins, INS_STACK);

New<InsStack> insStackCreate(InsStackOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    Ref<InsStack> stack = pb::make<InsStack>(opt);
    trAnchorComplete(optionalAnchor, stack->imp->trace);
    // Makes the first pass before returning, so that the contexts are there for the caller's first
    // connection.
    pb___ProcessRunFirst(stack->imp->process);
    return stack;
}

void insStackTraceCompleteAnchor(InsStack* stack, TrAnchor* anchor) {
    PB_CHECK( stack );
    trAnchorComplete(anchor, stack->imp->trace);
}

// Takes its own reference under the monitor, so the context outlives a replacement by the process.
template <class T> static Ref<T> get(InsStack* stack, Ref<T> InsStackImp::*field) {
    PB_CHECK( stack );
    pb::Guard guard(stack->imp->monitor);
    return stack->imp->*field;
}

New<InsStackOptions> insStackOptions(InsStack* stack) {
    PB_CHECK( stack );
    return stack->imp->options.get();
}

New<InsTlsOpensslCtx> ins___StackTlsOpensslCtx(InsStack* stack) { return get(stack, &InsStackImp::tlsContext); }

New<InsDtlsOpensslCtx> ins___StackDtlsOpensslCtx(InsStack* stack) { return get(stack, &InsStackImp::dtlsContext); }

void insStackSetOptions(InsStack* stack, InsStackOptions* opt) {
    PB_CHECK( stack );
    PB_CHECK( opt );
    // Set before the process is scheduled, or a pass could run in between and find nothing new.
    stack->imp->options.set(opt);
    pbProcessSchedule(stack->imp->process);
}

// A plain pointer that owns one reference, taken over from insStackCreate at start-up and given up
// at shutdown.
static InsStack* builtinStack;

New<InsStack> ins___StackBuiltinDtlsSrtp() { return New(pb::retain(builtinStack)); }

void ins___StackBuiltinStartup() {
    Ref<InsStackOptions> opt = insStackOptionsCreate();
    insStackOptionsSetDefaults(&opt, INS_STACK_DEFAULTS_DTLS_SRTP);
    builtinStack = insStackCreate(opt, nullptr).obj;
}

void ins___StackBuiltinShutdown() { pb::replace(builtinStack, nullptr); }

// Gives the sort backend the same functions that direct callers use, so a configured stack takes
// new options in the same way.
static constexpr cs::Configurable<InsStack, InsStackOptions> configurable = {
    .create = insStackCreate,
    .options = insStackOptions,
    .setOptions = insStackSetOptions,
    .defaultOptions = insStackOptionsCreate,
    .restore = insStackOptionsRestore,
    .store = insStackOptionsStore,
    .traceCompleteAnchor = insStackTraceCompleteAnchor,
};
static CsSortBackend* backend;

void ins___StackCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void ins___StackCsShutdown() { pb::drop(backend); }
