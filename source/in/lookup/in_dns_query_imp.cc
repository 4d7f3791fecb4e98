#include "in/lookup/in_dns_query_imp.h"
#include "in/lookup/in_dns_lookup.h"
#include "in/name/in_dns_idna.h"
#include "tr/tr_anchor.h"

struct InDnsQueryAddressesImp : pb::Object<InDnsQueryAddressesImp, in___sort_IN___DNS_QUERY_ADDRESSES_IMP> {
    in::DnsLookup lookup;

    InDnsQueryAddressesImp(InDnsOptions* options, PbString* domainName)
        : lookup({"IN___DNS_QUERY_ADDRESSES_IMP", "inDnsDomainName", "inDnsAddresses"}, options,
                 pbStringObj(domainName)) {}
};

PB_DEFINE_TYPE(InDnsQueryAddressesImp, in___DnsQueryAddressesImp, in, IN___DNS_QUERY_ADDRESSES_IMP);

struct InDnsQueryDomainNamesImp : pb::Object<InDnsQueryDomainNamesImp, in___sort_IN___DNS_QUERY_DOMAIN_NAMES_IMP> {
    in::DnsLookup lookup;

    InDnsQueryDomainNamesImp(InDnsOptions* options, InAddress* address)
        : lookup({"IN___DNS_QUERY_DOMAIN_NAMES_IMP", "inDnsAddress", "inDnsDomainNames"}, options,
                 inAddressObj(address)) {}
};

PB_DEFINE_TYPE(InDnsQueryDomainNamesImp, in___DnsQueryDomainNamesImp, in, IN___DNS_QUERY_DOMAIN_NAMES_IMP);

struct InDnsQuerySrvImp : pb::Object<InDnsQuerySrvImp, in___sort_IN___DNS_QUERY_SRV_IMP> {
    in::DnsLookup lookup;

    InDnsQuerySrvImp(InDnsOptions* options, PbString* service)
        : lookup({"IN___DNS_QUERY_SRV_IMP", "inDnsService", "inDnsSrvs"}, options, pbStringObj(service)) {}
};

PB_DEFINE_TYPE(InDnsQuerySrvImp, in___DnsQuerySrvImp, in, IN___DNS_QUERY_SRV_IMP);

template <class State> static in::DnsLookup& lookupOf(State* imp) {
    PB_CHECK( imp );
    return imp->lookup;
}

in::DnsLookup& in::lookupIn(PbObj* state) {
    PbSort* sort = pbObjSort(state);
    if (sort == in___DnsQueryAddressesImpSort()) return in___DnsQueryAddressesImpFrom(state)->lookup;
    if (sort == in___DnsQueryDomainNamesImpSort()) return in___DnsQueryDomainNamesImpFrom(state)->lookup;
    return in___DnsQuerySrvImpFrom(state)->lookup;
}

New<InDnsQueryAddressesImp> in___DnsQueryAddressesImpCreate(InDnsOptions* options, PbString* domainName,
                                                            TrAnchor* optionalAnchor) {
    PB_CHECK( options );
    PB_CHECK( inDnsIdnaDomainNameOk( domainName ) );
    Ref<InDnsQueryAddressesImp> imp = pb::make<InDnsQueryAddressesImp>(options, domainName);
    trAnchorComplete(optionalAnchor, imp->lookup.trace);
    return imp;
}

void in___DnsQueryAddressesImpTraceCompleteAnchor(InDnsQueryAddressesImp* imp, TrAnchor* anchor) {
    trAnchorComplete(anchor, lookupOf(imp).trace);
}

New<InDnsOptions> in___DnsQueryAddressesImpOptions(InDnsQueryAddressesImp* imp) { return lookupOf(imp).options; }

New<PbString> in___DnsQueryAddressesImpDomainName(InDnsQueryAddressesImp* imp) {
    return Ref(pbStringFrom(lookupOf(imp).key));
}

PB_EVENT(in___DnsQueryAddressesImp, imp, End, lookup.end);
PB_EVENT(in___DnsQueryAddressesImp, imp, Error, lookup.error);

void in___DnsQueryAddressesImpEndSet(InDnsQueryAddressesImp* imp, PbVector* addressesVector) {
    PB_CHECK( pbVectorContainsOnly( addressesVector, inAddressSort() ) );
    lookupOf(imp).succeed(addressesVector);
}

void in___DnsQueryAddressesImpErrorSet(InDnsQueryAddressesImp* imp) { lookupOf(imp).fail(); }

New<PbVector> in___DnsQueryAddressesImpAddressesVector(InDnsQueryAddressesImp* imp) { return lookupOf(imp).result(); }

int64_t in___DnsQueryAddressesImpAddressesLength(InDnsQueryAddressesImp* imp) { return lookupOf(imp).resultLength(); }

New<InAddress> in___DnsQueryAddressesImpAddressAt(InDnsQueryAddressesImp* imp, int64_t idx) {
    return New(inAddressFrom(lookupOf(imp).resultAt(idx).obj));
}

New<InDnsQueryDomainNamesImp> in___DnsQueryDomainNamesImpCreate(InDnsOptions* options, InAddress* address,
                                                                TrAnchor* optionalAnchor) {
    PB_CHECK( options );
    PB_CHECK( address );
    Ref<InDnsQueryDomainNamesImp> imp = pb::make<InDnsQueryDomainNamesImp>(options, address);
    trAnchorComplete(optionalAnchor, imp->lookup.trace);
    return imp;
}

void in___DnsQueryDomainNamesImpTraceCompleteAnchor(InDnsQueryDomainNamesImp* imp, TrAnchor* anchor) {
    trAnchorComplete(anchor, lookupOf(imp).trace);
}

New<InDnsOptions> in___DnsQueryDomainNamesImpOptions(InDnsQueryDomainNamesImp* imp) { return lookupOf(imp).options; }

New<InAddress> in___DnsQueryDomainNamesImpAddress(InDnsQueryDomainNamesImp* imp) {
    return Ref(inAddressFrom(lookupOf(imp).key));
}

PB_EVENT(in___DnsQueryDomainNamesImp, imp, End, lookup.end);
PB_EVENT(in___DnsQueryDomainNamesImp, imp, Error, lookup.error);

void in___DnsQueryDomainNamesImpEndSet(InDnsQueryDomainNamesImp* imp, PbVector* domainNamesVector) {
    PB_CHECK( pbVectorContainsOnly( domainNamesVector, pbStringSort() ) );
    lookupOf(imp).succeed(domainNamesVector);
}

void in___DnsQueryDomainNamesImpErrorSet(InDnsQueryDomainNamesImp* imp) { lookupOf(imp).fail(); }

New<PbVector> in___DnsQueryDomainNamesImpDomainNamesVector(InDnsQueryDomainNamesImp* imp) {
    return lookupOf(imp).result();
}

int64_t in___DnsQueryDomainNamesImpDomainNamesLength(InDnsQueryDomainNamesImp* imp) {
    return lookupOf(imp).resultLength();
}

New<PbString> in___DnsQueryDomainNamesImpDomainNameAt(InDnsQueryDomainNamesImp* imp, int64_t idx) {
    return New(pbStringFrom(lookupOf(imp).resultAt(idx).obj));
}

New<InDnsQuerySrvImp> in___DnsQuerySrvImpCreate(InDnsOptions* options, PbString* service, TrAnchor* optionalAnchor) {
    PB_CHECK( options );
    PB_CHECK( inDnsIdnaDomainNameOk( service ) );
    Ref<InDnsQuerySrvImp> imp = pb::make<InDnsQuerySrvImp>(options, service);
    trAnchorComplete(optionalAnchor, imp->lookup.trace);
    return imp;
}

void in___DnsQuerySrvImpTraceCompleteAnchor(InDnsQuerySrvImp* imp, TrAnchor* anchor) {
    trAnchorComplete(anchor, lookupOf(imp).trace);
}

New<InDnsOptions> in___DnsQuerySrvImpOptions(InDnsQuerySrvImp* imp) { return lookupOf(imp).options; }

New<PbString> in___DnsQuerySrvImpService(InDnsQuerySrvImp* imp) { return Ref(pbStringFrom(lookupOf(imp).key)); }

PB_EVENT(in___DnsQuerySrvImp, imp, End, lookup.end);
PB_EVENT(in___DnsQuerySrvImp, imp, Error, lookup.error);

void in___DnsQuerySrvImpEndSet(InDnsQuerySrvImp* imp, PbVector* dataInSrvsVector) {
    PB_CHECK( pbVectorContainsOnly( dataInSrvsVector, inDnsDataInSrvSort() ) );
    lookupOf(imp).succeed(dataInSrvsVector);
}

void in___DnsQuerySrvImpErrorSet(InDnsQuerySrvImp* imp) { lookupOf(imp).fail(); }

New<PbVector> in___DnsQuerySrvImpDataInSrvsVector(InDnsQuerySrvImp* imp) { return lookupOf(imp).result(); }

int64_t in___DnsQuerySrvImpDataInSrvsLength(InDnsQuerySrvImp* imp) { return lookupOf(imp).resultLength(); }

New<InDnsDataInSrv> in___DnsQuerySrvImpDataInSrvAt(InDnsQuerySrvImp* imp, int64_t idx) {
    return New(inDnsDataInSrvFrom(lookupOf(imp).resultAt(idx).obj));
}
