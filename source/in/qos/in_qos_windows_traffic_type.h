// The traffic types that another platform marks packets by. Here they are only kept in the configuration. Any thread
// may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    IN_QOS_WINDOWS_TRAFFIC_TYPE_BEST_EFFORT,
    IN_QOS_WINDOWS_TRAFFIC_TYPE_BACKGROUND,
    IN_QOS_WINDOWS_TRAFFIC_TYPE_EXCELLENT_EFFORT,
    IN_QOS_WINDOWS_TRAFFIC_TYPE_AUDIO_VIDEO,
    IN_QOS_WINDOWS_TRAFFIC_TYPE_VOICE,
    IN_QOS_WINDOWS_TRAFFIC_TYPE_CONTROL,
};

constexpr bool IN_QOS_WINDOWS_TRAFFIC_TYPE_OK(int64_t tt) {
    return tt >= 0 && tt <= IN_QOS_WINDOWS_TRAFFIC_TYPE_CONTROL;
}

extern "C" {
void in___QosWindowsTrafficTypeStartup();
void in___QosWindowsTrafficTypeShutdown();

int64_t inQosWindowsTrafficTypeFromString(PbString* pbs);   // -1 for a text that names no type
New<PbString> inQosWindowsTrafficTypeToString(int64_t tt);  // an invalid type ends the process
}
