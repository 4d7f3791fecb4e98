#include "pb/exec/pb_process_system_mode.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(pb, ProcessSystemMode, mode, PB_PROCESS_SYSTEM_MODE_OK( mode ), PB_NAME(PB_PROCESS_SYSTEM_MODE_TOOL),
               PB_NAME(PB_PROCESS_SYSTEM_MODE_SERVER));
