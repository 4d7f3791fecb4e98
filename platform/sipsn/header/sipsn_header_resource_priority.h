// The Resource-Priority header (RFC 4412): words of the form namespace "." priority, with their case kept. The
// contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderResourcePriority, sipsnHeaderResourcePriority, sipsn, SIPSN_HEADER_RESOURCE_PRIORITY);

New<SipsnHeaderResourcePriority> sipsnHeaderResourcePriorityCreate();
int64_t sipsnHeaderResourcePriorityRvaluesLength(SipsnHeaderResourcePriority* hdrResourcePriority);
New<PbString> sipsnHeaderResourcePriorityRvalueAt(SipsnHeaderResourcePriority* hdrResourcePriority, int64_t index);
void sipsnHeaderResourcePriorityAppendRvalue(Ref<SipsnHeaderResourcePriority>* hdrResourcePriority, PbString* rvalue);

// Null when the header is absent or one of its words is malformed. An empty header decodes.
New<SipsnHeaderResourcePriority> sipsnHeaderResourcePriorityTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderResourcePriorityEncodeToMessage(SipsnHeaderResourcePriority* hdrResourcePriority,
                                                Ref<SipsnMessage>* message);
}
