/*
 * Turns a char sink into a line sink. The object holds the destination and the text of the line
 * end, and is itself the closure from which the two callbacks get them back.
 */
#include "pb/io/pb_nlf_line_sink.h"

struct PbNlfLineSink : pb::Object<PbNlfLineSink, pb___sort_PB_NLF_LINE_SINK> {
    Ref<PbCharSink> dest;
    int64_t nlfFlags;
    // Built from the member nlfFlags, not from the parameter, so it must stay declared after that
    // one.
    Ref<PbString> nlf = pbNlfFlagsNlfString(nlfFlags);

    PbNlfLineSink(PbCharSink* dest, int64_t nlfFlags) : dest(dest), nlfFlags(nlfFlags) {}
};

PB_DEFINE_TYPE(PbNlfLineSink, pbNlfLineSink, pb, PB_NLF_LINE_SINK);

static int write(PbObj* closure, PbString* line) {
    PbNlfLineSink* nls = pbNlfLineSinkFrom(closure);
    // A line takes two writes; if the first fails, the line end is not tried.
    return pbCharSinkWrite(nls->dest, line) && pbCharSinkWrite(nls->dest, nls->nlf);
}

static int flush(PbObj* closure) { return pbCharSinkFlush(pbNlfLineSinkFrom(closure)->dest); }

New<PbNlfLineSink> pbNlfLineSinkCreate(PbCharSink* dest, int64_t nlfFlags) {
    PB_CHECK( dest );
    return pb::make<PbNlfLineSink>(dest, pbNlfFlagsNormalize(nlfFlags));
}

New<PbLineSink> pbNlfLineSinkLineSink(PbNlfLineSink* nls) {
    PB_CHECK( nls );
    return pb___LineSinkCreate(write, flush, nls);
}

int64_t pbNlfLineSinkNlfFlags(PbNlfLineSink* nls) {
    PB_CHECK( nls );
    return nls->nlfFlags;
}
