/*
 * Formats an OpenSSL error code as hexadecimal number, library and reason.
 */
#include "cry/base/cry_openssl_error.h"
#include <openssl/err.h>
#include "pb/base/text/pb_string.h"

// OpenSSL's lookups return null for a code they don't know.
static const char* orEmpty(const char* text) { return text ? text : ""; }

New<PbString> cry___OpensslErrorString(uint64_t error) {
    return pbStringCreateFromFormatCstr("%08!16i:%lc::%lc", -1, int64_t(error), orEmpty(ERR_lib_error_string(error)),
                                        orEmpty(ERR_reason_error_string(error)));
}
