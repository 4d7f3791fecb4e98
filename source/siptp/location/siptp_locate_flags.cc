#include "siptp/location/siptp_locate_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(siptp, LocateFlags, PB_NAME(SIPTP_LOCATE_FLAG_STRICT_ROUTING), PB_NAME(SIPTP_LOCATE_FLAG_SECURE),
                PB_NAME(SIPTP_LOCATE_FLAG_DISABLE_SRV));

int64_t siptpLocateFlagsNormalize(int64_t flags) {
    return flags & (SIPTP_LOCATE_FLAG_STRICT_ROUTING | SIPTP_LOCATE_FLAG_SECURE | SIPTP_LOCATE_FLAG_DISABLE_SRV);
}
