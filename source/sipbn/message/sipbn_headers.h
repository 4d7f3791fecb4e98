// Headers that a SIP stack passes on without interpreting them: one object for each name, with all its lines.
//
// A value: any thread may read it, and a setter first copies a set that others hold too. A null argument ends the
// process. Two sets are equal when their headers are.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;
struct PbVector;
struct SipsnMessage;
struct SipsnMessageFragment;
struct SipsnMessageHeader;

extern "C" {
PB_TYPE(SipbnHeaders, sipbnHeaders, sipbn, SIPBN_HEADERS);
New<SipbnHeaders> sipbnHeadersCreate();
New<SipbnHeaders> sipbnHeadersCreateFrom(SipbnHeaders* source);

// Restoring skips what is no header and never gives null.
New<PbStore> sipbnHeadersStore(SipbnHeaders* headers);
New<SipbnHeaders> sipbnHeadersRestore(PbStore* store);

New<PbVector> sipbnHeadersHeadersVector(SipbnHeaders* headers);  // in the order of their names

// A name given as a string object may have any spelling. The Cstr and Wcstr functions find only the normal form of
// sipsnMessageHeaderNameNormalize: "Call-Id", not "Call-ID". An absent header is null.
New<SipsnMessageHeader> sipbnHeadersHeader(SipbnHeaders* headers, PbString* name);
New<SipsnMessageHeader> sipbnHeadersHeaderCstr(SipbnHeaders* headers, const char* name, int64_t length);
New<SipsnMessageHeader> sipbnHeadersHeaderWcstr(SipbnHeaders* headers, const wchar_t* name, int64_t length);
int sipbnHeadersHasHeader(SipbnHeaders* headers, PbString* name);
int sipbnHeadersHasHeaderCstr(SipbnHeaders* headers, const char* name, int64_t length);
int sipbnHeadersHasHeaderWcstr(SipbnHeaders* headers, const wchar_t* name, int64_t length);
void sipbnHeadersDelHeader(Ref<SipbnHeaders>* headers, PbString* name);
void sipbnHeadersDelHeaderCstr(Ref<SipbnHeaders>* headers, const char* name, int64_t length);
void sipbnHeadersDelHeaderWcstr(Ref<SipbnHeaders>* headers, const wchar_t* name, int64_t length);

// A header replaces the one of its name in the set, message or fragment that it goes to. The others stay.
void sipbnHeadersSetHeader(Ref<SipbnHeaders>* headers, SipsnMessageHeader* header);
void sipbnHeadersInclude(Ref<SipbnHeaders>* headers, SipbnHeaders* include);
void sipbnHeadersEncodeToMessage(SipbnHeaders* headers, Ref<SipsnMessage>* message);
void sipbnHeadersEncodeToMessageFragment(SipbnHeaders* headers, Ref<SipsnMessageFragment>* fragment);

New<SipbnHeaders> sipbnHeadersDecodeFromMessage(SipsnMessage* message);
New<SipbnHeaders> sipbnHeadersDecodeFromMessageFragment(SipsnMessageFragment* fragment);
}
