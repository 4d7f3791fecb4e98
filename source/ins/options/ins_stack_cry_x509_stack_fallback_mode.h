// The X.509 stack that a stack makes for itself when its options name none.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK,      // has no identity and trusts nobody
    INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP,  // generates its identity
};

constexpr bool INS_STACK_CRY_X509_STACK_FALLBACK_MODE_OK(int64_t mode) {
    return mode == INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK ||
           mode == INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP;
}

extern "C" {
int64_t insStackCryX509StackFallbackModeFromString(PbString* pbs);     // -1 for an unknown name
New<PbString> insStackCryX509StackFallbackModeToString(int64_t mode);  // an invalid mode ends the process

void ins___StackCryX509StackFallbackModeStartup();
void ins___StackCryX509StackFallbackModeShutdown();
}
