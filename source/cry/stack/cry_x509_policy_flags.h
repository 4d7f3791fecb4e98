// How the validation of a peer differs from the usual. cry_x509_validator.h says what each leaves certain.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t CRY_X509_POLICY_FLAG_DISABLE_VALIDATION = 1;      // neither the path nor the acceptable names count
constexpr int64_t CRY_X509_POLICY_FLAG_DISABLE_SUBJECT_CHECKS = 2;  // the acceptable names don't count
constexpr int64_t CRY_X509_POLICY_FLAG_DISABLE_WILDCARD_PROCESSING = 4;
// When the one acceptable name is the policy's lenient IP address, the certificate need not have it.
constexpr int64_t CRY_X509_POLICY_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS = 8;

extern "C" {
void cry___X509PolicyFlagsStartup();
void cry___X509PolicyFlagsShutdown();
int64_t cryX509PolicyFlagsNormalize(int64_t flags);
int64_t cryX509PolicyFlagsFromString(PbString* pbs);
New<PbString> cryX509PolicyFlagsToString(int64_t flags);
}
