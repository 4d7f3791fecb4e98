// One rebuild of a filter's list: it turns the entries into rules, with the lookups that they need. Destroying it drops
// the queries under way. One thread at a time may call.
#pragma once
#include <deque>
#include "in/filter/in_filter_list.h"
#include "in/filter/in_filter_options.h"
#include "in/query/in_dns_query_addresses.h"
#include "in/query/in_dns_query_srv.h"
#include "tr/tr_stream.h"

namespace in {
class FilterRebuild {
public:
    // Starts the lookups. Without a stack there are none.
    FilterRebuild(InFilterOptions* options, InStack* optionalStack, TrAnchor* anchor);

    // Takes the answers that have come. Returns true when none is missing; otherwise the signalable is signalled when
    // it is worth calling again.
    bool collect(PbSignalable* signalable);

    // The rules that were found, each once.
    std::vector<FilterRule> finish() const;

private:
    template <class Query> struct Pending {
        Ref<Query> query;
        Ref<InFilterEntry> entry;
    };

    Ref<TrStream> trace = trStreamCreateCstr("in___FilterImpRebuild()", -1);
    Ref<InStack> stack;
    std::deque<Pending<InDnsQuerySrv>> srvQueries;
    std::deque<Pending<InDnsQueryAddresses>> addressQueries;
    std::vector<FilterRule> rules;

    void start(InFilterEntry* entry);
    void askForAddresses(PbString* name, InFilterEntry* entry);
    void askForSrv(PbString* name, InFilterEntry* entry);
    bool collectSrv(PbSignalable* signalable);
    bool collectAddresses(PbSignalable* signalable);
    void admit(InAddress* address, InFilterEntry* entry);
};
}  // namespace in
