// The SRTP protection profiles that DTLS can agree on (RFC 5764), as a flag set.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_80 = 0x1,
    INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_32 = 0x2,
    INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_80 = 0x4,
    INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_32 = 0x8,
};

extern "C" {
int64_t insDtlsSrtpProfilesNormalize(int64_t profiles);
int64_t insDtlsSrtpProfilesFromString(PbString* pbs);  // ignores unknown names
New<PbString> insDtlsSrtpProfilesToString(int64_t profiles);

void ins___DtlsSrtpProfilesStartup();
void ins___DtlsSrtpProfilesShutdown();
}

namespace ins {
struct SrtpProfile {
    int64_t flag;
    unsigned long id;  // on the wire
    const char* opensslName;
};

// In the order in which they are offered.
inline constexpr SrtpProfile srtpProfiles[] = {
    {INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_80, 3, "SRTP_AES128_F8_SHA1_80"},
    {INS_DTLS_SRTP_PROFILE_F8_128_HMAC_SHA1_32, 4, "SRTP_AES128_F8_SHA1_32"},
    {INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_80, 1, "SRTP_AES128_CM_SHA1_80"},
    {INS_DTLS_SRTP_PROFILE_AES_CM_128_HMAC_SHA1_32, 2, "SRTP_AES128_CM_SHA1_32"},
};
}  // namespace ins
