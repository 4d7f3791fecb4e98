#include "in/query/in_dns_query_blocking.h"
#include "in/query/in_dns_query_addresses.h"
#include "in/query/in_dns_query_domain_names.h"
#include "in/query/in_dns_query_srv.h"
#include "in/stack/in_stack.h"
#include "pb/base/sync/pb_barrier.h"
#include "pb/base/sync/pb_signal.h"
#include "pb/base/sync/pb_signalable.h"

// The functions of one kind of query that waiting needs.
template <class Query, class Key> struct Kind {
    New<Query> (*create)(InStack*, Key*, TrAnchor*);
    int (*end)(Query*);
    void (*endAddSignalable)(Query*, PbSignalable*);
    void (*endDelSignalable)(Query*, PbSignalable*);

    Ref<Query> askAndWait(InStack* stack, Key* key, PbSignal* optionalAbortSignal, TrAnchor* optionalAnchor) const {
        Ref<Query> query = create(stack, key, optionalAnchor);
        if (end(query)) return query;

        Ref<InDnsOptions> options = inOptionsDnsOptions(Ref(inStackOptions(stack)));
        Ref<PbBarrier> barrier = pbBarrierCreate(PB_TRUE);
        Ref<PbSignalable> signalable = pbSignalableCreateWithBarrier(barrier);
        endAddSignalable(query, signalable);
        if (optionalAbortSignal) pbSignalAddBarrier(optionalAbortSignal, barrier);

        pbBarrierPassTimed(barrier, inDnsOptionsMaxBlockDuration(options));

        endDelSignalable(query, signalable);
        if (optionalAbortSignal) pbSignalDelBarrier(optionalAbortSignal, barrier);
        return query;
    }
};

static constexpr Kind<InDnsQueryAddresses, PbString> addresses = {inDnsQueryAddressesCreate, inDnsQueryAddressesEnd,
                                                                  inDnsQueryAddressesEndAddSignalable,
                                                                  inDnsQueryAddressesEndDelSignalable};
static constexpr Kind<InDnsQueryDomainNames, InAddress> domainNames = {
    inDnsQueryDomainNamesCreate, inDnsQueryDomainNamesEnd, inDnsQueryDomainNamesEndAddSignalable,
    inDnsQueryDomainNamesEndDelSignalable};
static constexpr Kind<InDnsQuerySrv, PbString> srvs = {inDnsQuerySrvCreate, inDnsQuerySrvEnd,
                                                       inDnsQuerySrvEndAddSignalable, inDnsQuerySrvEndDelSignalable};

static New<PbVector> orEmpty(New<PbVector> vector) { return vector.obj ? vector : pbVectorCreate(); }

New<InAddress> inDnsQueryAddressForDomainName(InStack* stack, PbString* domainName, PbSignal* optionalAbortSignal,
                                              TrAnchor* optionalAnchor) {
    Ref query = addresses.askAndWait(stack, domainName, optionalAbortSignal, optionalAnchor);
    return inDnsQueryAddressesBestAddress(query);
}

New<PbVector> inDnsQueryAddressesVectorForDomainName(InStack* stack, PbString* domainName,
                                                     PbSignal* optionalAbortSignal, TrAnchor* optionalAnchor) {
    Ref query = addresses.askAndWait(stack, domainName, optionalAbortSignal, optionalAnchor);
    return orEmpty(inDnsQueryAddressesAddressesVector(query));
}

New<PbString> inDnsQueryDomainNameForAddress(InStack* stack, InAddress* address, PbSignal* optionalAbortSignal,
                                             TrAnchor* optionalAnchor) {
    Ref query = domainNames.askAndWait(stack, address, optionalAbortSignal, optionalAnchor);
    if (inDnsQueryDomainNamesDomainNamesLength(query) == 0) return nullptr;
    return inDnsQueryDomainNamesDomainNameAt(query, 0);
}

New<PbVector> inDnsQueryDomainNamesVectorForAddress(InStack* stack, InAddress* address, PbSignal* optionalAbortSignal,
                                                    TrAnchor* optionalAnchor) {
    Ref query = domainNames.askAndWait(stack, address, optionalAbortSignal, optionalAnchor);
    return orEmpty(inDnsQueryDomainNamesDomainNamesVector(query));
}

New<PbVector> inDnsQuerySrv(InStack* stack, PbString* service, PbSignal* optionalAbortSignal,
                            TrAnchor* optionalAnchor) {
    Ref query = srvs.askAndWait(stack, service, optionalAbortSignal, optionalAnchor);
    return orEmpty(inDnsQuerySrvDataInSrvsVector(query));
}
