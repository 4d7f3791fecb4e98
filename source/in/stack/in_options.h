// The settings of a network stack: which of the host's addresses it may take, and the options of the lookups and
// channels that run on it. It is a value: any thread may read it, and a setter copies shared options first. A null
// argument ends the process.
#pragma once
#include "in/address/in_network.h"
#include "in/stack/in_flags.h"

struct InDnsOptions;
struct InTcpOptions;
struct InUdpOptions;
struct PbStore;

extern "C" {
PB_TYPE(InOptions, inOptions, in, IN_OPTIONS);
New<InOptions> inOptionsCreate();
New<InOptions> inOptionsCreateFrom(InOptions* source);
New<PbStore> inOptionsStore(InOptions* opt, int includeDefaults);
New<InOptions> inOptionsRestore(PbStore* store);  // a setting that is missing or invalid keeps its default

int64_t inOptionsFlags(InOptions* opt);  // IN_FLAG_* bits
void inOptionsSetFlags(Ref<InOptions>* opt, int64_t flags);

// The next four settings narrow the choice of the address. By default they are absent: null, or -1 for the version.
New<PbString> inOptionsInterface(InOptions* opt);  // an identifier such as "eth0"
int inOptionsHasInterface(InOptions* opt);
void inOptionsSetInterface(Ref<InOptions>* opt, PbString* interface);
void inOptionsDelInterface(Ref<InOptions>* opt);

New<InNetwork> inOptionsNetwork(InOptions* opt);
int inOptionsHasNetwork(InOptions* opt);
void inOptionsSetNetwork(Ref<InOptions>* opt, InNetwork* network);
void inOptionsDelNetwork(Ref<InOptions>* opt);

int64_t inOptionsAddressVersion(InOptions* opt);
int inOptionsHasAddressVersion(InOptions* opt);
void inOptionsSetAddressVersion(Ref<InOptions>* opt, int64_t version);  // an invalid version ends the process
void inOptionsDelAddressVersion(Ref<InOptions>* opt);

New<InAddress> inOptionsAddress(InOptions* opt);
int inOptionsHasAddress(InOptions* opt);
void inOptionsSetAddress(Ref<InOptions>* opt, InAddress* address);
void inOptionsDelAddress(Ref<InOptions>* opt);

// These options are never null.
New<InDnsOptions> inOptionsDnsOptions(InOptions* opt);
int inOptionsDnsOptionsDefault(InOptions* opt);
void inOptionsSetDnsOptions(Ref<InOptions>* opt, InDnsOptions* dnsOptions);
void inOptionsSetDnsOptionsDefault(Ref<InOptions>* opt);

New<InTcpOptions> inOptionsTcpOptions(InOptions* opt);
int inOptionsTcpOptionsDefault(InOptions* opt);
void inOptionsSetTcpOptions(Ref<InOptions>* opt, InTcpOptions* tcpOptions);
void inOptionsSetTcpOptionsDefault(Ref<InOptions>* opt);

New<InUdpOptions> inOptionsUdpOptions(InOptions* opt);
int inOptionsUdpOptionsDefault(InOptions* opt);
void inOptionsSetUdpOptions(Ref<InOptions>* opt, InUdpOptions* udpOptions);
void inOptionsSetUdpOptionsDefault(Ref<InOptions>* opt);
}
