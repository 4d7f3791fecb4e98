#include "cs/cs.h"
#include "in/fixtures.h"

TEST(QosOptions, FollowTheirProfileUnlessTheyAreSet) {
    const struct {
        int64_t profile, tos, pcp, trafficType;
    } cases[] = {
        {IN_QOS_DEFAULTS_IPC, 160, 2, 2},
        {IN_QOS_DEFAULTS_NONE, 0, 0, 0},
        {IN_QOS_DEFAULTS_SIGNALING, 160, 2, 2},
        {IN_QOS_DEFAULTS_VOICE, 184, 5, 4},
    };

    Ref<InQosOptions> following = inQosOptionsCreate(), fixed = following;
    inQosOptionsSetLayer3Tos(&fixed, 46);
    for (auto [profile, tos, pcp, trafficType] : cases) {
        inQosOptionsSetDefaults(&following, profile);
        EXPECT_EQ(inQosOptionsLayer3Tos(following), tos);
        EXPECT_EQ(inQosOptionsLayer2Pcp(following), pcp);
        EXPECT_EQ(inQosOptionsWindowsTrafficType(following), trafficType);
        inQosOptionsSetDefaults(&fixed, profile);
        EXPECT_EQ(inQosOptionsLayer3Tos(fixed), 46);
    }
    inQosOptionsSetLayer3TosDefault(&fixed);
    EXPECT_TRUE(inQosOptionsEquals(fixed, following));
    EXPECT_DEATH(inQosOptionsSetLayer2Pcp(&fixed, 8), "IN_QOS_LAYER2_PCP_OK\\( pcp \\)");
}

TEST(QosOptions, AreStored) {
    const struct {
        const char* given;
        bool includeDefaults;
        const char* stored;
    } cases[] = {
        {"defaults IN_QOS_DEFAULTS_VOICE", false, "defaults IN_QOS_DEFAULTS_VOICE"},
        {"defaults IN_QOS_DEFAULTS_VOICE", true,
         "defaults IN_QOS_DEFAULTS_VOICE; layer3Tos \"0xb8\"; layer2Pcp IN_QOS_LAYER2_PCP_VOICE;"
         "windowsTrafficType IN_QOS_WINDOWS_TRAFFIC_TYPE_VOICE"},
        {"layer3Tos \"0x0E\"; layer2Pcp 7; windowsTrafficType 5", false,
         "defaults IN_QOS_DEFAULTS_NONE; layer3Tos \"0x0e\"; layer2Pcp IN_QOS_LAYER2_PCP_NETWORK_CONTROL;"
         "windowsTrafficType IN_QOS_WINDOWS_TRAFFIC_TYPE_CONTROL"},
        {"defaults 4; layer3Tos 256; layer2Pcp 8; windowsTrafficType 6", false, "defaults IN_QOS_DEFAULTS_NONE"},
        {"layer3Tos -1", false, "defaults IN_QOS_DEFAULTS_NONE"},
    };

    for (auto [given, includeDefaults, stored] : cases)
        EXPECT_EQ(shown(Ref(csSortNormalizeConfig(inQosStackSort(), store(given), includeDefaults, PB_FALSE))),
                  shown(store(stored)));
}

TEST(QosStack, TellsOnlyOfOtherOptions) {
    Ref<PbObj> stack = csObjectTryCreateBySortName(text("IN_QOS_STACK"), store("layer3Tos 46"), nullptr);
    Watch change;
    in___QosStackConfigurationAddSignalable(inQosStackFrom(stack), change);
    csObjectSetConfig(stack, store("layer3Tos 46"));
    EXPECT_FALSE(change.isTold());
    csObjectSetConfig(stack, store("layer3Tos 47"));
    EXPECT_TRUE(change.isTold());

    Ref<InQosOptions> options = inQosOptionsCreate();
    in___QosStackConfiguration(inQosStackFrom(stack), &options);
    EXPECT_EQ(inQosOptionsLayer3Tos(options), 47);
}
