// The kinds of peer for which the options have ready defaults. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPTP_DEFAULTS_STANDARD = 0;
constexpr int64_t SIPTP_DEFAULTS_STANDARD_SECURE = 1;
constexpr int64_t SIPTP_DEFAULTS_AVAYA_ACM = 2;
constexpr int64_t SIPTP_DEFAULTS_AVAYA_ACM_SECURE = 3;
constexpr int64_t SIPTP_DEFAULTS_CISCO_WEBEX = 4;
constexpr int64_t SIPTP_DEFAULTS_ETSI_TS_103_389 = 5;
constexpr int64_t SIPTP_DEFAULTS_INNOVAPHONE = 6;
constexpr int64_t SIPTP_DEFAULTS_INNOVAPHONE_SECURE = 7;
constexpr int64_t SIPTP_DEFAULTS_MICROSOFT_LYNC = 8;
constexpr int64_t SIPTP_DEFAULTS_MICROSOFT_LYNC_SECURE = 9;
constexpr int64_t SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS = 10;
constexpr int64_t SIPTP_DEFAULTS_MICROSOFT_SKYPE_FOR_BUSINESS_SECURE = 11;
constexpr int64_t SIPTP_DEFAULTS_MICROSOFT_TEAMS = 12;  // also adds headers to outgoing messages
constexpr int64_t SIPTP_DEFAULTS_PLUSNET_IPFONIE_EXTENDED_CONNECT_1_6_TLS = 13;
constexpr int64_t SIPTP_DEFAULTS_UDP_ONLY = 14;

constexpr bool SIPTP_DEFAULTS_OK(int64_t dflt) {
    return dflt >= SIPTP_DEFAULTS_STANDARD && dflt <= SIPTP_DEFAULTS_UDP_ONLY;
}

extern "C" {
// An unknown name gives -1; an invalid value ends the process.
int64_t siptpDefaultsFromString(PbString* pbs);
New<PbString> siptpDefaultsToString(int64_t dflt);

void siptp___DefaultsStartup();
void siptp___DefaultsShutdown();
}

namespace siptp {
// The defaults that differ from one kind of peer to another.
struct Defaults {
    int64_t flags;
    int64_t flowChangeResponse;
    int64_t flowMaxIdleTime;
};

Defaults defaultsOf(int64_t dflt);
}  // namespace siptp
