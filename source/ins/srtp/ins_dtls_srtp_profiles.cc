/*
 * Binds the SRTP profile flags to their names, and cuts a flag set down to the four defined bits.
 */
#include "ins/srtp/ins_dtls_srtp_profiles.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(ins, DtlsSrtpProfiles, PB_NAME(INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_80),
                PB_NAME(INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_32),
                PB_NAME(INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_80),
                PB_NAME(INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_32));

// 0x15 becomes 0x5.
int64_t insDtlsSrtpProfilesNormalize(int64_t profiles) { return profiles & 0xF; }
