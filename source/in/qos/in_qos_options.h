// How packets are marked for quality of service: a profile, and settings that override it. It is a value: any thread
// may read it, and a setter copies shared options first. Null options and a value outside its enumeration end the
// process.
#pragma once
#include "in/qos/in_qos_defaults.h"
#include "in/qos/in_qos_layer2_pcp.h"
#include "in/qos/in_qos_windows_traffic_type.h"

struct PbStore;

extern "C" {
PB_TYPE(InQosOptions, inQosOptions, in, IN_QOS_OPTIONS);
New<InQosOptions> inQosOptionsCreate();  // IN_QOS_DEFAULTS_NONE, which marks nothing
New<InQosOptions> inQosOptionsCreateFrom(InQosOptions* source);
New<PbStore> inQosOptionsStore(InQosOptions* opt, int includeDefaults);
New<InQosOptions> inQosOptionsRestore(PbStore* store);  // a setting that is missing or invalid follows the profile

// The profile. A new one moves only the settings that are still at their default.
int64_t inQosOptionsDefaults(InQosOptions* opt);
void inQosOptionsSetDefaults(Ref<InQosOptions>* opt, int64_t dflt);

// The whole type-of-service byte of IPv4, or traffic class of IPv6: the DSCP is its upper six bits.
uint8_t inQosOptionsLayer3Tos(InQosOptions* opt);
int inQosOptionsLayer3TosDefault(InQosOptions* opt);
void inQosOptionsSetLayer3Tos(Ref<InQosOptions>* opt, uint8_t tos);
void inQosOptionsSetLayer3TosDefault(Ref<InQosOptions>* opt);

int64_t inQosOptionsLayer2Pcp(InQosOptions* opt);
int inQosOptionsLayer2PcpDefault(InQosOptions* opt);
void inQosOptionsSetLayer2Pcp(Ref<InQosOptions>* opt, int64_t pcp);
void inQosOptionsSetLayer2PcpDefault(Ref<InQosOptions>* opt);

int64_t inQosOptionsWindowsTrafficType(InQosOptions* opt);
int inQosOptionsWindowsTrafficTypeDefault(InQosOptions* opt);
void inQosOptionsSetWindowsTrafficType(Ref<InQosOptions>* opt, int64_t tt);
void inQosOptionsSetWindowsTrafficTypeDefault(Ref<InQosOptions>* opt);
}
