#include "siptp/base/siptp_flow_change_response.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(siptp, FlowChangeResponse, resp, SIPTP_FLOW_CHANGE_RESPONSE_OK( resp ),
               PB_NAME(SIPTP_FLOW_CHANGE_RESPONSE_NONE),
               PB_NAME(SIPTP_FLOW_CHANGE_RESPONSE_UNACQUIRABLE),
               PB_NAME(SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE_DESIRED),
               PB_NAME(SIPTP_FLOW_CHANGE_RESPONSE_TERMINATE));
