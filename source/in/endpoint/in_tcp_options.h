// The TCP settings of a network stack. A socket reads them once, when it is opened. They are a value: any thread may
// read them, and a setter copies shared options first. A null argument, or a time that is not above 0, ends the
// process.
#pragma once
#include "in/endpoint/in_tcp_port_range.h"

extern "C" {
PB_TYPE(InTcpOptions, inTcpOptions, in, IN_TCP_OPTIONS);
New<InTcpOptions> inTcpOptionsCreate();
New<InTcpOptions> inTcpOptionsCreateFrom(InTcpOptions* source);
New<PbStore> inTcpOptionsStore(InTcpOptions* opt, int storeAll);  // storeAll: also the settings at their default
New<InTcpOptions> inTcpOptionsRestore(PbStore* store);            // an invalid setting keeps its default

// The local ports of outgoing connections and listeners that are given no port. Null lets the system choose.
New<InTcpPortRange> inTcpOptionsPortRange(InTcpOptions* opt);
int inTcpOptionsHasPortRange(InTcpOptions* opt);
void inTcpOptionsSetPortRange(Ref<InTcpOptions>* opt, InTcpPortRange* range);
void inTcpOptionsDelPortRange(Ref<InTcpOptions>* opt);

// Whether a remote address is avoided for a while after a failed attempt to connect. Off by default.
int inTcpOptionsBlacklistEnabled(InTcpOptions* opt);
void inTcpOptionsSetBlacklistEnabled(Ref<InTcpOptions>* opt, int enabled);
int inTcpOptionsBlacklistEnabledDefault(InTcpOptions* opt);
void inTcpOptionsSetBlacklistEnabledDefault(Ref<InTcpOptions>* opt);

// For how long, in milliseconds. The default is two minutes.
int64_t inTcpOptionsBlacklistTimeout(InTcpOptions* opt);
void inTcpOptionsSetBlacklistTimeout(Ref<InTcpOptions>* opt, int64_t timeout);
int inTcpOptionsBlacklistTimeoutDefault(InTcpOptions* opt);
void inTcpOptionsSetBlacklistTimeoutDefault(Ref<InTcpOptions>* opt);

// Milliseconds, 15000 by default. The setting is kept and stored, but has no effect.
int64_t inTcpOptionsBlacklistGranularity(InTcpOptions* opt);
void inTcpOptionsSetBlacklistGranularity(Ref<InTcpOptions>* opt, int64_t granularity);
int inTcpOptionsBlacklistGranularityDefault(InTcpOptions* opt);
void inTcpOptionsSetBlacklistGranularityDefault(Ref<InTcpOptions>* opt);

// Whether every connection of the stack sends keep-alive probes. Off by default.
int inTcpOptionsKeepAliveEnabled(InTcpOptions* opt);
void inTcpOptionsSetKeepAliveEnabled(Ref<InTcpOptions>* opt, int enabled);
int inTcpOptionsKeepAliveEnabledDefault(InTcpOptions* opt);
void inTcpOptionsSetKeepAliveEnabledDefault(Ref<InTcpOptions>* opt);

// The idle time before the first probe and between probes, in milliseconds, 30000 by default. A socket rounds it up to
// whole seconds, and takes 32767 seconds at most. When a server vanishes, a connection that was made to it ends after
// three times as long, or after 32 s if that is more. An accepted connection ends when nine probes in a row were lost.
int64_t inTcpOptionsKeepAliveTime(InTcpOptions* opt);
void inTcpOptionsSetKeepAliveTime(Ref<InTcpOptions>* opt, int64_t milliseconds);
int inTcpOptionsKeepAliveTimeDefault(InTcpOptions* opt);
void inTcpOptionsSetKeepAliveTimeDefault(Ref<InTcpOptions>* opt);
}
