#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_sink.h"
#include "pb/sys/pb_int.h"

struct PbCharSink : pb::Object<PbCharSink, pb___sort_PB_CHAR_SINK>, pb::Sink<PbCharSinkWriteFunc> {
    using Sink::Sink;
};

PB_DEFINE_TYPE(PbCharSink, pbCharSink, pb, PB_CHAR_SINK);

New<PbCharSink> pb___CharSinkCreate(PbCharSinkWriteFunc writeFunc, PbCharSinkFlushFunc flushFunc, PbObj* closure) {
    PB_CHECK( writeFunc );
    PB_CHECK( flushFunc );
    return pb::make<PbCharSink>(writeFunc, flushFunc, closure);
}

int pbCharSinkError(PbCharSink* cs) {
    PB_CHECK( cs );
    return cs->error;
}

int pbCharSinkWriteChars(PbCharSink* cs, const uint32_t* chars, int64_t charCount) {
    PB_CHECK( cs );
    PB_CHECK( charCount >= 0 );
    PB_CHECK( charCount == 0 || chars );
    return charCount > 0 ? cs->write(chars, charCount) : !cs->error;
}

int pbCharSinkFlush(PbCharSink* cs) {
    PB_CHECK( cs );
    return cs->flush();
}

int pbCharSinkWrite(PbCharSink* cs, PbString* pbs) { return pbCharSinkWriteInner(cs, pbs, 0, pbStringLength(pbs)); }

int pbCharSinkWriteLeading(PbCharSink* cs, PbString* pbs, int64_t charCount) {
    return pbCharSinkWriteInner(cs, pbs, 0, charCount);
}

int pbCharSinkWriteTrailing(PbCharSink* cs, PbString* pbs, int64_t charCount) {
    PB_CHECK( PB_INT_SUB_OK( pbStringLength( pbs ), charCount ) );
    return pbCharSinkWriteInner(cs, pbs, pbStringLength(pbs) - charCount, charCount);
}

int pbCharSinkWriteInner(PbCharSink* cs, PbString* pbs, int64_t charOffset, int64_t charCount) {
    PB_CHECK( charOffset >= 0 );
    PB_CHECK( charCount >= 0 );
    PB_CHECK( PB_INT_ADD_OK( charOffset, charCount ) );
    PB_CHECK( charOffset + charCount == 0 || charOffset + charCount <= pbStringLength( pbs ) );
    return pbCharSinkWriteChars(cs, charCount > 0 ? pbStringBacking(pbs) + charOffset : nullptr, charCount);
}

int pbCharSinkWriteOuter(PbCharSink* cs, PbString* pbs, int64_t charOffset, int64_t charCount) {
    PB_CHECK( charCount >= 0 );
    PB_CHECK( PB_INT_ADD_OK( charOffset, charCount ) );
    return pbCharSinkWriteLeading(cs, pbs, charOffset) &&
           pbCharSinkWriteTrailing(cs, pbs, pbStringLength(pbs) - (charOffset + charCount));
}

int pbCharSinkWriteChar(PbCharSink* cs, uint32_t ch) { return pbCharSinkWriteChars(cs, &ch, 1); }

int pbCharSinkWriteCstr(PbCharSink* cs, const char* text, int64_t length) {
    return pbCharSinkWrite(cs, Ref(pbStringCreateFromCstr(text, length)));
}

int pbCharSinkWriteWcstr(PbCharSink* cs, const wchar_t* text, int64_t length) {
    return pbCharSinkWrite(cs, Ref(pbStringCreateFromWcstr(text, length)));
}

int pbCharSinkWriteFormat(PbCharSink* cs, PbString* format, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(format, text = pbStringCreateFromFormatArgList(format, args));
    return pbCharSinkWrite(cs, text);
}

int pbCharSinkWriteFormatCstr(PbCharSink* cs, const char* format, int64_t length, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbCharSinkWrite(cs, text);
}

int pbCharSinkWriteFormatWcstr(PbCharSink* cs, const wchar_t* format, int64_t length, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbCharSinkWrite(cs, text);
}
