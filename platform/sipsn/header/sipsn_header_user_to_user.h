// The User-to-User header (RFC 7433): the entries of all its lines, in their order. The contracts of sipsn.h hold.
#pragma once
#include "sipsn/message/sipsn_message.h"
#include "sipsn/value/sipsn_uui_value.h"

extern "C" {
PB_TYPE(SipsnHeaderUserToUser, sipsnHeaderUserToUser, sipsn, SIPSN_HEADER_USER_TO_USER);

New<SipsnHeaderUserToUser> sipsnHeaderUserToUserCreate();
int64_t sipsnHeaderUserToUserUuiValuesLength(SipsnHeaderUserToUser* hdrUserToUser);
// Null when this entry is malformed. The others stay readable.
New<SipsnUuiValue> sipsnHeaderUserToUserTryDecodeUuiValueAt(SipsnHeaderUserToUser* hdrUserToUser, int64_t index);
void sipsnHeaderUserToUserAppendUuiValue(Ref<SipsnHeaderUserToUser>* hdrUserToUser, SipsnUuiValue* uuiValue);

New<SipsnHeaderUserToUser> sipsnHeaderUserToUserTryDecodeFromMessage(SipsnMessage* message);  // null when absent
// A null header removes the one in the message, as one without entries does.
void sipsnHeaderUserToUserEncodeToMessage(SipsnHeaderUserToUser* hdrUserToUser, Ref<SipsnMessage>* message);
}
