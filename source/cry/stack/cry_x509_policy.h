// What one connection adds to the validation of its peer. It is a value: any thread may read it, and setters copy a
// shared policy first. What is absent is null. A null argument ends the process.
#pragma once
#include "cry/field/cry_x509_sans.h"
#include "cry/stack/cry_x509_policy_flags.h"
#include "pb/base/time/pb_time.h"

extern "C" {
PB_TYPE(CryX509Policy, cryX509Policy, cry, CRY_X509_POLICY);
New<CryX509Policy> cryX509PolicyCreate();
New<CryX509Policy> cryX509PolicyCreateFrom(CryX509Policy* source);
New<PbStore> cryX509PolicyStore(CryX509Policy* pol);
New<CryX509Policy> cryX509PolicyRestore(PbStore* store);

// They count together with those of the stack's options.
int64_t cryX509PolicyFlags(CryX509Policy* pol);
void cryX509PolicySetFlags(Ref<CryX509Policy>* pol, int64_t flags);

// When the path must be valid; without a time, now.
New<PbTime> cryX509PolicyTime(CryX509Policy* pol);
int cryX509PolicyHasTime(CryX509Policy* pol);
void cryX509PolicySetTime(Ref<CryX509Policy>* pol, PbTime* time);
void cryX509PolicyDelTime(Ref<CryX509Policy>* pol);

// The certificate must match one of these. Without a set every name passes; with an empty one none does.
New<CryX509Sans> cryX509PolicyAcceptableSans(CryX509Policy* pol);
int cryX509PolicyHasAcceptableSans(CryX509Policy* pol);
void cryX509PolicySetAcceptableSans(Ref<CryX509Policy>* pol, CryX509Sans* sans);
void cryX509PolicyDelAcceptableSans(Ref<CryX509Policy>* pol);

// Usually the peer's address. See CRY_X509_POLICY_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS.
New<InAddress> cryX509PolicyLenientSubjectChecksIpAddress(CryX509Policy* pol);
int cryX509PolicyHasLenientSubjectChecksIpAddress(CryX509Policy* pol);
void cryX509PolicySetLenientSubjectChecksIpAddress(Ref<CryX509Policy>* pol, InAddress* address);
void cryX509PolicyDelLenientSubjectChecksIpAddress(Ref<CryX509Policy>* pol);
}
