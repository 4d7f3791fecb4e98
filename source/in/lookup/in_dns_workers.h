// The workers that wait for the system's resolver, so that no other thread has to: the 64 threads of the process
// domain "IN_DNS". Lookups stand in one queue, and none waits while a worker is free.
#pragma once
#include "in/lookup/in_dns_query_imp.h"

extern "C" {
void in___ImpDnsStartup();
void in___ImpDnsHalt();      // the runtime ends: lookups have ten more seconds, and fail at once after that
void in___ImpDnsShutdown();  // when no lookup state is left

// These start the lookup and return at once; a worker ends the state. Any thread may call. A lookup is dropped if, when
// its turn comes, it has ended already or nobody else holds its state. It fails when it has no answer after a minute,
// or up to ten seconds later if it had to queue. It fails at once if the queue is full, which takes some 120,000 names
// of the usual length.
void in___ImpDnsQueryAddresses(InDnsQueryAddressesImp* imp);
void in___ImpDnsQueryDomainNames(InDnsQueryDomainNamesImp* imp);
void in___ImpDnsQuerySrv(InDnsQuerySrvImp* imp);
}
