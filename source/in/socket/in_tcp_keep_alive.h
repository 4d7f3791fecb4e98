// What the system does about a silent peer of a TCP connection, and what it knows of one. These functions make system
// calls for the socket. Their failures don't matter: a connection that is over has no peer to ask.
#pragma once
#include <cstdint>

struct InOptions;

namespace in {
// For a new socket. The peer is asked whether it is still there, as the stack's options and the channel's flags say. An
// outgoing connection ends when nothing is acknowledged for 32 s, or for three intervals of its keep-alive if they are
// longer.
void setKeepAlive(int descriptor, InOptions* options, int64_t flags, bool isOutgoing);

// Has a peer asked that is silent for 2 s, and then every second. The connection ends after 5 minutes without an
// answer, or as above if it is outgoing.
//
// The system counts from when it last heard of the peer. So a connection that was idle for long would end with the
// first question that gets lost, and its silence so far is excused. Limit it anew when the peer has answered, and when
// data is under way: the time for that counts from when it was first repeated.
void askOften(int descriptor, InOptions* options, int64_t flags, bool isOutgoing);
void limitSilence(int descriptor, InOptions* options, int64_t flags, bool isOutgoing, int64_t excused = 0);
bool hasDataUnderWay(int descriptor);

// Undoes askOften. Not for a peer that does not answer: without the limit, the system counts the questions, and there
// may have been too many.
void askAsConfigured(int descriptor, InOptions* options, int64_t flags, bool isOutgoing);

// For how many milliseconds nothing has come from the peer, though it was asked. 0 when that is less than 5 s. To be
// called 5 s after askOften at the earliest.
int64_t timeWithoutAnswer(int descriptor);
}  // namespace in
