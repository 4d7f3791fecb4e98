// A query for the SRV records of a service name, such as "_sip._udp.example.com".
// It runs in the background and ends once, with an answer or with an error. Queries for the same name on one stack
// share a lookup and, while the stack caches it, its outcome. Any thread may call, and no call blocks.
#pragma once
#include "in/dns/in_dns_data_in_srv.h"

struct InStack;
struct PbSignalable;
struct TrAnchor;

extern "C" {
PB_TYPE(InDnsQuerySrv, inDnsQuerySrv, in, IN_DNS_QUERY_SRV);

// The query has ended already when the outcome is cached or the stack disables this kind of lookup.
// A text that fails inDnsIdnaDomainNameOk ends the process: test a stranger's name first.
New<InDnsQuerySrv> inDnsQuerySrvCreate(InStack* stack, PbString* service, TrAnchor* optionalAnchor);
void inDnsQuerySrvTraceCompleteAnchor(InDnsQuerySrv* query, TrAnchor* anchor);
New<InStack> inDnsQuerySrvStack(InDnsQuerySrv* query);
New<PbString> inDnsQuerySrvService(InDnsQuerySrv* query);

// An error is also an end. A signalable that is added after the event is signalled at once. Its action must not call
// the query: usually it schedules a process.
int inDnsQuerySrvEnd(InDnsQuerySrv* query);
void inDnsQuerySrvEndAddSignalable(InDnsQuerySrv* query, PbSignalable* signalable);
void inDnsQuerySrvEndDelSignalable(InDnsQuerySrv* query, PbSignalable* signalable);
int inDnsQuerySrvError(InDnsQuerySrv* query);
void inDnsQuerySrvErrorAddSignalable(InDnsQuerySrv* query, PbSignalable* signalable);
void inDnsQuerySrvErrorDelSignalable(InDnsQuerySrv* query, PbSignalable* signalable);

// At least one record, each once, in the order of trying. A record may have no target, and its port may be 0.
// Before the end and after an error the vector is null and the length 0. An index without an element ends the process.
New<PbVector> inDnsQuerySrvDataInSrvsVector(InDnsQuerySrv* query);
int64_t inDnsQuerySrvDataInSrvsLength(InDnsQuerySrv* query);
New<InDnsDataInSrv> inDnsQuerySrvDataInSrvAt(InDnsQuerySrv* query, int64_t idx);
}
