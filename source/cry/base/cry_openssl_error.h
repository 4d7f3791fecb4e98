// OpenSSL's error codes in words. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
// "0a000086:SSL routines::certificate verify failed", for a code of ERR_get_error. What OpenSSL has no text for stays
// empty.
New<PbString> cry___OpensslErrorString(uint64_t error);
}
