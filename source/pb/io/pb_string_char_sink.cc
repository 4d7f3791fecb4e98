/*
 * Gives out char sinks whose writes append to a string held in an object. Each sink gets that
 * object as its closure, so sinks made from the same one add to a single string in the order of
 * their writes.
 */
#include "pb/io/pb_string_char_sink.h"

struct PbStringCharSink : pb::Object<PbStringCharSink, pb___sort_PB_STRING_CHAR_SINK> {
    Ref<PbString> string = pbStringCreate();
};

PB_DEFINE_TYPE(PbStringCharSink, pbStringCharSink, pb, PB_STRING_CHAR_SINK);

static int write(PbObj* closure, const uint32_t* chars, int64_t charCount) {
    pbStringAppendChars(&pbStringCharSinkFrom(closure)->string, chars, charCount);
    return true;
}

// Nothing is held back here, as write has already appended.
static int flush(PbObj*) { return true; }

New<PbStringCharSink> pbStringCharSinkCreate() { return pb::make<PbStringCharSink>(); }

New<PbCharSink> pbStringCharSinkCharSink(PbStringCharSink* scs) {
    PB_CHECK( scs );
    return pb___CharSinkCreate(write, flush, scs);
}

New<PbString> pbStringCharSinkString(PbStringCharSink* scs) {
    PB_CHECK( scs );
    return scs->string;
}
