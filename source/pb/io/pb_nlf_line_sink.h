// Writes lines as text, each with its end.
#pragma once
#include "pb/io/pb_char_sink.h"
#include "pb/io/pb_line_sink.h"
#include "pb/io/pb_nlf_flags.h"

extern "C" {
PB_TYPE(PbNlfLineSink, pbNlfLineSink, pb, PB_NLF_LINE_SINK);
New<PbNlfLineSink> pbNlfLineSinkCreate(PbCharSink* dest, int64_t nlfFlags);
New<PbLineSink> pbNlfLineSinkLineSink(PbNlfLineSink* nls);
int64_t pbNlfLineSinkNlfFlags(PbNlfLineSink* nls);
}
