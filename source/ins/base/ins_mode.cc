/*
 * Defines the mode's conversions to and from its names, with INS_MODE_OK as the check.
 */
#include "ins/base/ins_mode.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(ins, Mode, mode, INS_MODE_OK( mode ), PB_NAME(INS_MODE_CLIENT), PB_NAME(INS_MODE_SERVER));
