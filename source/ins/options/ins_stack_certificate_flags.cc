/*
 * Names the certificate flags, brings a set of them into its normal form, and translates it into
 * the policy flags of module cry. The translation depends on which side of the connection asks.
 */
#include "ins/options/ins_stack_certificate_flags.h"
#include "cry/cry.h"
#include "ins/base/ins_mode.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(ins, StackCertificateFlags, PB_NAME(INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT),
                PB_NAME(INS_STACK_CERTIFICATE_FLAG_DONT_DEMAND_CLIENT),
                PB_NAME(INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_CLIENT),
                PB_NAME(INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_SERVER),
                PB_NAME(INS_STACK_CERTIFICATE_FLAG_DISABLE_SUBJECT_CHECKS),
                PB_NAME(INS_STACK_CERTIFICATE_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS),
                PB_NAME(INS_STACK_CERTIFICATE_FLAG_DISABLE_WILDCARD_PROCESSING));

int64_t insStackCertificateFlagsNormalize(int64_t flags) {
    // A client that isn't asked for a certificate can't be let off from sending one, so 0x3
    // becomes 0x1.
    if (flags & INS_STACK_CERTIFICATE_FLAG_DONT_REQUEST_CLIENT) flags &= ~INS_STACK_CERTIFICATE_FLAG_DONT_DEMAND_CLIENT;
    // Keeps the seven defined bits, 0x1 to 0x40; a new flag needs a wider mask.
    return flags & 0x7F;
}

int64_t insStackCertificateFlagsToCryX509PolicyFlags(int64_t flags, int64_t mode) {
    PB_CHECK( INS_MODE_OK( mode ) );
    // The peer of a server is a client. With flags 0x18, a server still validates, as 0x8 concerns
    // servers only, but skips the subject checks because of 0x10.
    int64_t dontValidatePeer = mode == INS_MODE_SERVER ? INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_CLIENT
                                                       : INS_STACK_CERTIFICATE_FLAG_DONT_VALIDATE_SERVER;
    int64_t policyFlags = 0;
    if (flags & dontValidatePeer) policyFlags |= CRY_X509_POLICY_FLAG_DISABLE_VALIDATION;
    if (flags & INS_STACK_CERTIFICATE_FLAG_DISABLE_SUBJECT_CHECKS)
        policyFlags |= CRY_X509_POLICY_FLAG_DISABLE_SUBJECT_CHECKS;
    if (flags & INS_STACK_CERTIFICATE_FLAG_DISABLE_WILDCARD_PROCESSING)
        policyFlags |= CRY_X509_POLICY_FLAG_DISABLE_WILDCARD_PROCESSING;
    if (flags & INS_STACK_CERTIFICATE_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS)
        policyFlags |= CRY_X509_POLICY_FLAG_LENIENT_IP_ADDRESS_SUBJECT_CHECKS;
    return policyFlags;
}
