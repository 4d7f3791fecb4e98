#include "in/endpoint/in_udp_options.h"
#include "pb/base/store/pb_store.h"

struct InUdpOptions : pb::Object<InUdpOptions, in___sort_IN_UDP_OPTIONS> {
    Ref<InUdpPortRange> portRange;

    auto operator<=>(const InUdpOptions&) const = default;
};

PB_DEFINE_TYPE(InUdpOptions, inUdpOptions, in, IN_UDP_OPTIONS);

New<InUdpOptions> inUdpOptionsCreate() { return pb::make<InUdpOptions>(); }

New<InUdpOptions> inUdpOptionsCreateFrom(InUdpOptions* source) {
    PB_CHECK( source );
    return pb::make<InUdpOptions>(*source);
}

New<PbStore> inUdpOptionsStore(InUdpOptions* opt) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "portRange", opt->portRange, inUdpPortRangeStore);
    return store;
}

New<InUdpOptions> inUdpOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InUdpOptions> opt = inUdpOptionsCreate();
    pb::restore(store, "portRange", opt->portRange, inUdpPortRangeTryRestore);
    return opt;
}

PB_OPTIONAL(inUdpOptions, opt, PortRange, portRange, range, range);
