// Writes lines to a char sink, each followed by the line end of the lowest PB_NLF_FLAG_* given, or by nothing if none
// is. Only one thread at a time may use it and its sinks. A null argument ends the process.
#pragma once
#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_line_sink.h"
#include "pb/io/pb_nlf_flags.h"

extern "C" {
PB_TYPE(PbNlfLineSink, pbNlfLineSink, pb, PB_NLF_LINE_SINK);
New<PbNlfLineSink> pbNlfLineSinkCreate(PbCharSink* dest, int64_t nlfFlags);

// Each call makes a new line sink. It fails when the char sink does, and flushing it flushes that.
New<PbLineSink> pbNlfLineSinkLineSink(PbNlfLineSink* nls);
int64_t pbNlfLineSinkNlfFlags(PbNlfLineSink* nls);
}
