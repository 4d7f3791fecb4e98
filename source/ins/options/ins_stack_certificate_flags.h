// How the connections of a stack treat the peer's certificate. Without flags it is demanded and fully validated.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT = 0x1,
    INS_STACK_CERTIFICATE_FLAG_DONT_DEMAND_CLIENT = 0x2,  // a server asks for one, but does without
    INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_CLIENT = 0x4,
    INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_SERVER = 0x8,
    INS_STACK_CERTIFICATE_FLAG_DISABLE_SUBJECT_CHECKS = 0x10,
    INS_STACK_CERTIFICATE_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS = 0x20,
    INS_STACK_CERTIFICATE_FLAG_DISABLE_WILDCARD_PROCESSING = 0x40,
};

extern "C" {
int64_t insStackCertificateFlagsNormalize(int64_t flags);   // DONT_REQUEST_CLIENT clears DONT_DEMAND_CLIENT
int64_t insStackCertificateFlagsFromString(PbString* pbs);  // ignores unknown names
New<PbString> insStackCertificateFlagsToString(int64_t flags);

// The CRY_X509_POLICY_FLAG_* bits with which this side (INS_MODE_*) validates its peer. An invalid mode ends the
// process.
int64_t insStackCertificateFlagsToCryX509PolicyFlags(int64_t flags, int64_t mode);

void ins___StackCertificateFlagsStartup();
void ins___StackCertificateFlagsShutdown();
}
