/*
 * Passes lines of text to a back end, which is a pair of functions and a closure. The pb::Sink
 * base takes these and has the error flag; this code adds a line counter and many ways to hand in
 * a line. The variants first make a string or a vector, then go through pbLineSinkWrite or
 * pbLineSinkWriteLines, so null checks, counting and the handling of failures sit in those two.
 */
#include "pb/io/pb_line_sink.h"
#include "pb/io/pb_sink.h"
#include "pb/sys/pb_int.h"

struct PbLineSink : pb::Object<PbLineSink, pb___sort_PB_LINE_SINK>, pb::Sink<PbLineSinkWriteFunc> {
    int64_t linesWritten = 0;

    using Sink::Sink;
};

PB_DEFINE_TYPE(PbLineSink, pbLineSink, pb, PB_LINE_SINK);

New<PbLineSink> pb___LineSinkCreate(PbLineSinkWriteFunc writeFunc, PbLineSinkFlushFunc flushFunc, PbObj* closure) {
    PB_CHECK( writeFunc );
    PB_CHECK( flushFunc );
    return pb::make<PbLineSink>(writeFunc, flushFunc, closure);
}

int pbLineSinkError(PbLineSink* ls) {
    PB_CHECK( ls );
    return ls->error;
}

int64_t pbLineSinkLinesWritten(PbLineSink* ls) {
    PB_CHECK( ls );
    return ls->linesWritten;
}

int pbLineSinkWrite(PbLineSink* ls, PbString* pbs) {
    PB_CHECK( ls );
    PB_CHECK( pbs );
    if (!ls->write(pbs)) return false;
    // The count rises only after the write has succeeded, and a later flush that fails does not
    // lower it. It stays at the largest int64_t instead of overflowing.
    ls->linesWritten = pbIntAddSaturating(ls->linesWritten, 1);
    return true;
}

int pbLineSinkFlush(PbLineSink* ls) {
    PB_CHECK( ls );
    return ls->flush();
}

int pbLineSinkWriteLeading(PbLineSink* ls, PbString* pbs, int64_t charCount) {
    // Ref owns the new string until the whole expression ends, so it lives through the write and
    // is released right after it.
    return pbLineSinkWrite(ls, Ref(pbStringCreateFromLeading(pbs, charCount)));
}

int pbLineSinkWriteTrailing(PbLineSink* ls, PbString* pbs, int64_t charCount) {
    return pbLineSinkWrite(ls, Ref(pbStringCreateFromTrailing(pbs, charCount)));
}

int pbLineSinkWriteInner(PbLineSink* ls, PbString* pbs, int64_t charOffset, int64_t charCount) {
    return pbLineSinkWrite(ls, Ref(pbStringCreateFromInner(pbs, charOffset, charCount)));
}

int pbLineSinkWriteOuter(PbLineSink* ls, PbString* pbs, int64_t charOffset, int64_t charCount) {
    return pbLineSinkWrite(ls, Ref(pbStringCreateFromOuter(pbs, charOffset, charCount)));
}

int pbLineSinkWriteCstr(PbLineSink* ls, const char* text, int64_t length) {
    return pbLineSinkWrite(ls, Ref(pbStringCreateFromCstr(text, length)));
}

int pbLineSinkWriteWcstr(PbLineSink* ls, const wchar_t* text, int64_t length) {
    return pbLineSinkWrite(ls, Ref(pbStringCreateFromWcstr(text, length)));
}

int pbLineSinkWriteFormat(PbLineSink* ls, PbString* format, ...) {
    Ref<PbString> text;
    // The macro needs the last parameter before the dots: here format, in the next two functions
    // length.
    PB_WITH_ARGS(format, text = pbStringCreateFromFormatArgList(format, args));
    return pbLineSinkWrite(ls, text);
}

int pbLineSinkWriteFormatCstr(PbLineSink* ls, const char* format, int64_t length, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbLineSinkWrite(ls, text);
}

int pbLineSinkWriteFormatWcstr(PbLineSink* ls, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbLineSinkWrite(ls, text);
}

int pbLineSinkWriteLines(PbLineSink* ls, PbVector* vec) {
    PB_CHECK( ls );
    // Tests the whole vector first, so an element of another sort ends the process before any line
    // goes out.
    PB_CHECK( pbVectorContainsOnly( vec, pbStringSort() ) );
    for (PbString* line : pb::elements<PbString>(vec))
        if (!pbLineSinkWrite(ls, line)) break;
    // Asks the sink and not the loop, so that even an empty vector gives false if the sink had
    // failed before.
    return !ls->error;
}

int pbLineSinkWriteLinesLeading(PbLineSink* ls, PbVector* vec, int64_t count) {
    return pbLineSinkWriteLines(ls, Ref(pbVectorCreateFromLeading(vec, count)));
}

int pbLineSinkWriteLinesTrailing(PbLineSink* ls, PbVector* vec, int64_t count) {
    return pbLineSinkWriteLines(ls, Ref(pbVectorCreateFromTrailing(vec, count)));
}

int pbLineSinkWriteLinesInner(PbLineSink* ls, PbVector* vec, int64_t offset, int64_t count) {
    return pbLineSinkWriteLines(ls, Ref(pbVectorCreateFromInner(vec, offset, count)));
}

int pbLineSinkWriteLinesOuter(PbLineSink* ls, PbVector* vec, int64_t offset, int64_t count) {
    return pbLineSinkWriteLines(ls, Ref(pbVectorCreateFromOuter(vec, offset, count)));
}
