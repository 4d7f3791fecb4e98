#include "siptp/base/siptp_defaults.h"
#include "pb/base/value/pb_enum.h"
#include "siptp/base/siptp_flags.h"
#include "siptp/base/siptp_flow_change_response.h"

PB_DEFINE_ENUM(siptp, Defaults, dflt, SIPTP_DEFAULTS_OK( dflt ),
               PB_NAME(SIPTP_DEFAULTS_STANDARD),
               PB_NAME(SIPTP_DEFAULTS_STANDARD_SECURE),
               PB_NAME(SIPTP_DEFAULTS_AVAYA_ACM),
               PB_NAME(SIPTP_DEFAULTS_AVAYA_ACM_SECURE),
               PB_NAME(SIPTP_DEFAULTS_CISCO_WEBEX),
               PB_NAME(SIPTP_DEFAULTS_ETSI_TS_103_389),
               PB_NAME(SIPTP_DEFAULTS_INNOVAPHONE),
               PB_NAME(SIPTP_DEFAULTS_INNOVAPHONE_SECURE),
               PB_NAME(SIPTP_DEFAULTS_MICROSOFT_LYNC),
               PB_NAME(SIPTP_DEFAULTS_MICROSOFT_LYNC_SECURE),
               PB_NAME(SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS),
               PB_NAME(SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS_SECURE),
               PB_NAME(SIPTP_DEFAULTS_MICROSOFT_TEAMS),
               PB_NAME(SIPTP_DEFAULTS_PLUSNET_IPFONIE_EXTENDED_CONNECT_1_6_TLS),
               PB_NAME(SIPTP_DEFAULTS_UDP_ONLY));

// None of these disables the WebSockets.
constexpr int64_t udpOnly = SIPTP_FLAG_DISABLE_TCP | SIPTP_FLAG_DISABLE_TLS;
constexpr int64_t tcpOnly = SIPTP_FLAG_DISABLE_UDP | SIPTP_FLAG_DISABLE_TLS;
constexpr int64_t tlsOnly = SIPTP_FLAG_DISABLE_UDP | SIPTP_FLAG_DISABLE_TCP;

constexpr int64_t usualResponse = SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE_DESIRED;
constexpr int64_t usualIdleTime = 64000;
constexpr int64_t neverIdle = -1;

siptp::Defaults siptp::defaultsOf(int64_t dflt) {
    switch (dflt) {
        case SIPTP_DEFAULTS_STANDARD_SECURE:
        case SIPTP_DEFAULTS_AVAYA_ACM_SECURE: return {tlsOnly, usualResponse, usualIdleTime};

        case SIPTP_DEFAULTS_AVAYA_ACM: return {tcpOnly, usualResponse, usualIdleTime};

        case SIPTP_DEFAULTS_CISCO_WEBEX:
            return {tlsOnly | SIPTP_FLAG_IRI_PORT | SIPTP_FLAG_IRI_OMIT_MADDR, SIPTP_FLOW_CHANGE_RESPONSE_UNACQUIRABLE,
                    3600000};

        case SIPTP_DEFAULTS_ETSI_TS_103_389:
            return {udpOnly | SIPTP_FLAG_IRI_ADDRESS | SIPTP_FLAG_IRI_OMIT_MADDR | SIPTP_FLAG_VIA_ADDRESS,
                    usualResponse, usualIdleTime};

        case SIPTP_DEFAULTS_INNOVAPHONE:
        case SIPTP_DEFAULTS_MICROSOFT_LYNC:
        case SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS: return {tcpOnly, usualResponse, neverIdle};

        case SIPTP_DEFAULTS_INNOVAPHONE_SECURE:
        case SIPTP_DEFAULTS_MICROSOFT_LYNC_SECURE:
        case SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS_SECURE: return {tlsOnly, usualResponse, neverIdle};

        case SIPTP_DEFAULTS_MICROSOFT_TEAMS:
            return {tlsOnly | SIPTP_FLAG_IRI_PORT | SIPTP_FLAG_IRI_OMIT_MADDR, usualResponse, usualIdleTime};

        case SIPTP_DEFAULTS_PLUSNET_IPFONIE_EXTENDED_CONNECT_1_6_TLS:
            return {tlsOnly | SIPTP_FLAG_IRI_ADDRESS | SIPTP_FLAG_IRI_PORT, usualResponse, neverIdle};

        case SIPTP_DEFAULTS_UDP_ONLY: return {udpOnly, usualResponse, usualIdleTime};

        default: return {0, usualResponse, usualIdleTime};
    }
}
