// Maps one local TCP or UDP address, once, by the options that a static map stack has at that moment: to the public
// host's first address of the same IP version, and to the shifted port. A host that is a domain name is looked up on
// the network stack, in the background. With any other the mapping has ended when it is created.
//
// The result is one of IN_MAP_STATIC_MAP_RESULT_*, and -1 before the end. The mapped address is null unless the mapping
// has succeeded. A signalable is signalled once, at once after the end. Any thread may call. A null argument ends the
// process, unless it is optional.
#pragma once
#include "in/map_static/in_map_static_map_result.h"
#include "in/map_static/in_map_static_stack.h"

struct InStack;
struct PbSignalable;

extern "C" {
PB_TYPE(InMapStaticMapImp, in___MapStaticMapImp, in, IN___MAP_STATIC_MAP_IMP);

PB_TYPE(InMapStaticMapTcp, inMapStaticMapTcp, in, IN_MAP_STATIC_MAP_TCP);
New<InMapStaticMapTcp> inMapStaticMapTcpCreate(InMapStaticStack* stack, InStack* inStack, InTcpAddress* localAddress,
                                               TrAnchor* optionalAnchor);
void inMapStaticMapTcpTraceCompleteAnchor(InMapStaticMapTcp* map, TrAnchor* anchor);
New<InMapStaticStack> inMapStaticMapTcpStack(InMapStaticMapTcp* map);
New<InStack> inMapStaticMapTcpInStack(InMapStaticMapTcp* map);
New<InTcpAddress> inMapStaticMapTcpLocalAddress(InMapStaticMapTcp* map);

int inMapStaticMapTcpEnd(InMapStaticMapTcp* map);
void inMapStaticMapTcpEndAddSignalable(InMapStaticMapTcp* map, PbSignalable* signalable);
void inMapStaticMapTcpEndDelSignalable(InMapStaticMapTcp* map, PbSignalable* signalable);
int64_t inMapStaticMapTcpResult(InMapStaticMapTcp* map);
int inMapStaticMapTcpHasResult(InMapStaticMapTcp* map);
New<InTcpAddress> inMapStaticMapTcpMappedLocalAddress(InMapStaticMapTcp* map);
int inMapStaticMapTcpHasMappedLocalAddress(InMapStaticMapTcp* map);

PB_TYPE(InMapStaticMapUdp, inMapStaticMapUdp, in, IN_MAP_STATIC_MAP_UDP);
New<InMapStaticMapUdp> inMapStaticMapUdpCreate(InMapStaticStack* stack, InStack* inStack, InUdpAddress* localAddress,
                                               TrAnchor* optionalAnchor);
void inMapStaticMapUdpTraceCompleteAnchor(InMapStaticMapUdp* map, TrAnchor* anchor);
New<InMapStaticStack> inMapStaticMapUdpStack(InMapStaticMapUdp* map);
New<InStack> inMapStaticMapUdpInStack(InMapStaticMapUdp* map);
New<InUdpAddress> inMapStaticMapUdpLocalAddress(InMapStaticMapUdp* map);

int inMapStaticMapUdpEnd(InMapStaticMapUdp* map);
void inMapStaticMapUdpEndAddSignalable(InMapStaticMapUdp* map, PbSignalable* signalable);
void inMapStaticMapUdpEndDelSignalable(InMapStaticMapUdp* map, PbSignalable* signalable);
int64_t inMapStaticMapUdpResult(InMapStaticMapUdp* map);
int inMapStaticMapUdpHasResult(InMapStaticMapUdp* map);
New<InUdpAddress> inMapStaticMapUdpMappedLocalAddress(InMapStaticMapUdp* map);
int inMapStaticMapUdpHasMappedLocalAddress(InMapStaticMapUdp* map);
}
