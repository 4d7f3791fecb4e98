/*
 * Gives the fallback modes the names by which the stack options store and restore them.
 */
#include "ins/options/ins_stack_cry_x509_stack_fallback_mode.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(ins, StackCryX509StackFallbackMode, mode, INS_STACK_CRY_X509_STACK_FALLBACK_MODE_OK( mode ),
               PB_NAME(INS_STACK_CRY_X509_STACK_FALLBACK_MODE_BLANK),
               PB_NAME(INS_STACK_CRY_X509_STACK_FALLBACK_MODE_DTLS_SRTP));
