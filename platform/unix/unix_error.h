// What the error codes of system calls mean, in words.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
New<PbString> unixErrorToString(int64_t error);
New<PbString> unixErrorErrnoToString();  // of the last call that failed
New<PbString> unixErrorGetaddrinfoToString(int64_t error);
}
