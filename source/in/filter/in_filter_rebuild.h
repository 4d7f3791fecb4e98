// One rebuild of a filter's list: it turns the entries into rules, with the lookups that they need. Destroying it drops
// the lookups under way. One thread at a time may call.
#pragma once
#include <set>
#include "in/filter/in_filter_list.h"
#include "in/filter/in_filter_options.h"
#include "in/stack/in_stack.h"
#include "tr/tr_stream.h"

namespace in {
class FilterRebuild {
public:
    // Starts the lookups. Without a stack there are none.
    FilterRebuild(InFilterOptions* options, InStack* optionalStack, TrAnchor* anchor);

    // Takes the answers that have come. Returns true when none is missing.
    bool collect();

    const std::vector<FilterRule>& rulesSoFar() const { return rules; }

    // The names about which DNS has told nothing, so that it is worth asking again soon.
    const std::set<Ref<PbObj>>& unansweredNames() const { return unanswered; }

    // Whether the entries name hosts, and DNS has told the address of none.
    bool lacksEveryHost() const { return isEveryHostMissing; }

    // The rules that were found, each once.
    std::vector<FilterRule> finish() const;

private:
    template <class Lookup> struct Pending {
        Ref<Lookup> lookup;
        Ref<InFilterEntry> entry;
    };

    Ref<TrStream> trace = tr::stream("in___FilterImpRebuild()");
    Ref<InStack> stack;
    std::vector<Pending<InDnsQuerySrvImp>> srvLookups;
    std::vector<Pending<InDnsQueryAddressesImp>> addressLookups;
    std::vector<FilterRule> rules;
    std::set<Ref<PbObj>> unanswered;
    bool isEveryHostMissing = false;

    void start(InFilterEntry* entry);
    void askForAddresses(PbString* name, InFilterEntry* entry);
    void askForSrv(PbString* name, InFilterEntry* entry);
    bool collectSrv(const Pending<InDnsQuerySrvImp>& pending);
    bool collectAddresses(const Pending<InDnsQueryAddressesImp>& pending);
    void noteIfUnanswered(PbObj* lookup);
    void admit(InAddress* address, InFilterEntry* entry);
};
}  // namespace in
