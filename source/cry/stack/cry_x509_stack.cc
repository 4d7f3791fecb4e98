// Inside the monitor a session is made, which takes the locks of signals and of the trace. The process makes keys and
// asks the vault and the system's list outside of it, so that no new session waits for that.
#include "cry/stack/cry_x509_stack.h"
#include <optional>
#include "cry/identity/cry_generate.h"
#include "cry/stack/cry_x509_session.h"
#include "cry/stack/cry_x509_system.h"
#include "cry/vault/cry_vault.h"
#include "cs/sort/cs_configurable.h"
#include "pb/base/sync/pb_options.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_process_domain.h"
#include "pb/exec/pb_timer.h"
#include "pb/runtime/pb_runtime_version.h"
#include "tr/tr.h"

static constexpr int64_t generatedKeyBits = 2048;
static constexpr int64_t generatedValidityDays = 28;
static constexpr int64_t renewalDays = 14;  // before the end
static constexpr int64_t hourMilliseconds = 60 * 60 * 1000;

namespace {
struct Commit {
    Ref<CryX509StackOptions> options;
    Ref<CryX509Identity> identity;  // may be absent
    Ref<CryX509Certificates> trustedCertificates;
    Ref<CryX509Sans> trustedSans;
    cry::Owned<X509_STORE> x509Store;  // each commit has its own, since sessions go on using the old one
};

// Learns of the next change of the vault or of the system's list, whichever it was registered with.
struct Sources {
    Ref<PbSignal> changed = pbSignalCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(changed);

    // They may never change, and would then collect a registration for each configuration that was ever applied.
    ~Sources() {
        cryVaultUpdateDelSignalable(signalable);
        cryX509SystemTrustedCertificatesDelSignalable(signalable);
    }
};
}  // namespace

struct CryX509StackImp : pb::Object<CryX509StackImp, cry___sort_CRY___X509_STACK_IMP> {
    Ref<TrStream> trace = tr::stream("CRY_X509_STACK");
    Ref<PbProcess> process =
        pb___ProcessCreateWithDomain(Ref(cry___GenerateDomain()), run, this, "cry___X509StackImpProcessFunc");
    Ref<PbSignalable> processSignalable = pbSignalableCreateWithProcess(process);

    pb::Options<CryX509StackOptions> options;
    Ref<PbMonitor> monitor = pbMonitorCreate();
    Commit committed;  // changed by the process under the monitor, and read by others under it
    Ref<PbSignal> updateSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    Ref<PbSignal> identityChangedSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    Ref<PbSignal> trustChangedSignal PB_GUARDED_BY(monitor) = pbSignalCreate();

    // These belong to the process.
    std::optional<Sources> sources;
    Ref<CryX509Identity> generatedIdentity;                       // only in the identity mode GENERATE
    Ref<PbTimer> clockTimer = pbTimerCreateWithProcess(process);  // for another look whether that is still fresh

    explicit CryX509StackImp(CryX509StackOptions* options) : options(options) {}

    static void run(PbObj* argument);
    bool isUpToDate(CryX509StackOptions* opt) const;
    void update(CryX509StackOptions* opt);
    Ref<CryX509Identity> chooseIdentity(CryX509StackOptions* opt);
    Ref<CryX509Identity> vaultIdentity(CryX509StackOptions* opt);
    Ref<CryX509Certificates> chooseTrustedCertificates(CryX509StackOptions* opt);
    void commit(Commit next);
    void traceProperties(const Commit& next) const;
};

PB_DEFINE_TYPE(CryX509StackImp, cry___X509StackImp, cry, CRY___X509_STACK_IMP);

static bool isGenerating(CryX509StackOptions* opt) {
    return cryX509StackOptionsIdentityMode(opt) == CRY_X509_STACK_IDENTITY_MODE_GENERATE;
}

void CryX509StackImp::run(PbObj* argument) {
    CryX509StackImp* imp = cry___X509StackImpFrom(argument);
    Ref<CryX509StackOptions> opt = imp->options.get();
    if (!imp->isUpToDate(opt)) imp->update(opt);
    if (isGenerating(opt)) pbTimerSchedule(imp->clockTimer, hourMilliseconds);
    pbSignalAddSignalable(imp->sources->changed, imp->processSignalable);
}

// By the wall clock, as peers judge it. It may have been set since the certificate was made.
static bool isFresh(CryX509Identity* optionalIdentity) {
    if (!optionalIdentity) return false;
    Ref<CryX509Certificate> cert = cryX509IdentityCertificate(optionalIdentity);
    const X509* x509 = cry___X509CertificatePeekOpensslX509(cert);
    time_t now = time(nullptr);
    time_t renewalTime = now + renewalDays * 24 * 60 * 60;
    return X509_cmp_time(X509_get0_notBefore(x509), &now) < 0 &&
           X509_cmp_time(X509_get0_notAfter(x509), &renewalTime) > 0;
}

bool CryX509StackImp::isUpToDate(CryX509StackOptions* opt) const {
    if (opt != committed.options || pbSignalAsserted(sources->changed)) return false;
    return !isGenerating(opt) || isFresh(generatedIdentity);
}

void CryX509StackImp::update(CryX509StackOptions* opt) {
    sources.emplace();
    Ref<CryX509Identity> identity = chooseIdentity(opt);
    Ref<CryX509Certificates> trusted = chooseTrustedCertificates(opt);
    commit({.options = opt,
            .identity = identity,
            .trustedCertificates = trusted,
            .trustedSans = cryX509StackOptionsTrustedSans(opt),
            .x509Store = cry::Owned<X509_STORE>(cry___X509CertificatesCreateOpensslX509Store(trusted))});
}

static Ref<CryX509Identity> tryGenerateIdentity() {
    Ref<CryPkeyPrivate> key = cryTryGenerateRsaKeyPair(generatedKeyBits);
    if (!key) return nullptr;
    Ref<PbString> commonName = pbRuntimeVersionProductFriendlyName();
    Ref<CryX509Certificate> cert = cryTryGenerateCertificate(key, nullptr, commonName, generatedValidityDays);
    if (!cert) return nullptr;

    Ref<CryX509Identity> identity = cryX509IdentityCreate();
    cryX509IdentitySetPrivateKey(&identity, key);
    cryX509IdentitySetCertificate(&identity, cert);
    return identity;
}

Ref<CryX509Identity> CryX509StackImp::chooseIdentity(CryX509StackOptions* opt) {
    if (isGenerating(opt)) {
        if (!isFresh(generatedIdentity)) generatedIdentity = tryGenerateIdentity();
        return generatedIdentity;
    }
    generatedIdentity = nullptr;
    bool isInVault = cryX509StackOptionsIdentityMode(opt) == CRY_X509_STACK_IDENTITY_MODE_VAULT;
    return isInVault ? vaultIdentity(opt) : Ref(cryX509StackOptionsIdentity(opt));
}

Ref<CryX509Identity> CryX509StackImp::vaultIdentity(CryX509StackOptions* opt) {
    cryVaultUpdateAddSignalable(sources->signalable);
    Ref<PbIdentifier> identifier = cryX509StackOptionsIdentityVaultIdentifier(opt);
    Ref<CryVaultItem> item = identifier ? cryVaultItem(identifier) : nullptr;
    return item ? cryVaultItemIdentity(item) : nullptr;
}

Ref<CryX509Certificates> CryX509StackImp::chooseTrustedCertificates(CryX509StackOptions* opt) {
    Ref<CryX509Certificates> trusted = cryX509StackOptionsTrustedCertificates(opt);
    int64_t mode = cryX509StackOptionsTrustMode(opt);
    if (mode == CRY_X509_STACK_TRUST_MODE_SYSTEM) {
        cryX509SystemTrustedCertificatesAddSignalable(sources->signalable);
        cryX509CertificatesAppend(&trusted, Ref(cryX509SystemTrustedCertificates()));
    } else if (mode == CRY_X509_STACK_TRUST_MODE_SYNCHRONIZED) {
        cryX509CertificatesAppend(&trusted, Ref(cryX509StackOptionsSynchronizedTrustedCertificates(opt)));
    }
    return trusted;
}

// By value. Either may be absent.
template <class T> static bool differ(const Ref<T>& a, const Ref<T>& b) { return std::is_neq(a <=> b); }

// Inside the monitor, unlike pb::renew: once a session shows the new commit, the older ones know that they are
// outdated.
static void outdateSessions(Ref<PbSignal>& changedSignal) {
    pbSignalAssert(changedSignal);
    pb::replace(changedSignal, pbSignalCreate());
}

void CryX509StackImp::commit(Commit next) {
    bool optionsChanged = differ(next.options, committed.options);
    bool identityChanged = differ(next.identity, committed.identity);
    bool trustChanged = differ(next.trustedCertificates, committed.trustedCertificates) ||
                        differ(next.trustedSans, committed.trustedSans);

    if (optionsChanged)
        trStreamSetConfiguration(trace, Ref(cryX509StackOptionsStore(next.options, PB_FALSE, PB_FALSE)));
    traceProperties(next);
    if (identityChanged) tr::line(trace, "[cry___X509StackImpStateCommit()] identityChanged: true");
    if (trustChanged) tr::line(trace, "[cry___X509StackImpStateCommit()] trustChanged: true");

    pb::Guard guard(monitor);
    std::swap(committed, next);  // the old commit is released after the monitor is left
    if (identityChanged) outdateSessions(identityChangedSignal);
    if (trustChanged) outdateSessions(trustChangedSignal);
    if (optionsChanged || identityChanged || trustChanged) pb::renew(updateSignal);
}

void CryX509StackImp::traceProperties(const Commit& next) const {
    if (next.identity) tr::set(trace, "cryIdentity", cryX509IdentityStore(next.identity, PB_FALSE));
    else tr::unset(trace, "cryIdentity");
    tr::set(trace, "cryTrustedSans", cryX509SansStore(next.trustedSans));

    // With the system's list these are thousands of lines. A trace that is opened later must not show older ones.
    if (trSystemAcceptsMessages()) {
        Ref<PbStore> certificates = cryX509CertificatesStore(next.trustedCertificates);
        tr::set(trace, "cryTrustedCertificates", certificates);
    } else {
        tr::unset(trace, "cryTrustedCertificates");
    }
}

struct CryX509Stack : pb::Object<CryX509Stack, cry___sort_CRY_X509_STACK> {
    Ref<CryX509StackImp> imp;

    explicit CryX509Stack(CryX509StackOptions* options) : imp(pb::make<CryX509StackImp>(options)) {}

    ~CryX509Stack() {
        pbProcessHalt(imp->process);
        tr::line(imp->trace, "[cry___X509StackImpHalt()]");
    }
};

PB_DEFINE_TYPE(CryX509Stack, cryX509Stack, cry, CRY_X509_STACK);

New<CryX509Stack> cryX509StackCreate(CryX509StackOptions* options, TrAnchor* optionalAnchor) {
    PB_CHECK( options );
    Ref<CryX509Stack> stack = pb::make<CryX509Stack>(options);
    trAnchorComplete(optionalAnchor, stack->imp->trace);
    pb___ProcessRunFirst(stack->imp->process);
    return stack;
}

void cryX509StackTraceCompleteAnchor(CryX509Stack* stack, TrAnchor* anchor) {
    PB_CHECK( stack );
    trAnchorComplete(anchor, stack->imp->trace);
}

New<CryX509StackOptions> cryX509StackOptions(CryX509Stack* stack) {
    PB_CHECK( stack );
    return stack->imp->options.get();
}

void cryX509StackSetOptions(CryX509Stack* stack, CryX509StackOptions* options) {
    PB_CHECK( stack );
    PB_CHECK( options );
    CryX509StackImp* imp = stack->imp;
    imp->options.set(options);
    {
        pb::Guard guard(imp->monitor);
        pb::renew(imp->updateSignal);
    }
    pbProcessSchedule(imp->process);
}

PB_UPDATE(cryX509Stack, stack, Update, imp->updateSignal, imp->monitor);

New<CryX509SessionImp> cry___X509StackCreateSessionImp(CryX509Stack* stack, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    CryX509StackImp* imp = stack->imp;
    pb::Guard guard(imp->monitor);
    const Commit& now = imp->committed;
    Ref<CryX509SessionImp> session = cry___X509SessionImpCreate(
        now.options, now.identity, now.trustedCertificates, now.trustedSans, now.x509Store.get(),
        imp->identityChangedSignal, imp->trustChangedSignal, optionalAnchor);
    cry___X509SessionImpTraceCompleteAnchor(session, tr::anchor(imp->trace, TR_ANCHOR_CREATES));
    return session;
}

static constexpr cs::Configurable<CryX509Stack, CryX509StackOptions> configurable = {
    .create = cryX509StackCreate,
    .options = cryX509StackOptions,
    .setOptions = cryX509StackSetOptions,
    .defaultOptions = cryX509StackOptionsCreate,
    .restore = cryX509StackOptionsRestore,
    .store = cryX509StackOptionsStore,
    .traceCompleteAnchor = cryX509StackTraceCompleteAnchor,
};
static CsSortBackend* backend;

void cry___X509StackCsStartup() { backend = cs::createSortBackend<configurable>().obj; }

void cry___X509StackCsShutdown() { pb::drop(backend); }
