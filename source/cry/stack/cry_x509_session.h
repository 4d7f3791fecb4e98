// What an X.509 stack had committed when the session was created. It never changes, so any thread may read it. When it
// is out of date, its holder creates a new one. A session holds its stack. A null argument ends the process, unless it
// is called optional.
#pragma once
#include "cry/stack/cry_x509_stack.h"
#include "pb/base/sync/pb_signal.h"

extern "C" {
PB_TYPE(CryX509Session, cryX509Session, cry, CRY_X509_SESSION);
New<CryX509Session> cryX509SessionCreate(CryX509Stack* stack, TrAnchor* optionalAnchor);
void cryX509SessionTraceCompleteAnchor(CryX509Session* session, TrAnchor* anchor);

New<CryX509Stack> cryX509SessionStack(CryX509Session* session);
New<CryX509StackOptions> cryX509SessionOptions(CryX509Session* session);
New<CryX509Identity> cryX509SessionIdentity(CryX509Session* session);  // null when the stack has none
int cryX509SessionHasIdentity(CryX509Session* session);
New<CryX509Certificates> cryX509SessionTrustedCertificates(CryX509Session* session);
New<CryX509Sans> cryX509SessionTrustedSans(CryX509Session* session);
// The trusted certificates. It is lent for as long as the session is held, and nobody may change it.
X509_STORE* cry___X509SessionPeekOpensslX509Store(CryX509Session* session);

// Whether the stack has since committed another identity, or other trusted certificates or names. Each stays true, and
// a signalable that is added then is signalled at once. A change of the policy flags alone is neither. The stack
// signals under its lock, before a new session can show the change: a signalable's function must not call the stack.
int cryX509SessionIdentityChanged(CryX509Session* session);
void cryX509SessionIdentityChangedAddSignalable(CryX509Session* session, PbSignalable* signalable);
void cryX509SessionIdentityChangedDelSignalable(CryX509Session* session, PbSignalable* signalable);
int cryX509SessionTrustChanged(CryX509Session* session);
void cryX509SessionTrustChangedAddSignalable(CryX509Session* session, PbSignalable* signalable);
void cryX509SessionTrustChangedDelSignalable(CryX509Session* session, PbSignalable* signalable);

// For the stack, which passes what it has committed and the signals that its next changes will assert.
PB_TYPE(CryX509SessionImp, cry___X509SessionImp, cry, CRY___X509_SESSION_IMP);
New<CryX509SessionImp> cry___X509SessionImpCreate(CryX509StackOptions* options, CryX509Identity* optionalIdentity,
                                                  CryX509Certificates* trustedCertificates, CryX509Sans* trustedSans,
                                                  X509_STORE* x509Store, PbSignal* identityChangedSignal,
                                                  PbSignal* trustChangedSignal, TrAnchor* optionalAnchor);
void cry___X509SessionImpTraceCompleteAnchor(CryX509SessionImp* imp, TrAnchor* anchor);
}
