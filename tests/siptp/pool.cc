#include <ctime>
#include "siptp/fixtures.h"

struct PoolTest : SiptpTest {
    Component component;
    Ref<SiptpFlowOwner> first = component.own(locationAt(SIPBN_TRANSPORT_UDP, 5071));
    Ref<SiptpFlowOwner> second = component.own(locationAt(SIPBN_TRANSPORT_UDP, 5072));
    Ref<SiptpPoolOwner> owner = siptpPoolOwnerCreate(nullptr);
    Ref<SiptpPool> pool = siptpPoolOwnerPool(owner);
};

// The remote ports of the flows.
static std::string portsOf(Ref<PbVector> flows) {
    std::string ports;
    for (SiptpFlow* flow : pb::elements<SiptpFlow>(flows))
        ports += std::to_string(siptpAddressPort(Ref(siptpFlowRemoteAddress(flow)))) + " ";
    return ports;
}

TEST_F(PoolTest, ListsEachFlowOnceAndTellsOfChanges) {
    siptpPoolOwnerSetFlow(owner, flowOf(second));
    siptpPoolOwnerSetFlow(owner, flowOf(first));
    Watch poolUpdate, ownerUpdate;
    siptpPoolUpdateAddSignalable(pool, poolUpdate);
    siptpPoolOwnerUpdateAddSignalable(owner, ownerUpdate);
    siptpPoolOwnerSetFlow(owner, flowOf(second));
    EXPECT_FALSE(poolUpdate.isTold());
    Ref<PbVector> snapshot = siptpPoolFlowsVector(pool);

    siptpPoolOwnerDelFlow(owner, flowOf(second));
    EXPECT_TRUE(poolUpdate.isTold());
    EXPECT_TRUE(ownerUpdate.isTold());
    EXPECT_FALSE(siptpPoolOwnerHasFlow(owner, flowOf(second)));
    EXPECT_EQ(portsOf(siptpPoolFlowsVector(pool)), "5071 ");
    EXPECT_EQ(portsOf(snapshot), "5072 5071 ");

    pbVectorAppendObj(&snapshot, siptpFlowObj(flowOf(second)));
    siptpPoolOwnerSetFlowsVector(owner, snapshot);
    EXPECT_EQ(portsOf(siptpPoolOwnerFlowsVector(owner)), "5072 5071 ");
    siptpPoolOwnerClearFlows(owner);
    EXPECT_FALSE(siptpPoolOwnerHasAnyFlow(owner));
}

TEST_F(PoolTest, DropsEndedFlowsAsLongAsItHasAnOwner) {
    siptpPoolOwnerSetFlow(owner, flowOf(first));
    siptpPoolOwnerSetFlow(owner, flowOf(second));
    siptpFlowOwnerTerminate(first);
    EXPECT_TRUE(eventually([&] { return portsOf(siptpPoolFlowsVector(pool)) == "5072 "; }));
    siptpPoolOwnerSetFlow(owner, flowOf(first));
    EXPECT_FALSE(siptpPoolOwnerHasFlow(owner, flowOf(first)));

    owner = nullptr;
    Watch update;
    siptpPoolUpdateAddSignalable(pool, update);
    siptpFlowOwnerTerminate(second);
    EXPECT_FALSE(update.wait(moment));
}

TEST_F(PoolTest, TakesThousandsOfFlows) {
    closeTrace();
    constexpr int count = 4000;
    std::vector<Ref<SiptpFlowOwner>> owners;
    for (int i = 0; i < count; ++i) owners.push_back(component.own(locationAt(SIPBN_TRANSPORT_UDP, 10'000 + i)));

    std::clock_t begin = std::clock();
    for (SiptpFlowOwner* flowOwner : owners) siptpPoolOwnerSetFlow(owner, flowOf(flowOwner));
    EXPECT_LT(std::clock() - begin, 10 * CLOCKS_PER_SEC);
    EXPECT_EQ(pbVectorLength(Ref(siptpPoolFlowsVector(pool))), count);
}

TEST_F(PoolTest, OffersItsFlowsToMessagesInTheOrderOfTheGroup) {
    Ref<SiptpPoolOwner> otherOwner = siptpPoolOwnerCreate(nullptr);
    siptpPoolOwnerSetFlow(owner, flowOf(first));
    siptpPoolOwnerSetFlow(otherOwner, flowOf(second));
    Ref<SiptpPoolGroup> group = siptpPoolGroupCreate();
    siptpPoolGroupAppendPool(&group, pool);
    siptpPoolGroupPrependPool(&group, Ref(siptpPoolOwnerPool(otherOwner)));
    Ref<SiptpPoolGroup> exclusive = group;
    siptpPoolGroupSetExclusive(&exclusive, true);

    auto portTakenWith = [&](SiptpPoolGroup* given) -> int64_t {
        Outgoing sent = component.send(requestTo("sip:127.0.0.1:5073"), {.poolGroup = given});
        return sent.isSent() ? siptpAddressPort(Ref(siptpFlowRemoteAddress(sent.flow()))) : -1;
    };
    EXPECT_EQ(portTakenWith(exclusive), 5072);
    otherOwner = nullptr;  // its flow stays listed
    siptpFlowOwnerTerminate(second);
    ASSERT_TRUE(ends(flowOf(second)));
    EXPECT_EQ(portTakenWith(exclusive), 5071);
    siptpPoolOwnerClearFlows(owner);
    EXPECT_EQ(portTakenWith(exclusive), -1);
    EXPECT_EQ(portTakenWith(group), 5073);
}
