/*
 * Names the security levels and converts them to OpenSSL's numbers.
 */
#include "ins/options/ins_stack_openssl_security_level.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(ins, StackOpensslSecurityLevel, securityLevel, INS_STACK_OPENSSL_SECURITY_LEVEL_OK( securityLevel ),
               PB_NAME(INS_STACK_OPENSSL_SECURITY_LEVEL_SYSTEM), PB_NAME(INS_STACK_OPENSSL_SECURITY_LEVEL_0),
               PB_NAME(INS_STACK_OPENSSL_SECURITY_LEVEL_80), PB_NAME(INS_STACK_OPENSSL_SECURITY_LEVEL_112),
               PB_NAME(INS_STACK_OPENSSL_SECURITY_LEVEL_128), PB_NAME(INS_STACK_OPENSSL_SECURITY_LEVEL_192),
               PB_NAME(INS_STACK_OPENSSL_SECURITY_LEVEL_256));

int64_t ins___StackOpensslSecurityLevelToInt(int64_t securityLevel) {
    PB_CHECK( INS_STACK_OPENSSL_SECURITY_LEVEL_OK( securityLevel ) );
    // Relies on the enumerators being consecutive, with SYSTEM just before LEVEL_0: SYSTEM gives
    // -1, LEVEL_0 gives 0 and LEVEL_112 gives 2. Inserting or reordering levels would shift the
    // numbers.
    return securityLevel - INS_STACK_OPENSSL_SECURITY_LEVEL_0;
}
