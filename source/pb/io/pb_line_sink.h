// A stream to write lines to; the back end adds the line ends. Every function that writes or flushes returns false when
// the sink has failed, now or earlier. Freeing a sink flushes it, but only pbLineSinkFlush tells whether that worked.
//
// Only one thread may use a sink at a time. A null sink or string and a range outside the string or vector end the
// process.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(PbLineSink, pbLineSink, pb, PB_LINE_SINK);

// A back end supplies these two. They return false when they fail, and then neither is called again. The sink holds the
// closure, which may be null.
using PbLineSinkWriteFunc = int (*)(PbObj* closure, PbString* line);
using PbLineSinkFlushFunc = int (*)(PbObj* closure);
New<PbLineSink> pb___LineSinkCreate(PbLineSinkWriteFunc writeFunc, PbLineSinkFlushFunc flushFunc, PbObj* closure);

int pbLineSinkError(PbLineSink* ls);
int64_t pbLineSinkLinesWritten(PbLineSink* ls);  // those that the back end has accepted

// Each of these writes one line. It is the whole string, its first or last code points, those in a range (Inner), all
// but those (Outer), or a text made from the arguments.
int pbLineSinkWrite(PbLineSink* ls, PbString* pbs);
int pbLineSinkWriteLeading(PbLineSink* ls, PbString* pbs, int64_t charCount);
int pbLineSinkWriteTrailing(PbLineSink* ls, PbString* pbs, int64_t charCount);
int pbLineSinkWriteInner(PbLineSink* ls, PbString* pbs, int64_t charOffset, int64_t charCount);
int pbLineSinkWriteOuter(PbLineSink* ls, PbString* pbs, int64_t charOffset, int64_t charCount);
int pbLineSinkWriteCstr(PbLineSink* ls, const char* text, int64_t length);
int pbLineSinkWriteWcstr(PbLineSink* ls, const wchar_t* text, int64_t length);
int pbLineSinkWriteFormat(PbLineSink* ls, PbString* format, ...);
int pbLineSinkWriteFormatCstr(PbLineSink* ls, const char* format, int64_t length, ...);
int pbLineSinkWriteFormatWcstr(PbLineSink* ls, const wchar_t* format, int64_t length, ...);

// These write a line for each element, and stop at the first failure. An element that is no string ends the process.
int pbLineSinkWriteLines(PbLineSink* ls, PbVector* vec);
int pbLineSinkWriteLinesLeading(PbLineSink* ls, PbVector* vec, int64_t count);
int pbLineSinkWriteLinesTrailing(PbLineSink* ls, PbVector* vec, int64_t count);
int pbLineSinkWriteLinesInner(PbLineSink* ls, PbVector* vec, int64_t offset, int64_t count);
int pbLineSinkWriteLinesOuter(PbLineSink* ls, PbVector* vec, int64_t offset, int64_t count);

int pbLineSinkFlush(PbLineSink* ls);
}
