// The settings of a component. They are a value: any thread may read them, and a setter first replaces the caller's
// reference by a copy when others hold the options too. A flow or a message keeps the options that it was made with.
//
// A null argument, or a value that a comment below rules out, ends the process. What is absent reads as null or -1.
// XDefault tells whether a setting has never been set or deleted, and SetXDefault makes it so again.
#pragma once
#include "siptp/base/siptp_defaults.h"
#include "siptp/base/siptp_flags.h"
#include "siptp/base/siptp_flow_change_response.h"

struct InFilter;
struct InMapStack;
struct InQosStack;
struct InStack;
struct InsStack;
struct InwsStack;
struct PbStore;

extern "C" {
PB_TYPE(SiptpOptions, siptpOptions, siptp, SIPTP_OPTIONS);
New<SiptpOptions> siptpOptionsCreate();
New<SiptpOptions> siptpOptionsCreateFrom(SiptpOptions* source);
New<PbStore> siptpOptionsStore(SiptpOptions* opt, int includeDefaults);  // with the names of objects, not the objects
New<SiptpOptions> siptpOptionsRestore(PbStore* store);                   // skips what is not valid

// The kind of peer, a SIPTP_DEFAULTS_*. Setting it changes only those settings that still have their default.
int64_t siptpOptionsDefaults(SiptpOptions* opt);
void siptpOptionsSetDefaults(Ref<SiptpOptions>* opt, int64_t dflt);

// SIPTP_FLAG_* bits, which the setter normalises.
int64_t siptpOptionsFlags(SiptpOptions* opt);
void siptpOptionsSetFlags(Ref<SiptpOptions>* opt, int64_t flags);
int siptpOptionsFlagsDefault(SiptpOptions* opt);
void siptpOptionsSetFlagsDefault(Ref<SiptpOptions>* opt);

// Each of the next six objects is given directly or by its configured name, which must pass csObjectRecordNameOk. The
// object goes before the name.

// The network that UDP, TCP and TLS run on. It also resolves names.
New<InStack> siptpOptionsInStack(SiptpOptions* opt);
int siptpOptionsHasInStack(SiptpOptions* opt);
void siptpOptionsSetInStack(Ref<SiptpOptions>* opt, InStack* inStack);
void siptpOptionsDelInStack(Ref<SiptpOptions>* opt);
New<PbString> siptpOptionsInStackName(SiptpOptions* opt);
int siptpOptionsHasInStackName(SiptpOptions* opt);
void siptpOptionsSetInStackName(Ref<SiptpOptions>* opt, PbString* inStackName);
void siptpOptionsDelInStackName(Ref<SiptpOptions>* opt);

// Marks the packets.
New<InQosStack> siptpOptionsInQosStack(SiptpOptions* opt);
int siptpOptionsHasInQosStack(SiptpOptions* opt);
void siptpOptionsSetInQosStack(Ref<SiptpOptions>* opt, InQosStack* inQosStack);
void siptpOptionsDelInQosStack(Ref<SiptpOptions>* opt);
New<PbString> siptpOptionsInQosStackName(SiptpOptions* opt);
int siptpOptionsHasInQosStackName(SiptpOptions* opt);
void siptpOptionsSetInQosStackName(Ref<SiptpOptions>* opt, PbString* inQosStackName);
void siptpOptionsDelInQosStackName(Ref<SiptpOptions>* opt);

// Tells the address under which peers see us.
New<InMapStack> siptpOptionsInMapStack(SiptpOptions* opt);
int siptpOptionsHasInMapStack(SiptpOptions* opt);
void siptpOptionsSetInMapStack(Ref<SiptpOptions>* opt, InMapStack* inMapStack);
void siptpOptionsDelInMapStack(Ref<SiptpOptions>* opt);
New<PbString> siptpOptionsInMapStackName(SiptpOptions* opt);
int siptpOptionsHasInMapStackName(SiptpOptions* opt);
void siptpOptionsSetInMapStackName(Ref<SiptpOptions>* opt, PbString* inMapStackName);
void siptpOptionsDelInMapStackName(Ref<SiptpOptions>* opt);

// The addresses that we talk to; all of them when there is none.
New<InFilter> siptpOptionsInFilter(SiptpOptions* opt);
int siptpOptionsHasInFilter(SiptpOptions* opt);
void siptpOptionsSetInFilter(Ref<SiptpOptions>* opt, InFilter* inFilter);
void siptpOptionsDelInFilter(Ref<SiptpOptions>* opt);
New<PbString> siptpOptionsInFilterName(SiptpOptions* opt);
int siptpOptionsHasInFilterName(SiptpOptions* opt);
void siptpOptionsSetInFilterName(Ref<SiptpOptions>* opt, PbString* inFilterName);
void siptpOptionsDelInFilterName(Ref<SiptpOptions>* opt);

// Without it there is no TLS.
New<InsStack> siptpOptionsInsStack(SiptpOptions* opt);
int siptpOptionsHasInsStack(SiptpOptions* opt);
void siptpOptionsSetInsStack(Ref<SiptpOptions>* opt, InsStack* insStack);
void siptpOptionsDelInsStack(Ref<SiptpOptions>* opt);
New<PbString> siptpOptionsInsStackName(SiptpOptions* opt);
int siptpOptionsHasInsStackName(SiptpOptions* opt);
void siptpOptionsSetInsStackName(Ref<SiptpOptions>* opt, PbString* insStackName);
void siptpOptionsDelInsStackName(Ref<SiptpOptions>* opt);

// Without it there are no WebSockets. It has ports of its own.
New<InwsStack> siptpOptionsInwsStack(SiptpOptions* opt);
int siptpOptionsHasInwsStack(SiptpOptions* opt);
void siptpOptionsSetInwsStack(Ref<SiptpOptions>* opt, InwsStack* inwsStack);
void siptpOptionsDelInwsStack(Ref<SiptpOptions>* opt);
New<PbString> siptpOptionsInwsStackName(SiptpOptions* opt);
int siptpOptionsHasInwsStackName(SiptpOptions* opt);
void siptpOptionsSetInwsStackName(Ref<SiptpOptions>* opt, PbString* inwsStackName);
void siptpOptionsDelInwsStackName(Ref<SiptpOptions>* opt);

// The local ports, 1 to 65535: one for UDP and TCP (5060), and one for TLS (5061).
int64_t siptpOptionsPort(SiptpOptions* opt);
void siptpOptionsSetPort(Ref<SiptpOptions>* opt, int64_t port);
int siptpOptionsPortDefault(SiptpOptions* opt);
void siptpOptionsSetPortDefault(Ref<SiptpOptions>* opt);
int64_t siptpOptionsTlsPort(SiptpOptions* opt);
void siptpOptionsSetTlsPort(Ref<SiptpOptions>* opt, int64_t port);
int siptpOptionsTlsPortDefault(SiptpOptions* opt);
void siptpOptionsSetTlsPortDefault(Ref<SiptpOptions>* opt);

// Our own name, in place of the one that DNS knows for our address. It must pass sipsnHostOk.
New<PbString> siptpOptionsOverrideHost(SiptpOptions* opt);
int siptpOptionsHasOverrideHost(SiptpOptions* opt);
void siptpOptionsSetOverrideHost(Ref<SiptpOptions>* opt, PbString* host);
void siptpOptionsDelOverrideHost(Ref<SiptpOptions>* opt);

// Our UDP requests ask for "rport", and our responses go to the port that their Via has in it. Off by default.
int siptpOptionsRfc3581Outgoing(SiptpOptions* opt);
void siptpOptionsSetRfc3581Outgoing(Ref<SiptpOptions>* opt, int rfc3581Outgoing);
int siptpOptionsRfc3581OutgoingDefault(SiptpOptions* opt);
void siptpOptionsSetRfc3581OutgoingDefault(Ref<SiptpOptions>* opt);

// A UDP request that asks for "rport" gets its source port there. Off by default, and then the parameter is removed.
int siptpOptionsRfc3581Incoming(SiptpOptions* opt);
void siptpOptionsSetRfc3581Incoming(Ref<SiptpOptions>* opt, int rfc3581Incoming);
int siptpOptionsRfc3581IncomingDefault(SiptpOptions* opt);
void siptpOptionsSetRfc3581IncomingDefault(Ref<SiptpOptions>* opt);

// What a TLS flow does when our identity or our trust changes: a SIPTP_FLOW_CHANGE_RESPONSE_*. It does so when it has
// been idle for flowMinIdleTime, and after flowMaxTerminateDesiredTime at the latest.
int64_t siptpOptionsFlowChangeResponseIdentity(SiptpOptions* opt);
void siptpOptionsSetFlowChangeResponseIdentity(Ref<SiptpOptions>* opt, int64_t resp);
int siptpOptionsFlowChangeResponseIdentityDefault(SiptpOptions* opt);
void siptpOptionsSetFlowChangeResponseIdentityDefault(Ref<SiptpOptions>* opt);
int64_t siptpOptionsFlowChangeResponseTrust(SiptpOptions* opt);
void siptpOptionsSetFlowChangeResponseTrust(Ref<SiptpOptions>* opt, int64_t resp);
int siptpOptionsFlowChangeResponseTrustDefault(SiptpOptions* opt);
void siptpOptionsSetFlowChangeResponseTrustDefault(Ref<SiptpOptions>* opt);

// All that follows is a limit: never negative, or absent.

// A message of more bytes goes by TCP in place of UDP. Absent by default, and then the next setting decides.
int64_t siptpOptionsSendUdpMaxMessageSize(SiptpOptions* opt);
int siptpOptionsHasSendUdpMaxMessageSize(SiptpOptions* opt);
void siptpOptionsSetSendUdpMaxMessageSize(Ref<SiptpOptions>* opt, int64_t sendUdpMaxMessageSize);
void siptpOptionsDelSendUdpMaxMessageSize(Ref<SiptpOptions>* opt);
int siptpOptionsSendUdpMaxMessageSizeDefault(SiptpOptions* opt);
void siptpOptionsSetSendUdpMaxMessageSizeDefault(Ref<SiptpOptions>* opt);

// By how many bytes a UDP message must stay below the interface's MTU (200).
int64_t siptpOptionsSendUdpMtuCeiling(SiptpOptions* opt);
int siptpOptionsHasSendUdpMtuCeiling(SiptpOptions* opt);
void siptpOptionsSetSendUdpMtuCeiling(Ref<SiptpOptions>* opt, int64_t sendUdpMtuCeiling);
void siptpOptionsDelSendUdpMtuCeiling(Ref<SiptpOptions>* opt);
int siptpOptionsSendUdpMtuCeilingDefault(SiptpOptions* opt);
void siptpOptionsSetSendUdpMtuCeilingDefault(Ref<SiptpOptions>* opt);

// A datagram of more bytes is dropped; such a message on a connection makes its flow fail. Absent by default.
int64_t siptpOptionsReceiveMaxMessageSize(SiptpOptions* opt);
int siptpOptionsHasReceiveMaxMessageSize(SiptpOptions* opt);
void siptpOptionsSetReceiveMaxMessageSize(Ref<SiptpOptions>* opt, int64_t receiveMaxMessageSize);
void siptpOptionsDelReceiveMaxMessageSize(Ref<SiptpOptions>* opt);
int siptpOptionsReceiveMaxMessageSizeDefault(SiptpOptions* opt);
void siptpOptionsSetReceiveMaxMessageSizeDefault(Ref<SiptpOptions>* opt);

// For how long a flow that nobody holds is kept at least, even when its place is wanted (800).
int64_t siptpOptionsFlowMinIdleTime(SiptpOptions* opt);
int siptpOptionsHasFlowMinIdleTime(SiptpOptions* opt);
void siptpOptionsSetFlowMinIdleTime(Ref<SiptpOptions>* opt, int64_t milliseconds);
void siptpOptionsDelFlowMinIdleTime(Ref<SiptpOptions>* opt);
int siptpOptionsFlowMinIdleTimeDefault(SiptpOptions* opt);
void siptpOptionsSetFlowMinIdleTimeDefault(Ref<SiptpOptions>* opt);

// After how long a flow that nobody holds is closed (64000 for most kinds of peer).
int64_t siptpOptionsFlowMaxIdleTime(SiptpOptions* opt);
int siptpOptionsHasFlowMaxIdleTime(SiptpOptions* opt);
void siptpOptionsSetFlowMaxIdleTime(Ref<SiptpOptions>* opt, int64_t milliseconds);
void siptpOptionsDelFlowMaxIdleTime(Ref<SiptpOptions>* opt);
int siptpOptionsFlowMaxIdleTimeDefault(SiptpOptions* opt);
void siptpOptionsSetFlowMaxIdleTimeDefault(Ref<SiptpOptions>* opt);

// For how long owner and users can keep a flow whose termination is desired (64000).
int64_t siptpOptionsFlowMaxTerminateDesiredTime(SiptpOptions* opt);
int siptpOptionsHasFlowMaxTerminateDesiredTime(SiptpOptions* opt);
void siptpOptionsSetFlowMaxTerminateDesiredTime(Ref<SiptpOptions>* opt, int64_t milliseconds);
void siptpOptionsDelFlowMaxTerminateDesiredTime(Ref<SiptpOptions>* opt);
int siptpOptionsFlowMaxTerminateDesiredTimeDefault(SiptpOptions* opt);
void siptpOptionsSetFlowMaxTerminateDesiredTimeDefault(Ref<SiptpOptions>* opt);

// With that many flows, a new one takes the place of another, or is refused: siptp_flow_table.h tells who gives way. Of
// the connections that messages open, only some may be opening at a time. Absent by default.
int64_t siptpOptionsMaxFlows(SiptpOptions* opt);
int siptpOptionsHasMaxFlows(SiptpOptions* opt);
void siptpOptionsSetMaxFlows(Ref<SiptpOptions>* opt, int64_t maxFlows);
void siptpOptionsDelMaxFlows(Ref<SiptpOptions>* opt);
int siptpOptionsMaxFlowsDefault(SiptpOptions* opt);
void siptpOptionsSetMaxFlowsDefault(Ref<SiptpOptions>* opt);

// With that many received messages waiting, more are dropped. A flow that has filled the queue alone leaves room for
// the others, so up to twice as many may wait. Absent by default. Any limit also bounds bytes: a connection is not read
// while 4 MiB of it wait, a message above 8 KiB is dropped when 32 to 64 MiB wait, and an outgoing one fails when 40 to
// 80 MiB of them and their encoded forms wait for connections that take little or nothing.
int64_t siptpOptionsMaxReceiveQueueLength(SiptpOptions* opt);
int siptpOptionsHasMaxReceiveQueueLength(SiptpOptions* opt);
void siptpOptionsSetMaxReceiveQueueLength(Ref<SiptpOptions>* opt, int64_t maxReceiveQueueLength);
void siptpOptionsDelMaxReceiveQueueLength(Ref<SiptpOptions>* opt);
int siptpOptionsMaxReceiveQueueLengthDefault(SiptpOptions* opt);
void siptpOptionsSetMaxReceiveQueueLengthDefault(Ref<SiptpOptions>* opt);
}
