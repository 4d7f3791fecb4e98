// An outgoing message on the short road: it goes to a flow as bytes, without a job and without a run of the flow's
// process. The record lies in the outgoing message, which is its owner.
#pragma once
#include "pb/base/value/pb_buffer.h"
#include "siptp/send/siptp_flow_send_job.h"

namespace siptp {
struct WriteOrder {
    // Set by the owner.
    PbObj* owner;
    void (*onReturn)(PbObj* owner);  // called outside all locks, when an order that was left to a sender is back
    SipsnMessage* message = nullptr;
    SiptpLocation* optionalLocation = nullptr;
    PbString* optionalBranch = nullptr;
    bool isSizeLimited = false;  // whether a datagram may only be as large as the options want

    // Set by the flow. When the connection could not take all bytes, there is a job, whose result counts instead.
    Ref<PbBuffer> bytes = {};
    int64_t result = -1;
    Ref<SiptpFlowSendJob> job = {};
};

// What a connection is told of each of several messages whose bytes lie one behind the other.
struct WritePart {
    WriteOrder* order;
    size_t size;
};
}  // namespace siptp
