// The headers by which one kind of peer wants every message to name our product.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnMessage;
struct SiptpOptions;

namespace siptp {
// For all other kinds of peer, the message itself.
Ref<SipsnMessage> withProductHeaders(SipsnMessage* message, SiptpOptions* opt);
}  // namespace siptp
