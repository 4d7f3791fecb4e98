#include "siptp/base/siptp_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(siptp, Flags,
                PB_NAME(SIPTP_FLAG_DISABLE_UDP),
                PB_NAME(SIPTP_FLAG_DISABLE_TCP),
                PB_NAME(SIPTP_FLAG_DISABLE_TLS),
                PB_NAME(SIPTP_FLAG_DISABLE_WS),
                PB_NAME(SIPTP_FLAG_DISABLE_WSS),
                PB_NAME(SIPTP_FLAG_DISABLE_SRV),
                PB_NAME(SIPTP_FLAG_FORCE_SRV),
                PB_NAME(SIPTP_FLAG_IRI_SIPS),
                PB_NAME(SIPTP_FLAG_IRI_ADDRESS),
                PB_NAME(SIPTP_FLAG_IRI_PORT),
                PB_NAME(SIPTP_FLAG_IRI_OMIT_MADDR),
                PB_NAME(SIPTP_FLAG_VIA_ADDRESS),
                PB_NAME(SIPTP_FLAG_DISABLE_UDP_TO_TCP_REQUEST),
                PB_NAME(SIPTP_FLAG_DISABLE_UDP_TO_TCP_RESPONSE),
                PB_NAME(SIPTP_FLAG_NO_FLOWS),
                PB_NAME(SIPTP_FLAG_NO_FLOWS_TERMINATE),
                PB_NAME(SIPTP_FLAG_EXPLICIT_FLOWS_ONLY),
                PB_NAME(SIPTP_FLAG_INCOMING_FLOW_ACQUIRABLE),
                PB_NAME(SIPTP_FLAG_RESPONSE_REQUEST_FLOW_UNRELIABLE),
                PB_NAME(SIPTP_FLAG_DISABLE_FLOW_SEND_RETRY));

int64_t siptpFlagsNormalize(int64_t flags) {
    constexpr int64_t known = 0xfffff;
    constexpr int64_t aboutNewFlows =
        SIPTP_FLAG_EXPLICIT_FLOWS_ONLY | SIPTP_FLAG_INCOMING_FLOW_ACQUIRABLE | SIPTP_FLAG_DISABLE_FLOW_SEND_RETRY;

    flags &= known;
    if (flags & SIPTP_FLAG_DISABLE_SRV) flags &= ~SIPTP_FLAG_FORCE_SRV;
    if (flags & SIPTP_FLAG_NO_FLOWS) flags &= ~aboutNewFlows;
    else flags &= ~SIPTP_FLAG_NO_FLOWS_TERMINATE;
    return flags;
}
