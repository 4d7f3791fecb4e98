// How the tests of this module wait for a channel. Each wait sleeps until the wake-up that the module promises.
#pragma once
#include "inws/fixtures.h"

inline Ref<InwsChannelProposal> nextProposal(InwsChannelListener* listener) {
    while (true) {
        if (Ref<InwsChannelProposal> proposal = inwsChannelListenerListen(listener)) return proposal;
        Watch watch;
        inwsChannelListenerListenAddAlertable(listener, watch);
        if (!watch.wait()) return {};
    }
}

inline bool sendMessage(InwsChannel* channel, std::string_view payload, int64_t flags = INWS_DATA_FRAME_FLAG_FINAL) {
    Ref<InwsDataFrame> frame = inwsDataFrameCreate();
    inwsDataFrameSetFlags(&frame, flags);
    inwsDataFrameSetPayload(&frame, Ref(pb::buffer(payload)));
    return inwsChannelSend(channel, frame);
}

// The next message; else "(end)", "(error)" or "(nothing)".
inline std::string nextMessage(InwsChannel* channel) {
    while (true) {
        Watch watch;
        inwsChannelUpdateAddSignalable(channel, watch);
        Ref<InwsChannelState> state = inwsChannelState(channel);
        if (Ref<InwsDataFrame> frame = inwsChannelReceive(channel)) {
            EXPECT_EQ(inwsDataFrameFlags(frame), INWS_DATA_FRAME_FLAG_FINAL);
            return std::string(pb::bytes(Ref(inwsDataFramePayload(frame))));
        }
        if (inwsChannelStateEnd(state)) return inwsChannelStateError(state) ? "(error)" : "(end)";
        inwsChannelReceiveAddAlertable(channel, watch);
        if (!watch.wait()) return "(nothing)";
    }
}

// The first state that has the flag or has ended. Nothing is received meanwhile.
inline Ref<InwsChannelState> stateWhen(InwsChannel* channel, int (*flag)(InwsChannelState*)) {
    while (true) {
        Watch watch;
        inwsChannelUpdateAddSignalable(channel, watch);
        Ref<InwsChannelState> state = inwsChannelState(channel);
        if (flag(state) || inwsChannelStateEnd(state) || !watch.wait()) return state;
    }
}
