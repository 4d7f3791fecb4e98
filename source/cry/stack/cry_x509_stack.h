// The configurable source of a local identity and of trust. It works them out from its options and commits them, again
// whenever the options, the vault or the system's list change, or a generated identity is due. Its users read what is
// committed through a CryX509Session. Any thread may call. A null argument ends the process, unless it is called
// optional.
#pragma once
#include "cry/stack/cry_x509_stack_options.h"
#include "pb/base/sync/pb_signalable.h"
#include "tr/tr_anchor.h"

struct CryX509SessionImp;

extern "C" {
PB_TYPE(CryX509Stack, cryX509Stack, cry, CRY_X509_STACK);
PB_TYPE(CryX509StackImp, cry___X509StackImp, cry, CRY___X509_STACK_IMP);
void cry___X509StackCsStartup();
void cry___X509StackCsShutdown();

// The first commit is done when this returns. In the identity mode GENERATE that takes a tenth of a second or so.
New<CryX509Stack> cryX509StackCreate(CryX509StackOptions* options, TrAnchor* optionalAnchor);
void cryX509StackTraceCompleteAnchor(CryX509Stack* stack, TrAnchor* anchor);

// The options last given. They are committed a little later, by the stack's process.
New<CryX509StackOptions> cryX509StackOptions(CryX509Stack* stack);
void cryX509StackSetOptions(CryX509Stack* stack, CryX509StackOptions* options);

// Signalled once: when options are set, or when a commit has changed the options, the identity or the trust.
void cryX509StackUpdateAddSignalable(CryX509Stack* stack, PbSignalable* signalable);
void cryX509StackUpdateDelSignalable(CryX509Stack* stack, PbSignalable* signalable);

New<CryX509SessionImp> cry___X509StackCreateSessionImp(CryX509Stack* stack, TrAnchor* optionalAnchor);
}
