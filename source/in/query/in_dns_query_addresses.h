// A query for the IPv4 and IPv6 addresses of a domain name. DNS alone is asked, and without search domains.
// It runs in the background and ends once, with an answer or with an error. Queries for the same name on one stack
// share a lookup and, while the stack caches it, its outcome. Any thread may call, and no call blocks.
#pragma once
#include "in/address/in_address.h"
#include "pb/base/value/pb_vector.h"

struct InStack;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(InDnsQueryAddresses, inDnsQueryAddresses, in, IN_DNS_QUERY_ADDRESSES);

// The query has ended already when the outcome is cached or the stack disables this kind of lookup.
// A text that fails inDnsIdnaDomainNameOk ends the process: test a stranger's name first.
New<InDnsQueryAddresses> inDnsQueryAddressesCreate(InStack* stack, PbString* domainName, TrAnchor* optionalAnchor);
void inDnsQueryAddressesTraceCompleteAnchor(InDnsQueryAddresses* query, TrAnchor* anchor);
New<InStack> inDnsQueryAddressesStack(InDnsQueryAddresses* query);
New<PbString> inDnsQueryAddressesDomainName(InDnsQueryAddresses* query);

// An error is also an end. A signalable that is added after the event is signalled at once. Its action must not call
// the query: usually it schedules a process.
int inDnsQueryAddressesEnd(InDnsQueryAddresses* query);
void inDnsQueryAddressesEndAddSignalable(InDnsQueryAddresses* query, PbSignalable* signalable);
void inDnsQueryAddressesEndDelSignalable(InDnsQueryAddresses* query, PbSignalable* signalable);
int inDnsQueryAddressesError(InDnsQueryAddresses* query);
void inDnsQueryAddressesErrorAddSignalable(InDnsQueryAddresses* query, PbSignalable* signalable);
void inDnsQueryAddressesErrorDelSignalable(InDnsQueryAddresses* query, PbSignalable* signalable);

// Whether DNS has told that there is no address. An error can also mean that it has told nothing.
int in___DnsQueryAddressesHasNone(InDnsQueryAddresses* query);

// At least one address, each once: IPv4 before IPv6, then by their bytes.
// Before the end and after an error the vector is null and the length 0. An index without an element ends the process.
New<PbVector> inDnsQueryAddressesAddressesVector(InDnsQueryAddresses* query);
int64_t inDnsQueryAddressesAddressesLength(InDnsQueryAddresses* query);
New<InAddress> inDnsQueryAddressesAddressAt(InDnsQueryAddresses* query, int64_t idx);

// The address that suits the stack's own best: one of its version, then the one with the most equal leading bits, then
// the earlier one. The first when the stack has no address, and null when there is no answer.
New<InAddress> inDnsQueryAddressesBestAddress(InDnsQueryAddresses* query);
}
