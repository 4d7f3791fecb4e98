/*
 * Pulls lines one at a time from a back end function and keeps the end, the error and the count.
 * Both ways to read go through pbLineSourceRead, which alone changes that state.
 */
#include "pb/io/pb_line_source.h"
#include "pb/sys/pb_int.h"

struct PbLineSource : pb::Object<PbLineSource, pb___sort_PB_LINE_SOURCE> {
    PbLineSourceReadFunc readFunc;
    Ref<PbObj> closure;
    bool end = false;
    bool error = false;
    int64_t linesRead = 0;

    PbLineSource(PbLineSourceReadFunc readFunc, PbObj* closure) : readFunc(readFunc), closure(closure) {}
};

PB_DEFINE_TYPE(PbLineSource, pbLineSource, pb, PB_LINE_SOURCE);

New<PbLineSource> pb___LineSourceCreate(PbLineSourceReadFunc readFunc, PbObj* closure) {
    PB_CHECK( readFunc );
    return pb::make<PbLineSource>(readFunc, closure);
}

int pbLineSourceEnd(PbLineSource* ls) {
    PB_CHECK( ls );
    return ls->end;
}

int pbLineSourceError(PbLineSource* ls) {
    PB_CHECK( ls );
    return ls->error;
}

int64_t pbLineSourceLinesRead(PbLineSource* ls) {
    PB_CHECK( ls );
    return ls->linesRead;
}

New<PbString> pbLineSourceRead(PbLineSource* ls) {
    PB_CHECK( ls );
    if (ls->end) return nullptr;
    Ref<PbString> line;
    ls->error = !ls->readFunc(ls->closure, &line);
    ls->end = ls->error || !line;
    if (line) ls->linesRead = pbIntAddSaturating(ls->linesRead, 1);
    return line;
}

New<PbVector> pbLineSourceReadLines(PbLineSource* ls, int64_t maxLineCount) {
    PB_CHECK( ls );
    PB_CHECK( maxLineCount >= -1 );
    Ref<PbVector> lines = pbVectorCreate();
    // A length is never -1, so that limit runs to the end.
    while (!ls->end && pbVectorLength(lines) != maxLineCount)
        if (Ref<PbString> line = pbLineSourceRead(ls)) pbVectorAppendString(&lines, line);
    return lines;
}
