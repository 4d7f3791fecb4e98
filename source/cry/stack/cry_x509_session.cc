#include "cry/stack/cry_x509_session.h"
#include "tr/tr_stream.h"

namespace {
// A signal that is asserted with one of the stack's. What is registered with it goes when the session does, and does
// not stay with the stack until that changes.
struct ChainedSignal {
    Ref<PbSignal> stackSignal;
    Ref<PbSignal> own = pbSignalCreate();

    explicit ChainedSignal(PbSignal* stackSignal) : stackSignal(stackSignal) { pbSignalAddSignal(stackSignal, own); }

    ~ChainedSignal() { pbSignalDelSignal(stackSignal, own); }
};
}  // namespace

struct CryX509SessionImp : pb::Object<CryX509SessionImp, cry___sort_CRY___X509_SESSION_IMP> {
    Ref<TrStream> trace = tr::stream("CRY_X509_SESSION");
    Ref<CryX509StackOptions> options;
    Ref<CryX509Identity> identity;
    Ref<CryX509Certificates> trustedCertificates;
    Ref<CryX509Sans> trustedSans;
    cry::Owned<X509_STORE> x509Store;
    ChainedSignal identityChanged;
    ChainedSignal trustChanged;

    CryX509SessionImp(PbSignal* identityChanged, PbSignal* trustChanged)
        : identityChanged(identityChanged), trustChanged(trustChanged) {}
};

PB_DEFINE_TYPE(CryX509SessionImp, cry___X509SessionImp, cry, CRY___X509_SESSION_IMP);

New<CryX509SessionImp> cry___X509SessionImpCreate(CryX509StackOptions* options, CryX509Identity* optionalIdentity,
                                                  CryX509Certificates* trustedCertificates, CryX509Sans* trustedSans,
                                                  X509_STORE* x509Store, PbSignal* identityChangedSignal,
                                                  PbSignal* trustChangedSignal, TrAnchor* optionalAnchor) {
    PB_CHECK( options );
    PB_CHECK( trustedCertificates );
    PB_CHECK( x509Store );
    PB_CHECK( identityChangedSignal );
    PB_CHECK( trustChangedSignal );
    Ref<CryX509SessionImp> imp = pb::make<CryX509SessionImp>(identityChangedSignal, trustChangedSignal);
    imp->options = options;
    imp->identity = optionalIdentity;
    imp->trustedCertificates = trustedCertificates;
    imp->trustedSans = trustedSans;
    PB_CHECK_AS("X509_STORE_up_ref( imp->intX509Store )", X509_STORE_up_ref(x509Store));
    imp->x509Store.reset(x509Store);
    trAnchorComplete(optionalAnchor, imp->trace);
    return imp;
}

void cry___X509SessionImpTraceCompleteAnchor(CryX509SessionImp* imp, TrAnchor* anchor) {
    PB_CHECK( imp );
    trAnchorComplete(anchor, imp->trace);
}

struct CryX509Session : pb::Object<CryX509Session, cry___sort_CRY_X509_SESSION> {
    Ref<CryX509Stack> stack;
    Ref<CryX509SessionImp> imp;

    CryX509Session(CryX509Stack* stack, TrAnchor* optionalAnchor)
        : stack(stack), imp(cry___X509StackCreateSessionImp(stack, optionalAnchor)) {}

    ~CryX509Session() { tr::line(imp->trace, "[cry___X509SessionImpHalt()]"); }
};

PB_DEFINE_TYPE(CryX509Session, cryX509Session, cry, CRY_X509_SESSION);

static CryX509SessionImp* impOf(CryX509Session* session) {
    PB_CHECK( session );
    return session->imp;
}

New<CryX509Session> cryX509SessionCreate(CryX509Stack* stack, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    return pb::make<CryX509Session>(stack, optionalAnchor);
}

void cryX509SessionTraceCompleteAnchor(CryX509Session* session, TrAnchor* anchor) {
    cry___X509SessionImpTraceCompleteAnchor(impOf(session), anchor);
}

PB_GET(cryX509Session, session, Stack, stack);

New<CryX509StackOptions> cryX509SessionOptions(CryX509Session* session) { return impOf(session)->options; }

New<CryX509Identity> cryX509SessionIdentity(CryX509Session* session) { return impOf(session)->identity; }

int cryX509SessionHasIdentity(CryX509Session* session) { return impOf(session)->identity != nullptr; }

New<CryX509Sans> cryX509SessionTrustedSans(CryX509Session* session) { return impOf(session)->trustedSans; }

X509_STORE* cry___X509SessionPeekOpensslX509Store(CryX509Session* session) { return impOf(session)->x509Store.get(); }

New<CryX509Certificates> cryX509SessionTrustedCertificates(CryX509Session* session) {
    return impOf(session)->trustedCertificates;
}

PB_EVENT(cryX509Session, session, IdentityChanged, imp->identityChanged.own);
PB_EVENT(cryX509Session, session, TrustChanged, imp->trustChanged.own);
