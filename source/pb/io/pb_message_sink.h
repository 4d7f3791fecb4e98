// Where diagnostics go. It remembers the highest level that it was offered.
#pragma once
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_message.h"

extern "C" {
PB_TYPE(PbMessageSink, pbMessageSink, pb, PB_MESSAGE_SINK);

// What a back end supplies: both return false when they fail, and are not called again then.
using PbMessageSinkWriteFunc = int (*)(PbObj* closure, PbMessage* msg);
using PbMessageSinkFlushFunc = int (*)(PbObj* closure);
New<PbMessageSink> pb___MessageSinkCreate(PbMessageSinkWriteFunc writeFunc, PbMessageSinkFlushFunc flushFunc,
                                          PbObj* optionalClosure);

int pbMessageSinkError(PbMessageSink* ms);
int64_t pbMessageSinkLevel(PbMessageSink* ms);
int64_t pbMessageSinkMessagesWritten(PbMessageSink* ms);
int pbMessageSinkWriteMessage(PbMessageSink* ms, PbMessage* msg);
int pbMessageSinkWriteMessages(PbMessageSink* ms, PbVector* vec);  // all of them, also after a failure
int pbMessageSinkWrite(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, PbString* text);
int pbMessageSinkWriteCstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const char* text, int64_t length);
int pbMessageSinkWriteWcstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const wchar_t* text,
                            int64_t length);
int pbMessageSinkWriteFormat(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, PbString* format, ...);
int pbMessageSinkWriteFormatCstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const char* format,
                                 int64_t length, ...);
int pbMessageSinkWriteFormatWcstr(PbMessageSink* ms, int64_t lvl, PbLocation* optionalLoc, const wchar_t* format,
                                  int64_t length, ...);
int pbMessageSinkFlush(PbMessageSink* ms);
}
