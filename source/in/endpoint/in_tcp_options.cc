/*
 * Holds the TCP options with their built-in defaults and lets one list, eachField, serve both
 * storing and restoring. The setters end the process on a time of 0 or less, while restoring such
 * a time leaves the default in place.
 */
#include "in/endpoint/in_tcp_options.h"
#include "pb/base/store/pb_store_fields.h"

struct InTcpOptions : pb::Object<InTcpOptions, in___sort_IN_TCP_OPTIONS> {
    Ref<InTcpPortRange> portRange;
    pb::Setting<bool> blacklistEnabled{false};
    pb::Setting<int64_t> blacklistTimeout{120000};
    pb::Setting<int64_t> blacklistGranularity{15000};
    pb::Setting<bool> keepAliveEnabled{false};
    pb::Setting<int64_t> keepAliveTime{30000};

    // The strings are the keys in the store, so renaming one makes options stored earlier lose
    // that setting. A new setting has to be listed here too, or it is neither stored nor restored.
    void eachField(auto with) {
        auto isPositive = [](int64_t milliseconds) { return milliseconds > 0; };
        with("portRange", portRange, inTcpPortRangeStore, inTcpPortRangeTryRestore);
        with("blacklistEnabled", blacklistEnabled);
        // The same limit as in the setter below; the two must change together, or a time that can
        // be set could not be restored.
        with("blacklistTimeout", blacklistTimeout, isPositive);
        with("blacklistGranularity", blacklistGranularity, isPositive);
        with("keepAliveEnabled", keepAliveEnabled);
        with("keepAliveTime", keepAliveTime, isPositive);
    }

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
    return pb::storeFields(opt, storeAll);
}

New<InTcpOptions> inTcpOptionsRestore(PbStore* store) { return pb::restoreFields<InTcpOptions>(store); }

PB_OPTIONAL(inTcpOptions, opt, PortRange, portRange, range, range);
PB_SETTING(inTcpOptions, opt, BlacklistEnabled, blacklistEnabled, enabled);
PB_SETTING(inTcpOptions, opt, BlacklistTimeout, blacklistTimeout, timeout, timeout > 0);
PB_SETTING(inTcpOptions, opt, BlacklistGranularity, blacklistGranularity, granularity, granularity > 0);
PB_SETTING(inTcpOptions, opt, KeepAliveEnabled, keepAliveEnabled, enabled);
PB_SETTING(inTcpOptions, opt, KeepAliveTime, keepAliveTime, milliseconds, milliseconds > 0);
