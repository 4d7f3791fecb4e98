// The Priority header: one word, which is compared without case and need not be one of the four named here. The
// contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnHeaderPriority, sipsnHeaderPriority, sipsn, SIPSN_HEADER_PRIORITY);

New<SipsnHeaderPriority> sipsnHeaderPriorityCreateNonUrgent();
New<SipsnHeaderPriority> sipsnHeaderPriorityCreateNormal();
New<SipsnHeaderPriority> sipsnHeaderPriorityCreateUrgent();
New<SipsnHeaderPriority> sipsnHeaderPriorityCreateEmergency();

int sipsnHeaderPriorityIsNonUrgent(SipsnHeaderPriority* hdrPrio);
int sipsnHeaderPriorityIsNormal(SipsnHeaderPriority* hdrPrio);
int sipsnHeaderPriorityIsUrgent(SipsnHeaderPriority* hdrPrio);
int sipsnHeaderPriorityIsEmergency(SipsnHeaderPriority* hdrPrio);

// Null when the header is absent, no token or there more than once.
New<SipsnHeaderPriority> sipsnHeaderPriorityTryDecodeFromMessage(SipsnMessage* message);
void sipsnHeaderPriorityEncodeToMessage(SipsnHeaderPriority* hdrPrio, Ref<SipsnMessage>* message);
}
