// The profiles from which QoS options take their defaults. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    IN_QOS_DEFAULTS_NONE,
    IN_QOS_DEFAULTS_IPC,
    IN_QOS_DEFAULTS_VOICE,
    IN_QOS_DEFAULTS_SIGNALING,
};

constexpr bool IN_QOS_DEFAULTS_OK(int64_t dflt) { return dflt >= 0 && dflt <= IN_QOS_DEFAULTS_SIGNALING; }

extern "C" {
void in___QosDefaultsStartup();
void in___QosDefaultsShutdown();

int64_t inQosDefaultsFromString(PbString* pbs);     // -1 for a text that names no profile
New<PbString> inQosDefaultsToString(int64_t dflt);  // an invalid profile ends the process
}
