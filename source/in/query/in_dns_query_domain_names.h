// A query for the domain name of an address (a reverse lookup).
// It runs in the background and ends once, with an answer or with an error. Queries for the same address on one stack
// share a lookup and, while the stack caches it, its outcome. Any thread may call, and no call blocks.
#pragma once
#include "in/address/in_address.h"
#include "pb/base/value/pb_vector.h"

struct InStack;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(InDnsQueryDomainNames, inDnsQueryDomainNames, in, IN_DNS_QUERY_DOMAIN_NAMES);

// The query has ended already when the outcome is cached or the stack disables this kind of lookup.
New<InDnsQueryDomainNames> inDnsQueryDomainNamesCreate(InStack* stack, InAddress* address, TrAnchor* optionalAnchor);
void inDnsQueryDomainNamesTraceCompleteAnchor(InDnsQueryDomainNames* query, TrAnchor* anchor);
New<InStack> inDnsQueryDomainNamesStack(InDnsQueryDomainNames* query);
New<InAddress> inDnsQueryDomainNamesAddress(InDnsQueryDomainNames* query);

// An error is also an end. A signalable that is added after the event is signalled at once. Its action must not call
// the query: usually it schedules a process.
int inDnsQueryDomainNamesEnd(InDnsQueryDomainNames* query);
void inDnsQueryDomainNamesEndAddSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable);
void inDnsQueryDomainNamesEndDelSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable);
int inDnsQueryDomainNamesError(InDnsQueryDomainNames* query);
void inDnsQueryDomainNamesErrorAddSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable);
void inDnsQueryDomainNamesErrorDelSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable);

// One name, in Unicode form. For an address without a name it is the text of the address.
// Before the end and after an error the vector is null and the length 0. An index without an element ends the process.
New<PbVector> inDnsQueryDomainNamesDomainNamesVector(InDnsQueryDomainNames* query);
int64_t inDnsQueryDomainNamesDomainNamesLength(InDnsQueryDomainNames* query);
New<PbString> inDnsQueryDomainNamesDomainNameAt(InDnsQueryDomainNames* query, int64_t idx);
}
