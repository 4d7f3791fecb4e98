// What the error codes of system calls mean, in words. Any thread may call. The results are never null.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
// For an errno value, and for the calling thread's present errno.
New<PbString> unixErrorToString(int64_t error);
New<PbString> unixErrorErrnoToString();

// For a result of getaddrinfo. EAI_SYSTEM is explained by errno, so call this before anything changes that.
New<PbString> unixErrorGetaddrinfoToString(int64_t error);
}
