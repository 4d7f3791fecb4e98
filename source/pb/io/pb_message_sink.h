// A stream to write diagnostics to (see pb_message.h). Writing a message or flushing returns false when the sink has
// failed, now or earlier. Freeing a sink flushes it.
//
// Only one thread may use a sink at a time. An invalid level ends the process, and so does a null argument that is not
// named optional.
#pragma once
#include "pb/base/value/pb_vector.h"
#include "pb/io/pb_message.h"

extern "C" {
PB_TYPE(PbMessageSink, pbMessageSink, pb, PB_MESSAGE_SINK);

// A back end supplies these two. They return false when they fail, and then neither is called again. The sink holds the
// closure.
using PbMessageSinkWriteFunc = int (*)(PbObj* closure, PbMessage* msg);
using PbMessageSinkFlushFunc = int (*)(PbObj* closure);
New<PbMessageSink> pb___MessageSinkCreate(PbMessageSinkWriteFunc writeFunc, PbMessageSinkFlushFunc flushFunc,
                                          PbObj* optionalClosure);

int pbMessageSinkError(PbMessageSink* ms);  // whether the back end has failed

// The highest level of all messages, also of those that could not be written; at least PB_MESSAGE_LEVEL_NORMAL.
int64_t pbMessageSinkLevel(PbMessageSink* ms);
int64_t pbMessageSinkMessagesWritten(PbMessageSink* ms);  // those that the back end has accepted

int pbMessageSinkWriteMessage(PbMessageSink* ms, PbMessage* msg);

// Returns false if any message could not be written. An element that is no message ends the process.
int pbMessageSinkWriteMessages(PbMessageSink* ms, PbVector* vec);

// These make a message and write it.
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
