// Why a call ended or was redirected: a SIP status code with its phrase, a cause of ITU-T Q.850 with its text, where to
// call instead, and who else has answered. Each is optional. sipbn_reason_message.h has the way into messages and back.
//
// A value: any thread may read it, and a setter first copies a reason that others hold too. An absent number is -1, an
// absent text or address null. A null argument, and a value that fails the test named at its setter, end the process.
// A reason is equal only to itself.
#pragma once
#include "sipbn/party/sipbn_address.h"

extern "C" {
PB_TYPE(SipbnReason, sipbnReason, sipbn, SIPBN_REASON);
New<SipbnReason> sipbnReasonCreate();
New<SipbnReason> sipbnReasonCreateFrom(SipbnReason* source);
New<SipbnReason> sipbnReasonCreateWithStatusCode(int64_t statusCode);
New<SipbnReason> sipbnReasonCreateWithStatusCodeAndReasonPhrase(int64_t statusCode, PbString* reasonPhrase);
New<SipbnReason> sipbnReasonCreateWithStatusCodeAndReasonPhraseCstr(int64_t statusCode, const char* reasonPhrase,
                                                                    int64_t length);
New<SipbnReason> sipbnReasonCreateWithStatusCodeAndReasonPhraseWcstr(int64_t statusCode, const wchar_t* reasonPhrase,
                                                                     int64_t length);

// Restoring never gives null. It ignores what is invalid; an invalid text counts as deleted.
New<PbStore> sipbnReasonStore(SipbnReason* reason);
New<SipbnReason> sipbnReasonRestore(PbStore* store);

int64_t sipbnReasonStatusCode(SipbnReason* reason);
int sipbnReasonHasStatusCode(SipbnReason* reason);
void sipbnReasonSetStatusCode(Ref<SipbnReason>* reason, int64_t statusCode);  // sipsnStatusCodeOk
void sipbnReasonDelStatusCode(Ref<SipbnReason>* reason);

// By default the phrase is the standard one of the status code, and follows it. One that is set or deleted stays so.
New<PbString> sipbnReasonReasonPhrase(SipbnReason* reason);
int sipbnReasonHasReasonPhrase(SipbnReason* reason);
void sipbnReasonSetReasonPhrase(Ref<SipbnReason>* reason, PbString* reasonPhrase);  // sipsnReasonPhraseOk
void sipbnReasonSetReasonPhraseCstr(Ref<SipbnReason>* reason, const char* reasonPhrase, int64_t length);
void sipbnReasonSetReasonPhraseWcstr(Ref<SipbnReason>* reason, const wchar_t* reasonPhrase, int64_t length);
void sipbnReasonDelReasonPhrase(Ref<SipbnReason>* reason);
int sipbnReasonReasonPhraseDefault(SipbnReason* reason);
void sipbnReasonSetReasonPhraseDefault(Ref<SipbnReason>* reason);

// Unless the reason has a status code of that class, it gets the fallback with its standard phrase. A fallback of
// another class ends the process.
void sipbnReasonEnsureFinal(Ref<SipbnReason>* reason, int64_t fallbackStatusCode);    // 200 and above
void sipbnReasonEnsureSuccess(Ref<SipbnReason>* reason, int64_t fallbackStatusCode);  // 2xx
void sipbnReasonEnsureError(Ref<SipbnReason>* reason, int64_t fallbackStatusCode);    // 300 and above

int64_t sipbnReasonQ850CauseValue(SipbnReason* reason);
int sipbnReasonHasQ850CauseValue(SipbnReason* reason);
void sipbnReasonSetQ850CauseValue(Ref<SipbnReason>* reason, int64_t causeValue);  // 0 to 127
void sipbnReasonDelQ850CauseValue(Ref<SipbnReason>* reason);

// The text follows the cause value as the phrase follows the status code. Not every value has a standard text.
New<PbString> sipbnReasonQ850CauseText(SipbnReason* reason);
int sipbnReasonHasQ850CauseText(SipbnReason* reason);
void sipbnReasonSetQ850CauseText(Ref<SipbnReason>* reason, PbString* q850CauseText);  // sipsnReasonTextOk
void sipbnReasonSetQ850CauseTextCstr(Ref<SipbnReason>* reason, const char* q850CauseText, int64_t length);
void sipbnReasonSetQ850CauseTextWcstr(Ref<SipbnReason>* reason, const wchar_t* q850CauseText, int64_t length);
void sipbnReasonDelQ850CauseText(Ref<SipbnReason>* reason);
int sipbnReasonQ850CauseTextDefault(SipbnReason* reason);
void sipbnReasonSetQ850CauseTextDefault(Ref<SipbnReason>* reason);

// Where a 3xx response sends the caller.
New<SipbnAddress> sipbnReasonRedirectionAddress(SipbnReason* reason);
int sipbnReasonHasRedirectionAddress(SipbnReason* reason);
void sipbnReasonSetRedirectionAddress(Ref<SipbnReason>* reason, SipbnAddress* address);
void sipbnReasonDelRedirectionAddress(Ref<SipbnReason>* reason);

// For a CANCEL: whether another party has answered the call, and which.
int sipbnReasonCompletedElsewhere(SipbnReason* reason);
void sipbnReasonSetCompletedElsewhere(Ref<SipbnReason>* reason, int completedElsewhere);
New<SipbnAddress> sipbnReasonSelectedAddress(SipbnReason* reason);
int sipbnReasonHasSelectedAddress(SipbnReason* reason);
void sipbnReasonSetSelectedAddress(Ref<SipbnReason>* reason, SipbnAddress* selectedAddress);
void sipbnReasonDelSelectedAddress(Ref<SipbnReason>* reason);
}
