// The Via that a flow puts on top of each request.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnMessage;
struct SiptpAddress;
struct SiptpOptions;

namespace siptp {
struct OwnVia {  // all of it is lent
    SiptpOptions* options;
    SiptpAddress* localAddress;
    PbString* host;
    PbString* optionalMaddr;

    // A request with this Via and the branch on top; a response as it is.
    Ref<SipsnMessage> addTo(SipsnMessage* message, PbString* optionalBranch) const;
};
}  // namespace siptp
