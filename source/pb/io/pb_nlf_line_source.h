// Splits a text into lines, at the line ends that the PB_NLF_FLAG_* bits name. The last line needs no end, and an empty
// text has no lines. It reads ahead in its char source, and fails when that does.
//
// Only one thread at a time may use it and its sources. A null argument ends the process.
#pragma once
#include "pb/io/pb_char_source.h"
#include "pb/io/pb_line_source.h"
#include "pb/io/pb_nlf_flags.h"

extern "C" {
PB_TYPE(PbNlfLineSource, pbNlfLineSource, pb, PB_NLF_LINE_SOURCE);
New<PbNlfLineSource> pbNlfLineSourceCreate(PbCharSource* src, int64_t nlfFlags);
New<PbNlfLineSource> pbNlfLineSourceCreateFromString(PbString* pbs, int64_t nlfFlags);

// Each call makes a new line source, but all share one position.
New<PbLineSource> pbNlfLineSourceLineSource(PbNlfLineSource* nls);
int64_t pbNlfLineSourceNlfFlags(PbNlfLineSource* nls);
}
