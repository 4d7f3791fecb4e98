#include "in/endpoint/in_tcp_options.h"
#include "pb/base/store/pb_store.h"

struct InTcpOptions : pb::Object<InTcpOptions, in___sort_IN_TCP_OPTIONS> {
    Ref<InTcpPortRange> portRange;
    pb::Setting<bool> blacklistEnabled{false};
    pb::Setting<int64_t> blacklistTimeout{120000};
    pb::Setting<int64_t> blacklistGranularity{15000};
    pb::Setting<bool> keepAliveEnabled{false};
    pb::Setting<int64_t> keepAliveTime{30000};

    auto operator<=>(const InTcpOptions&) const = default;
};

PB_DEFINE_TYPE(InTcpOptions, inTcpOptions, in, IN_TCP_OPTIONS);

New<InTcpOptions> inTcpOptionsCreate() { return pb::make<InTcpOptions>(); }

New<InTcpOptions> inTcpOptionsCreateFrom(InTcpOptions* source) {
    PB_CHECK( source );
    return pb::make<InTcpOptions>(*source);
}

New<PbStore> inTcpOptionsStore(InTcpOptions* opt, int storeAll) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "portRange", opt->portRange, inTcpPortRangeStore);
    pb::put(&store, "blacklistEnabled", opt->blacklistEnabled, storeAll);
    pb::put(&store, "blacklistTimeout", opt->blacklistTimeout, storeAll);
    pb::put(&store, "blacklistGranularity", opt->blacklistGranularity, storeAll);
    pb::put(&store, "keepAliveEnabled", opt->keepAliveEnabled, storeAll);
    pb::put(&store, "keepAliveTime", opt->keepAliveTime, storeAll);
    return store;
}

New<InTcpOptions> inTcpOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InTcpOptions> opt = inTcpOptionsCreate();
    auto isPositive = [](int64_t milliseconds) { return milliseconds > 0; };
    pb::restore(store, "portRange", opt->portRange, inTcpPortRangeTryRestore);
    pb::take(store, "blacklistEnabled", opt->blacklistEnabled);
    pb::take(store, "blacklistTimeout", opt->blacklistTimeout, isPositive);
    pb::take(store, "blacklistGranularity", opt->blacklistGranularity, isPositive);
    pb::take(store, "keepAliveEnabled", opt->keepAliveEnabled);
    pb::take(store, "keepAliveTime", opt->keepAliveTime, isPositive);
    return opt;
}

PB_OPTIONAL(inTcpOptions, opt, PortRange, portRange, range, range);
PB_SETTING(inTcpOptions, opt, BlacklistEnabled, blacklistEnabled, enabled);
PB_SETTING(inTcpOptions, opt, BlacklistTimeout, blacklistTimeout, timeout, timeout > 0);
PB_SETTING(inTcpOptions, opt, BlacklistGranularity, blacklistGranularity, granularity, granularity > 0);
PB_SETTING(inTcpOptions, opt, KeepAliveEnabled, keepAliveEnabled, enabled);
PB_SETTING(inTcpOptions, opt, KeepAliveTime, keepAliveTime, milliseconds, milliseconds > 0);
