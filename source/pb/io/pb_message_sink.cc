/*
 * Passes messages to a back end through pb::Sink, and keeps a count of those written and the
 * highest level seen. The write functions first make a PbMessage and all end in
 * pbMessageSinkWriteMessage, the one place that changes the level and the count. A caller can thus
 * write freely and ask for the level afterwards to learn whether there were warnings or errors.
 */
#include "pb/io/pb_message_sink.h"
#include "pb/io/pb_sink.h"
#include "pb/sys/pb_int.h"

struct PbMessageSink : pb::Object<PbMessageSink, pb___sort_PB_MESSAGE_SINK>, pb::Sink<PbMessageSinkWriteFunc> {
    int64_t messagesWritten = 0;
    // The level starts at normal and only rises, so a sink that got nothing but decorative
    // messages, or none, still reports normal.
    int64_t level = PB_MESSAGE_LEVEL_NORMAL;

    using Sink::Sink;
};

PB_DEFINE_TYPE(PbMessageSink, pbMessageSink, pb, PB_MESSAGE_SINK);

New<PbMessageSink> pb___MessageSinkCreate(PbMessageSinkWriteFunc writeFunc, PbMessageSinkFlushFunc flushFunc,
                                          PbObj* optionalClosure) {
    PB_CHECK( writeFunc );
    PB_CHECK( flushFunc );
    return pb::make<PbMessageSink>(writeFunc, flushFunc, optionalClosure);
}

int pbMessageSinkError(PbMessageSink* ms) {
    PB_CHECK( ms );
    return ms->error;
}

int64_t pbMessageSinkLevel(PbMessageSink* ms) {
    PB_CHECK( ms );
    return ms->level;
}

int64_t pbMessageSinkMessagesWritten(PbMessageSink* ms) {
    PB_CHECK( ms );
    return ms->messagesWritten;
}

int pbMessageSinkWriteMessage(PbMessageSink* ms, PbMessage* msg) {
    PB_CHECK( ms );
    PB_CHECK( msg );
    // Comes before the write, so an error message raises the level even if the back end fails to
    // write it. After levels 1, 3 and 2 the result is 3.
    ms->level = pbIntMax(ms->level, pbMessageLevel(msg));
    if (!ms->write(msg)) return false;
    ms->messagesWritten = pbIntAddSaturating(ms->messagesWritten, 1);
    return true;
}

int pbMessageSinkWriteMessages(PbMessageSink* ms, PbVector* vec) {
    PB_CHECK( ms );
    // Runs before the loop, so a wrong element ends the process before any message is written or
    // the level changes.
    PB_CHECK( pbVectorContainsOnly( vec, pbMessageSort() ) );
    bool isGood = true;
    for (PbMessage* msg : pb::elements<PbMessage>(vec))  // goes on after a failure, because each raises the level
        if (!pbMessageSinkWriteMessage(ms, msg)) isGood = false;
    return isGood;
}

int pbMessageSinkFlush(PbMessageSink* ms) {
    PB_CHECK( ms );
    return ms->flush();
}

int pbMessageSinkWrite(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, PbString* text) {
    return pbMessageSinkWriteMessage(ms, Ref(pbMessageCreate(lvl, optionalLoc, text)));
}

int pbMessageSinkWriteCstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const char* text, int64_t length) {
    return pbMessageSinkWriteMessage(ms, Ref(pbMessageCreateCstr(lvl, optionalLoc, text, length)));
}

int pbMessageSinkWriteWcstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const wchar_t* text,
                            int64_t length) {
    return pbMessageSinkWriteMessage(ms, Ref(pbMessageCreateWcstr(lvl, optionalLoc, text, length)));
}

int pbMessageSinkWriteFormat(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, PbString* format, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(format, text = pbStringCreateFromFormatArgList(format, args));
    // Formats here and not through pbMessageCreateFormat, because a C function cannot pass its
    // variable arguments on to another that takes dots.
    return pbMessageSinkWrite(ms, lvl, optionalLoc, text);
}

int pbMessageSinkWriteFormatCstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const char* format,
                                 int64_t length, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbMessageSinkWrite(ms, lvl, optionalLoc, text);
}

int pbMessageSinkWriteFormatWcstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const wchar_t* format,
                                  int64_t length, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbMessageSinkWrite(ms, lvl, optionalLoc, text);
}
