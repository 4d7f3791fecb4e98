// The settings of a static map stack: the public host of a NAT, and how it shifts ports. They are a value: any thread
// may read them, and a setter copies shared options first. A null argument, an index without an element and a vector
// with anything but mappings of its protocol end the process.
#pragma once
#include "in/map_static/in_map_static_tcp_port_mapping.h"
#include "in/map_static/in_map_static_udp_port_mapping.h"

struct PbVector;

extern "C" {
PB_TYPE(InMapStaticOptions, inMapStaticOptions, in, IN_MAP_STATIC_OPTIONS);
New<InMapStaticOptions> inMapStaticOptionsCreate();
New<InMapStaticOptions> inMapStaticOptionsCreateFrom(InMapStaticOptions* source);
New<PbStore> inMapStaticOptionsStore(InMapStaticOptions* opt);
New<InMapStaticOptions> inMapStaticOptionsRestore(PbStore* store);  // an invalid host or mapping is left out

// A domain name or an address; setting any other text ends the process. While it is null, every mapping fails.
int in___MapStaticOptionsHostOk(PbString* host);
New<PbString> inMapStaticOptionsHost(InMapStaticOptions* opt);
int inMapStaticOptionsHasHost(InMapStaticOptions* opt);
void inMapStaticOptionsSetHost(Ref<InMapStaticOptions>* opt, PbString* host);
void inMapStaticOptionsDelHost(Ref<InMapStaticOptions>* opt);

// The first mapping whose range holds a local port shifts it. If there are mappings and none holds the port, it can't
// be mapped. Without any, ports stay as they are.
int64_t inMapStaticOptionsTcpPortMappingsLength(InMapStaticOptions* opt);
New<PbVector> inMapStaticOptionsTcpPortMappingsVector(InMapStaticOptions* opt);
void inMapStaticOptionsSetTcpPortMappingsVector(Ref<InMapStaticOptions>* opt, PbVector* vec);
void inMapStaticOptionsClearTcpPortMappings(Ref<InMapStaticOptions>* opt);
New<InMapStaticTcpPortMapping> inMapStaticOptionsTcpPortMappingAt(InMapStaticOptions* opt, int64_t idx);
void inMapStaticOptionsSetTcpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx,
                                           InMapStaticTcpPortMapping* mapping);
void inMapStaticOptionsDelTcpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx);
void inMapStaticOptionsAppendTcpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticTcpPortMapping* mapping);
void inMapStaticOptionsPrependTcpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticTcpPortMapping* mapping);
void inMapStaticOptionsInsertTcpPortMapping(Ref<InMapStaticOptions>* opt, int64_t idx,
                                            InMapStaticTcpPortMapping* mapping);

int64_t inMapStaticOptionsUdpPortMappingsLength(InMapStaticOptions* opt);
New<PbVector> inMapStaticOptionsUdpPortMappingsVector(InMapStaticOptions* opt);
void inMapStaticOptionsSetUdpPortMappingsVector(Ref<InMapStaticOptions>* opt, PbVector* vec);
void inMapStaticOptionsClearUdpPortMappings(Ref<InMapStaticOptions>* opt);
New<InMapStaticUdpPortMapping> inMapStaticOptionsUdpPortMappingAt(InMapStaticOptions* opt, int64_t idx);
void inMapStaticOptionsSetUdpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx,
                                           InMapStaticUdpPortMapping* mapping);
void inMapStaticOptionsDelUdpPortMappingAt(Ref<InMapStaticOptions>* opt, int64_t idx);
void inMapStaticOptionsAppendUdpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticUdpPortMapping* mapping);
void inMapStaticOptionsPrependUdpPortMapping(Ref<InMapStaticOptions>* opt, InMapStaticUdpPortMapping* mapping);
void inMapStaticOptionsInsertUdpPortMapping(Ref<InMapStaticOptions>* opt, int64_t idx,
                                            InMapStaticUdpPortMapping* mapping);
}
