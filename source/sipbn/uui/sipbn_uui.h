// All the user-to-user information of a message: the values of its User-to-User header (RFC 7433), in their order.
//
// A value: any thread may read it, and a setter first copies a list that others hold too. A null argument ends the
// process. A list is equal only to itself.
#pragma once
#include "sipbn/uui/sipbn_uui_value.h"

struct PbVector;
struct SipsnHeaderUserToUser;
struct SipsnMessage;

extern "C" {
PB_TYPE(SipbnUui, sipbnUui, sipbn, SIPBN_UUI);
New<SipbnUui> sipbnUuiCreate();
New<SipbnUui> sipbnUuiCreateFrom(SipbnUui* source);
New<PbStore> sipbnUuiStore(SipbnUui* uui);
New<SipbnUui> sipbnUuiRestore(PbStore* store);  // never null

// An index outside the list ends the process, and so does a vector with objects of another sort. Insert also takes the
// length as an index; Set takes -1 to prepend and the length to append.
int64_t sipbnUuiValuesLength(SipbnUui* uui);
New<SipbnUuiValue> sipbnUuiValueAt(SipbnUui* uui, int64_t index);
void sipbnUuiSetValueAt(Ref<SipbnUui>* uui, int64_t index, SipbnUuiValue* value);
void sipbnUuiDelValueAt(Ref<SipbnUui>* uui, int64_t index);
void sipbnUuiPrependValue(Ref<SipbnUui>* uui, SipbnUuiValue* value);
void sipbnUuiAppendValue(Ref<SipbnUui>* uui, SipbnUuiValue* value);
void sipbnUuiInsertValue(Ref<SipbnUui>* uui, int64_t index, SipbnUuiValue* value);
void sibpnUuiClearValues(Ref<SipbnUui>* uui);  // callers know it by this spelling
New<PbVector> sipbnUuiValuesVector(SipbnUui* uui);
void sipbnUuiSetValuesVector(Ref<SipbnUui>* uui, PbVector* vec);

// Null when any value can't be read, and for a message without the header.
New<SipbnUui> sipbnUuiTryDecodeFromHeaderUserToUser(SipsnHeaderUserToUser* hdrUserToUser);
New<SipbnUui> sipbnUuiTryDecodeFromMessage(SipsnMessage* message);

// An empty list gives null, or removes the message's header.
New<SipsnHeaderUserToUser> sipbnUuiEncodeToHeaderUserToUser(SipbnUui* uui);
void sipbnUuiEncodeToMessage(SipbnUui* uui, Ref<SipsnMessage>* message);
}
