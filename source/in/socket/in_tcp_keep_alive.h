// What the system does about a silent peer of a TCP connection, and what it knows of one. These functions make system
// calls for the socket. Their failures don't matter: a connection that is over has no peer to ask.
#pragma once
#include <cstdint>

struct InOptions;

namespace in {
// For a new socket. The peer is asked whether it is still there, as the stack's options and the channel's flags say.
void setKeepAlive(int descriptor, InOptions* options, int64_t flags, bool isOutgoing);

// Limits how long the peer of an outgoing connection may acknowledge nothing. setKeepAlive does so, too.
void setTimeToAcknowledge(int descriptor, InOptions* options, int64_t flags);

// Has a peer asked that is silent for 2 s, and then every second. The connection ends after 5 minutes without an
// answer, or after the time to acknowledge if it is outgoing. How long the peer was silent before is added to that, so
// call setTimeToAcknowledge when an outgoing connection has had the time for an answer.
void askOften(int descriptor);
void askAsConfigured(int descriptor, InOptions* options, int64_t flags, bool isOutgoing);  // ends that

// For how many milliseconds nothing has come from the peer, though it was asked. 0 when that is less than 5 s.
int64_t timeWithoutAnswer(int descriptor);
}  // namespace in
