// A stream to write code points to. Its error is sticky, as that of a byte sink.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
PB_TYPE(PbCharSink, pbCharSink, pb, PB_CHAR_SINK);

// What a back end supplies: both return false when they fail, and are not called again then. Counts are above 0.
using PbCharSinkWriteFunc = int (*)(PbObj* closure, const uint32_t* chars, int64_t charCount);
using PbCharSinkFlushFunc = int (*)(PbObj* closure);
New<PbCharSink> pb___CharSinkCreate(PbCharSinkWriteFunc writeFunc, PbCharSinkFlushFunc flushFunc, PbObj* closure);

int pbCharSinkError(PbCharSink* cs);
int pbCharSinkWrite(PbCharSink* cs, PbString* pbs);
int pbCharSinkWriteLeading(PbCharSink* cs, PbString* pbs, int64_t charCount);
int pbCharSinkWriteTrailing(PbCharSink* cs, PbString* pbs, int64_t charCount);
int pbCharSinkWriteInner(PbCharSink* cs, PbString* pbs, int64_t charOffset, int64_t charCount);
int pbCharSinkWriteOuter(PbCharSink* cs, PbString* pbs, int64_t charOffset, int64_t charCount);
int pbCharSinkWriteChars(PbCharSink* cs, const uint32_t* chars, int64_t charCount);  // any values
int pbCharSinkWriteChar(PbCharSink* cs, uint32_t ch);
int pbCharSinkWriteCstr(PbCharSink* cs, const char* text, int64_t length);
int pbCharSinkWriteWcstr(PbCharSink* cs, const wchar_t* text, int64_t length);
int pbCharSinkWriteFormat(PbCharSink* cs, PbString* format, ...);
int pbCharSinkWriteFormatCstr(PbCharSink* cs, const char* format, int64_t length, ...);
int pbCharSinkWriteFormatWcstr(PbCharSink* cs, const wchar_t* format, int64_t length, ...);
int pbCharSinkFlush(PbCharSink* cs);
}
