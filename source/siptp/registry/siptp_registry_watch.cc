// Finds the connections whose peer is gone without a word. Only the peer's system can tell them from those of a silent
// phone, and each question wakes the phone's radio. So the peers are left alone while there is room.
#include "siptp/registry/siptp_registry.h"

// In milliseconds.
constexpr int64_t timeBetweenRounds = 1000;
constexpr int64_t timeToFindLostPeers = 6000;
constexpr int64_t timeAfterShortage = 60'000;

// Places are short when nine tenths are taken. UDP flows don't count, since any connection can have theirs.
void SiptpComponentFlows::watchIfPlacesAreShort() {
    int64_t maxFlows = siptpOptionsMaxFlows(configuration.options);
    if (maxFlows <= 0 || 10 * (table.size() - table.count(siptp::UdpFlow)) < 9 * maxFlows) return;
    lastShortage = pbTimestamp();
    if (std::exchange(isWatching, true)) return;
    watchBegin = lastShortage;
    pbProcessSchedule(watcher);
}

int64_t SiptpComponentFlows::placesForNewcomers() const {
    // Right after our start, when everybody returns at once, nobody can be lost yet.
    bool hadJustStarted = watchBegin < creationTime + timeToFindLostPeers;
    int64_t maxFlows = siptpOptionsMaxFlows(configuration.options);
    if (maxFlows == -1 || hadJustStarted || pbTimestamp() >= watchBegin + timeToFindLostPeers) return PB_INT_MAX;
    int64_t toBeHad = table.count(siptp::ClosingFlow) + table.count(siptp::UdpFlow) + table.lostCount();
    return maxFlows - table.size() + toBeHad - proposalsAway;
}

// Each run looks at the next few hundred connections. When places are no longer short, a round ends the watch over all
// whose peer answers. Further rounds follow until the others have answered, too, or their connections have ended.
void SiptpComponentFlows::watchPeers() {
    std::vector<Ref<SiptpFlowImp>> next;
    bool areWatched;
    bool isAnotherRoundDue;
    {
        pb::Guard guard(monitor);
        if (lastWatched == siptp::ConnectionKey()) {
            watchIfPlacesAreShort();
            isWatching = pbTimestamp() < lastShortage + timeAfterShortage;
        }
        areWatched = isWatching;
        next = table.takeConnectionsBehind(lastWatched);
        if (next.empty()) lastWatched = {};
        noteChangedFlows();
        isAnotherRoundDue = areWatched || table.lostCount() > 0;
    }
    for (SiptpFlowImp* imp : next) imp->watchPeer(areWatched);
    if (!next.empty()) pbProcessSchedule(watcher);
    else if (isAnotherRoundDue) pbTimerSchedule(watchTimer, timeBetweenRounds);
}
