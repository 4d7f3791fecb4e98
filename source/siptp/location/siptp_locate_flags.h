// What a caller may ask of a locator. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPTP_LOCATE_FLAG_STRICT_ROUTING = 0x1;  // locate the Request-URI, not the first Route
constexpr int64_t SIPTP_LOCATE_FLAG_SECURE = 0x2;          // TLS only, unless a transport is given
constexpr int64_t SIPTP_LOCATE_FLAG_DISABLE_SRV = 0x4;

extern "C" {
int64_t siptpLocateFlagsNormalize(int64_t flags);  // drops unknown bits, as both conversions do
int64_t siptpLocateFlagsFromString(PbString* pbs);
New<PbString> siptpLocateFlagsToString(int64_t flags);

void siptp___LocateFlagsStartup();
void siptp___LocateFlagsShutdown();
}
