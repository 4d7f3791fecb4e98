/*
 * Gives callers a handle on a DNS address query that the stack runs. Creation asks the stack for
 * an implementation object, and the calls for state and results pass through impOf, which checks
 * the query, to that object. Picking the best address is done here: the resolved addresses are
 * scored against the stack's own address, and the highest score wins.
 */
#include "in/query/in_dns_query_addresses.h"
#include "in/lookup/in_dns_lookup.h"
#include "in/stack/in_stack.h"

struct InDnsQueryAddresses : pb::Object<InDnsQueryAddresses, in___sort_IN_DNS_QUERY_ADDRESSES> {
    // Kept for the Stack getter and for the own address that inDnsQueryAddressesBestAddress
    // compares with.
    Ref<InStack> stack;
    Ref<InDnsQueryAddressesImp> imp;
};

PB_DEFINE_TYPE(InDnsQueryAddresses, inDnsQueryAddresses, in, IN_DNS_QUERY_ADDRESSES);

New<InDnsQueryAddresses> inDnsQueryAddressesCreate(InStack* stack, PbString* domainName, TrAnchor* optionalAnchor) {
    PB_CHECK( stack );
    Ref<InDnsQueryAddresses> query = pb::make<InDnsQueryAddresses>();
    query->stack = stack;
    query->imp = in___StackDnsQueryAddresses(stack, domainName, optionalAnchor);
    return query;
}

static InDnsQueryAddressesImp* impOf(InDnsQueryAddresses* query) {
    PB_CHECK( query );
    return query->imp;
}

void inDnsQueryAddressesTraceCompleteAnchor(InDnsQueryAddresses* query, TrAnchor* anchor) {
    in___DnsQueryAddressesImpTraceCompleteAnchor(impOf(query), anchor);
}

PB_GET(inDnsQueryAddresses, query, Stack, stack);

New<PbString> inDnsQueryAddressesDomainName(InDnsQueryAddresses* query) {
    return in___DnsQueryAddressesImpDomainName(impOf(query));
}

int inDnsQueryAddressesEnd(InDnsQueryAddresses* query) { return in___DnsQueryAddressesImpEnd(impOf(query)); }

void inDnsQueryAddressesEndAddSignalable(InDnsQueryAddresses* query, PbSignalable* signalable) {
    in___DnsQueryAddressesImpEndAddSignalable(impOf(query), signalable);
}

void inDnsQueryAddressesEndDelSignalable(InDnsQueryAddresses* query, PbSignalable* signalable) {
    in___DnsQueryAddressesImpEndDelSignalable(impOf(query), signalable);
}

int inDnsQueryAddressesError(InDnsQueryAddresses* query) { return in___DnsQueryAddressesImpError(impOf(query)); }

void inDnsQueryAddressesErrorAddSignalable(InDnsQueryAddresses* query, PbSignalable* signalable) {
    in___DnsQueryAddressesImpErrorAddSignalable(impOf(query), signalable);
}

void inDnsQueryAddressesErrorDelSignalable(InDnsQueryAddresses* query, PbSignalable* signalable) {
    in___DnsQueryAddressesImpErrorDelSignalable(impOf(query), signalable);
}

int in___DnsQueryAddressesHasNone(InDnsQueryAddresses* query) {
    // The error test runs first and checks query for null, so query->imp can be used after it. An
    // error alone is not enough: the result is false if the lookup reports hasNoAnswer.
    return inDnsQueryAddressesError(query) && !in::lookupIn(in___DnsQueryAddressesImpObj(query->imp)).hasNoAnswer();
}

New<PbVector> inDnsQueryAddressesAddressesVector(InDnsQueryAddresses* query) {
    return in___DnsQueryAddressesImpAddressesVector(impOf(query));
}

int64_t inDnsQueryAddressesAddressesLength(InDnsQueryAddresses* query) {
    return in___DnsQueryAddressesImpAddressesLength(impOf(query));
}

New<InAddress> inDnsQueryAddressesAddressAt(InDnsQueryAddresses* query, int64_t idx) {
    return in___DnsQueryAddressesImpAddressAt(impOf(query), idx);
}

// The same version counts for more than all the bits of an address.
static int64_t score(InAddress* address, InAddress* optionalOwn) {
    // Without an own address the scores are all 0, so the first address in the vector wins.
    if (!optionalOwn || inAddressVersion(address) != inAddressVersion(optionalOwn)) return 0;
    // An address of the same version with 24 matching bits scores 1024, and one with none still
    // 1000, against 0 for the other version.
    return 1000 + inAddressMatchingBits(address, optionalOwn);
}

New<InAddress> inDnsQueryAddressesBestAddress(InDnsQueryAddresses* query) {
    Ref<PbVector> addresses = inDnsQueryAddressesAddressesVector(query);
    // A null vector gives a null result; so does an empty one, as best then stays null.
    if (!addresses) return nullptr;
    Ref<InAddress> own = inStackAddress(query->stack);
    InAddress* best = nullptr;
    // A strictly higher score is needed to replace best, so the earlier of two equally scored
    // addresses stays.
    for (InAddress* address : pb::elements<InAddress>(addresses))
        if (!best || score(address, own) > score(best, own)) best = address;
    // best is a bare pointer to an element of addresses, so a reference is taken before the vector
    // is released on return.
    return Ref(best);
}
