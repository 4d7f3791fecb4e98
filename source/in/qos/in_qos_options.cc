/*
 * Holds a QoS profile and three markings, and converts them to and from a store. A marking is a
 * pb::Setting, whose value follows the profile until it is set explicitly; choosing a profile
 * writes a row of the table below into the three defaults. Restoring applies the profile first and
 * then the stored markings on top.
 */
#include "in/qos/in_qos_options.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"

struct InQosOptions : pb::Object<InQosOptions, in___sort_IN_QOS_OPTIONS> {
    int64_t defaults = IN_QOS_DEFAULTS_NONE;
    // These start values repeat the first row of profiles, because creation does not apply a
    // profile; change both together.
    pb::Setting<uint8_t> layer3Tos{0};
    pb::Setting<int64_t> layer2Pcp{IN_QOS_LAYER2_PCP_BEST_EFFORT};
    pb::Setting<int64_t> windowsTrafficType{IN_QOS_WINDOWS_TRAFFIC_TYPE_BEST_EFFORT};

    auto operator<=>(const InQosOptions&) const = default;
};

PB_DEFINE_TYPE(InQosOptions, inQosOptions, in, IN_QOS_OPTIONS);

namespace {
struct Profile {
    // The DSCP is the upper six bits: 0xB8 >> 2 is 46, and 0xA0 >> 2 is 40.
    uint8_t layer3Tos;
    int64_t layer2Pcp;
    int64_t windowsTrafficType;
};

// In the order of IN_QOS_DEFAULTS_*: none, IPC, voice, signaling.
constexpr Profile profiles[] = {
    {0x00, IN_QOS_LAYER2_PCP_BEST_EFFORT, IN_QOS_WINDOWS_TRAFFIC_TYPE_BEST_EFFORT},
    {0xA0, IN_QOS_LAYER2_PCP_EXCELLENT_EFFORT, IN_QOS_WINDOWS_TRAFFIC_TYPE_EXCELLENT_EFFORT},
    {0xB8, IN_QOS_LAYER2_PCP_VOICE, IN_QOS_WINDOWS_TRAFFIC_TYPE_VOICE},
    {0xA0, IN_QOS_LAYER2_PCP_EXCELLENT_EFFORT, IN_QOS_WINDOWS_TRAFFIC_TYPE_EXCELLENT_EFFORT},
};
}  // namespace

New<InQosOptions> inQosOptionsCreate() { return pb::make<InQosOptions>(); }

New<InQosOptions> inQosOptionsCreateFrom(InQosOptions* source) {
    PB_CHECK( source );
    return pb::make<InQosOptions>(*source);
}

static New<PbString> tosToString(uint8_t tos) { return pbStringCreateFromFormatCstr("0x%02!16i", -1, int64_t(tos)); }

New<PbStore> inQosOptionsStore(InQosOptions* opt, int includeDefaults) {
    PB_CHECK( opt );
    Ref<PbStore> store = pbStoreCreate();
    // The profile is written whatever includeDefaults says, since the settings left out depend on
    // it when restored.
    pb::put(&store, "defaults", opt->defaults, inQosDefaultsToString);
    pb::put(&store, "layer3Tos", opt->layer3Tos, includeDefaults, tosToString);
    pb::put(&store, "layer2Pcp", opt->layer2Pcp, includeDefaults, inQosLayer2PcpToString);
    pb::put(&store, "windowsTrafficType", opt->windowsTrafficType, includeDefaults, inQosWindowsTrafficTypeToString);
    return store;
}

New<InQosOptions> inQosOptionsRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<InQosOptions> opt = inQosOptionsCreate();
    int64_t defaults = IN_QOS_DEFAULTS_NONE;
    pb::restore(store, "defaults", defaults, inQosDefaultsFromString);
    inQosOptionsSetDefaults(&opt, defaults);

    // -1 means that nothing was taken; 0 cannot mark that, being a valid byte. The range test
    // comes before the cast, which would turn 256 into 0.
    int64_t tos = -1;
    pb::take(store, "layer3Tos", tos, [](int64_t value) { return value >= 0 && value <= UINT8_MAX; });
    if (tos != -1) opt->layer3Tos = uint8_t(tos);
    pb::restore(store, "layer2Pcp", opt->layer2Pcp, inQosLayer2PcpFromString);
    pb::restore(store, "windowsTrafficType", opt->windowsTrafficType, inQosWindowsTrafficTypeFromString);
    return opt;
}

PB_GET(inQosOptions, opt, Defaults, defaults);

void inQosOptionsSetDefaults(Ref<InQosOptions>* opt, int64_t dflt) {
    // The value indexes profiles, so the check has to come first: the table has rows 0 to 3.
    PB_CHECK( IN_QOS_DEFAULTS_OK( dflt ) );
    InQosOptions& edited = PB_EDIT( opt );
    edited.defaults = dflt;
    // setDefault leaves an explicit value alone: with layer3Tos set to 0x20, a change to the voice
    // profile moves a layer2Pcp that is at its default, but layer3Tos stays 0x20.
    edited.layer3Tos.setDefault(profiles[dflt].layer3Tos);
    edited.layer2Pcp.setDefault(profiles[dflt].layer2Pcp);
    edited.windowsTrafficType.setDefault(profiles[dflt].windowsTrafficType);
}

PB_SETTING(inQosOptions, opt, Layer3Tos, layer3Tos, tos);
PB_SETTING(inQosOptions, opt, Layer2Pcp, layer2Pcp, pcp, IN_QOS_LAYER2_PCP_OK( pcp ));
PB_SETTING(inQosOptions, opt, WindowsTrafficType, windowsTrafficType, tt, IN_QOS_WINDOWS_TRAFFIC_TYPE_OK( tt ));
