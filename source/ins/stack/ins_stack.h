// The configurable object (sort INS_STACK) on which TLS and DTLS connections are made. It follows an X.509 stack for
// its identity and trust, and builds new OpenSSL contexts whenever these or its options change. A connection keeps the
// context that it was made with.
//
// Any thread may call. Null arguments end the process, unless their name says that they are optional.
#pragma once
#include "ins/options/ins_stack_options.h"

struct InsDtlsOpensslCtx;
struct InsTlsOpensslCtx;
struct TrAnchor;

extern "C" {
PB_TYPE(InsStack, insStack, ins, INS_STACK);
PB_TYPE(InsStackImp, ins___StackImp, ins, INS___STACK_IMP);  // what the process holds

// Never returns null. Connections can be made as soon as it returns, unless the X.509 stack that the options name does
// not exist. Generating an identity takes 100 ms and more.
New<InsStack> insStackCreate(InsStackOptions* opt, TrAnchor* optionalAnchor);
void insStackTraceCompleteAnchor(InsStack* stack, TrAnchor* anchor);

// New options take effect a moment after the call, in the stack's process.
New<InsStackOptions> insStackOptions(InsStack* stack);
void insStackSetOptions(InsStack* stack, InsStackOptions* opt);

// The present contexts. Null while the stack has no X.509 stack, or when OpenSSL refused its identity.
New<InsTlsOpensslCtx> ins___StackTlsOpensslCtx(InsStack* stack);
New<InsDtlsOpensslCtx> ins___StackDtlsOpensslCtx(InsStack* stack);

// The module's own stack with INS_STACK_DEFAULTS_DTLS_SRTP. Null before its start-up and after its shutdown.
New<InsStack> ins___StackBuiltinDtlsSrtp();
void ins___StackBuiltinStartup();
void ins___StackBuiltinShutdown();

void ins___StackCsStartup();
void ins___StackCsShutdown();
}
