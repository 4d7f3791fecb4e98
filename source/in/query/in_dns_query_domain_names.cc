#include "in/query/in_dns_query_domain_names.h"
#include "in/stack/in_stack.h"

struct InDnsQueryDomainNames : pb::Object<InDnsQueryDomainNames, in___sort_IN_DNS_QUERY_DOMAIN_NAMES> {
    Ref<InStack> stack;
    Ref<InDnsQueryDomainNamesImp> imp;
};

PB_DEFINE_TYPE(InDnsQueryDomainNames, inDnsQueryDomainNames, in, IN_DNS_QUERY_DOMAIN_NAMES);

New<InDnsQueryDomainNames> inDnsQueryDomainNamesCreate(InStack* stack, InAddress* address, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    Ref<InDnsQueryDomainNames> query = pb::make<InDnsQueryDomainNames>();
    query->stack = stack;
    query->imp = in___StackDnsQueryDomainNames(stack, address, optionalAnchor);
    return query;
}

static InDnsQueryDomainNamesImp* impOf(InDnsQueryDomainNames* query) {
    PB_CHECK( query );
    return query->imp;
}

void inDnsQueryDomainNamesTraceCompleteAnchor(InDnsQueryDomainNames* query, TrAnchor* anchor) {
    in___DnsQueryDomainNamesImpTraceCompleteAnchor(impOf(query), anchor);
}

PB_GET(inDnsQueryDomainNames, query, Stack, stack);

New<InAddress> inDnsQueryDomainNamesAddress(InDnsQueryDomainNames* query) {
    return in___DnsQueryDomainNamesImpAddress(impOf(query));
}

int inDnsQueryDomainNamesEnd(InDnsQueryDomainNames* query) { return in___DnsQueryDomainNamesImpEnd(impOf(query)); }

void inDnsQueryDomainNamesEndAddSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable) {
    in___DnsQueryDomainNamesImpEndAddSignalable(impOf(query), signalable);
}

void inDnsQueryDomainNamesEndDelSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable) {
    in___DnsQueryDomainNamesImpEndDelSignalable(impOf(query), signalable);
}

int inDnsQueryDomainNamesError(InDnsQueryDomainNames* query) { return in___DnsQueryDomainNamesImpError(impOf(query)); }

void inDnsQueryDomainNamesErrorAddSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable) {
    in___DnsQueryDomainNamesImpErrorAddSignalable(impOf(query), signalable);
}

void inDnsQueryDomainNamesErrorDelSignalable(InDnsQueryDomainNames* query, PbSignalable* signalable) {
    in___DnsQueryDomainNamesImpErrorDelSignalable(impOf(query), signalable);
}

New<PbVector> inDnsQueryDomainNamesDomainNamesVector(InDnsQueryDomainNames* query) {
    return in___DnsQueryDomainNamesImpDomainNamesVector(impOf(query));
}

int64_t inDnsQueryDomainNamesDomainNamesLength(InDnsQueryDomainNames* query) {
    return in___DnsQueryDomainNamesImpDomainNamesLength(impOf(query));
}

New<PbString> inDnsQueryDomainNamesDomainNameAt(InDnsQueryDomainNames* query, int64_t idx) {
    return in___DnsQueryDomainNamesImpDomainNameAt(impOf(query), idx);
}
