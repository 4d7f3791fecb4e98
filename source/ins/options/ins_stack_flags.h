// The protocol versions, cipher suites and features that the connections of a stack may use.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    INS_STACK_FLAG_DISABLE_TLS_V1 = 0x1,
    INS_STACK_FLAG_DISABLE_TLS_V1_1 = 0x2,
    INS_STACK_FLAG_DISABLE_TLS_V1_2 = 0x4,
    INS_STACK_FLAG_DISABLE_TLS_V1_3 = 0x8,
    INS_STACK_FLAG_DISABLE_DTLS_V1 = 0x10,
    INS_STACK_FLAG_DISABLE_DTLS_V1_2 = 0x20,
    INS_STACK_FLAG_DISABLE_DH_ECDH = 0x40,                  // in the default cipher list
    INS_STACK_FLAG_DISABLE_SESSION_REUSE = 0x80,            // no session cache and no tickets
    INS_STACK_FLAG_INCLUDE_INSECURE_CIPHER_SUITES = 0x100,  // in the default cipher list
};

extern "C" {
int64_t insStackFlagsNormalize(int64_t flags);
int64_t insStackFlagsFromString(PbString* pbs);  // ignores unknown names
New<PbString> insStackFlagsToString(int64_t flags);

void ins___StackFlagsStartup();
void ins___StackFlagsShutdown();
}
