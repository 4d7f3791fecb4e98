#include "in/filter/in_filter_rebuild.h"
#include "in/lookup/in_dns_lookup.h"
#include "in/name/in_dns_idna.h"
#include "tr/tr_anchor.h"

namespace in {
FilterRebuild::FilterRebuild(InFilterOptions* options, InStack* optionalStack, TrAnchor* anchor)
    : stack(optionalStack) {
    trAnchorComplete(anchor, trace);
    for (InFilterEntry* entry : pb::elements<InFilterEntry>(inFilterOptionsEntriesVector(options))) start(entry);
}

void FilterRebuild::start(InFilterEntry* entry) {
    Ref<PbString> host = inFilterEntryHost(entry);
    int64_t flags = inFilterEntryFlags(entry);
    if (flags & IN_FILTER_ENTRY_FLAG_ADDRESS) {
        if (Ref<InAddress> address = inAddressTryCreateFromString(host)) admit(address, entry);
    }
    if (flags & (IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES | IN_FILTER_ENTRY_FLAG_DNS_QUERY_SRV))
        isEveryHostMissing = true;
    if (flags & IN_FILTER_ENTRY_FLAG_DNS_QUERY_ADDRESSES) askForAddresses(host, entry);
    if (flags & IN_FILTER_ENTRY_FLAG_DNS_QUERY_SRV) {
        for (Ref<PbString> service : pb::elements<PbString>(inFilterEntryDnsSrvPrefixesVector(entry))) {
            pbStringDelimitedAppendCharDelimiter(&service, host, '.');
            askForSrv(service, entry);
        }
    }
}

void FilterRebuild::askForAddresses(PbString* name, InFilterEntry* entry) {
    if (!stack || !inDnsIdnaDomainNameOk(name)) return;
    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_USES);
    addressLookups.push_back({in___StackDnsQueryAddresses(stack, name, anchor), entry});
}

void FilterRebuild::askForSrv(PbString* name, InFilterEntry* entry) {
    if (!stack || !inDnsIdnaDomainNameOk(name)) return;
    Ref<TrAnchor> anchor = tr::anchor(trace, TR_ANCHOR_USES);
    srvLookups.push_back({in___StackDnsQuerySrv(stack, name, anchor), entry});
}

// SRV answers come first, because they lead to more address lookups.
bool FilterRebuild::collect() {
    std::erase_if(srvLookups, [this](const auto& pending) { return collectSrv(pending); });
    std::erase_if(addressLookups, [this](const auto& pending) { return collectAddresses(pending); });
    return srvLookups.empty() && addressLookups.empty();
}

// Both return whether the lookup has ended.
bool FilterRebuild::collectSrv(const Pending<InDnsQuerySrvImp>& pending) {
    const auto& [lookup, entry] = pending;
    if (!in___DnsQuerySrvImpEnd(lookup)) return false;
    noteIfUnanswered(in___DnsQuerySrvImpObj(lookup));
    if (in___DnsQuerySrvImpError(lookup)) return true;
    for (InDnsDataInSrv* srv : pb::elements<InDnsDataInSrv>(in___DnsQuerySrvImpDataInSrvsVector(lookup)))
        if (Ref<PbString> target = inDnsDataInSrvTarget(srv)) askForAddresses(target, entry);
    return true;
}

bool FilterRebuild::collectAddresses(const Pending<InDnsQueryAddressesImp>& pending) {
    const auto& [lookup, entry] = pending;
    if (!in___DnsQueryAddressesImpEnd(lookup)) return false;
    noteIfUnanswered(in___DnsQueryAddressesImpObj(lookup));
    if (in___DnsQueryAddressesImpError(lookup)) return true;
    isEveryHostMissing = false;
    for (InAddress* address : pb::elements<InAddress>(in___DnsQueryAddressesImpAddressesVector(lookup)))
        admit(address, entry);
    return true;
}

void FilterRebuild::noteIfUnanswered(PbObj* lookup) {
    if (lookupIn(lookup).hasNoAnswer()) unanswered.insert(lookupIn(lookup).key);
}

void FilterRebuild::admit(InAddress* address, InFilterEntry* entry) {
    if (inFilterEntryHasAddressVersion(entry) && inFilterEntryAddressVersion(entry) != inAddressVersion(address))
        return;
    rules.push_back({address, inFilterEntryAddressMatchingBits(entry)});
}

std::vector<FilterRule> FilterRebuild::finish() const {
    std::vector<FilterRule> distinct;
    std::set<Ref<PbString>> texts;
    for (const FilterRule& rule : rules) {
        Ref<PbString> text = pbStringCreateFromFormatCstr("%o/%i", -1, inAddressObj(rule.address), rule.matchingBits);
        if (texts.insert(text).second) distinct.push_back(rule);
    }

    Ref<PbStore> shown = pbStoreCreateArray();
    for (PbString* text : texts) pbStoreAppendValue(&shown, text);
    tr::set(trace, "inFilterAddresses", shown);
    return distinct;
}
}  // namespace in
