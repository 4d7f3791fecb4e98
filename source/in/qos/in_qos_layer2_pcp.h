// The priority code points of IEEE 802.1Q, by which switches rank frames. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    IN_QOS_LAYER2_PCP_BEST_EFFORT,
    IN_QOS_LAYER2_PCP_BACKGROUND,
    IN_QOS_LAYER2_PCP_EXCELLENT_EFFORT,
    IN_QOS_LAYER2_PCP_CRITICAL_APPLICATIONS,
    IN_QOS_LAYER2_PCP_VIDEO,
    IN_QOS_LAYER2_PCP_VOICE,
    IN_QOS_LAYER2_PCP_INTERNETWORK_CONTROL,
    IN_QOS_LAYER2_PCP_NETWORK_CONTROL,
};

constexpr bool IN_QOS_LAYER2_PCP_OK(int64_t pcp) { return pcp >= 0 && pcp <= IN_QOS_LAYER2_PCP_NETWORK_CONTROL; }

extern "C" {
void in___QosLayer2PcpStartup();
void in___QosLayer2PcpShutdown();

int64_t inQosLayer2PcpFromString(PbString* pbs);    // -1 for a text that names no code point
New<PbString> inQosLayer2PcpToString(int64_t pcp);  // an invalid code point ends the process
}
