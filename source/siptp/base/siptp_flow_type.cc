#include "siptp/base/siptp_flow_type.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(siptp, FlowType, tp, SIPTP_FLOW_TYPE_OK( tp ),
               PB_NAME(SIPTP_FLOW_TYPE_VIRTUAL),
               PB_NAME(SIPTP_FLOW_TYPE_OUTGOING),
               PB_NAME(SIPTP_FLOW_TYPE_INCOMING));
