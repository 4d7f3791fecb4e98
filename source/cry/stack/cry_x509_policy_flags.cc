#include "cry/stack/cry_x509_policy_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(cry, X509PolicyFlags, PB_NAME(CRY_X509_POLICY_FLAG_DISABLE_VALIDATION),
                PB_NAME(CRY_X509_POLICY_FLAG_DISABLE_SUBJECT_CHECKS),
                PB_NAME(CRY_X509_POLICY_FLAG_DISABLE_WILDCARD_PROCESSING),
                PB_NAME(CRY_X509_POLICY_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS));

int64_t cryX509PolicyFlagsNormalize(int64_t flags) { return flags & 0xF; }
