// The Accept-Resource-Priority header (RFC 4412): words of the form namespace "." priority, with their case kept. The
// contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderAcceptResourcePriority, sipsnHeaderAcceptResourcePriority, sipsn,
        SIPSN_HEADER_ACCEPT_RESOURCE_PRIORITY);

New<SipsnHeaderAcceptResourcePriority> sipsnHeaderAcceptResourcePriorityCreate();
int64_t sipsnHeaderAcceptResourcePriorityRvaluesLength(SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority);
New<PbString> sipsnHeaderAcceptResourcePriorityRvalueAt(SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority,
                                                        int64_t index);
void sipsnHeaderAcceptResourcePriorityAppendRvalue(Ref<SipsnHeaderAcceptResourcePriority>* hdrAcceptResourcePriority,
                                                   PbString* rvalue);

// Null when the header is absent or one of its words is malformed. An empty header decodes.
New<SipsnHeaderAcceptResourcePriority> sipsnHeaderAcceptResourcePriorityTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderAcceptResourcePriorityEncodeToMessage(SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority,
                                                      Ref<SipsnMessage>* message);
}
