// There is no lock. The process runs once, and writes the verdict and the chain before it asserts the end signal;
// others read them only after they have seen that signal. Nothing else changes after the creation.
#include "cry/stack/cry_x509_validator.h"
#include "cry/x509/cry_x509_chain.h"
#include "pb/exec/pb_process.h"
#include "tr/tr.h"

struct CryX509ValidatorImp : pb::Object<CryX509ValidatorImp, cry___sort_CRY___X509_VALIDATOR_IMP> {
    Ref<TrStream> trace = tr::stream("CRY_X509_VALIDATOR");
    // The process is given this object before the later members are built. That works because
    // start() schedules it only when the object is complete.
    Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, this, "cry___X509ValidatorImpProcessFunc");
    Ref<CryX509Session> session;
    Ref<CryX509Policy> policy;
    int64_t flags;  // of the stack and of the policy
    Ref<CryX509Certificate> certificate;
    Ref<CryX509Sans> certificateSans;  // null when it has none
    Ref<CryX509Certificates> extraCertificates = cryX509CertificatesCreate();
    // Set by the creators for a path that was validated elsewhere; run() then skips validatePath()
    // and tests only the names.
    bool isPathValidated = false;

    Ref<CryX509Certificates> chain;
    bool isAccepted = false;
    Ref<PbSignal> endSignal = pbSignalCreate();
    Ref<PbSignal> errorSignal = pbSignalCreate();

    // Flags add up: what the stack's options or the policy set, the other can't clear. They and
    // the certificate's names are worked out once here, so that later calls from other threads
    // only read them.
    CryX509ValidatorImp(CryX509Session* session, CryX509Policy* policy, CryX509Certificate* certificate)
        : session(session),
          policy(policy),
          flags(cryX509StackOptionsPolicyFlags(Ref(cryX509SessionOptions(session))) | cryX509PolicyFlags(policy)),
          certificate(certificate),
          certificateSans(cry::sansOf(cry___X509CertificatePeekOpensslX509(certificate))) {}

    static void run(PbObj* argument);
    bool validatePath();
    bool validateNames() const;
    bool matches(CryX509Sans* sans) const;
    bool isOnlyLenientAddress(CryX509Sans* sans) const;
    bool accepts(CryX509Sans* acceptable) const;
    void report();
    void traceInput() const;
    void traceChain() const;
};

PB_DEFINE_TYPE(CryX509ValidatorImp, cry___X509ValidatorImp, cry, CRY___X509_VALIDATOR_IMP);

// The names are tested only when validatePath() returned true or was skipped; otherwise isAccepted
// stays false. report() is reached either way, so that a waiting caller learns of a failure as
// well.
void CryX509ValidatorImp::run(PbObj* argument) {
    CryX509ValidatorImp* imp = cry___X509ValidatorImpFrom(argument);
    if (imp->isPathValidated || imp->validatePath()) {
        imp->traceChain();
        imp->isAccepted = imp->validateNames();
    }
    imp->report();
    pbProcessHalt(imp->process);
}

bool CryX509ValidatorImp::validatePath() {
    if (flags & CRY_X509_POLICY_FLAG_DISABLE_VALIDATION) {
        // The chain is then the certificate alone, without the extra ones, and callers get this
        // list of one after a success.
        chain = cryX509CertificatesCreate();
        cryX509CertificatesAppendCertificate(&chain, certificate);
        tr::line(trace, "[cry___X509ValidatorImpStateInitial()] Certificate validation disabled.");
        return true;
    }

    std::optional<time_t> seconds;
    Ref<PbTime> time = cryX509PolicyTime(policy);
    // emplace() must run only when the policy has a time. Left empty, seconds stands for no fixed
    // time, while an emplaced zero would ask about 1970. When the conversion fails, the value is
    // not used.
    if (time && !pbTimeTryConvertToTimeT(time, &seconds.emplace())) {
        tr::fail(trace, "[cry___X509ValidatorImpStateInitial()] pbTimeTryConvertToTimeT(): false");
        return false;
    }

    X509_STORE* trusted = cry___X509SessionPeekOpensslX509Store(session);
    cry::Path path = cry::verifyPath(certificate, extraCertificates, trusted, seconds);
    chain = path.chain;
    if (!path.isValid) {
        tr::fail(trace, "[cry___X509ValidatorImpStateInitial()] X509_verify_cert(): failed (error %i at depth %i)",
                 path.error, path.errorDepth);
    } else if (!chain) {
        tr::fail(
            trace,
            "[cry___X509ValidatorImpStateInitial()] cry___X509CertificatesTryCreateFromOpensslStackOfX509(): null");
    }
    return chain != nullptr;
}

// The stack's trusted names come first and go straight to matches(), so the exemptions in
// accepts() don't relax them; of the flags, only the one for wildcards has an effect. Acceptable
// names that are null skip the second test, while an empty set still goes to accepts().
bool CryX509ValidatorImp::validateNames() const {
    Ref<CryX509Sans> trusted = cryX509SessionTrustedSans(session);
    if (!cry::isEmpty(trusted) && !matches(trusted)) {
        // A set can have the length 0 here and yet not count as empty: names were configured, but
        // none could be read. That is treated as a demand that was not met, not as the lack of
        // one.
        if (cryX509SansLength(trusted) == 0)
            tr::fail(trace, "[cry___X509ValidatorImpStateSans()] no trusted name can be read");
        tr::fail(trace, "[cry___X509ValidatorImpStateSans()] cry___X509ValidatorImpCheckTrustedSans(): false");
        return false;
    }
    Ref<CryX509Sans> acceptable = cryX509PolicyAcceptableSans(policy);
    if (acceptable && !accepts(acceptable)) {
        tr::fail(trace, "[cry___X509ValidatorImpStateSans()] cry___X509ValidatorImpCheckSans(): false");
        return false;
    }
    return true;
}

// A certificate without alternative names matches nothing. Wildcards count unless the flag turns
// them off.
bool CryX509ValidatorImp::matches(CryX509Sans* sans) const {
    bool allowsWildcards = !(flags & CRY_X509_POLICY_FLAG_DISABLE_WILDCARD_PROCESSING);
    return certificateSans && cryX509SansHasMatch(certificateSans, sans, allowsWildcards);
}

// True only if the set is exactly the one address that the policy names as lenient. With a host
// name beside it the length is 2, and the ordinary match is needed. The certificate plays no part.
bool CryX509ValidatorImp::isOnlyLenientAddress(CryX509Sans* sans) const {
    Ref<InAddress> lenient = cryX509PolicyLenientSubjectChecksIpAddress(policy);
    return lenient && cryX509SansLength(sans) == 1 && cryX509SansHas(sans, Ref(cryX509SanCreateIpAddress(lenient)));
}

// cryX509ValidatorCheckSans() also calls this, from any thread and while the process may be
// running. It must therefore read only what is fixed at the creation, never chain or isAccepted.
bool CryX509ValidatorImp::accepts(CryX509Sans* acceptable) const {
    if (flags & (CRY_X509_POLICY_FLAG_DISABLE_VALIDATION | CRY_X509_POLICY_FLAG_DISABLE_SUBJECT_CHECKS)) return true;
    if (matches(acceptable)) return true;
    return (flags & CRY_X509_POLICY_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS) && isOnlyLenientAddress(acceptable);
}

void CryX509ValidatorImp::report() {
    if (isAccepted) tr::line(trace, "[cry___X509ValidatorImpStateEnd()]");
    else tr::fail(trace, "[cry___X509ValidatorImpStateError()]");
    tr::set(trace, "crySuccess", isAccepted);

    // The verdict and the chain must be final here. The error is asserted after the end, so that
    // whoever it wakes finds cryX509ValidatorError() true, which asks for the end signal.
    pbSignalAssert(endSignal);
    if (!isAccepted) pbSignalAssert(errorSignal);
}

// These are hundreds of lines, which cost far more than the validation. They are made only while a trace is open.
void CryX509ValidatorImp::traceInput() const {
    if (!trSystemAcceptsMessages()) return;
    Ref<CryX509Info> info = cryX509CertificateInfo(certificate);
    tr::set(trace, "cryPolicy", cryX509PolicyStore(policy));
    tr::set(trace, "cryEffectivePolicyFlags", cryX509PolicyFlagsToString(flags));
    tr::set(trace, "cryCertificate", cryX509CertificateStore(certificate));
    tr::set(trace, "cryCertificateInfo", cryX509InfoStore(info));
    tr::set(trace, "cryExtraCertificates", cryX509CertificatesStore(extraCertificates));
}

void CryX509ValidatorImp::traceChain() const {
    if (!chain || !trSystemAcceptsMessages()) return;
    Ref<PbStore> subjects = cry___X509CertificatesStoreSubjects(chain);
    tr::set(trace, "cryCertificateChain", cryX509CertificatesStore(chain));
    tr::set(trace, "cryCertificateChainSubjects", subjects);
}

struct CryX509Validator : pb::Object<CryX509Validator, cry___sort_CRY_X509_VALIDATOR> {
    Ref<CryX509ValidatorImp> imp;

    explicit CryX509Validator(CryX509ValidatorImp* imp) : imp(imp) {}

    // Runs when the last caller lets go, even if something else still holds the Imp. After a
    // finished validation run() has already halted the process, and this halts it once more.
    ~CryX509Validator() {
        pbProcessHalt(imp->process);
        tr::line(imp->trace, "[cry___X509ValidatorImpHalt()]");
    }
};

PB_DEFINE_TYPE(CryX509Validator, cryX509Validator, cry, CRY_X509_VALIDATOR);

// The checks come before the construction, because the constructor already reads the options, the
// flags and the names from these arguments.
static Ref<CryX509ValidatorImp> createImp(CryX509Session* session, CryX509Policy* policy,
                                          CryX509Certificate* certificate) {
    PB_CHECK( session );
    PB_CHECK( policy );
    PB_CHECK( certificate );
    return pb::make<CryX509ValidatorImp>(session, policy, certificate);
}

// The creators must fill in extraCertificates, isPathValidated and chain before they call this:
// once the process is scheduled, it may read them in another thread. Tracing the input first also
// puts it ahead of what the process writes.
static New<CryX509Validator> start(CryX509ValidatorImp* imp, TrAnchor* optionalAnchor) {
    trAnchorComplete(optionalAnchor, imp->trace);
    cryX509SessionTraceCompleteAnchor(imp->session, tr::anchor(imp->trace, TR_ANCHOR_USES));
    imp->traceInput();
    pbProcessSchedule(imp->process);
    return pb::make<CryX509Validator>(imp);
}

New<CryX509Validator> cryX509ValidatorCreate(CryX509Session* session, CryX509Policy* policy,
                                             CryX509Certificate* certificate,
                                             CryX509Certificates* optionalExtraCertificates, TrAnchor* optionalAnchor) {
    Ref<CryX509ValidatorImp> imp = createImp(session, policy, certificate);
    // Null keeps the empty list, so that the getter never returns null.
    if (optionalExtraCertificates) imp->extraCertificates = optionalExtraCertificates;
    return start(imp, optionalAnchor);
}

New<CryX509Validator> cry___X509ValidatorCreateWithCertificateChain(CryX509Session* session, CryX509Policy* policy,
                                                                    CryX509Certificates* chain,
                                                                    TrAnchor* optionalAnchor) {
    PB_CHECK( chain );
    PB_CHECK( cryX509CertificatesCertificatesLength( chain ) > 0 );
    // Element 0 is the peer's certificate, whose names are tested. The check of the length above
    // ensures that it exists.
    Ref<CryX509ValidatorImp> imp = createImp(session, policy, Ref(cryX509CertificatesCertificateAt(chain, 0)));
    imp->isPathValidated = true;
    imp->chain = chain;
    return start(imp, optionalAnchor);
}

New<CryX509Validator> cry___X509ValidatorCreatePreValidated(CryX509Session* session, CryX509Policy* policy,
                                                            CryX509Certificate* certificate, TrAnchor* optionalAnchor) {
    Ref<CryX509ValidatorImp> imp = createImp(session, policy, certificate);
    // The chain stays null, so cryX509ValidatorHasCertificateChain() is false even after a
    // success.
    imp->isPathValidated = true;
    return start(imp, optionalAnchor);
}

static CryX509ValidatorImp* impOf(CryX509Validator* validator) {
    PB_CHECK( validator );
    return validator->imp;
}

void cryX509ValidatorTraceCompleteAnchor(CryX509Validator* validator, TrAnchor* anchor) {
    trAnchorComplete(anchor, impOf(validator)->trace);
}

New<CryX509Session> cryX509ValidatorSession(CryX509Validator* validator) { return impOf(validator)->session; }

New<CryX509Policy> cryX509ValidatorPolicy(CryX509Validator* validator) { return impOf(validator)->policy; }

New<CryX509Certificate> cryX509ValidatorCertificate(CryX509Validator* validator) {
    return impOf(validator)->certificate;
}

New<CryX509Certificates> cryX509ValidatorExtraCertificates(CryX509Validator* validator) {
    return impOf(validator)->extraCertificates;
}

int cryX509ValidatorCheckSans(CryX509Validator* validator, CryX509Sans* sans) {
    PB_CHECK( sans );
    return impOf(validator)->accepts(sans);
}

PB_EVENT(cryX509Validator, validator, End, imp->endSignal);

// Not by the error signal, which is asserted a moment after the end.
int cryX509ValidatorError(CryX509Validator* validator) {
    // The order matters: isAccepted may be read only once the end was seen. Before the end this is
    // false, which says only that nothing is decided yet.
    return cryX509ValidatorEnd(validator) && !validator->imp->isAccepted;
}

void cryX509ValidatorErrorAddSignalable(CryX509Validator* validator, PbSignalable* signalable) {
    pbSignalAddSignalable(impOf(validator)->errorSignal, signalable);
}

void cryX509ValidatorErrorDelSignalable(CryX509Validator* validator, PbSignalable* signalable) {
    pbSignalDelSignalable(impOf(validator)->errorSignal, signalable);
}

New<CryX509Certificates> cryX509ValidatorCertificateChain(CryX509Validator* validator) {
    // A chain may be set although the names failed; it is then withheld. Here too the end is asked
    // for before isAccepted and chain are read.
    bool hasSucceeded = cryX509ValidatorEnd(validator) && validator->imp->isAccepted;
    return hasSucceeded ? validator->imp->chain : nullptr;
}

int cryX509ValidatorHasCertificateChain(CryX509Validator* validator) {
    return Ref(cryX509ValidatorCertificateChain(validator)) != nullptr;
}
