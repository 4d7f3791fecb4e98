// One piece of user-to-user information (RFC 7433): bytes that the network carries from one end of a call to the other,
// and three optional parameters that say what they are.
//
// A value: any thread may read it, and a setter first copies a value that others hold too. An absent parameter is -1. A
// null argument, and a parameter outside its enumeration, end the process. A value is equal only to itself.
#pragma once
#include "sipbn/uui/sipbn_uui_content.h"
#include "sipbn/uui/sipbn_uui_encoding.h"
#include "sipbn/uui/sipbn_uui_purpose.h"

struct PbBuffer;
struct PbStore;
struct SipsnUuiValue;

extern "C" {
PB_TYPE(SipbnUuiValue, sipbnUuiValue, sipbn, SIPBN_UUI_VALUE);
New<SipbnUuiValue> sipbnUuiValueCreate();  // with empty data
New<SipbnUuiValue> sipbnUuiValueCreateFrom(SipbnUuiValue* source);

// Restoring ignores what is invalid and never gives null.
New<PbStore> sipbnUuiValueStore(SipbnUuiValue* value);
New<SipbnUuiValue> sipbnUuiValueRestore(PbStore* store);

// In a header the data is hexadecimal, whether "encoding" says so or not. Other data, and an unknown value of one of
// the three parameters, give null.
New<SipbnUuiValue> sipbnUuiValueTryDecode(SipsnUuiValue* snuv);
New<SipsnUuiValue> sipbnUuiValueEncode(SipbnUuiValue* value);

New<PbBuffer> sipbnUuiValueData(SipbnUuiValue* value);
void sipbnUuiValueSetData(Ref<SipbnUuiValue>* value, PbBuffer* data);

int64_t sipbnUuiValueEncoding(SipbnUuiValue* value);
int sipbnUuiValueHasEncoding(SipbnUuiValue* value);
void sipbnUuiValueSetEncoding(Ref<SipbnUuiValue>* value, int64_t enc);
void sipbnUuiValueDelEncoding(Ref<SipbnUuiValue>* value);

int64_t sipbnUuiValuePurpose(SipbnUuiValue* value);
int sipbnUuiValueHasPurpose(SipbnUuiValue* value);
void sipbnUuiValueSetPurpose(Ref<SipbnUuiValue>* value, int64_t purp);
void sipbnUuiValueDelPurpose(Ref<SipbnUuiValue>* value);

int64_t sipbnUuiValueContent(SipbnUuiValue* value);
int sipbnUuiValueHasContent(SipbnUuiValue* value);
void sipbnUuiValueSetContent(Ref<SipbnUuiValue>* value, int64_t cont);
void sipbnUuiValueDelContent(Ref<SipbnUuiValue>* value);
}
