// The Reason header (RFC 3326): the entries of all its lines, in their order. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_reason.h"

extern "C" {
PB_TYPE(SipsnHeaderReason, sipsnHeaderReason, sipsn, SIPSN_HEADER_REASON);

New<SipsnHeaderReason> sipsnHeaderReasonCreate();
int64_t sipsnHeaderReasonReasonsLength(SipsnHeaderReason* hdrReason);
// Null when this entry is malformed. The others stay readable.
New<SipsnReason> sipsnHeaderReasonTryDecodeReasonAt(SipsnHeaderReason* hdrReason, int64_t index);
void sipsnHeaderReasonAppendReason(Ref<SipsnHeaderReason>* hdrReason, SipsnReason* reason);

New<SipsnHeaderReason> sipsnHeaderReasonTryDecodeFromMessage(SipsnMessage* message);  // null when absent
void sipsnHeaderReasonEncodeToMessage(SipsnHeaderReason* hdrReason, Ref<SipsnMessage>* message);
}
