// A stream to write lines to, without their ends. Its error is sticky, as that of a byte sink.
#pragma once
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(PbLineSink, pbLineSink, pb, PB_LINE_SINK);

// What a back end supplies: both return false when they fail, and are not called again then.
using PbLineSinkWriteFunc = int (*)(PbObj* closure, PbString* line);
using PbLineSinkFlushFunc = int (*)(PbObj* closure);
New<PbLineSink> pb___LineSinkCreate(PbLineSinkWriteFunc writeFunc, PbLineSinkFlushFunc flushFunc, PbObj* closure);

int pbLineSinkError(PbLineSink* ls);
int64_t pbLineSinkLinesWritten(PbLineSink* ls);
int pbLineSinkWrite(PbLineSink* ls, PbString* pbs);  // one line, as these all
int pbLineSinkWriteLeading(PbLineSink* ls, PbString* pbs, int64_t charCount);
int pbLineSinkWriteTrailing(PbLineSink* ls, PbString* pbs, int64_t charCount);
int pbLineSinkWriteInner(PbLineSink* ls, PbString* pbs, int64_t charOffset, int64_t charCount);
int pbLineSinkWriteOuter(PbLineSink* ls, PbString* pbs, int64_t charOffset, int64_t charCount);
int pbLineSinkWriteCstr(PbLineSink* ls, const char* text, int64_t length);
int pbLineSinkWriteWcstr(PbLineSink* ls, const wchar_t* text, int64_t length);
int pbLineSinkWriteFormat(PbLineSink* ls, PbString* format, ...);
int pbLineSinkWriteFormatCstr(PbLineSink* ls, const char* format, int64_t length, ...);
int pbLineSinkWriteFormatWcstr(PbLineSink* ls, const wchar_t* format, int64_t length, ...);
int pbLineSinkWriteLines(PbLineSink* ls, PbVector* vec);  // a line for each string
int pbLineSinkWriteLinesLeading(PbLineSink* ls, PbVector* vec, int64_t count);
int pbLineSinkWriteLinesTrailing(PbLineSink* ls, PbVector* vec, int64_t count);
int pbLineSinkWriteLinesInner(PbLineSink* ls, PbVector* vec, int64_t offset, int64_t count);
int pbLineSinkWriteLinesOuter(PbLineSink* ls, PbVector* vec, int64_t offset, int64_t count);
int pbLineSinkFlush(PbLineSink* ls);
}
