// The Contact header: the entries of all its lines, in their order. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_contact.h"

extern "C" {
PB_TYPE(SipsnHeaderContact, sipsnHeaderContact, sipsn, SIPSN_HEADER_CONTACT);

New<SipsnHeaderContact> sipsnHeaderContactCreate();
int64_t sipsnHeaderContactContactsLength(SipsnHeaderContact* hdrContact);
// Null when this entry is malformed. The others stay readable.
New<SipsnContact> sipsnHeaderContactTryDecodeContactAt(SipsnHeaderContact* hdrContact, int64_t index);
void sipsnHeaderContactAppendContact(Ref<SipsnHeaderContact>* hdrContact, SipsnContact* contact);

New<SipsnHeaderContact> sipsnHeaderContactTryDecodeFromMessage(SipsnMessage* message);  // null when absent
void sipsnHeaderContactEncodeToMessage(SipsnHeaderContact* hdrContact, Ref<SipsnMessage>* message);
}
