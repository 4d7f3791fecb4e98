#include "in/query/in_dns_query_srv.h"
#include "in/stack/in_stack.h"

struct InDnsQuerySrv : pb::Object<InDnsQuerySrv, in___sort_IN_DNS_QUERY_SRV> {
    Ref<InStack> stack;
    Ref<InDnsQuerySrvImp> imp;
};

PB_DEFINE_TYPE(InDnsQuerySrv, inDnsQuerySrv, in, IN_DNS_QUERY_SRV);

New<InDnsQuerySrv> inDnsQuerySrvCreate(InStack* stack, PbString* service, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    Ref<InDnsQuerySrv> query = pb::make<InDnsQuerySrv>();
    query->stack = stack;
    query->imp = in___StackDnsQuerySrv(stack, service, optionalAnchor);
    return query;
}

static InDnsQuerySrvImp* impOf(InDnsQuerySrv* query) {
    PB_CHECK( query );
    return query->imp;
}

void inDnsQuerySrvTraceCompleteAnchor(InDnsQuerySrv* query, TrAnchor* anchor) {
    in___DnsQuerySrvImpTraceCompleteAnchor(impOf(query), anchor);
}

PB_GET(inDnsQuerySrv, query, Stack, stack);

New<PbString> inDnsQuerySrvService(InDnsQuerySrv* query) { return in___DnsQuerySrvImpService(impOf(query)); }

int inDnsQuerySrvEnd(InDnsQuerySrv* query) { return in___DnsQuerySrvImpEnd(impOf(query)); }

void inDnsQuerySrvEndAddSignalable(InDnsQuerySrv* query, PbSignalable* signalable) {
    in___DnsQuerySrvImpEndAddSignalable(impOf(query), signalable);
}

void inDnsQuerySrvEndDelSignalable(InDnsQuerySrv* query, PbSignalable* signalable) {
    in___DnsQuerySrvImpEndDelSignalable(impOf(query), signalable);
}

int inDnsQuerySrvError(InDnsQuerySrv* query) { return in___DnsQuerySrvImpError(impOf(query)); }

void inDnsQuerySrvErrorAddSignalable(InDnsQuerySrv* query, PbSignalable* signalable) {
    in___DnsQuerySrvImpErrorAddSignalable(impOf(query), signalable);
}

void inDnsQuerySrvErrorDelSignalable(InDnsQuerySrv* query, PbSignalable* signalable) {
    in___DnsQuerySrvImpErrorDelSignalable(impOf(query), signalable);
}

New<PbVector> inDnsQuerySrvDataInSrvsVector(InDnsQuerySrv* query) {
    return in___DnsQuerySrvImpDataInSrvsVector(impOf(query));
}

int64_t inDnsQuerySrvDataInSrvsLength(InDnsQuerySrv* query) {
    return in___DnsQuerySrvImpDataInSrvsLength(impOf(query));
}

New<InDnsDataInSrv> inDnsQuerySrvDataInSrvAt(InDnsQuerySrv* query, int64_t idx) {
    return in___DnsQuerySrvImpDataInSrvAt(impOf(query), idx);
}
