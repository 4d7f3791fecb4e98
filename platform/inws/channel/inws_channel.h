// A WebSocket connection (RFC 6455) over a TCP or TLS channel, as client or as server. Any thread may call, and no call
// blocks. Releasing the last reference closes the connection at once. A null argument ends the process unless it is
// called optional.
//
// Once the connection is active, it is read only inside inwsChannelReceive. Its owner must therefore keep receiving,
// also for pings to be answered and for the peer's Close to be seen.
//
// The connection ends with an error when it is not active after 10 s, when the peer breaks the protocol or sends a
// message of more than 1 MiB, when more than 1 MiB waits to be sent, and when it is lost without a Close.
#pragma once
#include <functional>
#include <string_view>
#include "inws/base/inws_channel_state.h"
#include "inws/base/inws_data_frame.h"
#include "inws/stack/inws_stack.h"

struct InTcpChannel;
struct InwsConnection;
struct PbAlertable;

extern "C" {
PB_TYPE(InwsChannel, inwsChannel, inws, INWS_CHANNEL);

// Begins to connect. Null when the stack has no network stack, no TLS stack for wss, or can't make the channel.
New<InwsChannel> inwsChannelTryCreate(InwsStack* stack, InwsParameters* parameters, InTcpAddress* remoteAddress,
                                      TrAnchor* optionalAnchor);
void inwsChannelTraceCompleteAnchor(InwsChannel* chan, TrAnchor* anchor);

// Never null, and the same object until something changes.
New<InwsChannelState> inwsChannelState(InwsChannel* chan);

// The signalable is signalled once, when the state is next replaced. So register first, then read the state.
void inwsChannelUpdateAddSignalable(InwsChannel* chan, PbSignalable* signalable);
void inwsChannelUpdateDelSignalable(InwsChannel* chan, PbSignalable* signalable);

// Whether the peer's certificate shows one of the names, as insTlsChannelCheckSans has it. False for ws.
int inwsChannelCheckSans(InwsChannel* chan, CryX509Sans* sans);
// Whether the peer is a wss client that showed no certificate. The check above lets such a peer stand for any name.
int inws___ChannelIsAnonymousClient(InwsChannel* chan);

// The channel beneath, for ws and wss alike. Null once it has been let go.
New<InTcpChannel> inws___ChannelTcpChannel(InwsChannel* chan);

// Sends a message, as text when it is UTF-8 and else as binary. What the network does not take at once is kept and sent
// later. A frame without the final flag is kept until the rest of its message has come. False when the connection is
// not active yet, is closing or is lost.
int inwsChannelSend(InwsChannel* chan, InwsDataFrame* frame);

// The next whole message, as one frame with the final flag, or null when there is none now. Messages may still wait
// when the state shows the end, also one with an error: read the state first, then receive until nothing comes.
New<InwsDataFrame> inwsChannelReceive(InwsChannel* chan);

// The same for whole messages, without objects. While earlier bytes wait to be sent, a message is not taken. Returns
// its size, 0 when it is not taken, and -1 when the connection is not active yet, is closing or is lost.
int64_t inws___ChannelTrySendMessage(InwsChannel* chan, std::string_view message);

// Asks for one wake-up when that is worth trying again. It may come in vain. The end of the connection is told by the
// state.
void inws___ChannelSendAddAlertable(InwsChannel* chan, PbAlertable* alertable);

// The message is lent to the function, outside all locks; false when there is none now. From now on a message above the
// size (-1 for 1 MiB) ends the connection as soon as a frame announces it.
int inws___ChannelReceiveMessage(InwsChannel* chan, int64_t maxMessageSize,
                                 const std::function<void(std::string_view message)>& func);

// Add asks for one wake-up when receiving is worth trying again. If that is so already, it comes at once. It may come
// with nothing to receive. The end of the connection is told by the state, and need not wake the alertable.
// The alertable may act inside a call on the channel, and must not call it: usually it schedules a process.
void inwsChannelReceiveAddAlertable(InwsChannel* chan, PbAlertable* alertable);
void inwsChannelReceiveDelAlertable(InwsChannel* chan, PbAlertable* alertable);

// Sends what still waits and then Close. The state's End follows when the peer has answered, or after 10 s.
void inwsChannelTerminate(InwsChannel* chan);
}

namespace inws {  // for this module only
New<InwsChannel> createChannel(InwsConnection* connection);
}
