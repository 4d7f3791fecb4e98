#include "in/channel/in_channel_parts.h"

namespace in {
ChannelParts::ChannelParts(const char* traceName, InStack* stack, InQosStack* qosStack, InMapStack* mapStack,
                           InFilter* filter, TrAnchor* optionalAnchor)
    : trace(tr::stream(traceName, optionalAnchor)),
      stack(stack),
      qosStack(qosStack),
      mapStack(mapStack),
      filter(filter) {
    inStackTraceCompleteAnchor(stack, tr::anchor(trace, TR_ANCHOR_ON));
    if (qosStack) inQosStackTraceCompleteAnchor(qosStack, tr::anchor(trace, TR_ANCHOR_USES));
    if (mapStack) inMapStackTraceCompleteAnchor(mapStack, tr::anchor(trace, TR_ANCHOR_USES));
    if (filter) inFilterTraceCompleteAnchor(filter, tr::anchor(trace, TR_ANCHOR_USES));
}

template <class Peer>
static bool tryWrapWith(const ChannelParts& parts, Ref<Peer>& peer, const char* function,
                        New<Peer> (*wrap)(InMapStackPeer*, Peer*, TrAnchor*), const char* wrapFunction) {
    if (!parts.mapStack) return true;
    Ref<InMapStackPeer> mapPeer = inMapStackPeer(parts.mapStack);
    if (!mapPeer) {
        tr::fail(parts.trace, "[%lc()] inMapStackPeer(): null", function);
        return false;
    }

    peer = wrap(mapPeer, peer, tr::anchor(parts.trace, TR_ANCHOR_IS));
    if (!peer) tr::fail(parts.trace, "[%lc()] %lc(): null", function, wrapFunction);
    return peer != nullptr;
}

bool ChannelParts::tryWrap(Ref<InTcpChannelPeer>& peer, const char* function) const {
    return tryWrapWith(*this, peer, function, inMapStackPeerTryWrapTcpChannelPeer,
                       "inMapStackPeerTryWrapTcpChannelPeer");
}

bool ChannelParts::tryWrap(Ref<InTcpChannelListenerPeer>& peer, const char* function) const {
    return tryWrapWith(*this, peer, function, inMapStackPeerTryWrapTcpChannelListenerPeer,
                       "inMapStackPeerTryWrapTcpChannelListenerPeer");
}

bool ChannelParts::tryWrap(Ref<InUdpChannelPeer>& peer, const char* function) const {
    return tryWrapWith(*this, peer, function, inMapStackPeerTryWrapUdpChannelPeer,
                       "inMapStackPeerTryWrapUdpChannelPeer");
}
}  // namespace in
