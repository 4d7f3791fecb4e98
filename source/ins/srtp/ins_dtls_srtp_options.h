// The SRTP profiles that a DTLS session offers. Options are a value: any thread may read them, and the setter first
// replaces the caller's reference by a copy when others hold them too. Null arguments end the process.
#pragma once
#include "ins/srtp/ins_dtls_srtp_profiles.h"

struct PbStore;
struct ssl_st;

extern "C" {
PB_TYPE(InsDtlsSrtpOptions, insDtlsSrtpOptions, ins, INS_DTLS_SRTP_OPTIONS);
New<InsDtlsSrtpOptions> insDtlsSrtpOptionsCreate();  // offer nothing
New<InsDtlsSrtpOptions> insDtlsSrtpOptionsCreateFrom(InsDtlsSrtpOptions* source);
New<PbStore> insDtlsSrtpOptionsStore(InsDtlsSrtpOptions* opt);
New<InsDtlsSrtpOptions> insDtlsSrtpOptionsRestore(PbStore* store);

int64_t insDtlsSrtpOptionsProfiles(InsDtlsSrtpOptions* opt);  // INS_DTLS_SRTP_PROFILE_*
void insDtlsSrtpOptionsSetProfiles(Ref<InsDtlsSrtpOptions>* opt, int64_t profiles);

// Makes a connection offer the profiles; only the AES_CM ones when OpenSSL does not know F8.
void ins___DtlsSrtpOptionsConfigureSsl(InsDtlsSrtpOptions* opt, ssl_st* ssl);
}
