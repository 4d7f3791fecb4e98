#include "in/map/in_map_stack_peer.h"
#include "pb/object/pb_record.h"

struct InMapStackPeer : pb::Object<InMapStackPeer, in___sort_IN_MAP_STACK_PEER> {
    Ref<PbObj> backend;
    InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc;
    InMapStackPeerTryWrapTcpChannelPeerFunc tryWrapTcpChannelPeerFunc;
    InMapStackPeerTryWrapTcpChannelListenerPeerFunc tryWrapTcpChannelListenerPeerFunc;
    InMapStackPeerTryWrapUdpChannelPeerFunc tryWrapUdpChannelPeerFunc;
};

PB_DEFINE_TYPE(InMapStackPeer, inMapStackPeer, in, IN_MAP_STACK_PEER);

New<InMapStackPeer> inMapStackPeerCreate(
    PbObj* backend, InPeerTraceCompleteAnchorFunc traceCompleteAnchorFunc,
    InMapStackPeerTryWrapTcpChannelPeerFunc tryWrapTcpChannelPeerFunc,
    InMapStackPeerTryWrapTcpChannelListenerPeerFunc tryWrapTcpChannelListenerPeerFunc,
    InMapStackPeerTryWrapUdpChannelPeerFunc tryWrapUdpChannelPeerFunc) {
    PB_CHECK( backend );
    PB_CHECK( traceCompleteAnchorFunc );
    PB_CHECK( tryWrapTcpChannelPeerFunc );
    PB_CHECK( tryWrapTcpChannelListenerPeerFunc );
    PB_CHECK( tryWrapUdpChannelPeerFunc );

    Ref<InMapStackPeer> peer = pb::make<InMapStackPeer>();
    peer->backend = backend;
    peer->traceCompleteAnchorFunc = traceCompleteAnchorFunc;
    peer->tryWrapTcpChannelPeerFunc = tryWrapTcpChannelPeerFunc;
    peer->tryWrapTcpChannelListenerPeerFunc = tryWrapTcpChannelListenerPeerFunc;
    peer->tryWrapUdpChannelPeerFunc = tryWrapUdpChannelPeerFunc;
    return peer;
}

PB_GET(inMapStackPeer, peer, Backend, backend);

void inMapStackPeerTraceCompleteAnchor(InMapStackPeer* peer, TrAnchor* anchor) {
    PB_CHECK( peer );
    peer->traceCompleteAnchorFunc(peer->backend, anchor);
}

New<InTcpChannelPeer> inMapStackPeerTryWrapTcpChannelPeer(InMapStackPeer* peer, InTcpChannelPeer* tcp,
                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( peer );
    PB_CHECK( tcp );
    return peer->tryWrapTcpChannelPeerFunc(peer->backend, tcp, optionalAnchor);
}

New<InTcpChannelListenerPeer> inMapStackPeerTryWrapTcpChannelListenerPeer(InMapStackPeer* peer,
                                                                          InTcpChannelListenerPeer* tclp,
                                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( peer );
    PB_CHECK( tclp );
    return peer->tryWrapTcpChannelListenerPeerFunc(peer->backend, tclp, optionalAnchor);
}

New<InUdpChannelPeer> inMapStackPeerTryWrapUdpChannelPeer(InMapStackPeer* peer, InUdpChannelPeer* ucp,
                                                          TrAnchor* optionalAnchor) {
    PB_CHECK( peer );
    PB_CHECK( ucp );
    return peer->tryWrapUdpChannelPeerFunc(peer->backend, ucp, optionalAnchor);
}
