// A QoS stack, the configurable sort IN_QOS_STACK: the marks that the sockets of its users take when they are set up.
// Sockets that exist keep theirs. Any thread may call. A null argument ends the process, unless it is optional.
#pragma once
#include "in/qos/in_qos_options.h"

struct PbSignalable;
struct TrAnchor;

extern "C" {
void in___QosStackCsStartup();
void in___QosStackCsShutdown();

PB_TYPE(InQosStack, inQosStack, in, IN_QOS_STACK);
New<InQosStack> inQosStackCreate(InQosOptions* opt, TrAnchor* optionalAnchor);
void inQosStackTraceCompleteAnchor(InQosStack* stack, TrAnchor* anchor);

New<InQosOptions> inQosStackOptions(InQosStack* stack);
void inQosStackSetOptions(InQosStack* stack, InQosOptions* opt);

// Replaces the caller's reference by the present options. opt may be null.
void in___QosStackConfiguration(InQosStack* stack, Ref<InQosOptions>* opt);
// Add asks for one wake-up when options with other contents are set.
void in___QosStackConfigurationAddSignalable(InQosStack* stack, PbSignalable* signalable);
void in___QosStackConfigurationDelSignalable(InQosStack* stack, PbSignalable* signalable);
}
