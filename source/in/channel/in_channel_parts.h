// What channels, listeners, proposals and multicast receivers have in common: their trace stream and the stacks and the
// filter that they were created with. None of it changes.
#pragma once
#include "in/filter/in_filter.h"
#include "in/map/in_map_stack.h"
#include "in/qos/in_qos_stack.h"
#include "in/stack/in_stack.h"
#include "pb/base/value/pb_buffer.h"
#include "tr/tr_anchor.h"
#include "tr/tr_stream.h"

namespace in {
struct ChannelParts {
    Ref<TrStream> trace;
    Ref<InStack> stack;
    Ref<InQosStack> qosStack;  // these three may be null
    Ref<InMapStack> mapStack;
    Ref<InFilter> filter;

    // Creates the stream, and links it with the caller's anchor and with each part.
    ChannelParts(const char* traceName, InStack* stack, InQosStack* qosStack, InMapStack* mapStack, InFilter* filter,
                 TrAnchor* optionalAnchor);

    // Replaces a peer by the map stack's wrapper around it, if there is a map stack. A failure is written to the trace
    // in the name of the function.
    bool tryWrap(Ref<InTcpChannelPeer>& peer, const char* function) const;
    bool tryWrap(Ref<InTcpChannelListenerPeer>& peer, const char* function) const;
    bool tryWrap(Ref<InUdpChannelPeer>& peer, const char* function) const;
};

// Writes a message about bytes that passed, with a copy of them unless they are null. Ask
// trSystemAcceptsHighVolumeMessages first.
template <class... Args>
void traceBytes(TrStream* trace, const uint8_t* optionalBytes, int64_t byteCount, const char* format, Args... args) {
    Ref<PbBuffer> payload = optionalBytes ? pbBufferCreateFromBytesCopy(optionalBytes, byteCount) : nullptr;
    tr::message(trace, TR_MESSAGE_HIGH_VOLUME, payload, format, args...);
}
}  // namespace in
