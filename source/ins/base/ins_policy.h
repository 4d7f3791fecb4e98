// What one connection, rather than its whole stack, asks of the peer. A policy is a value: any thread may read it, and
// a setter first replaces the caller's reference by a copy when others hold the policy too. Null arguments end the
// process.
#pragma once
#include "pb/object/pb_object.h"

struct CryX509Sans;
struct PbStore;

extern "C" {
PB_TYPE(InsPolicy, insPolicy, ins, INS_POLICY);
New<InsPolicy> insPolicyCreate();
New<InsPolicy> insPolicyCreateFrom(InsPolicy* source);
New<PbStore> insPolicyStore(InsPolicy* pol);
New<InsPolicy> insPolicyRestore(PbStore* store);  // leaves out what is not valid

// The name that a client asks the server for; null when there is none. It is sent in its ASCII form, and not at all
// when it reads as an IP address. Setting one that fails inDnsIdnaDomainNameOk ends the process.
New<PbString> insPolicySniServerName(InsPolicy* pol);
int insPolicyHasSniServerName(InsPolicy* pol);
void insPolicySetSniServerName(Ref<InsPolicy>* pol, PbString* idn);
void insPolicyDelSniServerName(Ref<InsPolicy>* pol);

// The peer's certificate must have one of these subject alternative names; null when any will do.
New<CryX509Sans> insPolicyAcceptableSans(InsPolicy* pol);
int insPolicyHasAcceptableSans(InsPolicy* pol);
void insPolicySetAcceptableSans(Ref<InsPolicy>* pol, CryX509Sans* sans);
void insPolicyDelAcceptableSans(Ref<InsPolicy>* pol);
}
