#include "siptp/base/siptp_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store.h"
#include "pb/object/pb_record.h"
#include "sipsn/sipsn.h"

struct SiptpOptions : pb::Object<SiptpOptions, siptp___sort_SIPTP_OPTIONS> {
    int64_t defaults = SIPTP_DEFAULTS_STANDARD;
    pb::Setting<int64_t> flags{0};
    Ref<InStack> inStack;
    Ref<PbString> inStackName;
    Ref<InQosStack> inQosStack;
    Ref<PbString> inQosStackName;
    Ref<InMapStack> inMapStack;
    Ref<PbString> inMapStackName;
    Ref<InFilter> inFilter;
    Ref<PbString> inFilterName;
    Ref<InsStack> insStack;
    Ref<PbString> insStackName;
    Ref<InwsStack> inwsStack;
    Ref<PbString> inwsStackName;
    pb::Setting<int64_t> port{5060};
    pb::Setting<int64_t> tlsPort{5061};
    Ref<PbString> overrideHost;
    pb::Setting<bool> rfc3581Outgoing{false};
    pb::Setting<bool> rfc3581Incoming{false};
    pb::Setting<int64_t> sendUdpMaxMessageSize{-1};
    pb::Setting<int64_t> sendUdpMtuCeiling{200};
    pb::Setting<int64_t> receiveMaxMessageSize{-1};
    pb::Setting<int64_t> flowChangeResponseIdentity{0};
    pb::Setting<int64_t> flowChangeResponseTrust{0};
    pb::Setting<int64_t> flowMinIdleTime{800};
    pb::Setting<int64_t> flowMaxIdleTime{0};
    pb::Setting<int64_t> flowMaxTerminateDesiredTime{64000};
    pb::Setting<int64_t> maxFlows{-1};
    pb::Setting<int64_t> maxReceiveQueueLength{-1};

    SiptpOptions() { setDefaults(SIPTP_DEFAULTS_STANDARD); }

    void setDefaults(int64_t dflt) {
        siptp::Defaults values = siptp::defaultsOf(dflt);
        defaults = dflt;
        flags.setDefault(values.flags);
        flowChangeResponseIdentity.setDefault(values.flowChangeResponse);
        flowChangeResponseTrust.setDefault(values.flowChangeResponse);
        flowMaxIdleTime.setDefault(values.flowMaxIdleTime);
    }

    auto operator<=>(const SiptpOptions&) const = default;
};

PB_DEFINE_TYPE(SiptpOptions, siptpOptions, siptp, SIPTP_OPTIONS);

New<SiptpOptions> siptpOptionsCreate() { return pb::make<SiptpOptions>(); }

New<SiptpOptions> siptpOptionsCreateFrom(SiptpOptions* source) {
    PB_CHECK( source );
    return pb::make<SiptpOptions>(*source);
}

New<PbStore> siptpOptionsStore(SiptpOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    if (includeDefaults || opt->defaults != SIPTP_DEFAULTS_STANDARD)
        pb::put(&store, "defaults", opt->defaults, siptpDefaultsToString);
    pb::put(&store, "flags", opt->flags, includeDefaults, siptpFlagsToString);
    pb::put(&store, "inStackName", opt->inStackName);
    pb::put(&store, "inQosStackName", opt->inQosStackName);
    pb::put(&store, "inMapStackName", opt->inMapStackName);
    pb::put(&store, "inFilterName", opt->inFilterName);
    pb::put(&store, "insStackName", opt->insStackName);
    pb::put(&store, "inwsStackName", opt->inwsStackName);
    pb::put(&store, "port", opt->port, includeDefaults);
    pb::put(&store, "tlsPort", opt->tlsPort, includeDefaults);
    pb::put(&store, "overrideHost", opt->overrideHost);
    pb::put(&store, "rfc3581Outgoing", opt->rfc3581Outgoing, includeDefaults);
    pb::put(&store, "rfc3581Incoming", opt->rfc3581Incoming, includeDefaults);
    pb::put(&store, "sendUdpMaxMessageSize", opt->sendUdpMaxMessageSize, includeDefaults);
    pb::put(&store, "sendUdpMtuCeiling", opt->sendUdpMtuCeiling, includeDefaults);
    pb::put(&store, "receiveMaxMessageSize", opt->receiveMaxMessageSize, includeDefaults);
    pb::put(&store, "flowChangeResponseIdentity", opt->flowChangeResponseIdentity, includeDefaults,
            siptpFlowChangeResponseToString);
    pb::put(&store, "flowChangeResponseTrust", opt->flowChangeResponseTrust, includeDefaults,
            siptpFlowChangeResponseToString);
    pb::put(&store, "flowMinIdleTime", opt->flowMinIdleTime, includeDefaults);
    pb::put(&store, "flowMaxIdleTime", opt->flowMaxIdleTime, includeDefaults);
    pb::put(&store, "flowMaxTerminateDesiredTime", opt->flowMaxTerminateDesiredTime, includeDefaults);
    pb::put(&store, "maxFlows", opt->maxFlows, includeDefaults);
    pb::put(&store, "maxReceiveQueueLength", opt->maxReceiveQueueLength, includeDefaults);
    return store;
}

static bool isLimitOrAbsent(int64_t limit) { return limit >= -1; }

New<SiptpOptions> siptpOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SiptpOptions> opt = siptpOptionsCreate();
    int64_t dflt = SIPTP_DEFAULTS_STANDARD;
    pb::restore(store, "defaults", dflt, siptpDefaultsFromString);
    opt->setDefaults(dflt);
    pb::restore(store, "flags", opt->flags, siptpFlagsFromString);
    pb::take(store, "inStackName", opt->inStackName, csObjectRecordNameOk);
    pb::take(store, "inQosStackName", opt->inQosStackName, csObjectRecordNameOk);
    pb::take(store, "inMapStackName", opt->inMapStackName, csObjectRecordNameOk);
    pb::take(store, "inFilterName", opt->inFilterName, csObjectRecordNameOk);
    pb::take(store, "insStackName", opt->insStackName, csObjectRecordNameOk);
    pb::take(store, "inwsStackName", opt->inwsStackName, csObjectRecordNameOk);
    pb::take(store, "port", opt->port, sipsnPortOk);
    pb::take(store, "tlsPort", opt->tlsPort, sipsnPortOk);
    pb::take(store, "overrideHost", opt->overrideHost, sipsnHostOk);
    pb::take(store, "rfc3581Outgoing", opt->rfc3581Outgoing);
    pb::take(store, "rfc3581Incoming", opt->rfc3581Incoming);
    pb::take(store, "sendUdpMaxMessageSize", opt->sendUdpMaxMessageSize, isLimitOrAbsent);
    pb::take(store, "sendUdpMtuCeiling", opt->sendUdpMtuCeiling, isLimitOrAbsent);
    pb::take(store, "receiveMaxMessageSize", opt->receiveMaxMessageSize, isLimitOrAbsent);
    pb::restore(store, "flowChangeResponseIdentity", opt->flowChangeResponseIdentity,
                siptpFlowChangeResponseFromString);
    pb::restore(store, "flowChangeResponseTrust", opt->flowChangeResponseTrust, siptpFlowChangeResponseFromString);
    pb::take(store, "flowMinIdleTime", opt->flowMinIdleTime, isLimitOrAbsent);
    pb::take(store, "flowMaxIdleTime", opt->flowMaxIdleTime, isLimitOrAbsent);
    pb::take(store, "flowMaxTerminateDesiredTime", opt->flowMaxTerminateDesiredTime, isLimitOrAbsent);
    pb::take(store, "maxFlows", opt->maxFlows, isLimitOrAbsent);
    pb::take(store, "maxReceiveQueueLength", opt->maxReceiveQueueLength, isLimitOrAbsent);
    return opt;
}

PB_GET(siptpOptions, opt, Defaults, defaults);

void siptpOptionsSetDefaults(Ref<SiptpOptions>* opt, int64_t dflt) {
    PB_CHECK( SIPTP_DEFAULTS_OK( dflt ) );
    PB_EDIT( opt ).setDefaults(dflt);
}

PB_GET(siptpOptions, opt, Flags, flags);
PB_DEFAULT(siptpOptions, opt, Flags, flags);

void siptpOptionsSetFlags(Ref<SiptpOptions>* opt, int64_t flags) { PB_EDIT( opt ).flags = siptpFlagsNormalize(flags); }

PB_OPTIONAL(siptpOptions, opt, InStack, inStack, inStack, inStack);
PB_OPTIONAL(siptpOptions, opt, InStackName, inStackName, inStackName, csObjectRecordNameOk( inStackName ));
PB_OPTIONAL(siptpOptions, opt, InQosStack, inQosStack, inQosStack, inQosStack);
PB_OPTIONAL(siptpOptions, opt, InQosStackName, inQosStackName, inQosStackName, csObjectRecordNameOk( inQosStackName ));
PB_OPTIONAL(siptpOptions, opt, InMapStack, inMapStack, inMapStack, inMapStack);
PB_OPTIONAL(siptpOptions, opt, InMapStackName, inMapStackName, inMapStackName, csObjectRecordNameOk( inMapStackName ));
PB_OPTIONAL(siptpOptions, opt, InFilter, inFilter, inFilter, inFilter);
PB_OPTIONAL(siptpOptions, opt, InFilterName, inFilterName, inFilterName, csObjectRecordNameOk( inFilterName ));
PB_OPTIONAL(siptpOptions, opt, InsStack, insStack, insStack, insStack);
PB_OPTIONAL(siptpOptions, opt, InsStackName, insStackName, insStackName, csObjectRecordNameOk( insStackName ));
PB_OPTIONAL(siptpOptions, opt, InwsStack, inwsStack, inwsStack, inwsStack);
PB_OPTIONAL(siptpOptions, opt, InwsStackName, inwsStackName, inwsStackName, csObjectRecordNameOk( inwsStackName ));

PB_SETTING(siptpOptions, opt, Port, port, port, sipsnPortOk( port ));
PB_SETTING(siptpOptions, opt, TlsPort, tlsPort, port, sipsnPortOk( port ));
PB_OPTIONAL(siptpOptions, opt, OverrideHost, overrideHost, host, sipsnHostOk( host ));
PB_SETTING(siptpOptions, opt, Rfc3581Outgoing, rfc3581Outgoing, rfc3581Outgoing);
PB_SETTING(siptpOptions, opt, Rfc3581Incoming, rfc3581Incoming, rfc3581Incoming);
PB_SETTING(siptpOptions, opt, FlowChangeResponseIdentity, flowChangeResponseIdentity, resp,
           SIPTP_FLOW_CHANGE_RESPONSE_OK( resp ));
PB_SETTING(siptpOptions, opt, FlowChangeResponseTrust, flowChangeResponseTrust, resp,
           SIPTP_FLOW_CHANGE_RESPONSE_OK( resp ));

PB_LIMIT(siptpOptions, opt, SendUdpMaxMessageSize, sendUdpMaxMessageSize, sendUdpMaxMessageSize,
         sendUdpMaxMessageSize >= 0);
PB_LIMIT(siptpOptions, opt, SendUdpMtuCeiling, sendUdpMtuCeiling, sendUdpMtuCeiling, sendUdpMtuCeiling >= 0);
PB_LIMIT(siptpOptions, opt, ReceiveMaxMessageSize, receiveMaxMessageSize, receiveMaxMessageSize,
         receiveMaxMessageSize >= 0);
PB_LIMIT(siptpOptions, opt, FlowMinIdleTime, flowMinIdleTime, milliseconds, milliseconds >= 0);
PB_LIMIT(siptpOptions, opt, FlowMaxIdleTime, flowMaxIdleTime, milliseconds, milliseconds >= 0);
PB_LIMIT(siptpOptions, opt, FlowMaxTerminateDesiredTime, flowMaxTerminateDesiredTime, milliseconds, milliseconds >= 0);
PB_LIMIT(siptpOptions, opt, MaxFlows, maxFlows, maxFlows, maxFlows >= 0);
PB_LIMIT(siptpOptions, opt, MaxReceiveQueueLength, maxReceiveQueueLength, maxReceiveQueueLength,
         maxReceiveQueueLength >= 0);
