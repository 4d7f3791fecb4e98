// A function of the SIP stack that may change or refuse an outgoing message just before it is encoded, when a request
// already has our Via. It runs once for each flow that is tried, in that flow's process and under its lock: it must
// neither wait nor call the flow.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnMessage;
struct TrAnchor;

// Returns false to refuse the message, which then fails. The function may change or replace the message; that changes
// only what this flow sends.
using SiptpSendFilterTryExecuteFunc = int (*)(PbObj* userObject, Ref<SipsnMessage>* message, TrAnchor* anchor);

extern "C" {
PB_TYPE(SiptpSendFilter, siptpSendFilter, siptp, SIPTP_SEND_FILTER);
New<SiptpSendFilter> siptpSendFilterCreate(SiptpSendFilterTryExecuteFunc tryExecuteFunc, PbObj* optionalUserObject);
int siptpSendFilterTryExecute(SiptpSendFilter* filter, Ref<SipsnMessage>* message, TrAnchor* anchor);
}
