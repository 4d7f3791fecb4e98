/*
 * Gives the sets of defaults their names for the options' store.
 */
#include "ins/options/ins_stack_defaults.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(ins, StackDefaults, dflt, INS_STACK_DEFAULTS_OK( dflt ),
               PB_NAME(INS_STACK_DEFAULTS_STANDARD), PB_NAME(INS_STACK_DEFAULTS_DTLS_SRTP));
