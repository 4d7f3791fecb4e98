// A network stack, the configurable sort IN_STACK. From its options and the host's interfaces it chooses the one local
// address that its channels use, and chooses again whenever either changes. Its status has "csUp" and, while there is
// an address, "inStackAddress".
//
// Any thread may call, and no function waits for the kernel. A null argument ends the process, unless it is optional.
#pragma once
#include "in/interface/in_nw_interface.h"
#include "in/lookup/in_dns_query_imp.h"
#include "in/stack/in_options.h"

struct CsStatus;
struct InTcpAddress;
struct PbSignalable;
struct PbVector;
struct TrAnchor;

extern "C" {
void in___StackCsStartup();
void in___StackCsShutdown();

PB_TYPE(InStack, inStack, in, IN_STACK);
PB_TYPE(InStackImp, in___StackImp, in, IN___STACK_IMP);

// The address and the interfaces are chosen when this returns.
New<InStack> inStackCreate(InOptions* opt, TrAnchor* optionalAnchor);
void inStackTraceCompleteAnchor(InStack* stack, TrAnchor* anchor);
New<CsStatus> inStackCsStatus(InStack* stack);

// Add asks for one wake-up after the next evaluation, also one that changes nothing. Register first, then read.
void inStackUpdateAddSignalable(InStack* stack, PbSignalable* signalable);
void inStackUpdateDelSignalable(InStack* stack, PbSignalable* signalable);

// New options are returned at once. The address follows them with the next evaluation, which SetOptions schedules.
New<InOptions> inStackOptions(InStack* stack);
void inStackSetOptions(InStack* stack, InOptions* opt);

New<InAddress> inStackAddress(InStack* stack);  // null when no address of the host fits the options
int inStackHasAddress(InStack* stack);
// The interfaces that hold the address, and the one that the options name, in the order of their identifiers. One of
// them is the primary interface, which is null when there are none. The stack is up when any of them is.
New<PbVector> inStackInterfacesVector(InStack* stack);
New<InNwInterface> inStackPrimaryInterface(InStack* stack);
int inStackHasPrimaryInterface(InStack* stack);
int inStackUp(InStack* stack);

// Reads all of the above at one moment. Each pointer may be null. A reference that one points to is released and
// replaced by a new one, or by null.
void inStackConfiguration(InStack* stack, Ref<InOptions>* opt, Ref<InAddress>* address,
                          Ref<InNwInterface>* primaryInterface, Ref<PbVector>* interfacesVector, int* up);

// The shared state of a lookup, from the stack's cache (in_dns_cache.h); others use the queries of in/query. The cache
// follows the DNS options with each evaluation. Another address empties it, and fails the lookups under way.
New<InDnsQueryAddressesImp> in___StackDnsQueryAddresses(InStack* stack, PbString* domainName, TrAnchor* optionalAnchor);
New<InDnsQueryDomainNamesImp> in___StackDnsQueryDomainNames(InStack* stack, InAddress* address,
                                                            TrAnchor* optionalAnchor);
New<InDnsQuerySrvImp> in___StackDnsQuerySrv(InStack* stack, PbString* service, TrAnchor* optionalAnchor);

// The peers to which a connection has failed, by address and port. While the TCP options enable the blacklist, a peer
// is entered for their blacklistTimeout, counted from its last failure.
void in___StackTcpBlacklist(InStack* stack, InTcpAddress* remoteAddress);
int in___StackTcpIsBlacklisted(InStack* stack, InTcpAddress* remoteAddress);

// Another such list, of those that were silent for a moment only. It keeps away whoever can't wait longer himself.
void in___StackTcpBlacklistForHurried(InStack* stack, InTcpAddress* remoteAddress);
int in___StackTcpIsBlacklistedForHurried(InStack* stack, InTcpAddress* remoteAddress);
}
