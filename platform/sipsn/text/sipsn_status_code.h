// The status codes of responses, their classes and their standard phrases. Any thread may call.
#pragma once
#include "pb/base/text/pb_string.h"

constexpr bool SIPSN_STATUS_CODE_OK(int64_t statusCode) { return statusCode >= 100 && statusCode <= 999; }

extern "C" {
// These take any number.
int sipsnStatusCodeOk(int64_t statusCode);
int sipsnStatusCodeInformational(int64_t statusCode);  // 1xx
int sipsnStatusCodeSuccess(int64_t statusCode);        // 2xx
int sipsnStatusCodeRedirection(int64_t statusCode);    // 3xx

// Never null: a code without a phrase of its own gives the name of its class, such as "Client Error". A number that is
// no status code ends the process.
New<PbString> sipsnStatusCodeReasonPhrase(int64_t statusCode);
}

namespace sipsn {  // for this module only
std::string_view standardPhrase(int64_t statusCode);
}
