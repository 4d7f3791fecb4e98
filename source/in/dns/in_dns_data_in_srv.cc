#include "in/dns/in_dns_data_in_srv.h"
#include <map>
#include <tuple>
#include <vector>
#include "in/dns/in_dns_unchecked.h"
#include "in/name/in_dns_idna.h"
#include "pb/base/value/pb_random.h"
#include "pb/object/pb_record.h"

struct InDnsDataInSrv : pb::Object<InDnsDataInSrv, in___sort_IN_DNS_DATA_IN_SRV> {
    int64_t priority = 0;
    int64_t weight = 0;
    int64_t port = 0;
    Ref<PbString> target;

    std::strong_ordering operator<=>(const InDnsDataInSrv& other) const {
        if (priority != other.priority) return other.priority <=> priority;
        return std::tie(weight, target, port) <=> std::tie(other.weight, other.target, other.port);
    }

    New<PbString> toString() const {
        return pbStringCreateFromFormatCstr("%i %i %i %s", -1, priority, weight, port, static_cast<PbString*>(target));
    }
};

PB_DEFINE_TYPE(InDnsDataInSrv, inDnsDataInSrv, in, IN_DNS_DATA_IN_SRV);

Ref<InDnsDataInSrv> in::unchecked::createSrv(int64_t priority, int64_t weight, int64_t port, PbString* optionalTarget) {
    Ref<InDnsDataInSrv> srv = pb::make<InDnsDataInSrv>();
    srv->priority = priority;
    srv->weight = weight;
    srv->port = port;
    srv->target = optionalTarget;
    return srv;
}

New<InDnsDataInSrv> inDnsDataInSrvCreate(int64_t priority, int64_t weight, int64_t port, PbString* optionalTarget) {
    PB_CHECK( priority >= 0 && priority <= 65535 );
    PB_CHECK( weight >= 0 && weight <= 65535 );
    PB_CHECK( port >= 0 && port <= 65535 );
    PB_CHECK( !optionalTarget || inDnsIdnaDomainNameOk( optionalTarget ) );
    return in::unchecked::createSrv(priority, weight, port, optionalTarget);
}

New<InDnsDataInSrv> inDnsDataInSrvCreateFrom(InDnsDataInSrv* source) {
    PB_CHECK( source );
    return pb::make<InDnsDataInSrv>(*source);
}

PB_FIELD(inDnsDataInSrv, srv, Priority, priority, priority, priority >= 0 && priority <= 65535);
PB_FIELD(inDnsDataInSrv, srv, Weight, weight, weight, weight >= 0 && weight <= 65535);
PB_FIELD(inDnsDataInSrv, srv, Port, port, port, port >= 0 && port <= 65535);
PB_OPTIONAL(inDnsDataInSrv, srv, Target, target, idn, inDnsIdnaDomainNameOk( idn ));

namespace {
// The records of one priority.
struct Group {
    std::vector<InDnsDataInSrv*> weighted;
    int64_t weightSum = 0;
    std::vector<InDnsDataInSrv*> weightless;

    void add(InDnsDataInSrv* srv) {
        (srv->weight > 0 ? weighted : weightless).push_back(srv);
        weightSum += srv->weight;
    }

    // The draw includes both 0 and the sum, as RFC 2782 has it.
    InDnsDataInSrv* drawWeighted() {
        int64_t rest = pbRandomNonNegativeIntRange(0, weightSum);
        auto drawn = weighted.begin();
        for (; rest > (*drawn)->weight; ++drawn) rest -= (*drawn)->weight;
        InDnsDataInSrv* srv = *drawn;
        weighted.erase(drawn);
        weightSum -= srv->weight;
        return srv;
    }

    InDnsDataInSrv* drawWeightless() {
        auto drawn = weightless.begin() + pbRandomNonNegativeIntRange(0, std::ssize(weightless) - 1);
        InDnsDataInSrv* srv = *drawn;
        weightless.erase(drawn);
        return srv;
    }
};
}  // namespace

New<PbVector> inDnsDataInSrvVectorOrder(PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, inDnsDataInSrvSort() ) );
    std::map<int64_t, Group> groups;
    for (InDnsDataInSrv* srv : pb::elements<InDnsDataInSrv>(vec)) groups[srv->priority].add(srv);

    Ref<PbVector> ordered = pbVectorCreate();
    for (auto& [priority, group] : groups) {
        while (!group.weighted.empty()) pbVectorAppendObj(&ordered, group.drawWeighted());
        while (!group.weightless.empty()) pbVectorAppendObj(&ordered, group.drawWeightless());
    }
    return ordered;
}
