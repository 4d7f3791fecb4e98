// A message that has been received, and the flow that it came on. It is a user of that flow as long as it exists. The
// top Via of a request has "received" set to the source address. Any thread may call.
#pragma once
#include "siptp/flow/siptp_flow.h"

extern "C" {
PB_TYPE(SiptpMessageIncoming, siptpMessageIncoming, siptp, SIPTP_MESSAGE_INCOMING);
void siptpMessageIncomingTraceCompleteAnchor(SiptpMessageIncoming* mi, TrAnchor* anchor);
New<SiptpFlow> siptpMessageIncomingFlow(SiptpMessageIncoming* mi);
New<SipsnMessage> siptpMessageIncomingMessage(SiptpMessageIncoming* mi);

New<SiptpMessageIncoming> siptp___MessageIncomingCreate(SiptpFlow* flow, SipsnMessage* msg, TrAnchor* optionalAnchor);
}
