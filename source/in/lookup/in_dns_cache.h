// The lookups of one stack: one state for each kind and key, which all who ask share while it is under way and for a
// time after its end. Any thread may call, and no call blocks.
#pragma once
#include "in/lookup/in_dns_query_imp.h"

extern "C" {
PB_TYPE(InDnsCache, in___DnsCache, in, IN___DNS_CACHE);

// The cache starts with the default options. Its owner must halt it, or it is never freed.
New<InDnsCache> in___DnsCacheCreate();
void in___DnsCacheHalt(InDnsCache* cache);

// Adopts the options, and flushes each kind whose "disable" switch they change, or all three with flushAll. A flush
// forgets the kind's outcomes and fails its lookups that are under way.
void in___DnsCacheConfigure(InDnsCache* cache, InDnsOptions* options, int flushAll);

// The state that is cached for exactly this key, else a new one whose lookup has been started. A new state of a
// disabled kind has failed already, and is cached like any failure. An invalid domain name ends the process.
New<InDnsQueryAddressesImp> in___DnsCacheQueryAddresses(InDnsCache* cache, PbString* domainName,
                                                        TrAnchor* optionalAnchor);
New<InDnsQueryDomainNamesImp> in___DnsCacheQueryDomainNames(InDnsCache* cache, InAddress* address,
                                                            TrAnchor* optionalAnchor);
New<InDnsQuerySrvImp> in___DnsCacheQuerySrv(InDnsCache* cache, PbString* service, TrAnchor* optionalAnchor);
}
