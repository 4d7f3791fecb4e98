/*
 * Turns errno values and getaddrinfo results into new strings.
 */
#include "unix/unix_error.h"
#include <netdb.h>
#include <cerrno>
#include <cstring>
#include "pb/base/text/pb_string.h"

New<PbString> unixErrorToString(int64_t error) {
    char text[256];
    // The GNU strerror_r may return a static text and leave the buffer unused, so only its result
    // counts.
    return pb::string(strerror_r(int(error), text, sizeof text));
}

New<PbString> unixErrorErrnoToString() { return unixErrorToString(errno); }

New<PbString> unixErrorGetaddrinfoToString(int64_t error) {
    return error == EAI_SYSTEM ? unixErrorErrnoToString() : pb::string(gai_strerror(int(error)));
}
