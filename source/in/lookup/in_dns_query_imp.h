// The state of one lookup, in three kinds. The cache creates it, the worker ends it, and all queries for its key share
// it. Any thread may call. What the readers return is described with the queries, in in/query.
//
// Create starts nothing; an invalid domain name ends the process. EndSet ends the lookup with an answer, and ErrorSet
// with an error: the first of them decides, later ones do nothing. An answer with an element of the wrong sort ends the
// process.
#pragma once
#include "in/address/in_address.h"
#include "in/dns/in_dns_data_in_srv.h"
#include "in/dns/in_dns_options.h"

struct PbSignalable;
struct TrAnchor;

extern "C" {
// The addresses of a domain name.
PB_TYPE(InDnsQueryAddressesImp, in___DnsQueryAddressesImp, in, IN___DNS_QUERY_ADDRESSES_IMP);
New<InDnsQueryAddressesImp> in___DnsQueryAddressesImpCreate(InDnsOptions* options, PbString* domainName,
                                                            TrAnchor* optionalAnchor);
void in___DnsQueryAddressesImpTraceCompleteAnchor(InDnsQueryAddressesImp* imp, TrAnchor* anchor);
New<InDnsOptions> in___DnsQueryAddressesImpOptions(InDnsQueryAddressesImp* imp);
New<PbString> in___DnsQueryAddressesImpDomainName(InDnsQueryAddressesImp* imp);
int in___DnsQueryAddressesImpEnd(InDnsQueryAddressesImp* imp);
void in___DnsQueryAddressesImpEndAddSignalable(InDnsQueryAddressesImp* imp, PbSignalable* signalable);
void in___DnsQueryAddressesImpEndDelSignalable(InDnsQueryAddressesImp* imp, PbSignalable* signalable);
int in___DnsQueryAddressesImpError(InDnsQueryAddressesImp* imp);
void in___DnsQueryAddressesImpErrorAddSignalable(InDnsQueryAddressesImp* imp, PbSignalable* signalable);
void in___DnsQueryAddressesImpErrorDelSignalable(InDnsQueryAddressesImp* imp, PbSignalable* signalable);
void in___DnsQueryAddressesImpEndSet(InDnsQueryAddressesImp* imp, PbVector* addressesVector);
void in___DnsQueryAddressesImpErrorSet(InDnsQueryAddressesImp* imp);
New<PbVector> in___DnsQueryAddressesImpAddressesVector(InDnsQueryAddressesImp* imp);
int64_t in___DnsQueryAddressesImpAddressesLength(InDnsQueryAddressesImp* imp);
New<InAddress> in___DnsQueryAddressesImpAddressAt(InDnsQueryAddressesImp* imp, int64_t idx);

// The domain names of an address.
PB_TYPE(InDnsQueryDomainNamesImp, in___DnsQueryDomainNamesImp, in, IN___DNS_QUERY_DOMAIN_NAMES_IMP);
New<InDnsQueryDomainNamesImp> in___DnsQueryDomainNamesImpCreate(InDnsOptions* options, InAddress* address,
                                                                TrAnchor* optionalAnchor);
void in___DnsQueryDomainNamesImpTraceCompleteAnchor(InDnsQueryDomainNamesImp* imp, TrAnchor* anchor);
New<InDnsOptions> in___DnsQueryDomainNamesImpOptions(InDnsQueryDomainNamesImp* imp);
New<InAddress> in___DnsQueryDomainNamesImpAddress(InDnsQueryDomainNamesImp* imp);
int in___DnsQueryDomainNamesImpEnd(InDnsQueryDomainNamesImp* imp);
void in___DnsQueryDomainNamesImpEndAddSignalable(InDnsQueryDomainNamesImp* imp, PbSignalable* signalable);
void in___DnsQueryDomainNamesImpEndDelSignalable(InDnsQueryDomainNamesImp* imp, PbSignalable* signalable);
int in___DnsQueryDomainNamesImpError(InDnsQueryDomainNamesImp* imp);
void in___DnsQueryDomainNamesImpErrorAddSignalable(InDnsQueryDomainNamesImp* imp, PbSignalable* signalable);
void in___DnsQueryDomainNamesImpErrorDelSignalable(InDnsQueryDomainNamesImp* imp, PbSignalable* signalable);
void in___DnsQueryDomainNamesImpEndSet(InDnsQueryDomainNamesImp* imp, PbVector* domainNamesVector);
void in___DnsQueryDomainNamesImpErrorSet(InDnsQueryDomainNamesImp* imp);
New<PbVector> in___DnsQueryDomainNamesImpDomainNamesVector(InDnsQueryDomainNamesImp* imp);
int64_t in___DnsQueryDomainNamesImpDomainNamesLength(InDnsQueryDomainNamesImp* imp);
New<PbString> in___DnsQueryDomainNamesImpDomainNameAt(InDnsQueryDomainNamesImp* imp, int64_t idx);

// The SRV records of a service name.
PB_TYPE(InDnsQuerySrvImp, in___DnsQuerySrvImp, in, IN___DNS_QUERY_SRV_IMP);
New<InDnsQuerySrvImp> in___DnsQuerySrvImpCreate(InDnsOptions* options, PbString* service, TrAnchor* optionalAnchor);
void in___DnsQuerySrvImpTraceCompleteAnchor(InDnsQuerySrvImp* imp, TrAnchor* anchor);
New<InDnsOptions> in___DnsQuerySrvImpOptions(InDnsQuerySrvImp* imp);
New<PbString> in___DnsQuerySrvImpService(InDnsQuerySrvImp* imp);
int in___DnsQuerySrvImpEnd(InDnsQuerySrvImp* imp);
void in___DnsQuerySrvImpEndAddSignalable(InDnsQuerySrvImp* imp, PbSignalable* signalable);
void in___DnsQuerySrvImpEndDelSignalable(InDnsQuerySrvImp* imp, PbSignalable* signalable);
int in___DnsQuerySrvImpError(InDnsQuerySrvImp* imp);
void in___DnsQuerySrvImpErrorAddSignalable(InDnsQuerySrvImp* imp, PbSignalable* signalable);
void in___DnsQuerySrvImpErrorDelSignalable(InDnsQuerySrvImp* imp, PbSignalable* signalable);
void in___DnsQuerySrvImpEndSet(InDnsQuerySrvImp* imp, PbVector* dataInSrvsVector);
void in___DnsQuerySrvImpErrorSet(InDnsQuerySrvImp* imp);
New<PbVector> in___DnsQuerySrvImpDataInSrvsVector(InDnsQuerySrvImp* imp);
int64_t in___DnsQuerySrvImpDataInSrvsLength(InDnsQuerySrvImp* imp);
New<InDnsDataInSrv> in___DnsQuerySrvImpDataInSrvAt(InDnsQuerySrvImp* imp, int64_t idx);
}
