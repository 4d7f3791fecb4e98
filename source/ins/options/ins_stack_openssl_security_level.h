// The least strength, in bits, that OpenSSL demands of keys, digests and ciphers. SYSTEM leaves that to its own
// configuration.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    INS_STACK_OPENSSL_SECURITY_LEVEL_SYSTEM,
    INS_STACK_OPENSSL_SECURITY_LEVEL_0,
    INS_STACK_OPENSSL_SECURITY_LEVEL_80,
    INS_STACK_OPENSSL_SECURITY_LEVEL_112,
    INS_STACK_OPENSSL_SECURITY_LEVEL_128,
    INS_STACK_OPENSSL_SECURITY_LEVEL_192,
    INS_STACK_OPENSSL_SECURITY_LEVEL_256,
};

constexpr bool INS_STACK_OPENSSL_SECURITY_LEVEL_OK(int64_t level) {
    return level >= INS_STACK_OPENSSL_SECURITY_LEVEL_SYSTEM && level <= INS_STACK_OPENSSL_SECURITY_LEVEL_256;
}

extern "C" {
int64_t insStackOpensslSecurityLevelFromString(PbString* pbs);  // -1 for an unknown name

// An invalid level ends the process. The number is OpenSSL's, 0 to 5, or -1 for SYSTEM.
New<PbString> insStackOpensslSecurityLevelToString(int64_t securityLevel);
int64_t ins___StackOpensslSecurityLevelToInt(int64_t securityLevel);

void ins___StackOpensslSecurityLevelStartup();
void ins___StackOpensslSecurityLevelShutdown();
}
