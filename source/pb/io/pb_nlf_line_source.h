// Reads a text line by line. The last line needs no end.
#pragma once
#include "pb/io/pb_char_source.h"
#include "pb/io/pb_line_source.h"
#include "pb/io/pb_nlf_flags.h"

extern "C" {
PB_TYPE(PbNlfLineSource, pbNlfLineSource, pb, PB_NLF_LINE_SOURCE);
New<PbNlfLineSource> pbNlfLineSourceCreate(PbCharSource* src, int64_t nlfFlags);
New<PbNlfLineSource> pbNlfLineSourceCreateFromString(PbString* pbs, int64_t nlfFlags);
New<PbLineSource> pbNlfLineSourceLineSource(PbNlfLineSource* nls);
int64_t pbNlfLineSourceNlfFlags(PbNlfLineSource* nls);
}
