#include "siptp/base/siptp_options.h"
#include "cs/object/cs_object_record.h"
#include "pb/base/store/pb_store_fields.h"
#include "pb/object/pb_record.h"
#include "sipsn/sipsn.h"

static bool isLimitOrAbsent(int64_t limit) { return limit >= -1; }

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

    void eachField(auto with) {
        with("flags", flags, siptpFlagsToString, siptpFlagsFromString);
        with("inStackName", inStackName, csObjectRecordNameOk);
        with("inQosStackName", inQosStackName, csObjectRecordNameOk);
        with("inMapStackName", inMapStackName, csObjectRecordNameOk);
        with("inFilterName", inFilterName, csObjectRecordNameOk);
        with("insStackName", insStackName, csObjectRecordNameOk);
        with("inwsStackName", inwsStackName, csObjectRecordNameOk);
        with("port", port, sipsnPortOk);
        with("tlsPort", tlsPort, sipsnPortOk);
        with("overrideHost", overrideHost, sipsnHostOk);
        with("rfc3581Outgoing", rfc3581Outgoing);
        with("rfc3581Incoming", rfc3581Incoming);
        with("sendUdpMaxMessageSize", sendUdpMaxMessageSize, isLimitOrAbsent);
        with("sendUdpMtuCeiling", sendUdpMtuCeiling, isLimitOrAbsent);
        with("receiveMaxMessageSize", receiveMaxMessageSize, isLimitOrAbsent);
        with("flowChangeResponseIdentity", flowChangeResponseIdentity, siptpFlowChangeResponseToString,
             siptpFlowChangeResponseFromString);
        with("flowChangeResponseTrust", flowChangeResponseTrust, siptpFlowChangeResponseToString,
             siptpFlowChangeResponseFromString);
        with("flowMinIdleTime", flowMinIdleTime, isLimitOrAbsent);
        with("flowMaxIdleTime", flowMaxIdleTime, isLimitOrAbsent);
        with("flowMaxTerminateDesiredTime", flowMaxTerminateDesiredTime, isLimitOrAbsent);
        with("maxFlows", maxFlows, isLimitOrAbsent);
        with("maxReceiveQueueLength", maxReceiveQueueLength, isLimitOrAbsent);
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
    Ref<PbStore> store = pb::storeFields(opt, includeDefaults);
    if (includeDefaults || opt->defaults != SIPTP_DEFAULTS_STANDARD)
        pb::put(&store, "defaults", opt->defaults, siptpDefaultsToString);
    return store;
}

New<SiptpOptions> siptpOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SiptpOptions> opt = siptpOptionsCreate();
    int64_t dflt = SIPTP_DEFAULTS_STANDARD;
    pb::restore(store, "defaults", dflt, siptpDefaultsFromString);
    opt->setDefaults(dflt);
    return pb::restoreFields(store, opt);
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
