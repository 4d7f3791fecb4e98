// What SRTP needs from a DTLS handshake: the profile, and for each direction the master key (16 bytes) followed by the
// master salt (14 bytes). Its store holds these secrets in base 64, and must stay out of traces.
//
// A setup is a value: any thread may read it, and a setter first replaces the caller's reference by a copy when others
// hold it too. Null arguments end the process, and so does a profile that is not exactly one INS_DTLS_SRTP_PROFILE_*.
#pragma once
#include "ins/srtp/ins_dtls_srtp_profiles.h"

struct PbBuffer;
struct PbStore;
struct ssl_st;

extern "C" {
PB_TYPE(InsDtlsSrtpSetup, insDtlsSrtpSetup, ins, INS_DTLS_SRTP_SETUP);
New<InsDtlsSrtpSetup> insDtlsSrtpSetupCreate(int64_t profile, PbBuffer* keySaltSend, PbBuffer* keySaltReceive);
New<InsDtlsSrtpSetup> insDtlsSrtpSetupCreateFrom(InsDtlsSrtpSetup* source);
New<PbStore> insDtlsSrtpSetupStore(InsDtlsSrtpSetup* setup);
New<InsDtlsSrtpSetup> insDtlsSrtpSetupTryRestore(PbStore* store);  // null when a field is missing or not valid

int64_t insDtlsSrtpSetupProfile(InsDtlsSrtpSetup* setup);
void insDtlsSrtpSetupSetProfile(Ref<InsDtlsSrtpSetup>* setup, int64_t profile);
New<PbBuffer> insDtlsSrtpSetupKeySaltSend(InsDtlsSrtpSetup* setup);
void insDtlsSrtpSetupSetKeySaltSend(Ref<InsDtlsSrtpSetup>* setup, PbBuffer* keySalt);
New<PbBuffer> insDtlsSrtpSetupKeySaltReceive(InsDtlsSrtpSetup* setup);
void insDtlsSrtpSetupSetKeySaltReceive(Ref<InsDtlsSrtpSetup>* setup, PbBuffer* keySalt);

// The setup of this side (INS_MODE_*) after a handshake. Null when no profile was agreed on.
New<InsDtlsSrtpSetup> ins___DtlsSrtpSetupTryCreateFromOpensslSsl(ssl_st* ssl, int64_t mode);
}
