// A stream to write code points to. Every function that writes or flushes returns false when the sink has failed, now
// or earlier, so a producer may write everything and ask once at the end. Freeing a sink flushes it, but only
// pbCharSinkFlush tells whether that worked.
//
// Only one thread may use a sink at a time. A null sink, a negative count and a range outside the string end the
// process.
#pragma once
#include "pb/base/text/pb_string.h"

extern "C" {
PB_TYPE(PbCharSink, pbCharSink, pb, PB_CHAR_SINK);

// A back end supplies these two. They return false when they fail, and then neither is called again. charCount is above
// 0. The sink holds the closure, which may be null.
using PbCharSinkWriteFunc = int (*)(PbObj* closure, const uint32_t* chars, int64_t charCount);
using PbCharSinkFlushFunc = int (*)(PbObj* closure);
New<PbCharSink> pb___CharSinkCreate(PbCharSinkWriteFunc writeFunc, PbCharSinkFlushFunc flushFunc, PbObj* closure);

int pbCharSinkError(PbCharSink* cs);

// Write the whole string, its first or last code points, those in a range (Inner), or all but those (Outer).
int pbCharSinkWrite(PbCharSink* cs, PbString* pbs);
int pbCharSinkWriteLeading(PbCharSink* cs, PbString* pbs, int64_t charCount);
int pbCharSinkWriteTrailing(PbCharSink* cs, PbString* pbs, int64_t charCount);
int pbCharSinkWriteInner(PbCharSink* cs, PbString* pbs, int64_t charOffset, int64_t charCount);
int pbCharSinkWriteOuter(PbCharSink* cs, PbString* pbs, int64_t charOffset, int64_t charCount);

// These two pass the values on without checking that they are code points.
int pbCharSinkWriteChars(PbCharSink* cs, const uint32_t* chars, int64_t charCount);
int pbCharSinkWriteChar(PbCharSink* cs, uint32_t ch);

int pbCharSinkWriteCstr(PbCharSink* cs, const char* text, int64_t length);
int pbCharSinkWriteWcstr(PbCharSink* cs, const wchar_t* text, int64_t length);
int pbCharSinkWriteFormat(PbCharSink* cs, PbString* format, ...);
int pbCharSinkWriteFormatCstr(PbCharSink* cs, const char* format, int64_t length, ...);
int pbCharSinkWriteFormatWcstr(PbCharSink* cs, const wchar_t* format, int64_t length, ...);
int pbCharSinkFlush(PbCharSink* cs);
}
