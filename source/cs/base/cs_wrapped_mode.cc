/*
 * Converts the numbers of the wrapped modes to their names and back, within the range that
 * CS_WRAPPED_MODE_OK accepts.
 */
#include "cs/base/cs_wrapped_mode.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(cs, WrappedMode, mode, CS_WRAPPED_MODE_OK( mode ),
               PB_NAME(CS_WRAPPED_MODE_FALLBACK), PB_NAME(CS_WRAPPED_MODE_DISABLED),
               PB_NAME(CS_WRAPPED_MODE_DISABLED_HERE));
