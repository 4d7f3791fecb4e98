#include "pb/exec/pb_process_priority.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(pb, ProcessPriority, priority, PB_PROCESS_PRIORITY_OK( priority ), PB_NAME(PB_PROCESS_PRIORITY_LOW),
               PB_NAME(PB_PROCESS_PRIORITY_HIGH));
