#include "in/interface/in_nw_interface_status.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(in, NwInterfaceStatus, status, IN_NW_INTERFACE_STATUS_OK( status ),
               PB_NAME(IN_NW_INTERFACE_STATUS_DOWN), PB_NAME(IN_NW_INTERFACE_STATUS_UP));
