// How a DTLS session behaves.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    INS_DTLS_FLAG_SERVER = 0x1,  // accepts new peers
};

extern "C" {
int64_t insDtlsFlagsNormalize(int64_t flags);
int64_t insDtlsFlagsFromString(PbString* pbs);  // ignores unknown names
New<PbString> insDtlsFlagsToString(int64_t flags);

void ins___DtlsFlagsStartup();
void ins___DtlsFlagsShutdown();
}
