// The settings of a stack's DNS lookups: how long the blocking ones wait, which kinds are switched off, and how long
// answers are kept. A value: any thread may read it, and a setter copies it first when others hold it too.
//
// Times are in milliseconds; setting a negative one ends the process. ...Default tells whether a setting was never set,
// and Set...Default makes it so again.
#pragma once
#include "pb/base/store/pb_store.h"

extern "C" {
PB_TYPE(InDnsOptions, inDnsOptions, in, IN_DNS_OPTIONS);
New<InDnsOptions> inDnsOptionsCreate();
New<InDnsOptions> inDnsOptionsCreateFrom(InDnsOptions* source);
New<PbStore> inDnsOptionsStore(InDnsOptions* opt, int includeDefaults);
New<InDnsOptions> inDnsOptionsRestore(PbStore* store);  // what is missing or invalid keeps its default

// The longest wait of a blocking lookup function. Default 60000.
int64_t inDnsOptionsMaxBlockDuration(InDnsOptions* opt);
int inDnsOptionsMaxBlockDurationDefault(InDnsOptions* opt);
void inDnsOptionsSetMaxBlockDuration(Ref<InDnsOptions>* opt, int64_t maxBlockDuration);
void inDnsOptionsSetMaxBlockDurationDefault(Ref<InDnsOptions>* opt);

// A lookup of a disabled kind fails at once. None is disabled by default.
int inDnsOptionsDisableQueryAddresses(InDnsOptions* opt);
int inDnsOptionsDisableQueryAddressesDefault(InDnsOptions* opt);
void inDnsOptionsSetDisableQueryAddresses(Ref<InDnsOptions>* opt, int disable);
void inDnsOptionsSetDisableQueryAddressesDefault(Ref<InDnsOptions>* opt);
int inDnsOptionsDisableQueryDomainNames(InDnsOptions* opt);
int inDnsOptionsDisableQueryDomainNamesDefault(InDnsOptions* opt);
void inDnsOptionsSetDisableQueryDomainNames(Ref<InDnsOptions>* opt, int disable);
void inDnsOptionsSetDisableQueryDomainNamesDefault(Ref<InDnsOptions>* opt);
int inDnsOptionsDisableQuerySrv(InDnsOptions* opt);
int inDnsOptionsDisableQuerySrvDefault(InDnsOptions* opt);
void inDnsOptionsSetDisableQuerySrv(Ref<InDnsOptions>* opt, int disable);
void inDnsOptionsSetDisableQuerySrvDefault(Ref<InDnsOptions>* opt);

// How long an answer is reused, counted from its arrival. Default 60000.
int64_t inDnsOptionsCacheTimeout(InDnsOptions* opt);
int inDnsOptionsCacheTimeoutDefault(InDnsOptions* opt);
void inDnsOptionsSetCacheTimeout(Ref<InDnsOptions>* opt, int64_t cacheTimeout);
void inDnsOptionsSetCacheTimeoutDefault(Ref<InDnsOptions>* opt);

// How long a failure is reused. Default 3000.
int64_t inDnsOptionsNegativeCacheTimeout(InDnsOptions* opt);
int inDnsOptionsNegativeCacheTimeoutDefault(InDnsOptions* opt);
void inDnsOptionsSetNegativeCacheTimeout(Ref<InDnsOptions>* opt, int64_t negativeCacheTimeout);
void inDnsOptionsSetNegativeCacheTimeoutDefault(Ref<InDnsOptions>* opt);

// Stored and restored, but without effect on this platform. Default false.
int inDnsOptionsTweakWindowsBypassCache(InDnsOptions* opt);
int inDnsOptionsTweakWindowsBypassCacheDefault(InDnsOptions* opt);
void inDnsOptionsSetTweakWindowsBypassCache(Ref<InDnsOptions>* opt, int bypass);
void inDnsOptionsSetTweakWindowsBypassCacheDefault(Ref<InDnsOptions>* opt);
}
