// One header of a message: its name, and the text behind the colon of each line that has this name. It is a value: any
// thread may read it, and a setter copies a shared header first. Headers are ordered by normal name, then by lines.
//
// A null argument, an index out of range, and a name or line that fails its test end the process.
#pragma once
#include "pb/base/text/pb_string.h"

struct PbStore;

extern "C" {
PB_TYPE(SipsnMessageHeader, sipsnMessageHeader, sipsn, SIPSN_MESSAGE_HEADER);

int sipsnMessageHeaderNameOk(PbString* name);  // a token
int sipsnMessageHeaderLineOk(PbString* line);  // anything but CR and LF

// The key of every look-up: a short form is written out, the first letter of each word is large and the others are
// small. So "i" and "CALL-ID" give "Call-Id". It takes any text.
New<PbString> sipsnMessageHeaderNameNormalize(PbString* name);

// A header without lines. It is sent with the name as it is spelled here, a short form being written out.
New<SipsnMessageHeader> sipsnMessageHeaderCreate(PbString* name);
New<SipsnMessageHeader> sipsnMessageHeaderCreateCstr(const char* name, int64_t length);

New<PbString> sipsnMessageHeaderName(SipsnMessageHeader* header);  // in normal form
int64_t sipsnMessageHeaderLinesLength(SipsnMessageHeader* header);
New<PbString> sipsnMessageHeaderLineAt(SipsnMessageHeader* header, int64_t index);
void sipsnMessageHeaderAppendLine(Ref<SipsnMessageHeader>* header, PbString* line);

// The store has the value "name" and the array "lines". Restoring gives null when the name or a line fails its test.
New<PbStore> sipsnMessageHeaderStore(SipsnMessageHeader* header);
New<SipsnMessageHeader> sipsnMessageHeaderTryRestore(PbStore* store);
}

namespace sipsn {  // for this module only
class HeaderLines;

New<SipsnMessageHeader> headerOf(const HeaderLines& lines, std::string_view name);  // null when no line has the name
New<PbVector> headersOf(const HeaderLines& lines);
void setHeader(HeaderLines& lines, SipsnMessageHeader* header);
}  // namespace sipsn
