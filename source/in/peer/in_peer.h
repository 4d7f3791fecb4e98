// A channel, listener, proposal or multicast receiver does no socket work itself. It drives a back end, its peer: a
// closure, which may be null, and a table of functions that each get the closure first. A socket fills such a table,
// and a map stack may put another peer around it. These are the kinds of functions that all tables have.
//
// Any thread may call a peer, and no function blocks. A null function in a table ends the process. A function that
// hands out a configuration skips each pointer that is null, and releases the reference that one points to.
#pragma once
#include "pb/object/pb_object.h"

struct InStack;
struct PbAlertable;
struct PbSignalable;
struct TrAnchor;

extern "C" {
using InPeerHaltFunc = void (*)(PbObj* closure);  // called once, when the peer is freed
using InPeerTraceCompleteAnchorFunc = void (*)(PbObj* closure, TrAnchor* anchor);
using InPeerStateFunc = int (*)(PbObj* closure);
using InPeerSignalableFunc = void (*)(PbObj* closure, PbSignalable* signalable);
using InPeerAlertableFunc = void (*)(PbObj* closure, PbAlertable* alertable);
}
